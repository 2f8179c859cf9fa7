/** Reads codes, colours, sizes and names by their ink. */

import { isPurchaseOcrSizeMatrixHeader } from '../recognition/slips/slipColumns'
import { mayBeDitto } from '../recognition/slips/slipLines'
import { hasColorWord } from '../recognition/speech/spokenAttributes'
import { around, groupMarks, type InkReader, type Mark, UNREAD, widen } from './ink'
import { countLetters, MARGIN, STRETCHES } from './inkLetters'
import { findLikelyNumber } from './likelyNumber'
import { COLOURS, findLikelyWord } from './likelyWord'
import type { SlipCell } from './slipGrid'
import { isKnownHeader, spellCode, toAscii } from './spelling'
import { isStroke, readPair } from './strokes'
import { isSpelledAsColour } from './writtenCounts'

/** A text that was read once has to be this certain. */
const SURE = 0.97
/** Paper has spots, too. */
const CERTAIN = 0.8
/** Of a letter's height: no letter is lower. */
const LETTER = 0.6
/** Of a letter's height: no word is wider, by its letters. */
const widthOf = (letters: number) => letters * 1.2 + 0.5
const SPECS: readonly string[] = ['颜色', '尺码']
const HAN = /\p{Script=Han}/u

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
  const likely = await findLikelyNumber(known, marks, 'code', reader)
  // The first stroke of a ditto mark may be bent like a J, and no code is as short.
  if (likely && /^[1J]1$/.test(likely.text)) {
    return { ...around(marks), text: '〃', confidence: 1, isDoubtful: !likely.isClear }
  }
  // Several letters are a code, and a single one may be a spot.
  const isWritten = countLetters(marks, reader.letterHeight) > 1
  const text = (likely?.text ?? known) || (isWritten ? UNREAD : '')
  // Of a code that lacks a digit all readings may agree; but for digits alone, the model finds it.
  const box = widen(around(marks), reader.letterHeight * MARGIN)
  const digits = await reader.read(box, { expected: /\d/, stretch: STRETCHES[0] })
  const isShort = digits.text.length > text.replace(/[MW]/g, '11').length
  // Behind a gap may stand the pieces of the next column.
  const isDivided = groupMarks(marks, reader.letterHeight).length > 1
  const isDoubtful = !likely?.isClear || !/^[A-Z\d]/.test(text) || isShort || isDivided
  const read = { ...around(marks), text, confidence: cell?.confidence ?? 1, isDoubtful }
  return likely ? { ...read, mayBe: likely.mayBe } : read
}

/** Among waists and heights, a size is a number: 28 of which only the 8 was read is another one. */
export async function readSizeNumber(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  reader: InkReader,
): Promise<SlipCell | undefined> {
  const known = toAscii(cell?.text ?? '')
  const isRange = /[-/]|\p{Script=Han}/u.test(known)
  if (isRange || countLetters(marks, reader.letterHeight) < 2) {
    return readWords(cell, marks, '尺码', reader)
  }
  const likely = await findLikelyNumber(known, marks, 'size', reader)
  const text = likely?.text ?? (known || UNREAD)
  const isDoubtful = !likely?.isClear
  return {
    ...around(marks),
    text,
    confidence: 1,
    isDoubtful,
    isGuess: isDoubtful && text !== UNREAD,
  }
}

/** Twice the same is certain. */
export async function readWords(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  name: string,
  reader: InkReader,
): Promise<SlipCell | undefined> {
  const { letterHeight, read } = reader
  const box = around(marks)
  const expected = name === '尺码' && !HAN.test(cell?.text ?? '') ? /[SMLXF\d/-]/ : undefined
  const way = { expected, stretch: 1.25 }
  const { likelihoodOf, ...found } = await read(widen(box, letterHeight * MARGIN), way)
  // An open 4 looks like an F, but F0 is no size.
  if (expected && /\d/.test(found.text) && !isPurchaseOcrSizeMatrixHeader(found.text)) {
    const number = await findLikelyNumber(found.text, marks, 'pieces', reader)
    if (number) return { ...box, text: number.text, confidence: 1, isDoubtful: !number.isClear }
  }
  // 米白 of which only 白 was read is another colour.
  const isShort = (text: string) =>
    /^\p{Script=Han}+$/u.test(text) && box.right - box.left > letterHeight * widthOf(text.length)
  const isOdd = ({ text }: Pick<SlipCell, 'text'>) =>
    name === '颜色' && (!isSpelledAsColour(text) || isShort(text))
  const colour =
    name === '颜色' && !isSpelledAsColour(found.text)
      ? findLikelyWord({ ...found, likelihoodOf }, COLOURS)
      : undefined
  const isKnown = !cell || cell.text === colour || !isSpelledAsColour(cell.text)
  if (colour && isKnown && !isShort(colour)) return { ...box, text: colour, confidence: 1 }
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
