/** "再来一件M，三件收三百六": with what stands there, they are three, and that is what all comes to. */

import { isExchange, isForm, isReturn, isStocktake, isTransfer, type Page } from '../page'
import { splitClauses } from '../parts/clauses'
import { isDeed, isSaid } from '../parts/state'
import { countPieces } from '../plans/held'
import { linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { meaning } from './joinProducts'
import { isLikelyPrice } from './knownAmount'

/** What changes how many there are in another way. */
const isOther = (word: SpokenWord) =>
  word.kind === 'correction' ||
  word.kind === 'each' ||
  isDeed(word, 'set', 'only', 'remove', 'giveBack', 'present')

/**
 * Hands back the words it was given unless every condition below holds, so a doubtful sentence
 * keeps its first reading.
 */
export function payForAll(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isForm(page) || isExchange(page) || isReturn(page)) return words
  if (isStocktake(page) || isTransfer(page) || words.some(isOther)) return words
  const clauses = splitClauses(words)
  // The last clause has to open with the count and end in the amount: 3 and 360 in "三件收三百六".
  const [count, ...behind] = (clauses.at(-1) ?? []).filter(isSaid)
  const amount = behind.at(-1)
  if (count?.kind !== 'count' || (amount?.kind !== 'number' && amount?.kind !== 'yuan'))
    return words
  const said = behind.slice(0, -1)
  const isSum = said.every(({ kind }) => kind === 'total' || kind === 'settles')
  const isEach = clauses.at(-1)?.some(({ text }) => /[按每各]/.test(text))
  const lines = linesOf(page)
  // An amount that is likely for one piece of a line on the page stays the price of one.
  const isPriceOfOne = lines.some(({ unitPrice = 0 }) => isLikelyPrice(amount.value, unitPrice))
  const ahead = clauses.slice(0, -1).flat()
  // On an empty page there must be two products ahead, or there is nothing to sum up.
  const isOfHeld = lines.length > 0 || ahead.filter(({ kind }) => kind === 'product').length > 1
  const added = ahead.reduce((sum, word) => sum + (word.kind === 'count' ? word.quantity : 0), 0)
  // With two pieces on the page and "一件" said ahead, 2 + 1 makes the three of "三件". Where nothing
  // was added ahead, the count is left alone.
  const isAll = added > 0 && count.quantity > 1 && count.quantity === countPieces(lines) + added
  if (!isSum || isEach || isPriceOfOne || !isOfHeld || !isAll) return words
  // The count itself becomes the total, so a total said between it and the amount is dropped.
  return words.flatMap((word): readonly SpokenWord[] => {
    if (word.kind === 'total' && said.includes(word)) return []
    return [word === count ? meaning(word, { kind: 'total', isOfAll: true }) : word]
  })
}
