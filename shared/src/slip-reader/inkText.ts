/** Reads single cells by their ink, each by what may stand in it. */

import { mayBeDitto } from '../recognition/slips/slipLines'
import { hasColorWord } from '../recognition/speech/spokenAttributes'
import { around, groupMarks, type InkReader, type Mark, UNREAD, widen } from './ink'
import { joinStacked, putDecimalPoint } from './raisedDigits'
import type { LineReading } from './readings'
import type { Box } from './sheet'
import type { SlipCell } from './slipGrid'
import { isKnownHeader, spellCode, toAscii } from './spelling'
import { isExplained } from './strokeShape'
import { isOfCounts, isStroke, readPair, readShape } from './strokes'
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
/** Of a letter's height: no letter is lower. */
const LETTER = 0.6
/** Than another digit of the same text. */
const WIDER = 1.4
/** Wide letters are dropped less easily. */
const STRETCHES = [1.5, 2, 1] as const
/** Of digits, and of what the reader takes for some. */
const LIKE_DIGITS = /^[\d.,\sSsOoqgGZBIl|+"“”°'-]+$/
const SPECS: readonly string[] = ['颜色', '尺码']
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
  const pair = readPair(cell?.text ?? '', marks, letterHeight)
  const known = toAscii(cell?.text ?? '')
  if (isOfCounts(name)) {
    const shape = readShape(marks, letterHeight)
    // The thinner of two strokes is easily lost.
    const isShort = /^[1lI|]{2,}$/.test(known) && known.length > (shape?.length ?? known.length)
    if (shape) return { ...box, text: isShort ? UNREAD : shape, confidence: 1 }
  } else if (pair) return { ...box, text: pair, confidence: 1 }
  else if (cell && mayBeDitto(known)) return cell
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
  // A narrow 7 is read as a one, however often.
  const isSeven = (read: string) => read === '1' && marks.some(({ hasBar }) => hasBar)
  const isDigit =
    !isSeven(known) &&
    /^\d$/.test(known) &&
    marks.length === 1 &&
    explainsInk(known, marks, letterHeight)
  if (cell && isDigit && cell.confidence >= SURE) return cell
  const { text, isAgreed, isSure } = await readAgain(known, marks, /[\d.]/, reader)
  if (isOfCounts(name)) {
    // A dash that rises is read as a one, too.
    const isDash = text === '1' && isWide
    // A number that was crossed out may touch the one beside it.
    const isJoined = countLetters(marks, letterHeight) < text.length
    const isRead =
      isSure &&
      !isDash &&
      !isJoined &&
      !isSeven(text) &&
      !isCorrected(text, marks) &&
      !hasOddDigit(marks, letterHeight)
    return { ...box, text: isRead ? text : UNREAD, confidence: 1 }
  }
  // Hardly anything costs less than ten: a wide digit is two that touch.
  const isTwo = text.length === 1 && isWide
  const price = putDecimalPoint(text, marks, reader)
  // Where digits touch, all readings may lack the same one.
  const isApart = countLetters(marks, letterHeight) >= text.replace('.', '').length
  // 118 whose digits touch is read as 18.
  const isRead = ((isAgreed && isApart) || (isSure && !/^1\d$/.test(text))) && !isTwo
  return { ...box, text: isRead ? price : UNREAD, confidence: 1 }
}

/** Codes are of capitals and digits; with words beside them they stay as they are. */
export async function readCode(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  reader: InkReader,
): Promise<SlipCell | undefined> {
  const pair = readPair(cell?.text ?? '', marks, reader.letterHeight)
  if (pair) return { ...around(marks), text: pair, confidence: 1 }
  const written = spellCode(toAscii(cell?.text ?? ''))
  const known = /^[a-z]\d+$/.test(written) ? written.toUpperCase() : written
  // 117 and 111 are read as strokes, too, but have more of them than a ditto mark.
  if (mayBeDitto(known) && countLetters(marks, reader.letterHeight) <= 2) return cell
  if (HAN.test(known) && !isStroke(known)) {
    const words = await readWords(cell, marks, '款号', reader)
    // Behind digits a single letter that is no colour was two of them.
    const isLetter = /\d\p{Script=Han}$/u.test(known) && !hasColorWord(known)
    // The colour beside a code, with its pieces.
    const isMisread = isLetter || /\d\p{Script=Han}+\d+$/u.test(known)
    return words && isMisread ? { ...words, isDoubtful: true } : words
  }
  const { text, isSure, others } = await readAgain(known, marks, /[A-Z\d-]/, reader)
  // Of a code that lacks a digit all readings may agree; but for digits alone, the model finds it.
  const box = widen(around(marks), reader.letterHeight * MARGIN)
  const digits = await reader.read(box, { expected: /\d/, stretch: STRETCHES[0] })
  const isShort = digits.text.length > text.replace(/[MW]/g, '11').length
  // Behind a gap may stand the pieces of the next column.
  const isDivided = groupMarks(marks, reader.letterHeight).length > 1
  const isDoubtful =
    !isSure ||
    !/^[A-Z\d]/.test(text) ||
    isShort ||
    isDivided ||
    others.some((other) => PLAIN_CODE.test(other) && other !== text)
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
    if (found.confidence >= CERTAIN) return { ...box, ...found, isDoubtful }
    // Below a header that was misread may stand pieces.
    if (!isKnownHeader(name)) return { ...box, text: UNREAD, confidence: 1, isDoubtful }
    // Goods without their size or colour are others; elsewhere it is a spot, or a ditto mark.
    const isLetter = SPECS.includes(name) && box.bottom - box.top >= letterHeight * LETTER
    return isLetter ? { ...box, text: found.text || UNREAD, confidence: 1, isDoubtful } : undefined
  }
  if (found.text === cell.text) return isOdd(cell) ? { ...cell, isDoubtful: true } : cell
  const best = found.confidence > cell.confidence ? { ...box, ...found } : cell
  return { ...best, isDoubtful: best.confidence < SURE || isOdd(best) }
}

interface Agreement {
  readonly text: string
  readonly isAgreed: boolean
  /** Not only do all readings agree. */
  readonly isSure: boolean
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
  reader: InkReader,
): Promise<Agreement> {
  const { letterHeight, read } = reader
  const box = widen(around(marks), letterHeight * MARGIN)
  const letters = countLetters(marks, letterHeight)
  const sure = [known]
  const unsure: string[] = []
  const isWhole = (text: string) =>
    text.replace(/[MW]/g, '11').replace(/[^A-Z\d]/g, '').length >= letters &&
    explainsInk(text, marks, letterHeight) &&
    sure.every((other) => other.replace(/[^A-Za-z\d]/g, '').length <= text.length)
  for (const stretch of [undefined, ...STRETCHES]) {
    const found = stretch
      ? await read(box, { expected, stretch })
      : await readBesideOnes(marks, expected, reader)
    if (!found) continue
    const text = spellCode(found.text)
    if (found.weakest < SURE_LETTER) unsure.push(text)
    else if (sure.includes(text) && isWhole(text)) {
      return { text, isAgreed: true, isSure: true, others: sure.filter((other) => other !== text) }
    } else sure.push(text)
  }
  const others = [...sure, ...unsure]
  const [whole, ...rest] = others.slice(1)
  const isSame = rest.length > 1 && rest.every((other) => other === whole)
  if (whole && isSame && isWhole(whole)) {
    return { text: whole, isAgreed: true, isSure: sure.includes(whole), others: [] }
  }
  const [longest = ''] = [...others].sort((a, b) => b.length - a.length)
  const text = others.find((other) => PLAIN_CODE.test(other)) ?? (known || longest)
  return { text, isAgreed: false, isSure: false, others }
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

function explainsInk(text: string, marks: readonly Mark[], letterHeight: number): boolean {
  const letters = [...text.replace(/[^A-Z\d]/g, '')]
  const own = marks.filter(({ top, bottom }) => bottom - top > letterHeight / 2)
  if (own.length > letters.length) return true
  // Where letters touch, nothing tells which of them are one mark: some way has to explain all others.
  let ends: readonly number[] = [0]
  for (const mark of own) {
    ends = letters.flatMap((letter, at) => {
      const isTogether = ends.some((end) => end < at)
      return isTogether || (ends.includes(at) && isExplained(letter, mark)) ? [at + 1] : []
    })
  }
  return ends.includes(letters.length)
}

/** At least so many: some touch each other, and a decimal point is none. */
function countLetters(marks: readonly Box[], letterHeight: number): number {
  return sizesOfLetters(marks, letterHeight).length
}

/** An eight that is written loosely looks crossed out, and only pieces are often corrected. */
function isCorrected(text: string, marks: readonly Mark[]): boolean {
  return /^[^4]*8[^4]*$/.test(text) && marks.some(({ tangle }) => tangle > 4)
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
