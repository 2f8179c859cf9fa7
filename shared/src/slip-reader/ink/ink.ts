/** Where something is written on a line of the paper, whether or not the reader has found text there. */

import { median } from '../page/median'
import type { Picture } from '../page/picture'
import type { ReadBox } from '../page/readings'
import type { Box, Sheet } from '../page/sheet'
import type { Inked } from './letterFeatures'
import { eraseRules, type Strip } from './ruledLines'

/** Of the difference between paper and ink: writing is rarely fainter elsewhere on the slip. */
const FAINTEST = 0.45
/** Of a line's height: dots, and what is left of ruled lines, stay below. */
const SMALLEST_MARK = 0.3
/** Of a line's height: letters of one text stand closer together. */
const WIDEST_GAP = 0.45
/** Of a line's height: a thin stroke that is higher is what is left of a rule. */
const HIGHEST = 1.8
/** Of all light on a line: below it is ink, above it paper. */
const DARKEST = 0.05
const PAPER = 0.7
/** Paper isn't quite even. */
const FAINTEST_EVER = 20
/** Pixels: what is left beside an erased rule is thinner. */
const THINNEST = 3
/** Pixels: a pen stroke on a small photo. Beside a rule it may be a piece of it. */
const THINNEST_STROKE = 2
const BESIDE = 4
/** Of the pen's breadth: a thinner stroke that lies is what is left of a faint rule. */
const FAINT_RULE = 0.5

export interface Group extends Box {
  /** Between which ruled lines it stands: what is in one cell has the same. */
  readonly cell: number
}

export interface Mark extends Group, Inked {}

export interface Ink {
  /** From left to right. */
  readonly marks: readonly Mark[]
  /** Where ruled lines part the columns. */
  readonly rules: readonly number[]
  /** How high long strokes lie: ruled lines, and those that strike out a whole line. */
  readonly lying: readonly number[]
}

/** Stands for what can't be read: the user is asked for it. */
export const UNREAD = '?'

/** What is known of the slip whose ink is read. */
export interface InkReader {
  readonly letterHeight: number
  readonly findInk: (area: Box) => Ink
  readonly read: ReadBox
}

export function findInk(
  picture: Picture,
  sheet: Pick<Sheet, 'toPhoto'>,
  area: Box,
  letterHeight: number,
): Ink {
  // A ruled line that leans out of the area would be taken for a stroke.
  const margin = letterHeight / 2
  const wider = { ...area, top: area.top - margin, bottom: area.bottom + margin }
  const strip = cutStrip(picture, sheet, wider, letterHeight)
  const { rules, lying } = eraseRules(strip, letterHeight)
  const isBesideRule = ({ left, right }: Box) =>
    rules.some((x) => x > left - BESIDE && x < right + BESIDE)
  const found = connectInk(strip)
  const thinnestLying = breadthOfPen(found) * FAINT_RULE
  const marks = found
    .filter((mark) => {
      const { left, right, top, bottom } = mark
      const [width, height, middle] = [right - left, bottom - top, (top + bottom) / 2]
      const isThin = rules.length === 0 || (height > width && !isBesideRule(mark))
      return (
        Math.max(width, height) >= letterHeight * SMALLEST_MARK &&
        Math.min(width, height) >= (isThin ? THINNEST_STROKE : THINNEST) &&
        (height > width || thicknessOf(mark) >= thinnestLying) &&
        (height < letterHeight * HIGHEST || width > letterHeight * SMALLEST_MARK) &&
        middle > area.top &&
        middle < area.bottom
      )
    })
    .sort((a, b) => a.left - b.left)
  // A stroke on a rule belongs to the text that runs up to it.
  const textOf = (mark: Box, at: number) => {
    const isOnRule = rules.some((x) => x > mark.left && x < mark.right)
    const before = isOnRule && marks[at - 1]
    return before && mark.left - before.right < letterHeight * WIDEST_GAP ? before : mark
  }
  return {
    marks: marks.map((mark, at) => ({ ...mark, cell: cellOf(textOf(mark, at), rules) })),
    rules,
    lying,
  }
}

/** Of a stroke that lies, however it leans. */
function thicknessOf({ rows, left, right }: Inked): number {
  return rows.reduce((sum, row) => sum + row.length, 0) / (right - left)
}

/** By its upright strokes; 0 where there are none. */
function breadthOfPen(marks: readonly Inked[]): number {
  const upright = marks.filter(({ left, right, top, bottom }) => bottom - top > right - left)
  const isEnd = (x: number, at: number, row: readonly number[]) => row[at + 1] !== x + 1
  return median(
    upright.flatMap(({ rows }) =>
      rows.flatMap((row) => {
        const ends = row.flatMap((x, at) => (isEnd(x, at, row) ? [at] : []))
        return ends.map((end, place) => end - (ends[place - 1] ?? -1))
      }),
    ),
  )
}

/** The same for all that stands between the same ruled lines. */
export function cellOf({ left, right }: Pick<Box, 'left' | 'right'>, rules: readonly number[]) {
  return rules.filter((x) => x < (left + right) / 2).length
}

/** Marks that stand together are one text. */
export function groupMarks(marks: readonly Group[], letterHeight: number): readonly Group[] {
  const texts: Group[] = []
  for (const mark of marks) {
    const last = texts.at(-1)
    const isNear = last && mark.left - last.right < letterHeight * WIDEST_GAP
    if (isNear && mark.cell === last.cell) {
      texts[texts.length - 1] = { ...around([last, mark]), cell: last.cell }
    } else texts.push(mark)
  }
  return texts
}

export function around(boxes: readonly Box[]): Box {
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    right: Math.max(...boxes.map(({ right }) => right)),
    top: Math.min(...boxes.map(({ top }) => top)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
  }
}

export function widen({ left, right, top, bottom }: Box, margin: number): Box {
  return {
    left: left - margin,
    right: right + margin,
    top: top - margin,
    bottom: bottom + margin,
  }
}

/** The paper is lit unevenly: each piece is compared with its own surroundings. */
function cutStrip(
  picture: Picture,
  { toPhoto }: Pick<Sheet, 'toPhoto'>,
  area: Box,
  letterHeight: number,
): Strip {
  const width = Math.max(1, Math.round(area.right - area.left))
  const height = Math.max(1, Math.round(area.bottom - area.top))
  const light = new Uint8Array(width * height)
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const { x, y } = toPhoto({ x: area.left + column + 0.5, y: area.top + row + 0.5 })
      const [left, top] = [Math.floor(x), Math.floor(y)]
      const isInside = left >= 0 && top >= 0 && left < picture.width && top < picture.height
      const pixel = (top * picture.width + left) * 4
      const { data } = picture
      // Coloured ink is dark in one colour at least.
      light[row * width + column] = isInside
        ? Math.min(data[pixel] ?? 255, data[pixel + 1] ?? 255, data[pixel + 2] ?? 255)
        : 255
    }
  }
  const isInk = new Uint8Array(width * height)
  const darkest = valueAt(light, DARKEST)
  const step = Math.max(8, Math.round(letterHeight * 2))
  for (let left = 0; left < width; left += step) {
    const right = Math.min(width, left + step)
    const own = new Uint8Array((right - left) * height)
    for (let row = 0; row < height; row++) {
      own.set(light.subarray(row * width + left, row * width + right), row * (right - left))
    }
    const paper = valueAt(own, PAPER)
    const limit = paper - Math.max(FAINTEST_EVER, (paper - darkest) * FAINTEST)
    for (let row = 0; row < height; row++) {
      for (let at = row * width + left; at < row * width + right; at++) {
        if ((light[at] ?? 255) < limit) isInk[at] = 1
      }
    }
  }
  return { ...area, width, height, isInk }
}

/** Of all values so many are lower. */
function valueAt(values: Uint8Array, share: number): number {
  const counts = new Uint32Array(256)
  for (const value of values) counts[value] = (counts[value] ?? 0) + 1
  let left = Math.floor(values.length * share)
  return counts.findIndex((count) => {
    left -= count
    return left < 0
  })
}

function connectInk({ left, top, width, height, isInk }: Strip): readonly Inked[] {
  const marks: Inked[] = []
  for (let start = 0; start < isInk.length; start++) {
    if (isInk[start] !== 1) continue
    const open = [start]
    const rows: number[][] = []
    isInk[start] = 0
    const mark = { left: width, right: 0, top: height, bottom: 0 }
    for (let at = open.pop(); at !== undefined; at = open.pop()) {
      const x = at % width
      const y = (at - x) / width
      const row = rows[y]
      if (row) row.push(x)
      else rows[y] = [x]
      mark.left = Math.min(mark.left, x)
      mark.right = Math.max(mark.right, x + 1)
      mark.top = Math.min(mark.top, y)
      mark.bottom = Math.max(mark.bottom, y + 1)
      for (let row = Math.max(0, y - 1); row <= Math.min(height - 1, y + 1); row++) {
        for (let column = Math.max(0, x - 1); column <= Math.min(width - 1, x + 1); column++) {
          const next = row * width + column
          if (isInk[next] !== 1) continue
          isInk[next] = 0
          open.push(next)
        }
      }
    }
    const own = rows.slice(mark.top, mark.bottom).map((row) => row.sort((a, b) => a - b))
    marks.push({
      rows: own,
      left: left + mark.left,
      right: left + mark.right,
      top: top + mark.top,
      bottom: top + mark.bottom,
    })
  }
  return marks
}
