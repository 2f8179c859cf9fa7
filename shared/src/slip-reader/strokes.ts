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

export function isStroke(text: string): boolean {
  return STROKES.has(text)
}

export function isOfCounts(name: string): boolean {
  return name === '数量' || isPurchaseOcrSizeMatrixHeader(name)
}

/** A stroke may also mean none: it is a one where only then the line adds up. */
export function readStrokes(line: readonly string[], names: readonly string[]): readonly string[] {
  if (addsUp(line, names)) return line
  const readings = line.reduce<readonly (readonly string[])[]>(
    (begun, text, column) => {
      const ones = isOfCounts(names[column] ?? '') ? STROKES.get(text) : undefined
      const texts = ones === undefined ? [text] : [text, ones]
      return begun.flatMap((start) => texts.map((end) => [...start, end]))
    },
    [[]],
  )
  const [right, ...others] = readings.filter((reading) => addsUp(reading, names))
  return right && others.length === 0 ? right : line
}
