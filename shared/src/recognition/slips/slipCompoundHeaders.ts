/** Separates columns that a recogniser took for one: 数量单价 above "5 12". */

import type { OcrTableCell, OcrTableData } from './ocrTable'
import { splitPurchaseOcrCompoundHeader } from './slipColumns'

interface CompoundColumn {
  readonly column: number
  readonly headers: readonly [string, string]
}

type CellTexts = readonly [string, string]

/** Codes hold no blanks; names and colours may, so elsewhere the last word is the second value. */
const CODE_HEADERS: readonly string[] = ['序号', '款号', '货号']

/**
 * Works from the rightmost compound header to the leftmost, because a column put in at 5 moves
 * everything from 5 on and would falsify the positions still waiting. With no compound header in
 * the row, the table itself comes back.
 */
export function expandPurchaseOcrCompoundHeadersInTable(
  table: OcrTableData,
  { headerRowIndex }: { readonly headerRowIndex: number },
): OcrTableData {
  return table.cells
    .filter(({ startRow }) => startRow === headerRowIndex)
    .flatMap(({ startCol, text }): CompoundColumn[] => {
      const headers = splitPurchaseOcrCompoundHeader(text)
      return headers ? [{ column: startCol, headers }] : []
    })
    .sort((a, b) => b.column - a.column)
    .reduce((current, compound) => separateColumn(current, compound, headerRowIndex), table)
}

function separateColumn(
  table: OcrTableData,
  { column, headers }: CompoundColumn,
  headerRowIndex: number,
): OcrTableData {
  const second = column + 1
  const roomy = isFree(table, headerRowIndex, second) ? table : insertColumn(table, second)
  // Rows that already hold text in the second column were read correctly and stay whole. After an
  // insertion the column is empty, so every row from the header down is divided.
  const filledRows = new Set(
    roomy.cells
      .filter(({ startCol, text }) => startCol === second && text.trim() !== '')
      .map(({ startRow }) => startRow),
  )
  const cells = roomy.cells.flatMap((cell) => {
    if (cell.startRow < headerRowIndex || filledRows.has(cell.startRow)) return [cell]
    // A blank cell here must go, since dividing its left neighbour puts a new cell in the same
    // position.
    if (cell.startCol === second) return []
    if (cell.startCol !== column) return [cell]
    const isHeader = cell.startRow === headerRowIndex
    return divideCell(cell, isHeader ? headers : divideText(cell.text, headers[0]))
  })
  return { ...roomy, cells }
}

/** A column without a header of its own already holds the second values. */
function isFree(table: OcrTableData, headerRowIndex: number, column: number): boolean {
  const isTaken = table.cells.some(
    ({ startRow, startCol, text }) =>
      startRow === headerRowIndex && startCol === column && text.trim() !== '',
  )
  return column < table.cols && !isTaken
}

function insertColumn(table: OcrTableData, column: number): OcrTableData {
  // A cell that spans the new column grows: from 1 to 2 it becomes 1 to 3 when column 2 is put in.
  const shift = (position: number) => (position >= column ? position + 1 : position)
  const cells = table.cells.map((cell) => ({
    ...cell,
    startCol: shift(cell.startCol),
    endCol: shift(cell.endCol),
  }))
  return { ...table, cols: table.cols + 1, cells }
}

function divideText(text: string, firstHeader: string): CellTexts {
  const words = text.trim().split(/\s+/)
  if (words.length === 1) return [text, '']
  // Under 款号 "K12 浅 蓝" gives "K12" and "浅 蓝"; under 颜色 "浅 蓝 5" gives "浅 蓝" and "5".
  const end = CODE_HEADERS.includes(firstHeader) ? 1 : -1
  return [words.slice(0, end).join(' '), words.slice(end).join(' ')]
}

function divideCell(cell: OcrTableCell, texts: CellTexts): OcrTableCell[] {
  const { startRow, endRow, startCol, confidence } = cell
  return texts.map((text, offset) => {
    // Each half is one column wide, whatever the width of the cell it came from.
    const column = startCol + offset
    return { startRow, endRow, startCol: column, endCol: column, text, confidence }
  })
}
