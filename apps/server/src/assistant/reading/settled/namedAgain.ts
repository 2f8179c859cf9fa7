/** "拿一条26022黑色L，裙子算两百": the price is that of the one that was just named, and no other skirt comes in. */

import { splitClauses } from '../parts/clauses'
import { isSaid, type WordOf } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { isCalled, type ProductWords } from '../words/words'
import { meaning } from './joinProducts'

/**
 * Turns a repeated name into filler where its clause adds nothing but a price, so that no second
 * product is read from it. Clauses are looked at one by one, and each such name is compared with
 * the products said before it in the whole sentence. The word is replaced in place, so the price
 * behind it stays.
 */
const OF_PRICES: readonly SpokenWord['kind'][] = ['yuan', 'number', 'percent', 'dearer', 'settles']

export function dropNamedAgain(
  words: readonly SpokenWord[],
  products: readonly ProductWords[],
): readonly SpokenWord[] {
  const titleOf = ({ number, name = '' }: WordOf<'product'>) =>
    products.find((each) => number && each.number === number)?.name ?? name
  const again: readonly SpokenWord[] = splitClauses(words).flatMap((clause) => {
    const [word, ...price] = clause.filter(isSaid)
    const isPriceOnly = price.length > 0 && price.every(({ kind }) => OF_PRICES.includes(kind))
    if (word?.kind !== 'product' || word.number || !isPriceOnly) return []
    const { name = '' } = word
    // Position in the sentence decides, since a clause doesn't know its index in words.
    const before = words.filter(({ from }) => from < word.from)
    const [last, ...others] = before.filter((each) => each.kind === 'product').reverse()
    const isLast = last !== undefined && isCalled(titleOf(last), name)
    // With two skirts named before, 裙子 could be either, so it stays.
    return isLast && !others.some((each) => isCalled(titleOf(each), name)) ? [word] : []
  })
  return words.map((word) => (again.includes(word) ? meaning(word, { kind: 'filler' }) : word))
}
