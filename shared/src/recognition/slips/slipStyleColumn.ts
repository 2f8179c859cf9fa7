/** Finds the column of style numbers on a slip that doesn't name it. */

import {
  normalizePurchaseOcrTableHeader,
  resolvePurchaseOcrAllowedTableHeader,
} from './slipColumns'
import {
  PURCHASE_OCR_ALLOWED_TABLE_HEADERS,
  PURCHASE_OCR_CANONICAL_DESCRIPTOR,
  PURCHASE_OCR_CANONICAL_PRODUCT,
  PURCHASE_OCR_CANONICAL_STYLE,
  PURCHASE_OCR_SEQUENCE_HEADER_NAMES,
  PURCHASE_OCR_STYLE_INFERENCE_EXCLUDED_CANONICALS,
  type PurchaseOcrColumn,
} from './slipHeaderNames'

export interface HeaderCell {
  readonly columnIndex: number
  readonly text: string
}

/**
 * `original` is the header as it was considered, which may already be normalised, and not always
 * the text on the slip.
 */
export interface HeaderCorrection {
  readonly columnIndex: number
  readonly original: string
  readonly corrected: string
}

interface TableCell {
  readonly startRow: number
  readonly startCol: number
  readonly text: string
}

/** The columns that the column-mapping model found, by their headers. */
interface ColumnMapping {
  readonly styleColumn?: string | null | undefined
  readonly nameColumns: readonly string[]
}

export function purchaseOcrHeaderResolvesToStyle(header: string): boolean {
  return normalizePurchaseOcrTableHeader(header) === PURCHASE_OCR_CANONICAL_STYLE
}

export function purchaseOcrHeaderIsSequenceColumn(header: string): boolean {
  const name = normalizePurchaseOcrTableHeader(header)
  return PURCHASE_OCR_SEQUENCE_HEADER_NAMES.some((sequence) => sequence === name)
}

/** A header of known meaning can't head the style numbers; an unknown or empty one can. */
export function purchaseOcrHeaderBlocksStyleInference(header: string): boolean {
  const name = normalizePurchaseOcrTableHeader(header)
  // Tested before the sets, so that the style header passes even if one of them lists it.
  if (name === PURCHASE_OCR_CANONICAL_STYLE) return false
  return (
    PURCHASE_OCR_STYLE_INFERENCE_EXCLUDED_CANONICALS.has(name) ||
    PURCHASE_OCR_ALLOWED_TABLE_HEADERS.has(name)
  )
}

export function tableHasPurchaseOcrStyleColumn(cells: readonly HeaderCell[]): boolean {
  return cells.some(({ text }) => purchaseOcrHeaderResolvesToStyle(text))
}

/** Suppliers put the style number first, or right behind the line's sequence number. */
export function inferPurchaseOcrStyleColumnFromHeaders<Cell extends HeaderCell>(
  cells: readonly Cell[],
): Cell | null {
  // A slip that names its style column leaves nothing to infer.
  if (tableHasPurchaseOcrStyleColumn(cells)) return null
  // Sorts a copy, because the cells may come in any order and the caller's array must stay as it
  // is.
  const [first, second] = [...cells].sort((a, b) => a.columnIndex - b.columnIndex)
  // Only one column is ever considered. For 序, 条码, 名称 it is 条码; for 序 alone there is no second,
  // and the result is null. If its header has a known meaning, the search ends there and doesn't
  // move on to the next column.
  const column = first && purchaseOcrHeaderIsSequenceColumn(first.text) ? second : first
  return column && !purchaseOcrHeaderBlocksStyleInference(column.text) ? column : null
}

/** Renames the style column in `headers` itself, and tells what it renamed. */
export function applyPurchaseOcrStyleHeaderFallbacks(
  headers: (string | undefined)[],
  cells: readonly HeaderCell[],
): HeaderCorrection[] {
  // Looks for the exact canonical word, so a second call on the same array changes nothing.
  if (headers.includes(PURCHASE_OCR_CANONICAL_STYLE)) return []
  // A column headed as the product wins over the place of a column: in 条码, 数量, 商品 the third is
  // renamed, though 条码 comes first.
  const column = findProductColumn(headers) ?? inferFromCurrentHeaders(headers, cells)
  if (!column) return []
  headers[column.columnIndex] = PURCHASE_OCR_CANONICAL_STYLE
  return [
    {
      columnIndex: column.columnIndex,
      original: column.text,
      corrected: PURCHASE_OCR_CANONICAL_STYLE,
    },
  ]
}

export function resolvePurchaseOcrTableHeaderWithStyleInference(
  header: string,
  inferredStyleColumn: number | null | undefined,
  columnIndex: number,
): PurchaseOcrColumn | null {
  const column = resolvePurchaseOcrAllowedTableHeader(header)
  // A header with a meaning of its own keeps it, even in the inferred column.
  if (column) return column
  // A missing inferred column is null or undefined and so never equals an index.
  return inferredStyleColumn === columnIndex ? PURCHASE_OCR_CANONICAL_STYLE : null
}

/** Headers by column, in the words of the vocabulary. */
export function getPurchaseOcrTableHeaders(table: {
  readonly cells: readonly TableCell[]
}): (string | undefined)[] {
  const headers: (string | undefined)[] = []
  for (const { startRow, startCol, text } of table.cells) {
    // Only row 0 counts as the header here. Where two of its cells claim one column, the first in
    // the array keeps it; columns without a cell stay undefined.
    if (startRow === 0) headers[startCol] ??= normalizePurchaseOcrTableHeader(text)
  }
  return headers
}

/** When the model found names but no style numbers, a lone column of names identifies the goods. */
export function applyPurchaseOcrDeepseekSoleNameAsStyleFallback<
  Table extends { readonly cells: readonly TableCell[] },
>(table: Table, mapping: ColumnMapping): Table {
  const headers = getPurchaseOcrTableHeaders(table)
  // The column is found by its normalised header in the table. The model's `nameColumns` are only
  // counted, and their text isn't compared.
  const nameColumn = headers.indexOf(PURCHASE_OCR_CANONICAL_DESCRIPTOR)
  const isSoleIdentity =
    mapping.styleColumn == null &&
    mapping.nameColumns.length === 1 &&
    !headers.includes(PURCHASE_OCR_CANONICAL_STYLE)
  // Hands back the same object, so a caller can tell by identity that nothing was renamed.
  if (!isSoleIdentity || nameColumn < 0) return table
  // Builds new cells and leaves the table passed in unchanged. Below row 0 the cells are reused as
  // they are.
  const cells = table.cells.map((cell) =>
    cell.startRow === 0 && cell.startCol === nameColumn
      ? { ...cell, text: PURCHASE_OCR_CANONICAL_STYLE }
      : cell,
  )
  return { ...table, cells }
}

function findProductColumn(headers: readonly (string | undefined)[]): HeaderCell | undefined {
  const columnIndex = headers.indexOf(PURCHASE_OCR_CANONICAL_PRODUCT)
  // The text is the canonical word, as `headers` holds it, and it becomes `original` in the
  // correction.
  return columnIndex < 0 ? undefined : { columnIndex, text: PURCHASE_OCR_CANONICAL_PRODUCT }
}

function inferFromCurrentHeaders(
  headers: readonly (string | undefined)[],
  cells: readonly HeaderCell[],
): HeaderCell | null {
  // Takes the current headers before the cells' own text, so that corrections made earlier count
  // in the inference.
  return inferPurchaseOcrStyleColumnFromHeaders(
    cells.map(({ columnIndex, text }) => ({ columnIndex, text: headers[columnIndex] ?? text })),
  )
}
