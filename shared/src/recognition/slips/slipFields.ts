/** The cells of a slip's line, by the headers of their columns. */

import type { OcrTableCell } from './ocrTable'
import type { SlipHeaders } from './readSlipHeaders'
import { isPurchaseOcrSizeMatrixHeader } from './slipColumns'

type Headers = SlipHeaders['headers']

export type SlipFields = ReadonlyMap<string, string>

export const REQUIRED_HEADERS: readonly string[] = ['款号', '数量', '单价']
export const AMOUNT_HEADERS: readonly string[] = ['金额', '小计', '合计']
const NUMBERS: readonly string[] = ['数量', '件数', '单价', ...AMOUNT_HEADERS]

export function isOfNumbers(header: string): boolean {
  return NUMBERS.includes(header) || isPurchaseOcrSizeMatrixHeader(header)
}

export function isOfCounts(header: string): boolean {
  return header === '数量' || isPurchaseOcrSizeMatrixHeader(header)
}

/** Where two tables stand side by side, the goods of one would take the place of the other's. */
export function separateTables(headers: Headers): readonly Headers[] {
  const first = headers.find(Boolean)
  const starts = headers.flatMap((header, column) => (header === first ? [column] : []))
  const tables = starts.map((start, place) => {
    const end = starts[place + 1] ?? headers.length
    return headers.map((header, column) => (column >= start && column < end ? header : undefined))
  })
  const areWhole = tables.every(
    (own) => own.includes('款号') && own.some((header = '') => isOfCounts(header)),
  )
  return areWhole ? tables : [headers]
}

/** A text that has run into the next columns, which are empty, is spread over them. */
export function readFields(cells: readonly OcrTableCell[], headers: Headers): SlipFields {
  const fields = new Map<string, string>()
  const textAt = (column: number) =>
    cells.find(({ startCol, text }) => startCol === column && text.trim() !== '')?.text.trim() ?? ''
  for (const { startCol: column, text } of cells) {
    const header = headers[column]
    if (!header) continue
    const value = text.trim()
    const parts = value.split(/\s+/)
    const next = headers[column + 1]
    const isSpilled =
      parts.length > 1 &&
      next !== undefined &&
      // Of a price written as 45 42 the second number is no remark.
      (!isOfNumbers(header) ||
        parts.every((_, index) => isOfNumbers(headers[column + index] ?? ''))) &&
      !fields.get(next) &&
      parts.slice(1).every((_, index) => textAt(column + 1 + index) === '')
    if (isSpilled) {
      for (const [index, part] of parts.entries()) {
        const target = headers[column + index]
        if (target && (index === 0 || !fields.get(target))) fields.set(target, part)
      }
    } else if (value !== '' || !fields.has(header)) fields.set(header, value)
  }
  return fields
}
