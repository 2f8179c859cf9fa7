/** Reads pieces and amounts by their ink. */

import { isOfCounts } from '../../recognition/slips/slipFields'
import { mayBeDitto } from '../../recognition/slips/slipLines'
import { around, type InkReader, type Mark, widen } from '../ink/ink'
import { MARGIN, mayBe } from '../ink/inkLetters'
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
const WORDS = /[¥￥元件条套双打手包约共各退+=(（]/
const WITH_UNIT = /^(?=.*[¥￥元件])[¥￥]?\s*([\d.,]+)\s*[元件]?$/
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
  // A digit that stands alone has little for several readings to agree on; beside other ink it may lack its minus.
  const isDigit = /^\d$/.test(known) && joinStacked(marks).length === 1
  if (cell && isDigit && mayBe(known, marks, letterHeight) && isSure(cell)) return cell
  const [, digits] = WITH_UNIT.exec(known) ?? []
  // 2x5, 45/48 and (3) mean more than their digits, and of a thin minus hardly any ink is left.
  const isWritten = known !== '' && !digits && !LIKE_DIGITS.test(known) && !isStroke(known)
  if (cell && /\d/.test(known) && isSure(cell) && (isWritten || known.startsWith('-'))) return cell
  const kind = isOfCounts(name) ? 'pieces' : 'money'
  const ink = digits ? await withoutUnit(marks, reader) : marks
  const written = digits ?? known
  const likely = await findLikelyNumber(written, ink, kind, reader)
  // What stands behind it may be a tick, or the first stroke of 件.
  const mayEndBefore = ink.length > 1 && mayBe(written, ink.slice(0, -1), letterHeight)
  if (likely?.isClear) {
    const isPrice = kind === 'money'
    const text = isPrice ? putDecimalPoint(likely.text, ink, reader) : likely.text
    // Of two numbers that stand apart one was struck out, whatever it looks like.
    const isOther = mayEndBefore || (digits !== undefined && digits !== text)
    const isDoubtful = !isPrice && (isOther || areSeveral(ink, letterHeight))
    return { ...box, text, confidence: 1, isDoubtful }
  }
  if (cell && mayEndBefore && isSure(cell)) return { ...cell, isDoubtful: true }
  // A cross and a stroke that leans far mean none. A number that was crossed out may look like the one, and a one like the other.
  const isWide = box.right - box.left > (box.bottom - box.top) * WIDE
  const mayCount = /^[/\\、]$/.test(known)
    ? !isWide
    : /^[xX×]$/.test(known) && !mayBe('X', marks, letterHeight)
  const isTold = isWritten && !(isOfCounts(name) && mayCount)
  return { ...box, text: known, confidence: isTold ? 1 : 0 }
}

/** Two numbers stand further apart than the digits of one, however narrow a 1 is. */
function areSeveral(marks: readonly Mark[], letterHeight: number): boolean {
  const digits = joinStacked(marks).filter(({ top, bottom }) => bottom - top > letterHeight / 2)
  const highest = Math.max(...digits.map(({ top, bottom }) => bottom - top))
  const middles = digits.map(({ left, right }) => (left + right) / 2)
  return middles.some((x, at) => x - (middles[at - 1] ?? x) > highest * PITCH)
}

/** Among digits alone, a ¥ would be a 4 and a 元 a 2. */
async function withoutUnit(
  marks: readonly Mark[],
  { letterHeight, read }: InkReader,
): Promise<readonly Mark[]> {
  const box = widen(around(marks), letterHeight * MARGIN)
  const { text, places } = await read(box)
  const [first, behind] = [text.search(/\d/), text.search(/\D*$/)]
  /** Halfway from the letter before it; the edge where there is none. */
  const borderAt = (at: number, edge: number) => {
    const [before, own] = [places[at - 1], places[at]]
    const isInside = before !== undefined && own !== undefined
    return isInside ? box.left + ((box.right - box.left) * (before + own)) / 2 : edge
  }
  const [from, to] = [borderAt(first, box.left), borderAt(behind, box.right)]
  return marks.filter(({ left, right }) => (left + right) / 2 > from && (left + right) / 2 < to)
}
