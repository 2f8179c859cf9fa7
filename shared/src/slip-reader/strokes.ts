/** Ones written by hand: the model takes upright strokes that stand alone for lying ones. */

import { isPurchaseOcrSizeMatrixHeader } from '../recognition/slips/slipColumns'
import { addsUp } from './lineSums'

const STROKES: ReadonlyMap<string, string> = new Map([
  ['-', '1'],
  ['一', '1'],
  ['—', '1'],
  ['=', '11'],
  ['二', '11'],
  ['三', '111'],
])

/** What is kept of an uncertain text: strokes, of which the sums of their line tell what they are. */
export function keepStrokes(text: string): string | undefined {
  if (/^[1lI|]{1,3}$/.test(text)) return ['-', '=', '三'][text.length - 1]
  return STROKES.has(text) ? text : undefined
}

export function isOfCounts(name: string): boolean {
  return name === '数量' || isPurchaseOcrSizeMatrixHeader(name)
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
