/** Suppliers correct a number with a stroke through it and the right one behind it. */

import { edgesOf, type Inked } from './letterFeatures'

/** Of the height of what it crosses. */
const MIDDLE = { highest: 0.3, lowest: 0.6 } as const
/** Of its own length: a one leans further. */
const STEEPEST = 0.4
/** Of that height: where the stroke sticks out, there is no more ink than its own. */
const THICKEST = 0.35
/** The bar of a 4 runs from side to side, too, but on the left nothing stands below it. */
const LEFT = 0.3
const BELOW = 0.15

/** Whether a stroke runs through the middle of a number, and out of it on both sides. */
export function isStruckOut({ rows }: Inked): boolean {
  const { left, right } = edgesOf(rows)
  const [width, height] = [right - left, rows.length]
  const columns = Array.from({ length: width }, (_, x) =>
    rows.flatMap((row, y) => (row.includes(left + x) ? [y] : [])),
  )
  const [first = [], second = []] = columns
  const [beforeLast = [], last = []] = columns.slice(-2)
  if (Math.max(second.length, beforeLast.length) > height * THICKEST) return false
  return first.some((from) =>
    last.some((to) => {
      const lineAt = (x: number) => Math.round(from + ((to - from) * x) / (width - 1))
      const middle = (from + to) / 2 / height
      return (
        middle > MIDDLE.highest &&
        middle < MIDDLE.lowest &&
        Math.abs(to - from) < width * STEEPEST &&
        columns.every((column, x) => column.includes(lineAt(x))) &&
        columns
          .slice(0, width * LEFT)
          .some((column, x) => column.some((y) => y > lineAt(x) + height * BELOW))
      )
    }),
  )
}
