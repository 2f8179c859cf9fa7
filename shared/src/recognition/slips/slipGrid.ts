/** A recognised slip as rows of text, and back. */

import type { OcrTableCell, OcrTableData } from './ocrTable'
import { normalizePurchaseOcrTableHeader } from './slipColumns'
import { PURCHASE_OCR_HEADER_KEYWORDS } from './slipHeaderNames'

export interface PurchaseOcrHeaderDetection {
  readonly rowIndex: number
  readonly keywordCount: number
}

type TextRow = readonly string[]

export interface TableMatrix {
  readonly rawHeaders: TextRow
  readonly normalizedHeaders: TextRow
  /** What stands above the header: the supplier's name, the date. */
  readonly prefixRows: readonly TextRow[]
  /** As wide as the headers. */
  readonly dataRows: readonly TextRow[]
}

/** The header is the row with most of the words that head columns, the first of equals. */
export function detectPurchaseOcrHeaderRowIndex(
  table: OcrTableData,
  { maxScanRows = 5 }: { readonly maxScanRows?: number | undefined } = {},
): PurchaseOcrHeaderDetection {
  return filledRows(table)
    .filter(({ rowIndex }) => rowIndex < maxScanRows)
    .map(({ rowIndex, cells }) => ({ rowIndex, keywordCount: countHeaderKeywords(cells) }))
    .reduce((best, row) => (row.keywordCount > best.keywordCount ? row : best), {
      rowIndex: 0,
      keywordCount: 0,
    })
}

export function tableToMatrix(table: OcrTableData, headerRowIndex = 0): TableMatrix {
  const rows = filledRows(table)
  const header = rows.find(({ rowIndex }) => rowIndex === headerRowIndex)
  const rawHeaders = readTableRow(header?.cells ?? [])
  return {
    rawHeaders,
    normalizedHeaders: rawHeaders.map(normalizePurchaseOcrTableHeader),
    prefixRows: rows
      .filter(({ rowIndex }) => rowIndex < headerRowIndex)
      .map(({ cells }) => readTableRow(cells)),
    dataRows: rows
      .filter(({ rowIndex }) => rowIndex > headerRowIndex)
      .map(({ cells }) => readTableRow(cells, rawHeaders.length)),
  }
}

/** Puts new rows in the place of a table's own; the recogniser's account of itself stays. */
export function matrixToOcrTableData(
  { prefixRows, rawHeaders, dataRows }: Omit<TableMatrix, 'normalizedHeaders'>,
  source: OcrTableData,
): OcrTableData {
  const rows = [...prefixRows, rawHeaders, ...dataRows]
  const { confidence } = source.metadata
  const cells = rows.flatMap((texts, row) =>
    texts.map((text, col) => ({
      startRow: row,
      startCol: col,
      endRow: row,
      endCol: col,
      text,
      confidence,
    })),
  )
  return { ...source, rows: rows.length, cols: rawHeaders.length, cells }
}

interface FilledRow {
  readonly rowIndex: number
  /** From left to right. */
  readonly cells: readonly OcrTableCell[]
}

function filledRows(table: OcrTableData): FilledRow[] {
  const rows = new Map<number, OcrTableCell[]>()
  for (const cell of [...table.cells].sort((a, b) => a.startCol - b.startCol)) {
    const row = rows.get(cell.startRow)
    if (row) row.push(cell)
    else if (cell.startRow < table.rows) rows.set(cell.startRow, [cell])
  }
  return [...rows]
    .map(([rowIndex, cells]) => ({ rowIndex, cells }))
    .sort((a, b) => a.rowIndex - b.rowIndex)
}

function countHeaderKeywords(cells: readonly OcrTableCell[]): number {
  const text = cells.map((cell) => cell.text).join(' ')
  return PURCHASE_OCR_HEADER_KEYWORDS.filter((keyword) => text.includes(keyword)).length
}

/** Where two cells claim one position, the first keeps it. */
function readTableRow(
  cells: readonly OcrTableCell[],
  width = (cells.at(-1)?.startCol ?? -1) + 1,
): string[] {
  const texts = new Map([...cells].reverse().map(({ startCol, text }) => [startCol, text.trim()]))
  return Array.from({ length: width }, (_, column) => texts.get(column) ?? '')
}
