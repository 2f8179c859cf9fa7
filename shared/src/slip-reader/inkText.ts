/** Reads single cells by their ink, each by what may stand in it. */

import { mayBeDitto } from '../recognition/slips/slipLines'
import { hasColorWord } from '../recognition/speech/spokenAttributes'
import { around, groupMarks, type InkReader, type Mark, UNREAD, widen } from './ink'
import { joinStacked, putDecimalPoint } from './raisedDigits'
import type { Box } from './sheet'
import type { SlipCell } from './slipGrid'
import { spellCode, toAscii } from './spelling'
import { isExplained } from './strokeShape'
import { isOfCounts, isStroke, readShape } from './strokes'
import { isOneColour, isSpelledAsColour, readColourCounts } from './writtenCounts'

/** Of a letter's height, around the ink. */
const MARGIN = 0.25
/** A text that was read once has to be this certain. */
const SURE = 0.97
/** Paper has spots, too. */
const CERTAIN = 0.8
const SURE_LETTER = 0.8
/** Of its height: how wide a one may be. */
const ONE = 0.4
/** Of its height: no single digit is wider. */
const WIDE = 0.7
const SQUARE = 0.95
/** Than another digit of the same text. */
const WIDER = 1.4
/** Wide letters are dropped less easily. */
const STRETCHES = [1.5, 2, 1] as const
/** Of digits, and of what the reader takes for some. */
const LIKE_DIGITS = /^[\d.,\sSsOoqgGZBIl|+"“”°'-]+$/
const HAN = /\p{Script=Han}/u
const PLAIN_CODE = /^[A-Z]*\d+$/

export async function readNumber(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  name: string,
  reader: InkReader,
): Promise<SlipCell> {
  const { letterHeight } = reader
  const box = around(marks)
  const known = toAscii(cell?.text ?? '')
  if (isOfCounts(name)) {
    const shape = readShape(marks, letterHeight)
    // The thinner of two strokes is easily lost.
    const isShort = /^[1lI|]{2,}$/.test(known) && known.length > (shape?.length ?? known.length)
    if (shape) return { ...box, text: isShort ? UNREAD : shape, confidence: 1 }
  } else if (cell && mayBeDitto(known)) return cell
  // A one may have been taken for a dash, or for a slash that leans further.
  const isUpright = box.right - box.left < (box.bottom - box.top) * ONE
  const isSlash = /^[/\\、]$/.test(known)
  const isOne = isOfCounts(name) && isUpright && isSlash
  const isWide = box.right - box.left > (box.bottom - box.top) * WIDE
  // Only a stroke that leans far surely means none.
  if (isOfCounts(name) && isSlash && !isUpright && !isWide) {
    return { ...box, text: UNREAD, confidence: 1 }
  }
  // 3件, 2x5 and 45/48 mean more than their digits.
  if (cell && !LIKE_DIGITS.test(known) && !isStroke(known) && !isOne) return cell
  const isSure = /^\d$/.test(known) && marks.length === 1 && explainsInk(known, marks, letterHeight)
  if (cell && isSure && cell.confidence >= SURE) return cell
  const { text, isAgreed } = await readAgain(known, marks, /[\d.]/, reader)
  if (isOfCounts(name)) {
    // A dash that rises is read as a one, too.
    const isDash = text === '1' && isWide
    // A number that was crossed out may touch the one beside it.
    const isJoined = countLetters(marks, letterHeight) < text.length
    const isRead = isAgreed && !isDash && !isJoined && !hasOddDigit(marks, letterHeight)
    return { ...box, text: isRead ? text : UNREAD, confidence: 1 }
  }
  // Hardly anything costs less than ten: a wide digit is two that touch.
  const isTwo = text.length === 1 && isWide
  const price = putDecimalPoint(text, marks, reader)
  return { ...box, text: isAgreed && !isTwo ? price : UNREAD, confidence: 1 }
}

/** Codes are of capitals and digits; with words beside them they stay as they are. */
export async function readCode(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  reader: InkReader,
): Promise<SlipCell | undefined> {
  const written = spellCode(toAscii(cell?.text ?? ''))
  const known = /^[a-z]\d+$/.test(written) ? written.toUpperCase() : written
  // 117 and 111 are read as strokes, too, but have more of them than a ditto mark.
  if (mayBeDitto(known) && countLetters(marks, reader.letterHeight) <= 2) return cell
  if (HAN.test(known) && !isStroke(known)) {
    const words = await readWords(cell, marks, '款号', reader)
    // Behind digits a single letter that is no colour was two of them.
    const isMisread = /\d\p{Script=Han}$/u.test(known) && !hasColorWord(known)
    return words && isMisread ? { ...words, isDoubtful: true } : words
  }
  const { text, isAgreed, others } = await readAgain(known, marks, /[A-Z\d-]/, reader)
  // Of a code that lacks a digit all readings may agree; but for digits alone, the model finds it.
  const box = widen(around(marks), reader.letterHeight * MARGIN)
  const digits = await reader.read(box, { expected: /\d/, stretch: STRETCHES[0] })
  const isShort = digits.text.length > text.replace(/[MW]/g, '11').length
  // Behind a gap may stand the pieces of the next column.
  const isDivided = groupMarks(marks, reader.letterHeight).length > 1
  const isDoubtful =
    !isAgreed || isShort || isDivided || others.some((other) => PLAIN_CODE.test(other))
  return { ...around(marks), text, confidence: cell?.confidence ?? 1, isDoubtful }
}

/** Colours with their pieces, 红1黑5: the model drops the ones, or takes them for strokes between words. */
export async function readColours(
  cell: SlipCell,
  marks: readonly Box[],
  { letterHeight, read }: InkReader,
): Promise<SlipCell> {
  const box = widen(around(marks), letterHeight * MARGIN)
  // They are written smaller than the words.
  const ones = marks.filter(
    ({ left, right, top, bottom }) =>
      bottom - top > letterHeight / 2 && right - left < (bottom - top) * ONE,
  ).length
  const readings = [cell.text.replace(/\s/g, '')]
  for (const stretch of STRETCHES) {
    const found = await read(box, { expected: /[\d\p{Script=Han}]/u, stretch })
    const counts = readColourCounts(found.text)
    const isRead =
      counts.length > 0 &&
      counts.every(({ name }) => isOneColour(name)) &&
      found.text.split('1').length > ones
    if (isRead && found.weakest >= SURE_LETTER && readings.includes(found.text)) {
      return { ...box, text: found.text, confidence: found.confidence }
    }
    readings.push(found.text)
  }
  return { ...cell, isDoubtful: true }
}

/** Twice the same is certain. */
export async function readWords(
  cell: SlipCell | undefined,
  marks: readonly Box[],
  name: string,
  { letterHeight, read }: InkReader,
): Promise<SlipCell | undefined> {
  const box = around(marks)
  const expected = name === '尺码' && !HAN.test(cell?.text ?? '') ? /[SMLXF\d/-]/ : undefined
  const found = await read(widen(box, letterHeight * MARGIN), { expected, stretch: 1.25 })
  const isOdd = ({ text }: Pick<SlipCell, 'text'>) => name === '颜色' && !isSpelledAsColour(text)
  if (!cell) {
    const isDoubtful = found.confidence < SURE || isOdd(found)
    return found.confidence >= CERTAIN ? { ...box, ...found, isDoubtful } : undefined
  }
  if (found.text === cell.text) return isOdd(cell) ? { ...cell, isDoubtful: true } : cell
  const best = found.confidence > cell.confidence ? { ...box, ...found } : cell
  return { ...best, isDoubtful: best.confidence < SURE || isOdd(best) }
}

interface Agreement {
  readonly text: string
  readonly isAgreed: boolean
  /** What else was read. */
  readonly others: readonly string[]
}

/**
 * No reading is certain by itself: two have to agree, each sure of every letter. Letters are dropped rather than
 * invented, so that a longer reading speaks against a shorter one.
 */
async function readAgain(
  known: string,
  marks: readonly Mark[],
  expected: RegExp,
  { letterHeight, read }: InkReader,
): Promise<Agreement> {
  const box = widen(around(marks), letterHeight * MARGIN)
  const letters = countLetters(marks, letterHeight)
  const sure = [known]
  const unsure: string[] = []
  for (const stretch of STRETCHES) {
    const found = await read(box, { expected, stretch })
    const text = spellCode(found.text)
    const isWhole =
      text.replace(/[MW]/g, '11').replace(/[^A-Z\d]/g, '').length >= letters &&
      explainsInk(text, marks, letterHeight) &&
      sure.every((other) => other.replace(/[^A-Za-z\d]/g, '').length <= text.length)
    if (found.weakest < SURE_LETTER) unsure.push(text)
    else if (isWhole && sure.includes(text)) {
      return { text, isAgreed: true, others: sure.filter((other) => other !== text) }
    } else sure.push(text)
  }
  const others = [...sure, ...unsure]
  return { text: others.find((other) => PLAIN_CODE.test(other)) ?? known, isAgreed: false, others }
}

function explainsInk(text: string, marks: readonly Mark[], letterHeight: number): boolean {
  const letters = [...text.replace(/[^A-Z\d]/g, '')]
  const own = marks.filter(({ top, bottom }) => bottom - top > letterHeight / 2)
  // Where some touch, nothing tells which letter is whose.
  return (
    own.length !== letters.length || own.every((mark, at) => isExplained(letters[at] ?? '', mark))
  )
}

/** At least so many: some touch each other, and a decimal point is none. */
function countLetters(marks: readonly Box[], letterHeight: number): number {
  return sizesOfLetters(marks, letterHeight).length
}

/** Crossed out, or two: no hand writes one digit so much wider than the next. */
function hasOddDigit(marks: readonly Box[], letterHeight: number): boolean {
  const full = sizesOfLetters(marks, letterHeight).filter(
    ({ width, height }) => width > height * ONE,
  )
  return full.some(
    ({ width, height }) =>
      width > height * SQUARE && full.some((other) => width > other.width * WIDER),
  )
}

function sizesOfLetters(marks: readonly Box[], letterHeight: number) {
  return joinStacked(marks)
    .map(({ left, right, top, bottom }) => ({ width: right - left, height: bottom - top }))
    .filter(({ width, height }) => Math.max(width, height) > letterHeight / 2)
}
