/** The number that a piece of ink most likely is, by all readings of it together with the shapes of its digits. */

import { around, type InkReader, type Mark, widen } from '../ink/ink'
import { MARGIN, STRETCHES } from '../ink/inkLetters'
import { compareWithInk } from '../ink/letterShapes'
import type { LineReading } from '../page/readings'

/** The signs that it is written with. */
const KINDS = {
  pieces: { signs: /[\d-]/, written: /^-?[1-9]\d*$/ },
  money: { signs: /[\d.-]/, written: /^-?[1-9]\d*(\.\d\d?)?$/ },
  code: {
    signs: /[\dA-HJ-NP-Z-]/,
    written: /^[A-Z\d][A-Z\d-]*\d/,
  },
} as const
/** How well its digits have to fit their ink, as a logarithm. */
const FIT = Math.log(0.1)
/** No ink fits worse: it may be that of another hand. */
const HARDLY = Math.log(0.0001)
/** Of each letter behind the first one, as a logarithm: a 5 is read as an S. */
const UNUSUAL = 2
/** How many times as likely as any other it has to be, as a logarithm. */
const CLEARLY = 4
/** Few right numbers are less likely, and most wrong ones are, as a logarithm. */
const DOUBTFUL = -1

interface LikelyNumber {
  readonly text: string
  /** The ink fits it, and no other is nearly as likely. */
  readonly isClear: boolean
  /** It may be wrong all the same. */
  readonly isDoubtful: boolean
}

/** Undefined where nothing like it was read. */
export async function findLikelyNumber(
  known: string,
  marks: readonly Mark[],
  kind: keyof typeof KINDS,
  { letterHeight, read }: InkReader,
): Promise<LikelyNumber | undefined> {
  const { signs, written } = KINDS[kind]
  const box = widen(around(marks), letterHeight * MARGIN)
  const readings: LineReading[] = []
  for (const stretch of STRETCHES) readings.push(await read(box, { expected: signs, stretch }))
  const fitOf = compareWithInk(marks, letterHeight, { digitsFrom: kind === 'code' ? 1 : 0 })
  const texts = [known, ...readings.map(({ text }) => text)]
  const mayBe = [...new Set(texts)]
    .filter((text) => written.test(text))
    .map((text) => {
      const read = readings.reduce((sum, own) => sum + own.likelihoodOf(text), 0) / readings.length
      const fit = Math.max(HARDLY, Math.log(fitOf(text)))
      return { text, fit, likelihood: read + fit - costOfLetters(text) }
    })
    .sort((a, b) => b.likelihood - a.likelihood)
  const [best, next] = mayBe
  if (!best) return undefined
  const isClear = best.fit >= FIT && (!next || best.likelihood - next.likelihood >= CLEARLY)
  return { text: best.text, isClear, isDoubtful: best.likelihood < DOUBTFUL }
}

/** Behind the first one: how much less likely a code is with them, as a logarithm. */
function costOfLetters(code: string): number {
  return code.slice(1).replace(/[^A-Z]/g, '').length * UNUSUAL
}
