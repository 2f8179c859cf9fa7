/** Reads pieces and amounts by their ink. */

import { isOfCounts } from '../../recognition/slips/slipFields'
import { mayBeDitto } from '../../recognition/slips/slipLines'
import { around, type InkReader, type Mark, widen } from '../ink/ink'
import { MARGIN, mayBe } from '../ink/inkLetters'
import { compareWithInk } from '../ink/letterShapes'
import { joinStacked, putDecimalPoint } from '../ink/raisedDigits'
import { isStroke, readPair, readShape } from '../ink/strokes'
import { isStruckOut } from '../ink/struckOut'
import type { SlipCell } from '../table/slipGrid'
import { toAscii } from '../table/spelling'
import { isSure } from './decide'
import { findLikelyNumber } from './likelyNumber'

/** Of its height: no single digit is wider. */
const WIDE = 0.7
/** Of its height: from the middle of a digit to that of the next. */
const PITCH = 0.9
/** What stands beside numbers has such strokes of its own. */
const WORDS = /[¥￥=(（]|\p{Script=Han}/u
/** A tick may look like any of the last five. */
const WITH_SIGN = /^(?=.*[¥￥元件√V~</])[¥￥]?\s*([\d.,]+)\s*[元件√V~</]?$/i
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
  const known = toAscii(cell?.text ?? '')
  // Behind an old number stands the right one.
  const valid = marks.filter(
    (mark, at) => at === marks.length - 1 || !isStruckOut(mark, letterHeight),
  )
  const isCorrected = valid.length < marks.length && !mayBe(known, marks, letterHeight)
  if (isCorrected && !WORDS.test(known)) {
    const left = around(valid)
    const { text, confidence } = await reader.read(widen(left, letterHeight * MARGIN))
    const own = await readNumber({ ...left, text, confidence }, valid, name, reader)
    return { ...own, isDoubtful: isSure(own) }
  }
  const read = isOfCounts(name)
    ? readShape(marks, letterHeight)
    : readPair(cell?.text ?? '', marks, letterHeight)
  if (read) return { ...box, text: read, confidence: 1 }
  if (cell && !isOfCounts(name) && mayBeDitto(known)) return cell
  const digits = WITH_SIGN.exec(known)?.[1]?.replaceAll(',', '')
  if (cell && digits) return readBesideSign({ ...cell, text: digits }, marks, name, reader)
  // A digit that stands alone has little for several readings to agree on; beside other ink it may lack its minus.
  const isDigit = /^\d$/.test(known) && joinStacked(marks).length === 1
  if (cell && isDigit && mayBe(known, marks, letterHeight) && isSure(cell)) return cell
  // 2x5, 45/48 and (3) mean more than their digits, and of a thin minus hardly any ink is left.
  const isWritten = known !== '' && !LIKE_DIGITS.test(known) && !isStroke(known)
  if (cell && /\d/.test(known) && isSure(cell) && (isWritten || known.startsWith('-'))) return cell
  const isPrice = !isOfCounts(name)
  const likely = await findLikelyNumber(known, marks, isPrice ? 'money' : 'pieces', reader)
  if (likely?.isClear) {
    const text = isPrice ? putDecimalPoint(likely.text, marks, reader) : likely.text
    // What stands behind the number that was found may be a tick; and of two numbers apart one was struck out.
    const isLonger = known !== '' && text !== known && text.startsWith(known)
    const isOther = !isPrice && (isLonger || areSeveral(marks, letterHeight))
    return { ...box, text, confidence: 1, isDoubtful: likely.isDoubtful || isOther }
  }
  // A cross and a stroke that leans far mean none. A number that was crossed out may look like the one, and a one like the other.
  const isWide = box.right - box.left > (box.bottom - box.top) * WIDE
  const mayCount = /^[/\\、]$/.test(known)
    ? !isWide
    : /^[xX×]$/.test(known) && !mayBe('X', marks, letterHeight)
  const isTold = isWritten && !(isOfCounts(name) && mayCount)
  return { ...box, text: known, confidence: isTold ? 1 : 0 }
}

/** `cell` has the digits alone: among them a ¥ would be a 4, a 元 a 2, and a tick or the first stroke of a 件 a 1. */
async function readBesideSign(
  cell: SlipCell,
  marks: readonly Mark[],
  name: string,
  reader: InkReader,
): Promise<SlipCell> {
  const { text } = cell
  const { letterHeight } = reader
  const parts = marks.flatMap((_, start) =>
    marks.slice(start).map((_, at) => marks.slice(start, start + at + 1)),
  )
  const fits = parts.map((part) => compareWithInk(part, letterHeight)(text))
  const ink = parts[fits.indexOf(Math.max(...fits))] ?? marks
  const isPrice = !isOfCounts(name)
  // A 1 at its end may be a stroke of the 件.
  if (!isSure(cell) || /\d1$/.test(text) || !mayBe(text, ink, letterHeight)) {
    const likely = await findLikelyNumber(text, ink, isPrice ? 'money' : 'pieces', reader)
    if (!likely?.isClear || likely.text !== text) return { ...cell, confidence: 0 }
  }
  const number = isPrice ? putDecimalPoint(text, ink, reader) : text
  const isDoubtful = !isPrice && areSeveral(ink, letterHeight)
  return { ...cell, text: number, confidence: 1, isDoubtful }
}

/** Two numbers stand further apart than the digits of one, however narrow a 1 is. */
function areSeveral(marks: readonly Mark[], letterHeight: number): boolean {
  const digits = joinStacked(marks).filter(({ top, bottom }) => bottom - top > letterHeight / 2)
  const highest = Math.max(...digits.map(({ top, bottom }) => bottom - top))
  const middles = digits.map(({ left, right }) => (left + right) / 2)
  return middles.some((x, at) => x - (middles[at - 1] ?? x) > highest * PITCH)
}
