/** Gives every slip the one form that the parser reads: a header, and below it a row for each line. */

import { ownValue } from '../../sync/rows/ownValue'
import type { OcrTableData } from './ocrTable'
import {
  findMiscountedSizes,
  type PurchaseOcrExpandedRow,
  unpivotPurchaseOcrSizeMatrixRows,
} from './sizeMatrix'
import { expandPurchaseOcrCompoundHeadersInTable } from './slipCompoundHeaders'
import {
  detectPurchaseOcrHeaderRowIndex,
  matrixToOcrTableData,
  type PurchaseOcrHeaderDetection,
  type TableMatrix,
  tableToMatrix,
} from './tableMatrix'

/**
 * The table in the form the parser takes, with the place of its header. Where a size matrix was
 * turned into lines, `keywordCount` is still the count found in the recognised header.
 */
export interface PreparedPurchaseOcrTable {
  readonly table: OcrTableData
  /** `rowIndex` is the header's row in this table, not in the one that was recognised. */
  readonly headerDetection: PurchaseOcrHeaderDetection
  /** Lines whose sizes don't add up. */
  readonly warnings: readonly string[]
}

export function preparePurchaseOcrMatrixTable(
  table: OcrTableData,
  { expandCompoundHeaders = false }: { readonly expandCompoundHeaders?: boolean | undefined } = {},
): PreparedPurchaseOcrTable {
  // The header is looked for before compound headers are expanded, and its index is then used on
  // the expanded table as well. That works only while the expansion leaves the rows where they
  // are.
  const headerDetection = detectPurchaseOcrHeaderRowIndex(table)
  const headerRowIndex = headerDetection.rowIndex
  const source = expandCompoundHeaders
    ? expandPurchaseOcrCompoundHeadersInTable(table, { headerRowIndex })
    : table
  const long = readAsLongMatrix(source, headerRowIndex)
  // Nothing was moved here, so the detected row index still fits and there are no sizes to count.
  if (!long) return { table: source, headerDetection, warnings: [] }
  // The wide table is read once more because the long form no longer holds the size columns that
  // the count is checked against.
  const { rawHeaders, normalizedHeaders, dataRows } = tableToMatrix(source, headerRowIndex)
  // The new header stands right below the prefix rows, and rows without cells are not carried
  // over. With the header at row 3 and cells only in rows 0 and 2 above it, there are two prefix
  // rows and the index becomes 2.
  return {
    warnings: findMiscountedSizes(rawHeaders, normalizedHeaders, dataRows),
    table: matrixToOcrTableData(long, source),
    headerDetection: { ...headerDetection, rowIndex: long.prefixRows.length },
  }
}

/** A table that isn't a size matrix comes back as it is. */
export function unpivotPurchaseOcrSizeMatrixTable(
  table: OcrTableData,
  { headerRowIndex }: { readonly headerRowIndex?: number | undefined } = {},
): OcrTableData {
  // Without a `headerRowIndex`, row 0 is read as the header.
  const long = readAsLongMatrix(table, headerRowIndex)
  return long ? matrixToOcrTableData(long, table) : table
}

type LongMatrix = Omit<TableMatrix, 'normalizedHeaders'>

/**
 * The fixed columns, in the order in which they are written. 小计 and 金额 both carry the line's
 * amount.
 */
const LINE_COLUMNS: readonly (readonly [
  header: string,
  read: (line: PurchaseOcrExpandedRow) => string | number | undefined,
])[] = [
  ['款号', (line) => line.styleCode],
  ['名称', (line) => line.name],
  ['颜色', (line) => line.colorName],
  ['尺码', (line) => line.sizeName],
  ['数量', (line) => line.quantity],
  ['单价', (line) => line.unitPrice],
  ['小计', (line) => line.amount],
  ['金额', (line) => line.amount],
]

function readAsLongMatrix(
  table: OcrTableData,
  headerRowIndex: number | undefined,
): LongMatrix | undefined {
  const { prefixRows, rawHeaders, normalizedHeaders, dataRows } = tableToMatrix(
    table,
    headerRowIndex,
  )
  const lines = unpivotPurchaseOcrSizeMatrixRows(rawHeaders, normalizedHeaders, dataRows)
  // No lines means that the table is no size matrix, and `undefined` tells both callers to keep
  // the table they have.
  return lines.length === 0 ? undefined : { prefixRows, ...expandedRowsToMatrix(lines) }
}

function expandedRowsToMatrix(
  lines: readonly PurchaseOcrExpandedRow[],
): Omit<LongMatrix, 'prefixRows'> {
  // The extra columns are those of all lines together, so a line without one of them gets an empty
  // text there and the rows stay equally wide.
  const extraHeaders = orderExtraHeaders(lines.flatMap((line) => Object.keys(line.extraFields)))
  return {
    rawHeaders: [...LINE_COLUMNS.map(([header]) => header), ...extraHeaders],
    dataRows: lines.map((line) => [
      ...LINE_COLUMNS.map(([, read]) => String(read(line) ?? '')),
      ...extraHeaders.map((header) => ownValue(line.extraFields, header) ?? ''),
    ]),
  }
}

/** The brand comes last. */
function orderExtraHeaders(headers: readonly string[]): string[] {
  // The set drops repeats and keeps the order of first sight; `delete` also tells whether the
  // brand was there. 品牌, 备注, 品牌 becomes 备注, 品牌.
  const distinct = new Set(headers)
  const hasBrand = distinct.delete('品牌')
  return [...distinct, ...(hasBrand ? ['品牌'] : [])]
}
