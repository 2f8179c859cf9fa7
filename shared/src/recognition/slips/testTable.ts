import type { OcrTableData } from './ocrTable'

/** Cells are separated by bars; a missing one is no cell at all. */
export function tableOf(...rows: readonly string[]): OcrTableData {
  const texts = rows.map((row) => row.split('|'))
  const cells = texts.flatMap((row, startRow) =>
    row.map((text, startCol) => ({
      startRow,
      endRow: startRow,
      startCol,
      endCol: startCol,
      text,
      confidence: 1,
    })),
  )
  const cols = Math.max(...texts.map(({ length }) => length))
  return { rows: rows.length, cols, cells, metadata: { source: 'test', confidence: 1 } }
}
