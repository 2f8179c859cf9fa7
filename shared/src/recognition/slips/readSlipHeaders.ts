/** The headers of a slip, in the words of the vocabulary. */

import type { FieldCorrection } from './businessFields'
import type { OcrTableData } from './ocrTable'
import {
  isPurchaseOcrRejectedTableHeader,
  normalizePurchaseOcrTableHeader,
  splitPurchaseOcrCompoundHeader,
} from './slipColumns'
import { applyPurchaseOcrStyleHeaderFallbacks } from './slipStyleColumn'

export interface SlipHeaders {
  /** By column; columns without one are not read. */
  readonly headers: readonly (string | undefined)[]
  readonly corrections: readonly FieldCorrection[]
}

/**
 * Goes through the cells that start in the header row from left to right and fills the headers by
 * column. A cell whose header is changed or split is also noted as a correction.
 */
export function readSlipHeaders(table: OcrTableData, headerRow: number): SlipHeaders {
  const headers: (string | undefined)[] = []
  const corrections: FieldCorrection[] = []
  // Columns are counted from 1 in a correction, so column 0 is called 列1.
  const correct = (column: number, original: string, corrected: string, reason: string) =>
    corrections.push({ field: `列${column + 1}`, original, corrected, reason })
  const cells = table.cells
    .filter(({ startRow }) => startRow === headerRow)
    .sort((a, b) => a.startCol - b.startCol)
  for (const { startCol, text } of cells) {
    const written = text.trim()
    const parts = splitPurchaseOcrCompoundHeader(written)
    // A split header takes its own column and the next: 颜色尺码 in column 2 gives 颜色 to 2 and 尺码 to
    // 3. A cell that starts in column 3 comes later and may replace the second half, which is why
    // the cells are sorted.
    if (parts) {
      headers[startCol] = parts[0]
      headers[startCol + 1] = parts[1]
      correct(startCol, written, parts.join(' + '), '拆分列')
    } else if (!isPurchaseOcrRejectedTableHeader(written)) {
      const header = normalizePurchaseOcrTableHeader(written)
      headers[startCol] = header
      if (header !== written) correct(startCol, written, header, '规范表头')
    }
  }
  const named = cells.map(({ startCol, text }) => ({ columnIndex: startCol, text: text.trim() }))
  for (const { columnIndex, original, corrected } of applyPurchaseOcrStyleHeaderFallbacks(
    headers,
    named,
  )) {
    correct(columnIndex, original, corrected, '推断款号列')
  }
  // Columns without a header are holes in the array, which map and forEach would pass over.
  // Array.from makes them real undefined entries.
  return { headers: Array.from(headers), corrections }
}
