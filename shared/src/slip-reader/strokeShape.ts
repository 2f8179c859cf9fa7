/**
 * Whether a letter that was read explains all the ink of its mark. A one that touches its neighbour is no mark of its own,
 * and the reader drops it; a number that was crossed out is read as if it still stood.
 */

import { median } from './median'
import type { Box } from './sheet'
import { edgesOf, type InkRows, measureTangle } from './tangle'

export interface StrokeShape {
  readonly isCrossedOut: boolean
  readonly tangle: number
  /** On how many strokes it stands. */
  readonly feet: number
  /** Its head is a stroke across: a narrow 7 is no wider than a one. */
  readonly hasBar: boolean
  /** How much of its height its left end takes, and its right one: all of it for an upright stroke. */
  readonly ends: readonly [left: number, right: number]
}

/** Of whatever hand; an open four with its line across has the most. */
const MOST_TANGLED = [
  [2, 'CLOS'],
  [3, '0123569DEITUVWY'],
  [4, '7BGHJKMNPQRXZ'],
  [5, '48AF'],
] as const

/** Of the width of a mark: what juts out on either side. */
const TIP = 0.1
/** Of its height. */
const THIN_TIP = 0.46
const LEVEL = 0.25
const MIDDLE = { highest: 0.25, lowest: 0.82 } as const
/** Of its height, in width: a line through a digit reaches beyond it. */
const CROSSED = 0.8
/** A four has a line of its own. */
const CROSSED_FOUR = 1.15
const NARROW_FOUR = 0.75

/** The sides of a nought are round, but for a narrow one. */
const ROUND = 0.78
const NARROW = 0.68

export function isExplained(letter: string, mark: Box & StrokeShape): boolean {
  const [start, end] = mark.ends
  const shape = (mark.right - mark.left) / (mark.bottom - mark.top)
  const isCrossedOut = mark.isCrossedOut && (letter !== '4' || shape > CROSSED_FOUR)
  const hasStraightSide = letter === '0' && shape > NARROW && Math.max(start, end) >= ROUND
  const tangled = MOST_TANGLED.find(([, letters]) => letters.includes(letter))
  // A thick four has corners that look like ends.
  const corners = letter === '4' && shape < NARROW_FOUR ? 1 : 0
  const isTangled = tangled !== undefined && mark.tangle > tangled[0] + corners
  const isSeventeen = letter === '7' && mark.feet > 1
  return !isTangled && !isCrossedOut && !hasStraightSide && !isSeventeen
}

/** Of its height: the flag of a one begins narrower. Of its width: the bar of a 7, and its stem. */
const HEAD = 0.1
const BAR = 0.85
const STEM = 0.65
/** Of its height: a narrower mark is one stroke. */
const ONE_STROKE = 0.25

/** The ink of a mark row by row, each from left to right. */
export function shapeOf(rows: InkRows): StrokeShape {
  const lower = rows.slice(Math.ceil(rows.length / 2))
  const countStrokes = (row: readonly number[]) =>
    row.filter((x, at) => x - (row[at - 1] ?? -2) > 1).length
  const { left, right } = edgesOf(rows)
  const width = right - left
  const widthOf = (row: readonly number[]) => (row.at(-1) ?? 0) - (row[0] ?? 0) + 1
  const head = Math.max(...rows.slice(0, Math.ceil(rows.length * HEAD)).map(widthOf))
  const start = spanOf(rows, ([first = right]) => first < left + width * TIP)
  const end = spanOf(rows, (row) => (row.at(-1) ?? left) >= right - width * TIP)
  return {
    isCrossedOut: width >= rows.length * CROSSED && isLineAcross(start, end),
    hasBar:
      width > rows.length * ONE_STROKE &&
      head >= width * BAR &&
      median(lower.map(widthOf)) <= width * STEM,
    ends: [start.size, end.size],
    tangle: measureTangle(rows),
    feet: median(lower.map(countStrokes)),
  }
}

/** Parts of the height. */
interface Span {
  readonly size: number
  readonly middle: number
}

function spanOf(rows: InkRows, isIn: (row: readonly number[]) => boolean): Span {
  const own = rows.flatMap((row, y) => (isIn(row) ? [y] : []))
  const [top, bottom] = [(own[0] ?? 0) / rows.length, ((own.at(-1) ?? 0) + 1) / rows.length]
  return { size: bottom - top, middle: (top + bottom) / 2 }
}

/** It juts out on both sides at one height, and neither at the head nor at the foot. */
function isLineAcross(start: Span, end: Span): boolean {
  const highest = Math.min(start.middle, end.middle)
  return (
    Math.max(start.size, end.size) <= THIN_TIP &&
    Math.abs(start.middle - end.middle) <= LEVEL &&
    highest > MIDDLE.highest &&
    highest < MIDDLE.lowest
  )
}
