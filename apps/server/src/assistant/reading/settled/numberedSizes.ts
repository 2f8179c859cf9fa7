/** Sizes that are numbers: 28 may also be a price, a count, or a part of one. */

import { isPurchase, isStocktake, type Page } from '../page'
import type { SpokenWord } from '../words/vocabulary'
import { isCalled, type ShopWords } from '../words/words'
import { isLikelyPrice } from './knownAmount'

type CountWord = Extract<SpokenWord, { readonly kind: 'count' }>

/** "黑色282条" are two in size 28. */
export function partSize(
  word: CountWord,
  before: SpokenWord['kind'] | undefined,
  known: ShopWords,
): readonly SpokenWord[] {
  const [, size = '', count = '', unit = ''] = /^(\d\d)(\d)(\D)$/.exec(word.text) ?? []
  if (before !== 'color' || !known.sizes.includes(size) || count === '0') return [word]
  const middle = word.from + size.length
  return [
    { kind: 'size', values: [size], text: size, from: word.from, to: middle },
    { ...word, quantity: Number(count), text: count + unit, from: middle },
  ]
}

interface Surroundings {
  /** The words before it. */
  readonly settled: readonly SpokenWord[]
  readonly next: SpokenWord | undefined
  /** "28，四条" */
  readonly isCountedNext: boolean
  readonly known: ShopWords
  readonly page: Page
}

/** "少一条28的" and "29也要一条", where the goods that are spoken of come in such sizes, and "黑色28换29" */
export function isNumberedSize(
  size: string,
  before: SpokenWord | undefined,
  { settled, next, isCountedNext, known, page }: Surroundings,
): boolean {
  const sizes = settled.flatMap((word) => (word.kind === 'size' ? word.values : []))
  if (isSwap(before) && sizes.length > 0) return sizes.some(isNumber)
  const named = settled.filter((word) => word.kind === 'product').at(-1)
  if (!named) return hasNumberedSizes(page)
  // "藏青30", at the end: so many may have come in, or were counted.
  const isListed = before?.kind === 'joint' || before?.kind === 'size'
  const isEnd = (!next || next.kind === 'pause') && !isListed
  if (isEnd && !isCountedNext && (isPurchase(page) || isStocktake(page))) return false
  return known.products.some((product) => {
    const { number, name, price } = product
    const isMeant = named.number ? number === named.number : isCalled(name, named.name ?? '')
    const isPrice = price !== undefined && isLikelyPrice(Number(size), price)
    return isMeant && product.sizes?.includes(size) && !isPrice
  })
}

export function isSwap(word: SpokenWord | undefined): boolean {
  return word?.kind === 'deed' && word.text.startsWith('换')
}

function isNumber(size: string): boolean {
  return /^\d+码?$/.test(size)
}

function hasNumberedSizes({ context }: Page): boolean {
  const counted = 'counts' in context ? context.counts : []
  const lines = [...(context.productLines ?? []), ...(counted ?? [])]
  const cells = lines.flatMap(
    (line): readonly { readonly axis2Value: string }[] => line.cells ?? [],
  )
  return cells.some(({ axis2Value }) => isNumber(axis2Value))
}
