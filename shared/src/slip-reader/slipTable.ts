/** From the lines of text on a photographed slip to its table of goods. */

import {
  parseHandwrittenPrice,
  parsePurchaseOcrQuantity,
} from '../recognition/slips/handwrittenNumbers'
import type { OcrTableData } from '../recognition/slips/ocrTable'
import {
  isPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
  resolvePurchaseOcrAllowedTableHeader,
  splitPurchaseOcrCompoundHeader,
} from '../recognition/slips/slipColumns'
import { inferPurchaseOcrStyleColumnFromHeaders } from '../recognition/slips/slipStyleColumn'
import type { SlipGrid } from './slipGrid'
import { spellCode, spellHeaders, spellNumber, spellSizes, toAscii } from './spelling'

const DITTO = /^[〃"”“″々]+$|^同上$/

/** The form that the device parses: known headers only, and each line with its own code. */
export function toOcrTable(
  { columns, rows }: Pick<SlipGrid, 'columns' | 'rows'>,
  duration: number,
): OcrTableData {
  const headers = spellHeaders(columns.map(({ header }) => header))
  const heads = headers.map((text, columnIndex) => ({ columnIndex, text }))
  const style = inferPurchaseOcrStyleColumnFromHeaders(heads)
  const kept = heads
    .map((head) => (head.columnIndex === style?.columnIndex ? { ...head, text: '款号' } : head))
    .filter(({ text }) => isKnownHeader(text))
  const names = kept.map(({ text }) => normalizePurchaseOcrTableHeader(text))
  const texts = rows.map((row) =>
    kept.map(({ columnIndex }) => toAscii(row[columnIndex]?.text ?? '')),
  )
  const sizes = spellSizes(texts.map((line) => line[names.indexOf('尺码')] ?? ''))
  const lines = fillFromAbove(
    texts.map((line, row) =>
      line.map((text, column) => {
        const name = names[column] ?? ''
        if (name === '尺码') return sizes[row] ?? ''
        if (name === '款号') return spellCode(text)
        return NUMBERS.includes(name) || isPurchaseOcrSizeMatrixHeader(name)
          ? spellNumber(text)
          : text
      }),
    ),
    names,
  )
  const read = rows.flat().flatMap((cell) => (cell ? [cell.confidence] : []))
  const cells = [kept.map(({ text }) => text), ...lines].flatMap((line, row) =>
    line.map((text, column) => ({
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

/** Also true of a slip without sizes in its header, or without the pieces of a whole line. */
export function isSumOfSizes(columns: SlipGrid['columns'], row: SlipGrid['rows'][number]): boolean {
  const headers = spellHeaders(columns.map(({ header }) => header))
  const texts = row.map((cell) => toAscii(cell?.text ?? ''))
  const sizes = texts.filter((_, column) => isPurchaseOcrSizeMatrixHeader(headers[column] ?? ''))
  const total = parsePurchaseOcrQuantity(
    texts[headers.findIndex((header) => normalizePurchaseOcrTableHeader(header) === '数量')] ?? '',
  )
  const pieces = sizes.reduce((sum, text) => sum + parsePurchaseOcrQuantity(text), 0)
  return sizes.length === 0 || total === 0 || pieces === total
}

function isKnownHeader(text: string): boolean {
  return (
    resolvePurchaseOcrAllowedTableHeader(text) !== null ||
    splitPurchaseOcrCompoundHeader(text) !== null ||
    isPurchaseOcrSizeMatrixHeader(text)
  )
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

/** 1 where the slip has no amounts to check. */
function shareOfRightAmounts(
  names: readonly string[],
  lines: readonly (readonly string[])[],
): number {
  const textIn = (line: readonly string[], ...wanted: readonly string[]) =>
    line[names.findIndex((name) => wanted.includes(name))] ?? ''
  const checks = lines.flatMap((line) => {
    const quantity = parsePurchaseOcrQuantity(textIn(line, '数量')) || undefined
    const price = parseHandwrittenPrice(textIn(line, '单价'))
    const amount = parseHandwrittenPrice(textIn(line, '金额', '小计'))
    if (quantity === undefined || price === undefined || amount === undefined) return []
    return [Math.abs(quantity * price - amount) < 0.01 ? 1 : 0]
  })
  return checks.length === 0 ? 1 : mean(checks)
}

function mean(values: readonly number[]): number {
  return values.length === 0 ? 0 : values.reduce((sum, value) => sum + value, 0) / values.length
}
