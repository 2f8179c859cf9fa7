/** Suppliers correct a number with a stroke through it and the right one behind it. */

import type { Mark } from './ink'
import { mayBe } from './inkLetters'
import { edgesOf } from './letterFeatures'
import { judge, LETTERS } from './letterShapes'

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

/** Parts of its height: a stroke that ends with the digits runs through the middle, with little ink beside its ends. */
const MIDDLE = { highest: 0.3, lowest: 0.68 } as const
const BESIDE = 0.35
/** Of its own length. */
const STEEPEST = 0.5
/** How likely it is no letter: an 8 with so straight a waist surely is one. */
const NO_LETTER = 0.02
/** Their bars look like such strokes. */
const BARRED = ['4', '44'] as const

/** Whether a stroke runs straight through it, from its first to its last column. */
export function isRunThrough(mark: Mark): boolean {
  const { left, right } = edgesOf(mark.rows)
  const [length, height] = [right - left - 1, mark.rows.length]
  const columns = Array.from({ length: length + 1 }, (_, x) =>
    mark.rows.flatMap((row, y) => (row.includes(left + x) ? [y] : [])),
  )
  const isStroke = (from: number, to: number) => {
    const middle = (from + to) / 2 / height
    const isLevel = middle > MIDDLE.highest && middle < MIDDLE.lowest
    return (
      isLevel &&
      Math.abs(to - from) < length * STEEPEST &&
      columns.every((inked, x) => inked.includes(Math.round(from + ((to - from) * x) / length)))
    )
  }
  const [first = [], last = []] = [columns.at(0), columns.at(-1)]
  return (
    [columns.at(1), columns.at(-2)].every((inked = []) => inked.length < height * BESIDE) &&
    first.some((from) => last.some((to) => isStroke(from, to))) &&
    (judge([mark])[LETTERS.length] ?? 0) > NO_LETTER &&
    !BARRED.some((text) => mayBe(text, [mark], height))
  )
}
