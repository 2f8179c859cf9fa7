/** From the lines of text on a photographed slip to its table of goods. */

import type { OcrTableData } from '../recognition/slips/ocrTable'
import {
  isPurchaseOcrSizeMatrixHeader,
  matchPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
  resolvePurchaseOcrAllowedTableHeader,
  splitPurchaseOcrCompoundHeader,
} from '../recognition/slips/slipColumns'
import { PURCHASE_OCR_HEADER_KEYWORDS } from '../recognition/slips/slipHeaderNames'
import { inferPurchaseOcrStyleColumnFromHeaders } from '../recognition/slips/slipStyleColumn'
import type { Corners, Point } from './picture'
import type { TextBlock } from './readText'

/** As the slip lies when it is turned straight. */
interface Box {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

export interface SlipCell extends Box {
  readonly text: string
  readonly confidence: number
}

export interface SlipColumn {
  readonly header: string
  readonly left: number
  readonly right: number
}

export interface SlipGrid {
  readonly columns: readonly SlipColumn[]
  /** Below the header, each with a place for every column. */
  readonly rows: readonly (readonly (SlipCell | undefined)[])[]
  /** Of the paper, from the horizontal. */
  readonly angle: number
}

const FEWEST_HEADERS = 2
const DITTO = /^[〃"”“″々]+$|^同上$/

/** Undefined when no line heads a table. */
export function layOutSlip(blocks: readonly TextBlock[]): SlipGrid | undefined {
  const angle = slantOf(blocks)
  const lines = groupLines(blocks.map((block) => straighten(block, angle)))
  const counts = lines.map(countHeaders)
  const headerIndex = counts.indexOf(Math.max(...counts))
  const header = lines[headerIndex]
  if (!header || (counts[headerIndex] ?? 0) < FEWEST_HEADERS) return undefined
  const heads = header.map(({ text, left, right }) => ({ header: text.trim(), left, right }))
  const data = lines.slice(headerIndex + 1)
  const columns = heads.map((head) => widen(head, heads, data.flat()))
  const rows = data.map((line) => {
    const row = columns.map((): SlipCell | undefined => undefined)
    for (const cell of line) {
      const at = nearestColumn(cell, columns)
      row[at] = join(row[at], cell)
    }
    return row
  })
  return { columns, rows, angle }
}

/** Where a cell of the grid lies on the photo. */
export function cornersOf({ left, right, top, bottom }: Box, angle: number): Corners {
  const place = (x: number, y: number) => turn({ x, y }, angle)
  return [place(left, top), place(right, top), place(right, bottom), place(left, bottom)]
}

/** The form that the device parses: known headers only, and each line with its own code. */
export function toOcrTable({ columns, rows }: SlipGrid, duration: number): OcrTableData {
  const heads = columns.map(({ header }, columnIndex) => ({ columnIndex, text: header }))
  const style = inferPurchaseOcrStyleColumnFromHeaders(heads)
  const kept = heads
    .map((head) => (head.columnIndex === style?.columnIndex ? { ...head, text: '款号' } : head))
    .filter(({ text }) => isKnownHeader(text))
  const names = kept.map(({ text }) => normalizePurchaseOcrTableHeader(text))
  const lines = fillFromAbove(
    rows.map((row) =>
      kept.map(({ columnIndex }, column) =>
        names[column] === '尺码'
          ? spellSize(toAscii(row[columnIndex]?.text ?? ''))
          : toAscii(row[columnIndex]?.text ?? ''),
      ),
    ),
    names,
  )
  const read = rows.flat().flatMap((cell) => (cell ? [cell.confidence] : []))
  const cells = [kept.map(({ text }) => text), ...lines].flatMap((texts, row) =>
    texts.map((text, column) => ({
      startRow: row,
      endRow: row,
      startCol: column,
      endCol: column,
      text,
      confidence:
        row === 0 ? 1 : (rows[row - 1]?.[kept[column]?.columnIndex ?? -1]?.confidence ?? 1),
    })),
  )
  return {
    rows: lines.length + 1,
    cols: kept.length,
    cells,
    metadata: {
      source: 'slip-reader',
      confidence: Math.min(mean(read), shareOfRightAmounts(names, lines)),
      duration,
    },
  }
}

function isKnownHeader(text: string): boolean {
  return (
    resolvePurchaseOcrAllowedTableHeader(text) !== null ||
    splitPurchaseOcrCompoundHeader(text) !== null ||
    isPurchaseOcrSizeMatrixHeader(text)
  )
}

/**
 * From each text to its neighbour on the right. The texts themselves tell little: the box around a short one hardly
 * leans with it.
 */
function slantOf(blocks: readonly TextBlock[]): number {
  const boxes = blocks.map((block) => straighten(block, 0)).sort((a, b) => a.left - b.left)
  const angles = boxes.flatMap((box, index) => {
    const reach = (box.bottom - box.top) * NEIGHBOUR_REACH
    const next = boxes
      .slice(index + 1)
      .find((other) => other.left > box.right && Math.abs(middleOf(other) - middleOf(box)) < reach)
    if (!next) return []
    const across = (next.left + next.right - box.left - box.right) / 2
    return [Math.atan2(middleOf(next) - middleOf(box), across)]
  })
  angles.sort((a, b) => a - b)
  return angles[Math.floor(angles.length / 2)] ?? 0
}

/** Of a line's height: the next line stands further off. */
const NEIGHBOUR_REACH = 0.6

function turn({ x, y }: Point, angle: number): Point {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return { x: x * cos - y * sin, y: x * sin + y * cos }
}

function straighten({ text, bbox, confidence }: TextBlock, angle: number): SlipCell {
  const corners = bbox.map((corner) => turn(corner, -angle))
  const xs = corners.map(({ x }) => x)
  const ys = corners.map(({ y }) => y)
  return {
    text,
    confidence,
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
  }
}

/** From top to bottom, each from left to right. */
function groupLines(cells: readonly SlipCell[]): readonly (readonly SlipCell[])[] {
  const heights = cells.map(({ top, bottom }) => bottom - top).sort((a, b) => a - b)
  const height = heights[Math.floor(heights.length / 2)] ?? 0
  const lines: SlipCell[][] = []
  for (const cell of [...cells].sort((a, b) => middleOf(a) - middleOf(b))) {
    const line = lines.at(-1)
    const last = line?.at(-1)
    if (line && last && middleOf(cell) - middleOf(last) < height / 2) line.push(cell)
    else lines.push([cell])
  }
  return lines.map((line) => line.sort((a, b) => a.left - b.left))
}

function middleOf({ top, bottom }: Box): number {
  return (top + bottom) / 2
}

function countHeaders(line: readonly SlipCell[]): number {
  const text = line.map((cell) => cell.text).join(' ')
  return PURCHASE_OCR_HEADER_KEYWORDS.filter((keyword) => text.includes(keyword)).length
}

/** A column is as wide as what stands in it and under no other header. */
function widen(
  head: SlipColumn,
  heads: readonly SlipColumn[],
  cells: readonly SlipCell[],
): SlipColumn {
  const own = cells.filter(
    (cell) =>
      overlap(cell, head) > 0 &&
      heads.every((other) => other === head || overlap(cell, other) <= 0),
  )
  return {
    ...head,
    left: Math.min(head.left, ...own.map(({ left }) => left)),
    right: Math.max(head.right, ...own.map(({ right }) => right)),
  }
}

/** Negative for a gap between the two. */
function overlap(a: Pick<Box, 'left' | 'right'>, b: Pick<Box, 'left' | 'right'>): number {
  return Math.min(a.right, b.right) - Math.max(a.left, b.left)
}

function nearestColumn(cell: SlipCell, columns: readonly SlipColumn[]): number {
  const overlaps = columns.map((column) => overlap(cell, column))
  return overlaps.indexOf(Math.max(...overlaps))
}

function join(left: SlipCell | undefined, right: SlipCell): SlipCell {
  if (!left) return right
  return {
    text: `${left.text} ${right.text}`,
    confidence: Math.min(left.confidence, right.confidence),
    left: left.left,
    right: right.right,
    top: Math.min(left.top, right.top),
    bottom: Math.max(left.bottom, right.bottom),
  }
}

/** Suppliers write a code once for all its colours. A line without a number is no line of goods. */
function fillFromAbove(
  lines: readonly (readonly string[])[],
  names: readonly string[],
): readonly (readonly string[])[] {
  const above = new Map<number, string>()
  const style = names.indexOf('款号')
  return lines.map((line) => {
    const isGoods = line.some(
      (text, column) => NUMBERS.includes(names[column] ?? '') && /\d/.test(text),
    )
    const isSameStyle = line[style] === '' || DITTO.test(line[style] ?? '')
    return line.map((text, column) => {
      const isDitto = DITTO.test(text)
      const repeats =
        isDitto || (text === '' && isGoods && isSameStyle && IDENTITY.includes(names[column] ?? ''))
      const filled = repeats ? (above.get(column) ?? '') : text
      above.set(column, filled)
      return filled
    })
  })
}

const IDENTITY: readonly string[] = ['款号', '名称', '商品']
const NUMBERS: readonly string[] = ['数量', '单价', '金额', '小计']

/** The reader writes some digits as wide as Chinese letters. Raised digits are decimals and stay. */
function toAscii(text: string): string {
  return text
    .replace(/[\uFF01-\uFF5E]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0))
    .trim()
}

/** Standing alone, an S looks like an s. */
function spellSize(text: string): string {
  return matchPurchaseOcrSizeMatrixHeader(text) ?? text
}

/** 1 where the slip has no amounts to check. */
function shareOfRightAmounts(
  names: readonly string[],
  lines: readonly (readonly string[])[],
): number {
  const numberIn = (line: readonly string[], ...wanted: readonly string[]) => {
    const column = names.findIndex((name) => wanted.includes(name))
    const number = Number.parseFloat((line[column] ?? '').replace(/[^\d.]/g, ''))
    return Number.isFinite(number) ? number : undefined
  }
  const checks = lines.flatMap((line) => {
    const quantity = numberIn(line, '数量')
    const price = numberIn(line, '单价')
    const amount = numberIn(line, '金额', '小计')
    if (quantity === undefined || price === undefined || amount === undefined) return []
    return [Math.abs(quantity * price - amount) < 0.01 ? 1 : 0]
  })
  return checks.length === 0 ? 1 : mean(checks)
}

function mean(values: readonly number[]): number {
  return values.length === 0 ? 0 : values.reduce((sum, value) => sum + value, 0) / values.length
}
