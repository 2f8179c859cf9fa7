/** The number that a piece of ink most likely is, by all readings of it together with the shapes of its digits. */

import { MARGIN, STRETCHES } from './agreement'
import { around, type InkReader, type Mark, widen } from './ink'
import { compareWithInk } from './letterShapes'
import type { LineReading } from './readings'

/** The signs that it is written with, and how many times as likely as any other it has to be, as a logarithm. */
const KINDS = {
  pieces: { signs: '0123456789', clearly: 4 },
  money: { signs: '0123456789.', clearly: 3 },
} as const
/** How well its digits have to fit their ink, as logarithms. */
const FIT = Math.log(0.1)
const HARDLY = Math.log(0.0001)
/** Of all readings, with the one that is known. */
const FEWEST_READINGS = 2
const NUMBER = /^[1-9]\d*(\.\d\d?)?$/

/** Undefined where another is nearly as likely. */
export async function findLikelyNumber(
  known: string,
  marks: readonly Mark[],
  kind: keyof typeof KINDS,
  { letterHeight, read }: InkReader,
): Promise<string | undefined> {
  const { signs, clearly } = KINDS[kind]
  const box = widen(around(marks), letterHeight * MARGIN)
  const expected = new RegExp(`[${signs}]`)
  const readings: LineReading[] = []
  for (const stretch of STRETCHES) readings.push(await read(box, { expected, stretch }))
  const fitOf = compareWithInk(marks, letterHeight)
  const texts = [known, ...readings.map(({ text }) => text)]
  const [best, next] = [...new Set(texts.flatMap((text) => likeTexts(text, signs)))]
    .filter((text) => NUMBER.test(text))
    .map((text) => {
      const read = readings.reduce((sum, own) => sum + own.likelihoodOf(text), 0) / readings.length
      const fit = Math.max(HARDLY, Math.log(fitOf(text)))
      return { text, fit, likelihood: read + fit }
    })
    .sort((a, b) => b.likelihood - a.likelihood)
  if (!best || best.fit < FIT) return undefined
  const isClear = !next || best.likelihood - next.likelihood >= clearly
  const isRead = texts.filter((text) => text === best.text).length >= FEWEST_READINGS
  // 17 that was found as 11 may be either.
  const isDisputed = known !== best.text && NUMBER.test(known) && known.length === best.text.length
  return isClear && isRead && !isDisputed ? best.text : undefined
}

/** The text itself, and all that have one letter more, less or changed. */
function likeTexts(text: string, signs: string): readonly string[] {
  return [...text, ''].flatMap((_, at) => {
    const [start, end] = [text.slice(0, at), text.slice(at + 1)]
    const others = [...signs].flatMap((letter) => [
      start + letter + end,
      start + letter + text.slice(at),
    ])
    return [text, start + end, ...others]
  })
}
