/** Reads codes, colours, sizes and names by their ink. */

import { mayBeDitto } from '../../recognition/slips/slipLines'
import { around, type InkReader, type Mark, UNREAD, widen } from '../ink/ink'
import { countLetters, MARGIN } from '../ink/inkLetters'
import { isStroke, readPair } from '../ink/strokes'
import type { SlipCell } from '../table/slipGrid'
import { isKnownHeader, spellCode, toAscii } from '../table/spelling'
import { isSpelledAsColour } from '../table/writtenCounts'
import { findLikelyNumber } from './likelyNumber'

/** Paper has spots, too. */
const CERTAIN = 0.8
/** Of a letter's height: no letter is lower. */
const LETTER = 0.6
const SPECS: readonly string[] = ['颜色', '尺码']
const HAN = /\p{Script=Han}/u

/** Codes are of capitals and digits; with words beside them they stay as they are. */
export async function readCode(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  name: string,
  reader: InkReader,
): Promise<SlipCell | undefined> {
  const pair = readPair(cell?.text ?? '', marks, reader.letterHeight)
  if (pair) return { ...around(marks), text: pair, confidence: 1 }
  const written = spellCode(toAscii(cell?.text ?? ''))
  const known = /^[a-z]\d+$/.test(written) ? written.toUpperCase() : written
  // 117 and 111 are read as strokes, too, but have more of them than a ditto mark.
  if (mayBeDitto(known) && countLetters(marks, reader.letterHeight) <= 2) return cell
  if (HAN.test(known) && !isStroke(known)) return readWords(cell, marks, name, reader)
  const likely = await findLikelyNumber(known, marks, 'code', reader)
  // Several letters are a code, and a single one may be a spot.
  const isWritten = countLetters(marks, reader.letterHeight) > 1
  const text = (likely?.text ?? known) || (isWritten ? UNREAD : '')
  const isClear = likely?.isClear && /^[A-Z\d]/.test(text)
  return { ...around(marks), text, confidence: isClear ? 1 : 0 }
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
  const { text, confidence } = await read(widen(box, letterHeight * MARGIN), way)
  const found = { ...box, text, confidence }
  const confidenceOf = ({ text, confidence }: Pick<SlipCell, 'text' | 'confidence'>) =>
    name === '颜色' && !isSpelledAsColour(text) ? 0 : confidence
  if (cell) {
    if (found.text === cell.text)
      return { ...cell, confidence: confidenceOf({ ...cell, confidence: 1 }) }
    const best = found.confidence > cell.confidence ? found : cell
    return { ...best, confidence: confidenceOf(best) }
  }
  const own = { ...box, text: found.text || UNREAD, confidence: confidenceOf(found) }
  if (found.confidence >= CERTAIN) return own
  // Below a header that was misread may stand pieces.
  if (!isKnownHeader(name)) return { ...own, text: UNREAD }
  // Goods without their size or colour are others; elsewhere it is a spot, or a ditto mark.
  const isLetter = SPECS.includes(name) && box.bottom - box.top >= letterHeight * LETTER
  return isLetter ? own : undefined
}
