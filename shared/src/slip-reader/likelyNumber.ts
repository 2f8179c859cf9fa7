/** The number that a piece of ink most likely is, by all readings of it together with the shapes of its digits. */

import { around, type InkReader, type Mark, widen } from './ink'
import { MARGIN, STRETCHES } from './inkLetters'
import { compareWithInk, spellByShape } from './letterShapes'
import type { LikelyCode, LineReading } from './readings'
import { toDigit } from './spelling'

/** The signs that it is written with. */
const KINDS = {
  pieces: { signs: '0123456789', written: /^[1-9]\d*$/ },
  size: { signs: '0123456789', written: /^[1-9]\d{1,2}$/ },
  money: { signs: '0123456789.', written: /^[1-9]\d*(\.\d\d?)?$/ },
  code: {
    signs: '0123456789ABCDEFGHJKLMNPQRSTUVWXYZ-',
    written: /^[A-Z\d][A-Z\d-]*\d/,
  },
} as const
/** How well its digits have to fit their ink, as logarithms. */
const FIT = Math.log(0.1)
const WELL = Math.log(0.5)
const SURELY = Math.log(0.8)
const HARDLY = Math.log(0.0001)
/** Of each letter behind the first one, as a logarithm: a 5 is read as an S. */
const UNUSUAL = 2
/** How many times as likely as with a one a price with a 7 has to be, as a logarithm: raised decimals squeeze both. */
const CLEARLY_SEVEN = 6
/** How many times as likely as any other it has to be, as a logarithm. */
const CLEARLY = 4
/** The same for pieces whose digits surely fit their ink. */
const CLEARLY_SHAPED = 3
/** Of all readings, with the one that is known. */
const FEWEST_READINGS = 2

interface LikelyNumber {
  readonly text: string
  /** The ink fits it, and no other is nearly as likely. */
  readonly isClear: boolean
  /** The most likely first. */
  readonly mayBe: readonly LikelyCode[]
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
  const expected = new RegExp(`[${signs}]`)
  const readings: LineReading[] = []
  for (const stretch of STRETCHES) readings.push(await read(box, { expected, stretch }))
  const fitOf = compareWithInk(marks, letterHeight, { digitsFrom: kind === 'code' ? 1 : 0 })
  const texts = [known, ...readings.map(({ text }) => text)]
  const spelled = [...texts, spellByShape(marks, letterHeight)].flatMap((text) => [
    text,
    spellAsDigits(text),
  ])
  const mayBe = [...new Set(spelled.flatMap((text) => likeTexts(text, signs)))]
    .filter((text) => written.test(text))
    .map((text) => {
      const read = readings.reduce((sum, own) => sum + own.likelihoodOf(text), 0) / readings.length
      const fit = Math.max(HARDLY, Math.log(fitOf(text)))
      return { text, fit, likelihood: read + fit - costOfLetters(text) }
    })
    .sort((a, b) => b.likelihood - a.likelihood)
  const [best, next] = mayBe
  if (!best) return undefined
  const hasLikeSeven = next?.text.replace(/7/g, '1') === best.text.replace(/7/g, '1')
  const alike = texts.filter((text) => spellAsDigits(text) === spellAsDigits(best.text)).length
  const isWell = best.fit >= WELL
  // A digit that stands alone is read badly, but its shape tells it.
  const isShaped = kind === 'pieces' && best.fit >= SURELY
  const usual = isShaped ? CLEARLY_SHAPED : CLEARLY
  const least = kind === 'money' && hasLikeSeven ? CLEARLY_SEVEN : usual
  const isClear = best.fit >= FIT && (!next || best.likelihood - next.likelihood >= least)
  const isRead = isShaped || alike >= (isWell ? 1 : FEWEST_READINGS)
  // 17 that was found as 11 may be either.
  const isDisputed = known !== best.text && written.test(known) && known.length === best.text.length
  // Many hands write an S as a 5.
  const asDigits = spellAsDigits(best.text)
  const isLikeDigit = asDigits !== best.text && Math.log(fitOf(asDigits)) >= FIT
  return { text: best.text, isClear: isClear && isRead && !isDisputed && !isLikeDigit, mayBe }
}

/** Behind the first one: how much less likely a code is with them, as a logarithm. */
export function costOfLetters(code: string): number {
  return code.slice(1).replace(/[^A-Z]/g, '').length * UNUSUAL
}

/** Behind the first letter of a code, an S is a 5. */
function spellAsDigits(text: string): string {
  return text.slice(0, 1) + text.slice(1).replace(/[IOSZBGHD]/g, toDigit)
}

/** The text itself, and all that have one letter more, less or changed. */
function likeTexts(text: string, signs: string): readonly string[] {
  return [...text, ''].flatMap((_, at) => {
    const [start, end] = [text.slice(0, at), text.slice(at + 1)]
    const others = [...(at === 0 ? signs : signs.replace(/[A-Z-]/g, ''))].flatMap((letter) => [
      start + letter + end,
      start + letter + text.slice(at),
    ])
    return [text, start + end, ...others]
  })
}
