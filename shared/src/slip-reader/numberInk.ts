/** Reads pieces and amounts by their ink. */

import { mayBeDitto } from '../recognition/slips/slipLines'
import { around, type InkReader, type Mark, UNREAD } from './ink'
import { countLetters, mayBe, sizesOfLetters } from './inkLetters'
import { findLikelyNumber } from './likelyNumber'
import { putDecimalPoint } from './raisedDigits'
import type { Box } from './sheet'
import type { SlipCell } from './slipGrid'
import { toAscii } from './spelling'
import { hasBar, isThick } from './strokeShape'
import { isOfCounts, isStroke, readPair, readShape } from './strokes'

/** A text that was read once has to be this certain. */
const SURE = 0.97
/** Of its height: how wide a one may be. */
const ONE = 0.4
/** Of its height: no single digit is wider. */
const WIDE = 0.7
const SQUARE = 0.9
/** Than another digit of the same text. */
const WIDER = 1.3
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
    return { ...box, text: '1', confidence: 1, isGuess: true }
  }
  // A narrow 7 is read as a one, however often, and so are two ones that touch.
  const isNoOne = (read: string) =>
    read === '1' && marks.some(({ rows }) => hasBar(rows) || isThick(rows))
  const isDigit =
    !isNoOne(known) && /^\d$/.test(known) && marks.length === 1 && mayBe(known, marks, letterHeight)
  if (cell && isDigit && cell.confidence >= SURE) return cell
  const kind = isOfCounts(name) ? 'pieces' : 'money'
  const likely = await findLikelyNumber(known, marks, kind, reader)
  const number = likely?.text ?? ''
  const isSure = kind === 'money' || !mayBeCorrected(number, marks, letterHeight)
  const isNumber = number !== '' && isSure && !isNoOne(number)
  const text = kind === 'pieces' ? number : putDecimalPoint(number, marks, reader)
  if (isNumber && likely?.isClear) return { ...box, text, confidence: 1 }
  // A cross means none; a number that was crossed out looks like one, and another stands beside it.
  const isCross = isOfCounts(name) && /^[xX×]$/.test(known)
  if (isCross && !mayBe('X', marks, letterHeight)) return { ...box, text: UNREAD, confidence: 1 }
  // 3件, 2x5 and 45/48 mean more than their digits.
  const isWritten = cell && !LIKE_DIGITS.test(known) && !isStroke(known) && !isOne
  if (isWritten) return cell
  const isGuess = isNumber && text !== UNREAD
  return { ...box, text: isGuess ? text : UNREAD, confidence: 1, isGuess }
}

/** Pieces are corrected more often than anything else; a number that was crossed out may touch the one beside it. */
function mayBeCorrected(text: string, marks: readonly Mark[], letterHeight: number): boolean {
  const isJoined = text.length > 2 && countLetters(marks, letterHeight) < text.length
  return isJoined || hasOddDigit(text, marks, letterHeight)
}

/** Crossed out, or two: no hand writes one digit so much wider than the next. */
function hasOddDigit(text: string, marks: readonly Box[], letterHeight: number): boolean {
  const sizes = sizesOfLetters(marks, letterHeight)
  // A one that leans is as wide as a narrow digit.
  const isOne = (at: number) => sizes.length === text.length && text[at] === '1'
  const full = sizes.filter(({ width, height }, at) => width > height * ONE && !isOne(at))
  return full.some(
    ({ width, height }) =>
      width > height * SQUARE && full.some((other) => width > other.width * WIDER),
  )
}
