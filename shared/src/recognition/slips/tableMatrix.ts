/** A recognised slip as rows of text, and back. */

import type { OcrTableCell, OcrTableData } from './ocrTable'
import { normalizePurchaseOcrTableHeader } from './slipColumns'
import { PURCHASE_OCR_HEADER_KEYWORDS } from './slipHeaderNames'
import { mayBeDitto, readSlipLine } from './slipLines'

/**
 * A `keywordCount` of 0 means that no header word was found, and `rowIndex` is then 0.
 */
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
  // Only a higher count replaces the best so far, which keeps the first of equals: counts of 1, 4
  // and 4 give the second row. By default rows 0 to 4 are looked at.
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
  // If the header row has no cells, there are no headers, and the data rows come out with a width
  // of 0.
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

/** The recogniser's account of itself stands beside the rows. */
export function matrixToOcrTableData(
  { prefixRows, rawHeaders, dataRows }: Omit<TableMatrix, 'normalizedHeaders'>,
  source: Omit<OcrTableData, 'rows' | 'cols' | 'cells'>,
): OcrTableData {
  // Rows are numbered anew from 0, so indexes into the source table no longer hold for the result.
  const rows = [...prefixRows, rawHeaders, ...dataRows]
  // The cells' own confidence was lost in the matrix, so they all take that of the whole table.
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

/** One table of all pages. What stands at the top of a page without a code is of the last style before it. */
export function joinSlipPages(pages: readonly [OcrTableData, ...OcrTableData[]]): OcrTableData {
  const [first] = pages
  // A single page goes through untouched, with its prefix rows and its row numbers.
  if (pages.length === 1) return first
  const matrices = pages.map((page) =>
    tableToMatrix(page, detectPurchaseOcrHeaderRowIndex(page).rowIndex),
  )
  // Tables side by side have each header twice.
  const columnsOf = ({ normalizedHeaders }: TableMatrix) =>
    normalizedHeaders.map(
      (header, column) =>
        `${header} ${normalizedHeaders.slice(0, column).filter((other) => other === header).length}`,
    )
  // A column is known by its header and the number of equal ones to its left: 款号, 数量, 款号 become 款号
  // 0, 数量 0, 款号 1. Pages that order their columns differently thus still meet in the same ones,
  // and a column found on one page only is added.
  const columns = [...new Set(matrices.flatMap(columnsOf))]
  // Cuts at the last space, since a header may contain spaces itself.
  const headers = columns.map((column) => column.slice(0, column.lastIndexOf(' ')))
  // Kept outside the loop over the pages, because it has to carry from the end of one page to the
  // top of the next.
  let style: ReadonlyMap<string, string> = new Map()
  const dataRows = matrices.flatMap((matrix) => {
    const own = columnsOf(matrix)
    let isTop = true
    return matrix.dataRows.map((row) => {
      // A column that this page lacks has index −1, which reads as undefined and becomes empty.
      const texts = columns.map((column) => row[own.indexOf(column)] ?? '')
      const fields = new Map(headers.map((header, column) => [header, texts[column] ?? '']))
      // Lines that aren't goods neither end the top of the page nor become the style to repeat.
      if (readSlipLine(fields).kind !== 'goods') return texts
      const code = fields.get('款号') ?? ''
      // The first real code ends the top of the page; a ditto mark is not one.
      if (code !== '' && !mayBeDitto(code)) isTop = false
      if (!isTop) {
        style = fields
        return texts
      }
      return texts.map((text, column) => {
        const header = headers[column] ?? ''
        // Only the code and the name are filled in. If page one ends with code A12 and page two
        // starts with an empty code, that line gets A12, while its empty quantity stays empty. On
        // the first page there is nothing to repeat yet, so a ditto mark becomes empty.
        const isRepeated = OF_STYLE.includes(header) && (text === '' || mayBeDitto(text))
        return isRepeated ? (style.get(header) ?? '') : text
      })
    })
  })
  // The joined table is only as reliable as its weakest page.
  const confidence = Math.min(...pages.map(({ metadata }) => metadata.confidence))
  const doubts = pages.flatMap((page, at) => {
    const before = matrices.slice(0, at).reduce((sum, own) => sum + own.dataRows.length, 0)
    const header = detectPurchaseOcrHeaderRowIndex(page).rowIndex
    // Moves the row of a doubt into the joined table, whose header is row 0. After 8 data rows on
    // page one, row 3 of a page with its header at row 1 becomes 3 − 1 + 8 = 10, the second line
    // of that page.
    return (page.doubts ?? []).map((own) => ({ ...own, row: own.row - header + before }))
  })
  return matrixToOcrTableData(
    { prefixRows: [], rawHeaders: headers, dataRows },
    { ...first, doubts, metadata: { ...first.metadata, confidence } },
  )
}

/** Whether the slip says that it goes on after so many pages. */
export function hasNextPage({ cells }: OcrTableData, pages: number): boolean {
  // Row 0 is left out of the text, but its cells leave empty places so that nothing else shifts.
  const text = cells.map((cell) => (cell.startRow === 0 ? '' : cell.text)).join(' ')
  const inAll = /共\s*(\d+)\s*页/.exec(text)?.[1]
  // A written page count decides alone: 共 3 页 after two pages means one more. Without it, a note
  // about the next page will do, or a page subtotal with no other total on the slip.
  if (inAll !== undefined) return Number(inAll) > pages
  return (
    /[过转接][次下]页/.test(text) ||
    (/本页.?[小合]计/.test(text) && !/[总合]计/.test(text.replace(/本页.?[小合]计/g, '')))
  )
}

const OF_STYLE: readonly string[] = ['款号', '名称']

interface FilledRow {
  readonly rowIndex: number
  /** From left to right. */
  readonly cells: readonly OcrTableCell[]
}

function filledRows(table: OcrTableData): FilledRow[] {
  const rows = new Map<number, OcrTableCell[]>()
  // Sorting first puts the cells of a row from left to right, and cells in the same column keep
  // their order, which `readTableRow` relies on. Rows at or beyond `table.rows` are dropped.
  for (const cell of [...table.cells].sort((a, b) => a.startCol - b.startCol)) {
    const row = rows.get(cell.startRow)
    if (row) row.push(cell)
    else if (cell.startRow < table.rows) rows.set(cell.startRow, [cell])
  }
  // The map holds the rows in the order of their leftmost cells, so they still have to be sorted
  // by index.
  return [...rows]
    .map(([rowIndex, cells]) => ({ rowIndex, cells }))
    .sort((a, b) => a.rowIndex - b.rowIndex)
}

/** 单价：38 says what something costs, and heads no column. */
export function countHeaderKeywords(cells: readonly Pick<OcrTableCell, 'text'>[]): number {
  // The space between the texts keeps two neighbouring cells from forming a keyword together. A
  // cell that ends with its colon still counts as a header.
  const text = cells
    .map((cell) => cell.text)
    .filter((own) => !/[:：]\s*[^\s:：]/.test(own))
    .join(' ')
  // Counts different keywords, so a word that stands in several cells counts once.
  return PURCHASE_OCR_HEADER_KEYWORDS.filter((keyword) => text.includes(keyword)).length
}

/** Where two cells claim one position, the first keeps it. */
function readTableRow(
  cells: readonly OcrTableCell[],
  width = (cells.at(-1)?.startCol ?? -1) + 1,
): string[] {
  // A map keeps the last entry for a key, so the cells are reversed to let the first one win. The
  // default width comes from the last cell and needs them sorted from left to right.
  const texts = new Map([...cells].reverse().map(({ startCol, text }) => [startCol, text.trim()]))
  // Gaps become empty texts, and cells beyond the width are left out.
  return Array.from({ length: width }, (_, column) => texts.get(column) ?? '')
}
