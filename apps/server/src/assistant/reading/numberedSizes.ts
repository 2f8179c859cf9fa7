/** Sizes that are numbers: 28 may also be a price, a count, or a part of one. */

import type { Page } from './page'
import type { SpokenWord } from './vocabulary'
import type { ShopWords } from './words'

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

/** "少一条28的" and "29也要一条", where the goods on the screen come in such sizes, and "黑色28换29" */
export function isNumberedSize(
  before: SpokenWord | undefined,
  settled: readonly SpokenWord[],
  page: Page,
): boolean {
  const sizes = settled.flatMap((word) => (word.kind === 'size' ? word.values : []))
  if (isSwap(before) && sizes.length > 0) return sizes.some(isNumber)
  return settled.every(({ kind }) => kind !== 'product') && hasNumberedSizes(page)
}

export function isSwap(word: SpokenWord | undefined): boolean {
  return word?.kind === 'deed' && word.text.startsWith('换')
}

function isNumber(size: string): boolean {
  return /^\d+$/.test(size)
}

function hasNumberedSizes({ context }: Page): boolean {
  const counted = 'counts' in context ? context.counts : []
  const lines = [...(context.productLines ?? []), ...(counted ?? [])]
  const cells = lines.flatMap(
    (line): readonly { readonly axis2Value: string }[] => line.cells ?? [],
  )
  return cells.some(({ axis2Value }) => isNumber(axis2Value))
}
