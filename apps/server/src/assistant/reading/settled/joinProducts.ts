/** A number and a name that stand together are one product: "26011圆领T恤". */

import type { ScreenWord, SpokenWord } from '../words/vocabulary'
import { isCalled, type ProductWords } from '../words/words'

type ProductWord = Extract<SpokenWord, { readonly kind: 'product' }>

/** "K950牛仔外套" and "K400白色连衣裙" name one product by its number and its name. */
export function joinProducts(
  words: readonly SpokenWord[],
  products: readonly ProductWords[],
): readonly SpokenWord[] {
  const joined: SpokenWord[] = []
  for (const each of words) {
    const isNumber = each.kind === 'itemNumber'
    const word = isNumber ? meaning(each, { kind: 'product', number: each.number }) : each
    const last = joined.map(({ kind }) => kind !== 'color').lastIndexOf(true)
    const before = joined[last]
    const isOne = word.kind === 'product' && before?.kind === 'product'
    const isNext = last === joined.length - 1
    // Behind a colour stands only the name that a number still lacks.
    if (!isOne || (before.number && word.number) || (!isNext && (word.number || before.name))) {
      joined.push(word)
      continue
    }
    if (isNext && isPair(before, word, products)) {
      joined.push({ kind: 'joint', text: '', from: word.from, to: word.from }, word)
      continue
    }
    const whole = nameWhole(before, word, products)
    if (isNext) {
      const place = { text: before.text + word.text, from: before.from, to: word.to }
      joined[last] = { ...whole, ...place }
    } else {
      const isFitting = whole.kind === 'product'
      if (isFitting) joined[last] = meaning(before, whole)
      joined.push(meaning(word, { kind: isFitting ? 'filler' : 'unknown' }))
    }
  }
  return joined
}

const GARMENT = /(?:[衫裤裙恤衣套包]|[裤裙]子)$/

/** "衬衫裤子都不要了": two of the goods, unless something is called so. */
function isPair(first: ProductWord, second: ProductWord, products: readonly ProductWords[]) {
  const names = [first.name ?? '', second.name ?? '']
  const isNumbered = first.number !== undefined || second.number !== undefined
  const isKnown = products.some(({ name }) => isCalled(name, names.join('')))
  return !isNumbered && !isKnown && names.every((name) => GARMENT.test(name))
}

/** "26011圆领T恤" is 26011; where that is a T-shirt, 26011外套 is nothing. */
function nameWhole(
  first: ProductWord,
  second: ProductWord,
  products: readonly ProductWords[],
): Extract<ScreenWord, { readonly kind: 'product' }> | { readonly kind: 'unknown' } {
  const number = first.number ?? second.number
  const names = [first.name ?? '', second.name ?? '']
  const isKnown = (each: string) => products.some((product) => isCalled(product.name, each))
  // "衬衫，格纹的"
  const name =
    [names, [...names].reverse()].map((each) => each.join('')).find(isKnown) ?? names.join('')
  const known = products.filter((product) => number && product.number === number)
  const isGarment = first.isGarment === true || second.isGarment === true
  if (known.length === 0) return { kind: 'product', number, name, isGarment }
  const isFitting = known.some((product) => isCalled(product.name, name))
  return isFitting ? { kind: 'product', number, isGarment } : { kind: 'unknown' }
}

/** The word with another sense. */
export function meaning(
  word: SpokenWord,
  meant: ScreenWord | { readonly kind: 'unknown' },
): SpokenWord {
  const { text, from, to } = word
  return { ...meant, text, from, to }
}
