/** The lines of a slip as they were written, before sizes and colours become lines of their own. */

import { parseHandwrittenPrice } from './handwrittenNumbers'
import type { OcrTableCell, OcrTableData, SlipDoubt } from './ocrTable'
import type { SlipHeaders } from './readSlipHeaders'
import { AMOUNT_HEADERS, readFields, type SlipFields, separateTables } from './slipFields'
import { readSlipLine, type SlipLine } from './slipLines'
import type { CountedGoods } from './slipTotals'

export interface WrittenLine {
  readonly fields: SlipFields
  readonly line: SlipLine
  readonly cells: readonly OcrTableCell[]
  /** Where its code stands; −1 on a slip without one. */
  readonly codeColumn: number
}

const PART_RETURNED = /退 (\d+) 件/

export function readWrittenLines(
  table: OcrTableData,
  headerRow: number,
  headers: SlipHeaders['headers'],
): readonly WrittenLine[] {
  const rows = Array.from({ length: table.rows - headerRow - 1 }, (_, index) =>
    table.cells.filter(({ startRow }) => startRow === headerRow + 1 + index),
  )
  return separateTables(headers).flatMap((own) =>
    rows.map((cells) => {
      const fields = readFields(cells, own)
      return { fields, line: readSlipLine(fields), cells, codeColumn: own.indexOf('款号') }
    }),
  )
}

/** Gives what stands below 以下退货 the mark that suppliers put before a single code. */
export function markReturns(table: OcrTableData, lines: readonly WrittenLine[]): OcrTableData {
  const start = lines.findIndex(({ line }) => line.kind === 'returns')
  if (start < 0) return table
  const codes = new Set(
    lines
      .slice(start + 1)
      .filter(({ line }) => line.kind === 'goods')
      .flatMap(({ cells, codeColumn }) => cells.filter(({ startCol }) => startCol === codeColumn)),
  )
  const cells = table.cells.map((cell) =>
    codes.has(cell) && cell.text.trim() !== '' ? { ...cell, text: `(退)${cell.text}` } : cell,
  )
  return { ...table, cells }
}

/** Of goods that came, some may have gone back at once. */
export function findPartsReturned(lines: readonly WrittenLine[]): readonly CountedGoods[] {
  return lines.flatMap(({ fields }) => {
    const [, count] = PART_RETURNED.exec(fields.get('备注') ?? '') ?? []
    const unitPrice = parseHandwrittenPrice(fields.get('单价') ?? '')
    return count ? [{ quantity: Number(count), unitPrice }] : []
  })
}

/** Each with the code of the goods beside which it stands. */
export function findDoubts(
  { doubts = [] }: Pick<OcrTableData, 'doubts'>,
  lines: readonly WrittenLine[],
): readonly (SlipDoubt & { readonly code: string })[] {
  let code = ''
  return lines.flatMap(({ fields, line, cells }) => {
    if (line.kind !== 'goods') return []
    code = codeOf(fields) || code
    return doubts.filter(({ row }) => row === cells[0]?.startRow).map((own) => ({ ...own, code }))
  })
}

function codeOf(fields: SlipFields): string | undefined {
  return fields.get('款号') || fields.get('名称')
}

/** What was written besides the goods. Sums are compared, and say nothing by themselves. */
export function tellNotes(lines: readonly WrittenLine[]): readonly string[] {
  let code = ''
  return lines.flatMap(({ fields, line }) => {
    if (line.kind === 'charge') return [`${line.words}：不是商品，没有带入`]
    if (line.kind === 'note') return [line.words]
    if (line.kind === 'sum') {
      const isRead = line.pieces !== undefined || line.amount !== undefined
      return isRead || !/\d/.test(line.words) ? [] : [line.words]
    }
    if (line.kind !== 'goods') return []
    code = codeOf(fields) || code
    const remark = fields.get('备注')
    // Without its amount nothing tells whether a line was read rightly.
    const unread = AMOUNT_HEADERS.map((header) => fields.get(header) ?? '').filter(
      (text) => /[\d\p{L}]/u.test(text) && parseHandwrittenPrice(text) === undefined,
    )
    return [
      ...(remark ? [`${code} 备注：${remark}`] : []),
      ...unread.map((text) => `${code} 金额 ${text} 无法识别，请核对`),
    ]
  })
}
