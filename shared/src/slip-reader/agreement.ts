/** Reads ink until two agree: readings of the whole text, or one of these and the shapes of its letters. */

import { around, type InkReader, type Mark, widen } from './ink'
import { compareWithInk } from './letterShapes'
import { joinStacked } from './raisedDigits'
import type { LineReading } from './readings'
import type { Box } from './sheet'
import { spellCode } from './spelling'
import { readShape } from './strokes'

/** Of a letter's height, around the ink. */
export const MARGIN = 0.25
export const SURE_LETTER = 0.8
/** Wide letters are dropped less easily. */
export const STRETCHES = [1.5, 2, 1] as const
export const PLAIN_CODE = /^[A-Z]*\d+$/
/** Beside a text. */
const SPOTS = /^[.,·'`-]+|[.,·'`-]+$/g
/** How well all letters fit their ink where that confirms a single reading, and where it speaks against any. */
const FIT = 0.9
const UNFIT = 0.5

/** Whether the ink may be what was read. */
export function mayBe(
  text: string,
  marks: readonly Mark[],
  letterHeight: number,
  least = UNFIT,
): boolean {
  return compareWithInk(marks, letterHeight, least)(text) >= least
}

export interface Agreement {
  readonly text: string
  readonly isSure: boolean
  /** What else was read. */
  readonly others: readonly string[]
}

/**
 * No reading is certain by itself: two have to agree, each sure of every letter. Letters are dropped rather than
 * invented, so that a longer reading speaks against a shorter one.
 */
export async function readAgain(
  known: string,
  marks: readonly Mark[],
  expected: RegExp,
  reader: InkReader,
): Promise<Agreement> {
  const { letterHeight, read } = reader
  const box = widen(around(marks), letterHeight * MARGIN)
  const letters = countLetters(marks, letterHeight)
  const fitOf = compareWithInk(marks, letterHeight, FIT)
  const sure = [known.replace(SPOTS, '')]
  const unsure: string[] = []
  const isWhole = (text: string) =>
    text.replace(/[MW]/g, '11').replace(/[^A-Z\d]/g, '').length >= letters &&
    fitOf(text) >= UNFIT &&
    sure.every((other) => other.replace(/[^A-Za-z\d]/g, '').length <= text.length)
  for (const stretch of [undefined, ...STRETCHES]) {
    const found = stretch
      ? await read(box, { expected, stretch })
      : await readBesideOnes(marks, expected, reader)
    if (!found) continue
    const text = spellCode(found.text).replace(SPOTS, '')
    const fit = fitOf(text)
    const isKnown = sure.includes(text)
    // 27 that was read as 21 before may be either, whatever its shape.
    const isDisputed = sure.some((other) => other !== text && formOf(other) === formOf(text))
    // What was put together from pieces is no reading of the whole.
    const isFit = fit >= FIT && (isKnown || stretch !== undefined) && !isDisputed
    if (isWhole(text) && (isFit || (isKnown && found.weakest >= SURE_LETTER))) {
      const others = sure.filter((other) => other !== text)
      return { text, isSure: true, others }
    }
    if (found.weakest < SURE_LETTER || fit < UNFIT) unsure.push(text)
    else sure.push(text)
  }
  const others = [...sure, ...unsure]
  const [whole, ...rest] = others.slice(1)
  const isSame = rest.length > 1 && rest.every((other) => other === whole)
  if (whole && isSame && isWhole(whole)) {
    return { text: whole, isSure: sure.includes(whole), others: [] }
  }
  const [longest = ''] = [...others].sort((a, b) => b.length - a.length)
  const text = others.find((other) => PLAIN_CODE.test(other)) ?? (known || longest)
  return { text, isSure: false, others }
}

function formOf(text: string): string {
  return text.replace(/\d/g, '0')
}

/** A thin one is easily dropped beside other letters: its shape tells it, and the others are read without it. */
async function readBesideOnes(
  marks: readonly Mark[],
  expected: RegExp,
  { letterHeight, read }: InkReader,
): Promise<Pick<LineReading, 'text' | 'weakest'> | undefined> {
  const isOne = (mark: Box | undefined) => mark && readShape([mark], letterHeight) === '1'
  const ones = marks.filter(isOne).length
  if (ones === 0 || ones === marks.length) return undefined
  let [text, weakest] = ['', 1]
  for (let at = 0; at < marks.length; at++) {
    if (isOne(marks[at])) {
      text += '1'
      continue
    }
    const next = marks.findIndex((mark, place) => place > at && isOne(mark))
    const end = next < 0 ? marks.length : next
    const own = around(marks.slice(at, end))
    const { left, right, ...height } = widen(own, letterHeight * MARGIN)
    const [before, behind] = [marks[at - 1]?.right ?? left, marks[end]?.left ?? right]
    const box = {
      ...height,
      left: Math.max(left, (own.left + before) / 2),
      right: Math.min(right, (own.right + behind) / 2),
    }
    const found = await read(box, { expected, stretch: STRETCHES[0] })
    text += found.text
    weakest = Math.min(weakest, found.weakest)
    at = end - 1
  }
  return { text, weakest }
}

/** At least so many: some touch each other, and a decimal point is none. */
export function countLetters(marks: readonly Box[], letterHeight: number): number {
  return sizesOfLetters(marks, letterHeight).length
}

export function sizesOfLetters(marks: readonly Box[], letterHeight: number) {
  return joinStacked(marks)
    .map(({ left, right, top, bottom }) => ({ width: right - left, height: bottom - top }))
    .filter(({ width, height }) => Math.max(width, height) > letterHeight / 2)
}
