/** "两个包，26014和26067": goods that are counted together before they are named are as many of each. */

import { isForm, isSlip, isStocktake, type Page } from '../page'
import { isDeed, isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { meaning } from './joinProducts'

/** As if only their names had been said. */
export function countOfEach(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  if (isForm(page) || isSlip(page) || isStocktake(page)) return words
  const end = words.findIndex(({ kind }) => kind === 'pause')
  // Without a pause nothing is ahead, so the count cannot be found there and the words come back
  // unchanged.
  const ahead = words.slice(0, Math.max(end, 0))
  const named = words.slice(end).filter(({ kind }) => kind === 'product')
  const [count, each, another] = words.filter(({ kind }) => kind === 'count' || kind === 'counts')
  const counted = words.flatMap((word) =>
    word.kind === 'count' && word !== count ? word.quantity : [],
  )
  // Ahead of the pause only the count, a kind without a number and the listed deeds may stand; any
  // other said word stops this.
  const isAhead = ahead.every((word) => {
    const isKind = word.kind === 'product' && !word.number
    return !isSaid(word) || word === count || isKind || isDeed(word, ...COMING) || isMoved(word)
  })
  // "四件，26014和26067各两件"
  const isEach = words.some(({ kind }) => kind === 'each')
  // One piece for each name where no second count is said, the second count with 各, and otherwise
  // 0, which leaves the case to the sum below.
  const pieces = each?.kind === 'count' && isEach ? each.quantity : each ? 0 : 1
  const isEven = count?.kind === 'count' && count.quantity === named.length * pieces && !another
  // "三条裤子，26036白色28，26052杏色28两条"
  const sum = named.length - counted.length + counted.reduce((all, quantity) => all + quantity, 0)
  // Names without a count of their own are one piece: two names and a single "两条" give 2 - 1 + 2 =
  // 3, as in "三条裤子".
  const isSum = isEven || (count?.kind === 'count' && !isEach && count.quantity === sum)
  if (!isAhead || !count || !isSum || named.length < 2 || !ahead.includes(count)) return words
  // The count ahead becomes filler, so that it is not taken as goods besides those named.
  return words.map((word) =>
    ahead.includes(word) && !isMoved(word) ? meaning(word, { kind: 'filler' }) : word,
  )
}

const COMING = ['add', 'buy', 'sell', 'more'] as const

/** "退两条裙子": which way they go holds for all of them. */
function isMoved(word: SpokenWord): boolean {
  return isDeed(word, 'giveBack', 'takeOut', 'send')
}
