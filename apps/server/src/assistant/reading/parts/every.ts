/** "每个码" and "三个色": all that the goods come in. Which these are is known with the goods. */

import type { Group, Specs } from './parts'

const EVERY = /^[每余]\d*$/

/** Stands for a colour or size until then; how many there are may have been said. */
export function everyOf(number?: number): string {
  return `每${number ?? ''}`
}

/** "其余三个码": those that don't stand there yet. */
export function everyOther(number?: number): string {
  return `余${number ?? ''}`
}

export function isEveryOther(value: string): boolean {
  return isEvery(value) && value.startsWith('余')
}

export function isEvery(value: string): boolean {
  return EVERY.test(value)
}

/** Nothing where another number of them was said. */
export function valuesOfEvery(
  value: string,
  own: readonly string[] | undefined,
): readonly string[] | undefined {
  const number = Number(value.slice(1)) || own?.length
  return own?.length === number ? own : undefined
}

export function hasEvery({ specs }: Pick<Group, 'specs'>): boolean {
  return specs.some(isOpen)
}

/** "三个码各三件"; but nine of "三个码九件" may be all of them, and those of "三个码一共九件" are. */
export function isCountOfEach({ specs, isEach, isSum, says }: Group): boolean {
  const isNumbered = specs.some((spec) => [...spec.colors, ...spec.sizes].some(isEveryOfNumber))
  return hasEvery({ specs }) && !isSum && (isEach === true || says === 'alike' || !isNumbered)
}

function isEveryOfNumber(value: string): boolean {
  return isEvery(value) && !isEveryOther(value) && value.length > 1
}

function isOpen({ colors, sizes }: Specs): boolean {
  return [...colors, ...sizes].some(isEvery)
}
