/** What the ink tells of the letters in a text, whatever is read. */

import type { Mark } from './ink'
import { compareWithInk } from './letterShapes'
import { joinStacked } from './raisedDigits'
import type { Box } from './sheet'

/** Of a letter's height, around the ink. */
export const MARGIN = 0.25
/** Wide letters are dropped less easily. */
export const STRETCHES = [1.5, 2, 1] as const
/** How badly letters fit their ink where that speaks against them. */
const UNFIT = 0.5

/** Whether the ink may be what was read. */
export function mayBe(text: string, marks: readonly Mark[], letterHeight: number): boolean {
  return compareWithInk(marks, letterHeight, { enough: UNFIT })(text) >= UNFIT
}

/** At least so many: some touch each other, and a decimal point is none. */
export function countLetters(marks: readonly Box[], letterHeight: number): number {
  return sizesOfLetters(marks, letterHeight).length
}

export function sizesOfLetters(marks: readonly Box[], letterHeight: number) {
  return joinStacked(marks)
    .map(({ left, right, top, bottom }) => ({ width: right - left, height: bottom - top }))
    .filter(({ width, height }) => Math.max(width, height) > letterHeight / 2)
}
