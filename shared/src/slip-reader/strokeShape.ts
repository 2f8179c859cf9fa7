/** Tells ones from sevens by their ink: some hands write them nearly alike. */

import { median } from './median'

/** The ink row by row, each from left to right. */
export type InkRows = readonly (readonly number[])[]

/** Of its height: the flag of a one begins narrower. Of its width: the bar of a 7, and its stem. */
const HEAD = 0.1
const BAR = 0.85
const STEM = 0.65
/** Of its height: a narrower mark is one stroke. */
const ONE_STROKE = 0.25
/** Of its height: no pen is so broad. */
const THICK = 0.3
/** Of its height, between a quarter and three quarters of its width: the head of a 7 is level. */
const RISE = 0.12

/** Of its height: how far a straight stroke strays. Of its usual breadth: how broad it is anywhere. */
const BEND = 0.1
const EVEN = 1.8
/** Of its height: pens leave gaps. */
const OPEN = 0.1

/** Its head is a stroke across: a narrow 7 is no wider than a one. */
export function hasBar(rows: InkRows): boolean {
  const { left, right } = edgesOf(rows)
  const width = right - left
  const widthOf = (row: readonly number[]) => (row.at(-1) ?? 0) - (row[0] ?? 0) + 1
  const head = Math.max(...rows.slice(0, Math.ceil(rows.length * HEAD)).map(widthOf))
  const lower = rows.slice(Math.ceil(rows.length / 2))
  return (
    width > rows.length * ONE_STROKE &&
    head >= width * BAR &&
    median(lower.map(widthOf)) <= width * STEM
  )
}

/** Its head rises from the left: a one with a long flag is as wide as a 7. */
export function hasFlag(rows: InkRows): boolean {
  const { left, right } = edgesOf(rows)
  const topAt = (share: number) => {
    const column = Math.round(left + share * (right - left - 1))
    return rows.findIndex((row) => row.includes(column))
  }
  return topAt(0.25) - topAt(0.75) > rows.length * RISE
}

/** Two upright strokes that touch are as high as a one, but thicker. */
export function isThick(rows: InkRows): boolean {
  return median(rows.map((row) => row.length)) > rows.length * THICK
}

/** One stroke from top to bottom, upright or leaning. */
export function isStraight(rows: InkRows): boolean {
  const widths = rows.map((row) => (row.at(-1) ?? 0) - (row[0] ?? 0) + 1)
  const middles = rows.map((row) => ((row[0] ?? 0) + (row.at(-1) ?? 0)) / 2)
  const [first = 0, last = 0] = [middles[0], middles.at(-1)]
  const bend = Math.max(
    ...middles.map((own, y) => Math.abs(own - first - ((last - first) * y) / (rows.length - 1))),
  )
  // An 8 is as even, but open inside.
  const open = rows.filter((row, y) => row.length < (widths[y] ?? 0)).length
  return (
    open < rows.length * OPEN &&
    Math.abs(last - first) < rows.length &&
    bend < rows.length * BEND &&
    Math.max(...widths) < median(widths) * EVEN &&
    !isThick(rows)
  )
}

/** Between which columns it lies. */
export function edgesOf(rows: InkRows): { readonly left: number; readonly right: number } {
  let [left, right] = [Number.POSITIVE_INFINITY, 0]
  for (const row of rows) {
    left = Math.min(left, row[0] ?? left)
    right = Math.max(right, (row.at(-1) ?? -1) + 1)
  }
  return { left, right }
}
