/** Suppliers correct a number with a stroke through it and the right one behind it. */

import type { Mark } from './ink'
import { edgesOf } from './letterFeatures'
import { judge, LETTERS } from './letterShapes'

/** How likely it is no letter; few letters seem so. */
const NO_LETTER = 0.4

/** Whether a straight stroke runs from its first column to its last, and it looks like no letter any more. */
export function isStruckOut(mark: Mark, letterHeight: number): boolean {
  const { rows } = mark
  const { left, right } = edgesOf(rows)
  const length = right - left - 1
  const inkedAt = (x: number) => rows.flatMap((row, y) => (row.includes(x) ? [y] : []))
  const isStroke = (from: number, to: number) =>
    Array.from({ length }, (_, x) => Math.round(from + ((to - from) * x) / length)).every((y, x) =>
      rows[y]?.includes(left + x),
    )
  return (
    // A minus is nothing but a stroke.
    rows.length > letterHeight / 2 &&
    inkedAt(left).some((from) => inkedAt(right - 1).some((to) => isStroke(from, to))) &&
    (judge([mark])[LETTERS.length] ?? 0) > NO_LETTER
  )
}
