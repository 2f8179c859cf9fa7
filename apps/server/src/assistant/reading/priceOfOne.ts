/** "米色XL五件，五十一件": whoever has counted names the price of one. */

import type { SpokenWord } from './vocabulary'

type CountWord = Extract<SpokenWord, { readonly kind: 'count' }>

export function partPrice(
  word: CountWord,
  settled: readonly SpokenWord[],
  next: SpokenWord | undefined,
): readonly SpokenWord[] | undefined {
  // Without fillers, the last two words are reversed, so the pause comes first and the count ahead
  // of it second.
  const [pause, counted] = settled
    .filter(({ kind }) => kind !== 'filler')
    .slice(-2)
    .reverse()
  const isAlone = pause?.kind === 'pause' && (!next || next.kind === 'pause')
  const isPriced = isAlone && counted?.kind === 'count' && counted.unit === word.unit
  // "五十一件" after "五件，" is 51 by its count, but is split into the number 50 ("五十") and one piece
  // ("一件"), which meet at middle, two characters before the end.
  const isOfOne = word.quantity > 10 && /十一\D$/.test(word.text)
  if (!isPriced || !isOfOne) return undefined
  const middle = word.to - 2
  const text = word.text.slice(0, -2)
  return [
    { kind: 'number', value: word.quantity - 1, text, from: word.from, to: middle },
    { ...word, quantity: 1, text: word.text.slice(-2), from: middle },
  ]
}
