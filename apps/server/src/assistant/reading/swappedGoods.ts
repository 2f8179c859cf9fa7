/** "衬衫换成26012白色S": the one piece that stands there goes, and other goods come. */

import { meaning } from './joinProducts'
import { isExchange, isForm, isSlip, isStocktake, type Page } from './page'
import { findProduct, linesOf } from './plans/lines'
import { isDeed, isSaid } from './state'
import type { SpokenWord } from './vocabulary'

/** As if "衬衫不要了，26012白色S" had been said. Of several pieces nobody knows how many are to go. */
export function swapGoods(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isExchange(page) || isForm(page) || isSlip(page) || isStocktake(page)) return words
  const [old, swap, other] = words.filter(isSaid)
  const isSwap = isDeed(swap, 'set', 'takeOut') && /^[换改]成?$/.test(swap?.text ?? '')
  if (!swap || !isSwap || old?.kind !== 'product' || other?.kind !== 'product') return words
  const [line, another] = findProduct({ ...old, kind: 'product' }, page)
  const isOther = other.number !== undefined && findProduct({ ...other }, page).length === 0
  if (line?.quantity !== 1 || another || !isOther || linesOf(page).length === 0) return words
  return words.flatMap((word) =>
    word === swap
      ? [meaning(swap, { kind: 'deed', deed: 'remove' }), meaning(swap, { kind: 'pause' })]
      : [word],
  )
}
