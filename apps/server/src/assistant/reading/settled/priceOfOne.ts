/** "米色XL五件，五十一件" and "按四十一件算": whoever has counted names the price of one. */

import type { Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import { countPieces } from '../plans/held'
import type { SpokenWord } from '../words/vocabulary'
import { isLikelyPrice } from './knownAmount'

/**
 * Parts a count such as 五十一件 into the price 五十 and the count 一件, where the words around it and the
 * goods on the page allow that. The count has to end in 十一 and a unit, and to stand apart from its
 * neighbours. Then either a count with the same unit was said just before, or the page has goods
 * at about that price. Otherwise the result is undefined and the caller goes on with the whole
 * count.
 */
type CountWord = Extract<SpokenWord, { readonly kind: 'count' }>

interface Surroundings {
  readonly next: SpokenWord | undefined
  readonly page: Page
}

export function partPrice(
  word: CountWord,
  settled: readonly SpokenWord[],
  { next, page }: Surroundings,
): readonly SpokenWord[] | undefined {
  // Nearest first: for "五件，五十一件" these are the pause and 五件. 按 is passed over, as are fillers that
  // say nothing.
  const [pause, counted] = settled
    .filter((each) => each.kind !== 'filler' || (each.says && each.text !== '按'))
    .slice(-2)
    .reverse()
  // "包按六十一个算", "按五十一个退" and "粉的那款降价了，九十一件"
  const isBehindName =
    /^(?:product|color)$/.test(settled.filter(isSaid).at(-1)?.kind ?? '') &&
    /^按$|价了?[，,]$/.test(settled.at(-1)?.text ?? '')
  const isEnd = !next || next.kind === 'pause' || isDeed(next, 'buy', 'sell')
  // "都四十一条"
  const isAlone = (!pause || /^(?:pause|all)$/.test(pause.kind) || isBehindName) && isEnd
  const isPriced = counted?.kind === 'count' && counted.unit === word.unit
  const isOfOne = word.quantity > 10 && /十一\D$/.test(word.text)
  if (!isOfOne || !isAlone || !(isPriced || isPriceOfHeld(word.quantity, page))) return undefined
  // The last two characters are 一 and the unit. 五十一件 gives 50 over the first two and a count of 1
  // over the rest.
  const middle = word.to - 2
  const text = word.text.slice(0, -2)
  return [
    { kind: 'number', value: word.quantity - 1, text, from: word.from, to: middle },
    { ...word, quantity: 1, text: word.text.slice(-2), from: middle },
  ]
}

/** Forty for one are likelier than 41 pieces, unless there are nearly as many. */
function isPriceOfHeld(pieces: number, { context: { productLines = [] } }: Page): boolean {
  // With goods at 39 and 5 pieces held, 41 is read as 40 for one, since 7.5 is less than 41. With
  // 30 held, 45 isn't less, and it stays a count.
  const held = countPieces(productLines)
  const isPrice = productLines.some(
    ({ unitPrice }) => unitPrice !== undefined && isLikelyPrice(pieces - 1, unitPrice),
  )
  return isPrice && held * 1.5 < pieces
}
