/** Suppliers correct a number with a stroke through it and the right one behind it. */

import type { Mark } from './ink'
import { mayBe } from './inkLetters'
import { edgesOf } from './letterFeatures'

/** Parts of its height: where the stroke sticks out there is no other ink, and both ends lie about the middle. */
const END = 0.1
const THICKEST = 0.25
const FARTHEST = 0.3
/** Pens strike out upwards. A 2 and a 7 also have thin ends, but the right one far below the left. */
const RISE = { least: -0.2, most: 0.7 } as const
/** They have such a stroke of their own. */
const ALIKE = ['4', '5'] as const

/** Whether a stroke sticks out of it on both sides. */
export function isStruckOut(mark: Mark): boolean {
  const { rows } = mark
  const { left, right } = edgesOf(rows)
  const breadth = Math.max(2, Math.round(rows.length * END))
  const endAt = (from: number) => {
    const inked = rows.flatMap((row, y) =>
      row.some((x) => x >= from && x < from + breadth) ? [y / rows.length] : [],
    )
    const [top = 0, bottom = 0] = [inked[0], inked.at(-1)]
    return { middle: (top + bottom) / 2, thickness: bottom - top }
  }
  const [start, end] = [endAt(left), endAt(right - breadth)]
  const rise = start.middle - end.middle
  return (
    Math.max(start.thickness, end.thickness) < THICKEST &&
    Math.abs((start.middle + end.middle - 1) / 2) < FARTHEST &&
    rise > RISE.least &&
    rise < RISE.most &&
    !ALIKE.some((letter) => mayBe(letter, [mark], rows.length))
  )
}
