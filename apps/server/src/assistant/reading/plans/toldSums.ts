/** What was said of all that stands there, beside how many there would be. */

import { isSameSpecValue } from '@corvane/shared/recognition'
import { clauseBefore, isDeed, isSaid } from '../parts/state'
import { denominationOf } from '../pieces'
import type { SpokenWord } from '../words/vocabulary'
import type { Piles } from './outcome'

/** "各补一件，凑七件": seven of something there must be in the end. */
export function isSumMissed(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const wholes = piles.map(({ of, list, before, after }) => ({ of, list, before, after }))
  return words.some((word, at) => {
    const next = words.slice(at + 1).find(isSaid)
    if (next?.kind !== 'count' || denominationOf(next.unit) !== 'piece' || next.unit === '打') {
      return false
    }
    const isSum = word.kind === 'total' || (isDeed(word, 'set') && /^[凑补加]/.test(word.text))
    // "加上M，凑五件": five in all, and not of those in M.
    const isOfSome = clauseBefore({ words, at }).some(({ kind }) => NAMING.includes(kind))
    const sums = sumsOf(isOfSome ? piles : wholes, word.kind === 'total')
    return isSum && !sums.has(next.quantity)
  })
}

export const NAMING: readonly SpokenWord['kind'][] = ['color', 'size', 'product', 'place']

/** Of each colour and size, each colour, each size, each of the goods, and all; also of what is added only. */
function sumsOf(piles: readonly Piles[], isOfAdded: boolean): ReadonlySet<number> {
  const sums = new Map<string, number>()
  for (const { of, axis1Value, axis2Value, before, after } of piles) {
    const names = [[of, axis1Value, axis2Value], [of, axis1Value], [of, '', axis2Value], [of], []]
    for (const name of names.map((each) => JSON.stringify(each))) {
      sums.set(name, (sums.get(name) ?? 0) + after)
      if (isOfAdded) sums.set(`+${name}`, (sums.get(`+${name}`) ?? 0) + after - before)
    }
  }
  return new Set(sums.values())
}

/** "都是L的，三条": what stands there in M doesn't stay beside them. */
export function isOfAllOther(words: readonly SpokenWord[], piles: readonly Piles[]): boolean {
  const [all, spec] = words.filter((word) => isSaid(word) && !isDeed(word, 'add'))
  if (all?.kind !== 'all' || (spec?.kind !== 'size' && spec?.kind !== 'color')) return false
  const isMeant = ({ axis1Value = '', axis2Value = '' }: Piles) =>
    spec.kind === 'color'
      ? isSameSpecValue(spec.value, axis1Value, 'color')
      : spec.values.some((value) => isSameSpecValue(value, axis2Value, 'size'))
  const isAdded = piles.some((pile) => pile.after > pile.before && isMeant(pile))
  const others = piles.filter((pile) => pile.before > 0 && pile.axis2Value && !isMeant(pile))
  return isAdded && others.length > 0 && others.every(({ before, after }) => after >= before)
}
