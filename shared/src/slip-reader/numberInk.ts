/** Reads pieces and amounts by their ink. */

import { mayBeDitto } from '../recognition/slips/slipLines'
import { countLetters, mayBe, readAgain, sizesOfLetters } from './agreement'
import { around, type InkReader, type Mark, UNREAD } from './ink'
import { putDecimalPoint } from './raisedDigits'
import type { Box } from './sheet'
import type { SlipCell } from './slipGrid'
import { toAscii } from './spelling'
import { isExplained } from './strokeShape'
import { isOfCounts, isStroke, readPair, readShape } from './strokes'

/** A text that was read once has to be this certain. */
const SURE = 0.97
/** How well pieces have to fit their ink: a line through a digit changes its shape but little. */
const LIKELY = 0.7
/** Of its height: how wide a one may be. */
const ONE = 0.4
/** Of its height: no single digit is wider. */
const WIDE = 0.7
const SQUARE = 0.95
/** Than another digit of the same text. */
const WIDER = 1.4
/** Of digits, and of what the reader takes for some. */
const LIKE_DIGITS = /^[\d.,\sSsOoqgGZBIl|+"“”°'-]+$/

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
  // A narrow 7 is read as a one, however often.
  const isSeven = (read: string) => read === '1' && marks.some(({ hasBar }) => hasBar)
  const isDigit =
    !isSeven(known) && /^\d$/.test(known) && marks.length === 1 && mayBe(known, marks, letterHeight)
  if (cell && isDigit && cell.confidence >= SURE) return cell
  const { text, isAgreed, isSure, isFit } = await readAgain(known, marks, /[\d.]/, reader)
  // Pieces are corrected more often than anything else.
  const isPlain = !isCorrected(text, marks) && explainsInk(text, marks, letterHeight)
  if (isFit && (isPlain || !isOfCounts(name))) {
    const number = isOfCounts(name) ? text : putDecimalPoint(text, marks, reader)
    return { ...box, text: number, confidence: 1 }
  }
  // A cross means none; a number that was crossed out looks like one, and another stands beside it.
  const isCross = isOfCounts(name) && /^[xX×]$/.test(known)
  if (isCross && !mayBe('X', marks, letterHeight)) return { ...box, text: UNREAD, confidence: 1 }
  // 3件, 2x5 and 45/48 mean more than their digits.
  if (cell && !LIKE_DIGITS.test(known) && !isStroke(known) && !isOne) return cell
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
      mayBe(text, marks, letterHeight, LIKELY) &&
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
