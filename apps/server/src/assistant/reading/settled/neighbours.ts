/** What a word is that could be several, by the words beside it: 28 behind a colour and before a count is a size. */

import type { Page } from '../page'
import { isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import type { ShopWords } from '../words/words'
import { nameWhoIsMeant } from './calledNames'
import { countOfEach } from './countedTogether'
import { joinProducts, meaning } from './joinProducts'
import { isLikelyAmount } from './knownAmount'
import { dropNamedAgain } from './namedAgain'
import { nameInFull } from './nameInFull'
import { partSize } from './numberedSizes'
import { namePriced } from './pricedNames'
import { partPrice } from './priceOfOne'
import { dropRefused } from './refusedSettings'
import { replaceRefused } from './refusedSpecs'
import { settleNumber } from './settleNumbers'
import { swapGoods } from './swappedGoods'

/**
 * Settles words that could be several things in one walk from the left, then hands the list
 * through passes that each need what the one before has made. In the walk a word sees the settled
 * words ahead of it and the still open ones behind it. Names come first, because numbers are read
 * by the goods they stand with. After the walk, products and counts are joined, swaps and refusals
 * resolved, names completed, and repeated names dropped last, when the full names are known.
 */
export function settleNeighbours(
  words: readonly SpokenWord[],
  known: ShopWords,
  page: Page,
): readonly SpokenWord[] {
  const settled: SpokenWord[] = []
  const named = namePriced(nameWhoIsMeant(words, page), known.products, page)
  for (const [index, word] of named.entries()) {
    const behind = named.slice(index + 1).filter(isSaid)
    const [next] = behind
    const before = settled.at(-1)?.kind
    // 周艳红 may be somebody whom nobody knows yet.
    const isOfName = before === 'partner' && word.kind === 'color' && word.text.length === 1
    if (isOfName) settled.push(meaning(word, { kind: 'unknown' }))
    else if (word.kind === 'count') {
      // A price hidden in the count is tried first; partSize hands back the word itself if there
      // is nothing to part.
      settled.push(...(partPrice(word, settled, { next, page }) ?? partSize(word, before, known)))
    } else if (word.kind !== 'number') settled.push(word)
    else {
      const isDescribing = named[index + 1]?.text === '的'
      // This has to happen before settleNumber, which is given the same list and would otherwise
      // still find the deed in it.
      if (isLikelyAmount(word.value, page)) priceCounted(settled)
      const isCountedNext = next?.kind === 'pause' && behind[1]?.kind === 'count'
      settled.push(settleNumber(word, { settled, next, isDescribing, isCountedNext, known, page }))
    }
  }
  const joined = countOfEach(joinProducts(settled, known.products), page)
  const { products } = known
  const whole = nameInFull(replaceRefused(dropRefused(swapGoods(joined, page)), page), products)
  return dropNamedAgain(whole, products)
}

/** "酒红那两件改七十": of pieces that were counted, it is the price that becomes another. */
function priceCounted(settled: SpokenWord[]): void {
  // Counted from the end: in "两件改" the deed comes first and the count second. Anything else said
  // between them leaves the deed as it is.
  const [deed, count] = settled.filter(isSaid).reverse()
  if (deed?.kind !== 'deed' || deed.deed !== 'set' || count?.kind !== 'count') return
  settled[settled.indexOf(deed)] = meaning(deed, { kind: 'filler' })
}
