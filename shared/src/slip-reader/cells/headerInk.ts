/** Reads the headers by their ink: the finder overlooks single letters, and takes headers that stand close for one text. */

import { splitPurchaseOcrCompoundHeader } from '../../recognition/slips/slipColumns'
import { isOfNumbers } from '../../recognition/slips/slipFields'
import { PURCHASE_OCR_COLUMN_MAPPINGS } from '../../recognition/slips/slipHeaderNames'
import { around, findInk, groupMarks, type Mark, widen } from '../ink/ink'
import { MARGIN } from '../ink/inkLetters'
import { readShape } from '../ink/strokes'
import type { Picture } from '../page/picture'
import type { LineReading, ReadBox, TextBlock } from '../page/readings'
import { boundingBox } from '../page/sheet'
import { cornersOf, type SlipGrid } from '../table/slipGrid'
import { isKnownHeader } from '../table/spelling'
import { isColourHeader } from '../table/writtenCounts'

/** Of the height of the finder's areas. */
const LETTER_HEIGHT = 0.6
/** Of a letter's height: no letter is lower. */
const LETTER = 0.6
/** How close to each other letters of one header stand: XL and 2XL nearly touch. */
const CLOSENESS = [1, 0.7, 0.45] as const

/** All text of the slip, with every header a text of its own. */
export async function separateHeaders(
  picture: Picture,
  blocks: readonly TextBlock[],
  { sheet, head, columns }: SlipGrid,
  read: ReadBox,
): Promise<readonly TextBlock[]> {
  const letterHeight = (head.bottom - head.top) * LETTER_HEIGHT
  const { left, right } = around(columns.map((column) => ({ ...column, ...head })))
  const { marks, rules } = findInk(picture, sheet, { ...head, left, right }, letterHeight)
  const headers = await readGroups(marks, { letterHeight, rules, read, sheet })
  const isInHead = ({ bbox }: TextBlock) => {
    const { top, bottom } = boundingBox(bbox.map(sheet.toSheet))
    return (top + bottom) / 2 > head.top && (top + bottom) / 2 < head.bottom
  }
  const known = blocks.filter(isInHead)
  const count = (own: readonly TextBlock[]) => own.filter(({ text }) => isHeader(text)).length
  if (count(headers) < count(known)) return blocks
  return [...blocks.filter((block) => !known.includes(block)), ...headers]
}

interface HeaderLine {
  readonly letterHeight: number
  readonly rules: readonly number[]
  readonly read: ReadBox
  readonly sheet: SlipGrid['sheet']
}

/** What is no header as a whole may be several that stand close to each other. */
async function readGroups(
  marks: readonly Mark[],
  line: HeaderLine,
  step = 0,
): Promise<readonly TextBlock[]> {
  const { letterHeight, rules, read, sheet } = line
  const headers: TextBlock[] = []
  for (const group of groupMarks(marks, letterHeight * (CLOSENESS[step] ?? 0))) {
    const own = marks.filter(({ left, right }) => left >= group.left && right <= group.right)
    const isRule = rules.length > 0 && readShape(own, letterHeight) === '1'
    if (isRule || group.bottom - group.top < letterHeight * LETTER) continue
    const box = widen(group, letterHeight * MARGIN)
    const reading = await read(box)
    const whole = { ...reading, text: readHeader(reading), bbox: cornersOf(box, sheet) }
    const mayBeSeveral = !isHeader(whole.text) && step + 1 < CLOSENESS.length
    const parts = mayBeSeveral ? await readGroups(own, line, step + 1) : []
    const areHeaders = parts.length > 1 && parts.every(({ text }) => isHeader(text))
    headers.push(...(areHeaders ? parts : [whole]))
  }
  return headers
}

/** 数量单价 heads two columns, and 颜色数量 one. */
function isHeader(text: string): boolean {
  const isJoined = splitPurchaseOcrCompoundHeader(text)?.every(isOfNumbers)
  return !isJoined && (isKnownHeader(text) || isColourHeader(text))
}

/** Beside a header. */
const SPOT = /^[.,·]|[.,·]$/
const SIZES = ['S', 'M', 'L', 'XL', '2XL', '3XL', 'XXL', 'XXXL']
const HEADERS: readonly string[] = [
  ...new Set([...Object.values(PURCHASE_OCR_COLUMN_MAPPINGS), '货号', '品名', ...SIZES]),
]
/** For each letter, and how many times as likely as any other header; both as logarithms. */
const LEAST = -5.5
const CLEARLY = 4

/** Without its 数量, nothing on a slip could be bought: what was read as no header may most likely be one. */
function readHeader({ text, likelihoodOf }: LineReading): string {
  const written = text.replace(SPOT, '')
  if (isHeader(written)) return written
  const [best, next] = HEADERS.filter((word) => word.length === text.length)
    .map((word) => ({ word, likelihood: likelihoodOf(word) }))
    .sort((a, b) => b.likelihood - a.likelihood)
  const isLikely = best && best.likelihood >= LEAST * text.length
  const isClear = isLikely && best.likelihood - (next?.likelihood ?? -Infinity) >= CLEARLY
  return isClear ? best.word : written
}
