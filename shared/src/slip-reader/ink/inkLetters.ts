/** What the ink tells of the letters in a text, whatever is read. */

import type { Box } from '../page/sheet'
import type { Mark } from './ink'
import { compareWithInk } from './letterShapes'
import { joinStacked } from './raisedDigits'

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
  return joinStacked(marks).filter(
    ({ left, right, top, bottom }) => Math.max(right - left, bottom - top) > letterHeight / 2,
  ).length
}
