/** "衬衫换成26012白色S": the one piece that stands there goes, and other goods come. */

import { isExchange, isForm, isSlip, isStocktake, type Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import { countHeld, countPieces, specsOf } from '../plans/held'
import { findProduct, linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { meaning } from './joinProducts'

/** As if "衬衫不要了，26012白色S" had been said. Of several pieces nobody knows how many are to go. */
export function swapGoods(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isExchange(page) || isForm(page) || isSlip(page) || isStocktake(page)) return words
  const said = words.filter(isSaid)
  const at = said.findIndex((word) => isDeed(word, 'set', 'takeOut'))
  const [swap, other] = at < 1 ? [] : said.slice(at)
  const isSwap = /^[换改]成?$/.test(swap?.text ?? '')
  const isOther =
    other?.kind === 'product' && other.number !== undefined && findProduct(other, page).length === 0
  const pieces = countNamed(said.slice(0, at), page) ?? 0
  // "26005换成26044，白色M两件"
  const behind = said.slice(at + 2)
  const end = behind.findIndex(({ kind }) => kind === 'product' || kind === 'deed')
  const isCounted = behind.slice(0, end >>> 0).some(({ kind }) => kind === 'count')
  const isClear = pieces === 1 || (pieces > 0 && isCounted)
  if (!swap || !isSwap || !isOther || !isClear) return words
  return words.flatMap((word) =>
    word === swap
      ? [meaning(swap, { kind: 'deed', deed: 'remove' }), meaning(swap, { kind: 'pause' })]
      : [word],
  )
}

/** Pieces that stand there and are called by these words; nothing where something else is said. */
function countNamed(names: readonly SpokenWord[], page: Page): number | undefined {
  const [named, another] = names.filter(({ kind }) => kind === 'product')
  const lines = named?.kind === 'product' ? findProduct(named, page) : linesOf(page)
  const specs = names.flatMap((word) => {
    if (word.kind === 'color') return [specsOf({ axis1Value: word.value })]
    return word.kind === 'size' ? word.values.map((axis2Value) => specsOf({ axis2Value })) : []
  })
  const isNamed = names.every(({ kind }) => ['product', 'color', 'size'].includes(kind))
  if (!isNamed || another || specs.length > 1) return undefined
  if (specs.length === 0) return countPieces(lines)
  return lines.reduce((sum, line) => sum + (countHeld(line, specs) ?? 0), 0)
}
