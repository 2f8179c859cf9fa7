/** Ones written by hand: the model takes upright strokes that stand alone for lying ones. */

import { isOfCounts } from '../../recognition/slips/slipFields'
import { mayBeDitto } from '../../recognition/slips/slipLines'
import { addsUp } from '../cells/lineSums'
import type { Box } from '../page/sheet'
import { toAscii } from '../table/spelling'

const STROKES: ReadonlyMap<string, string> = new Map([
  ['-', '1'],
  ['一', '1'],
  ['—', '1'],
  ['=', '11'],
  ['二', '11'],
  ['三', '111'],
])

/** Of a letter's height. */
const UPRIGHT = 0.6
/** Of its own height: a slash, which means none, leans further, and two ones that touch are wider. */
const LEANING = 0.25
/** Of its own length. */
const LYING = 0.35

/** Ditto marks are lower than digits, and lean further. Of a letter's height, and of their own. */
const LOW_PAIR = { highest: 0.8, widest: 0.7 } as const
/** Of a letter's height: spots are smaller. */
const STROKE = 0.4
const WIDEST = 0.4

/** Only the marks on the paper tell ones from dashes. Undefined where they are neither. */
export function readShape(marks: readonly Box[], letterHeight: number): string | undefined {
  const shapes = marks.map(({ left, right, top, bottom }) => {
    const [width, height] = [right - left, bottom - top]
    if (height >= letterHeight * UPRIGHT && width <= height * LEANING) return '1'
    return height <= width * LYING ? '-' : ''
  })
  const [first = ''] = shapes
  const isRead = first !== '' && shapes.every((shape) => shape === first)
  return isRead ? (first === '1' ? shapes.join('') : first) : undefined
}

/** Two strokes are a ditto mark, or eleven: also beside a spot, and where the finder has overlooked them. */
export function readPair(
  text: string,
  marks: readonly Box[],
  letterHeight: number,
): string | undefined {
  const strokes = marks
    .map(({ left, right, top, bottom }) => ({ width: right - left, height: bottom - top }))
    .filter(({ width, height }) => Math.max(width, height) > letterHeight * STROKE)
  const isRead = mayBeDitto(toAscii(text).replace(/[.,'·-]+$/, ''))
  const isLow = strokes.every(({ height }) => height < letterHeight * LOW_PAIR.highest)
  const widest = isRead ? 1 : isLow ? LOW_PAIR.widest : WIDEST
  const isPair =
    strokes.length === 2 &&
    strokes.every(({ width, height }) => width < height * widest) &&
    // Small digits are low, too.
    (isRead || !/\d/.test(text))
  return isPair ? (isLow ? '〃' : '11') : undefined
}

export function isStroke(text: string): boolean {
  return STROKES.has(text)
}

/** Each doubles the readings to try; a line of so many dashes has none of these sizes. */
const MOST_STROKES = 6

/** A stroke may also mean none: it is a one where only then the line adds up. */
export function readStrokes(line: readonly string[], names: readonly string[]): readonly string[] {
  const ones = line.map((text, column) =>
    isOfCounts(names[column] ?? '') ? STROKES.get(text) : undefined,
  )
  const count = ones.filter(Boolean).length
  if (count === 0 || count > MOST_STROKES || addsUp(line, names)) return line
  const readings = line.reduce<readonly (readonly string[])[]>(
    (begun, text, column) => {
      const one = ones[column]
      const texts = one === undefined ? [text] : [text, one]
      return begun.flatMap((start) => texts.map((end) => [...start, end]))
    },
    [[]],
  )
  const [right, ...others] = readings.filter((reading) => addsUp(reading, names))
  return right && others.length === 0 ? right : line
}
