/** Colours or sizes that share a cell with their pieces: 红3黑5, S/2 M/3. */

import { parsePurchaseOcrQuantity } from '../../recognition/slips/handwrittenNumbers'
import { OCR_COLOR_TERMS } from '../../recognition/slips/ocrDictionaries'
import { isPurchaseOcrSizeMatrixHeader } from '../../recognition/slips/slipColumns'
import { hasColorWord } from '../../recognition/speech/spokenAttributes'
import { addsUp } from '../cells/lineSums'
import { unclear } from './doubts'
import type { SlipRow } from './repeats'
import { isKnownHeader } from './spelling'

type Line = readonly string[]

const AXES = [
  // 各3, 约3 and 退3 name no colour.
  { name: '颜色', written: '(?:(?![各约共退])\\p{Script=Han}){1,4}' },
  { name: '尺码', written: '\\d?X*[SML]|\\d\\d(?=[/:])' },
] as const

interface Count {
  readonly name: string
  readonly pieces: string
}

export function readColourCounts(text: string): readonly Count[] {
  return readCounts(text, AXES[0].written)
}

export function isColourHeader(text: string): boolean {
  // 绿单价 are two columns.
  const isJoined = [...text].some((_, at) => at < text.length - 1 && isKnownHeader(text.slice(at)))
  return (
    /^\p{Script=Han}{1,4}$/u.test(text) && !isJoined && !isKnownHeader(text) && hasColorWord(text)
  )
}

/** 戴青 is 藏青, since no colour is written with a 戴; 李 is 杏, and 2白 has a digit of the code beside it. */
export function isSpelledAsColour(name: string): boolean {
  if (/\d/.test(name)) return false
  if (/^.色?$/u.test(name)) return OCR_COLOR_TERMS.includes(name) || hasColorWord(name.slice(0, 1))
  return [...name].every(
    (letter) => !HAN.test(letter) || COLOUR_LETTERS.has(letter) || hasColorWord(letter),
  )
}

const HAN = /\p{Script=Han}/u
const COLOUR_LETTERS: ReadonlySet<string> = new Set(
  [...OCR_COLOR_TERMS, '香芋', '燕麦', '姜黄', '抹茶', '荧光', '牛仔', '雾霾'].join(''),
)

/** A line for each colour or size, if their pieces are those of the line; otherwise the user is told. */
export function splitWrittenCounts(row: SlipRow, names: readonly string[]): readonly SlipRow[] {
  const { texts: line, doubts } = row
  const quantityAt = names.indexOf('数量')
  for (const { name, written } of AXES) {
    const column = [names.indexOf('颜色'), names.indexOf('尺码'), quantityAt].find((own) => {
      const counts = readCounts(line[own] ?? '', written)
      // A number that was crossed out is read as any letter.
      const isNamed = own !== quantityAt || name !== '颜色' || counts.every(isOfColour)
      return counts.length > 0 && isNamed
    })
    if (column === undefined) continue
    const text = line[column] ?? ''
    const counts = readCounts(text, written)
    const pieces = counts.reduce((sum, count) => sum + Number(count.pieces), 0)
    const total = column === quantityAt ? '' : (line[quantityAt] ?? '')
    // Beside columns of sizes they are of one of these.
    const isOfAll =
      total === ''
        ? !names.some(isPurchaseOcrSizeMatrixHeader)
        : parsePurchaseOcrQuantity(total) === pieces
    const isRight = addsUp(withTexts(line, names, { 数量: String(pieces) }), names)
    const header = names[column] ?? ''
    if (!isOfAll || isRight === false) {
      // A quantity like this can't be read, and is asked for.
      if (column === quantityAt) return [row]
      return [
        {
          texts: withTexts(line, names, { [header]: '' }),
          doubts: [...doubts, { header, text, reason: 'miscounted' }],
        },
      ]
    }
    // A stroke between them looks like a one, and 黑/3 like 黑13: without a sum nobody knows.
    const others = doubts.filter((own) => own.text !== text)
    const isSure =
      (isRight === true || total !== '') &&
      (name === '尺码' || counts.every((count) => isSpelledAsColour(count.name)))
    const own = isSure ? others : [...others, unclear(header, text)]
    return counts.map((count, place) => ({
      doubts: place === 0 ? own : [],
      texts: withTexts(line, names, {
        [names[column] ?? '']: '',
        [name]: count.name,
        数量: count.pieces,
        // They are of the whole line.
        金额: '',
        小计: '',
        ...(place > 0 && { 备注: '' }),
      }),
    }))
  }
  return [row]
}

function isOfColour({ name }: Count): boolean {
  return hasColorWord(name)
}

function readCounts(text: string, written: string): readonly Count[] {
  const count = `(${written})\\s*[/:x×*(]?\\s*(\\d+|\\?)件?\\)?[\\s,、;/]*`
  if (!new RegExp(`^(?:${count})+$`, 'u').test(text)) return []
  return [...text.matchAll(new RegExp(count, 'gu'))].map(([, name = '', pieces = '']) => ({
    name,
    pieces,
  }))
}

function withTexts(
  line: Line,
  names: readonly string[],
  texts: Readonly<Record<string, string>>,
): Line {
  return line.map((text, column) => texts[names[column] ?? ''] ?? text)
}
