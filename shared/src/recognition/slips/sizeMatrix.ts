/**
 * Many slips have a column for each size and a row for each colour of a style. Here such rows become
 * purchase lines: one for each style, colour and size.
 */

import { isSkipSkuAttributeName, SKIP_SKU_ATTRIBUTE_NAMES } from '../../catalog/codes/codes'
import { lineAmount } from '../../money/cents'
import { isUnsplitAttributeName } from '../speech/spokenAttributes'
import { normalizeSpokenSizeText } from '../text/sizeWords'
import { wordList } from '../text/wordList'
import { isReturnRemark } from './businessFields'
import {
  parseHandwrittenPrice,
  parsePurchaseOcrQuantity,
  readHandwrittenQuantity,
} from './handwrittenNumbers'
import {
  isUnambiguousPurchaseOcrLetterSizeHeader,
  readSizeHeader,
  resolvePurchaseOcrAllowedTableHeader,
} from './slipColumns'
import { readSlipLine } from './slipLines'

export interface PurchaseOcrExpandedRow {
  readonly styleCode: string
  readonly name?: string
  readonly colorName: string
  readonly sizeName: string
  readonly quantity: number
  readonly unitPrice?: number
  readonly amount?: number
  /** What else the row says, by column header. */
  readonly extraFields: Readonly<Record<string, string>>
}

type TextRow = readonly string[]

export function unpivotPurchaseOcrSizeMatrixRows(
  rawHeaders: TextRow,
  normalizedHeaders: TextRow,
  dataRows: readonly TextRow[],
): PurchaseOcrExpandedRow[] {
  const columns = findColumns(rawHeaders, normalizedHeaders)
  if (!shouldUnpivotSizeMatrix(columns, dataRows)) return []
  const goodsRows = dataRows.filter((row) => isGoods(row, normalizedHeaders))
  return groupByStyle(goodsRows, columns).flatMap((style) => linesOfStyle(style, columns))
}

/** A size that was not read would be missing without a word: what the slip itself adds up tells. */
export function findMiscountedSizes(
  rawHeaders: TextRow,
  normalizedHeaders: TextRow,
  dataRows: readonly TextRow[],
): readonly string[] {
  const columns = findColumns(rawHeaders, normalizedHeaders)
  if (!shouldUnpivotSizeMatrix(columns, dataRows)) return []
  const amount = normalizedHeaders.findIndex((header) => header === '金额' || header === '小计')
  const goodsRows = dataRows.filter((row) => isGoods(row, normalizedHeaders))
  return groupByStyle(goodsRows, columns).flatMap((style) => [
    ...findUncountedRows(style, columns).map(
      (row) => `${nameGoods(style, row, columns)}：没有识别到件数，请核对`,
    ),
    ...style.rows.flatMap((row) => {
      const pieces = countPieces(row, columns).reduce((sum, { quantity }) => sum + quantity, 0)
      const [total] = countUndivided(row, columns)
      const price = parseHandwrittenPrice(textAt(row, columns.price))
      const sum = parseHandwrittenPrice(textAt(row, amount))
      // An amount tells the pieces only beside its price.
      const written = [total?.quantity, price && sum && sum / price]
      if (pieces === 0 || written.every((count) => !count || Math.abs(count - pieces) < 0.01)) {
        return []
      }
      return [`${nameGoods(style, row, columns)}：各尺码共 ${pieces} 件，与单据合计不符，请核对`]
    }),
  ])
}

/** Nobody writes down a colour, or a price, of which nothing was bought. */
function findUncountedRows(style: SlipStyle, columns: SlipColumns): readonly TextRow[] {
  const uncounted = style.rows.filter((row) => countPieces(row, columns).length === 0)
  const isDivided = uncounted.length < style.rows.length
  if (!isDivided && linesOfStyle(style, columns).length > 0) return []
  return uncounted.filter((row) => textAt(row, isDivided ? columns.color : columns.price) !== '')
}

function nameGoods({ styleCode }: SlipStyle, row: TextRow, columns: SlipColumns): string {
  return [styleCode, textAt(row, columns.color)].filter(Boolean).join(' ')
}

interface SizeColumn {
  readonly index: number
  readonly sizeName: string
  /** XL can only be a size; a column headed 36 may be something else. */
  readonly isCertain: boolean
}

/** Positions of columns; −1 where the slip has none. */
interface SlipColumns {
  readonly style: number
  readonly name: number
  readonly color: number
  readonly size: number
  readonly price: number
  readonly totals: readonly number[]
  readonly sizes: readonly SizeColumn[]
  readonly extras: readonly { readonly index: number; readonly header: string }[]
}

interface SlipStyle {
  readonly styleCode: string
  readonly name: string
  /** The row with the style code, then those below that leave it out. */
  readonly rows: readonly [TextRow, ...TextRow[]]
}

interface SizeCount {
  readonly sizeName: string
  readonly quantity: number
}

/** In the order in which they are trusted to hold the style code. */
const GOODS_HEADERS = wordList('款号, 货号, 货名, 商品')
const TOTAL_HEADERS = wordList('数量, 件数')
const UNDERSTOOD_HEADERS: readonly string[] = [
  ...GOODS_HEADERS,
  ...TOTAL_HEADERS,
  ...wordList('颜色, 名称, 尺码, 单价, 小计, 金额, 合计'),
]

/** Blanks, and the strokes with which people fill them. */
export function hasNoPieces(text: string): boolean {
  return /^[-—–一_/\\xX×、.]*$/.test(text)
}

function findColumns(rawHeaders: TextRow, normalizedHeaders: TextRow): SlipColumns {
  const columnsOf = (names: readonly string[]) =>
    names.flatMap((name) =>
      normalizedHeaders.flatMap((header, index) => (header === name ? [index] : [])),
    )
  const columnOf = (name: string) => normalizedHeaders.indexOf(name)
  const sizes = detectSizeMatrixColumns(rawHeaders, normalizedHeaders)
  // A slip with 货号 and 货名, or 款号 and 商品, has the name in the second of them.
  const [style = -1, secondGoods = -1] = columnsOf(GOODS_HEADERS)
  const price = columnOf('单价')
  // 合计 in front of the price sums up the sizes, behind it the money.
  const sums = columnsOf(['合计']).filter((index) => index < price)
  return {
    style,
    name: columnOf('名称') >= 0 ? columnOf('名称') : secondGoods,
    color: columnOf('颜色'),
    size: columnOf('尺码'),
    price,
    totals: [...columnsOf(TOTAL_HEADERS), ...sums],
    sizes,
    extras: normalizedHeaders
      .map((header, index) => ({ header, index }))
      .filter(({ header }) => !UNDERSTOOD_HEADERS.includes(header))
      .filter(({ index }) => !sizes.some((size) => size.index === index)),
  }
}

function detectSizeMatrixColumns(rawHeaders: TextRow, normalizedHeaders: TextRow): SizeColumn[] {
  const columns = normalizedHeaders.map((header, index) => ({
    header,
    index,
    written: rawHeaders[index] ?? header,
  }))
  const listed = columns.flatMap(({ header, index, written }) => {
    if (header === '尺码' || TOTAL_HEADERS.includes(header)) return []
    const size = readSizeHeader(written) ?? readSizeHeader(header)
    if (size === null) return []
    const isUnsplit = isUnsplitAttributeName(size)
    const isCertain = isUnsplit || isUnambiguousPurchaseOcrLetterSizeHeader(size)
    return [{ index, sizeName: isUnsplit ? SKIP_SKU_ATTRIBUTE_NAMES.SIZE : size, isCertain }]
  })
  return isSizeMatrix(listed) ? addMisreadSizes(listed, columns) : listed
}

/** Between two sizes even a misread header is one: the pieces below it were bought too. */
function addMisreadSizes(
  listed: readonly SizeColumn[],
  columns: readonly { readonly header: string; readonly index: number; readonly written: string }[],
): SizeColumn[] {
  const isListed = (column: number) => listed.some(({ index }) => index === column)
  const misread = columns
    .filter(({ index }) => !isListed(index) && isListed(index - 1) && isListed(index + 1))
    .filter(({ header }) => !hasOtherMeaning(header))
    .map(({ index, written }) => ({
      index,
      sizeName: normalizeSpokenSizeText(written),
      isCertain: false,
    }))
  return [...listed, ...misread].sort((a, b) => a.index - b.index)
}

function hasOtherMeaning(header: string): boolean {
  return (
    header === '' ||
    UNDERSTOOD_HEADERS.includes(header) ||
    resolvePurchaseOcrAllowedTableHeader(header) !== null
  )
}

function isSizeMatrix(sizes: readonly SizeColumn[]): boolean {
  return sizes.length > 1 || sizes.some(({ isCertain }) => isCertain)
}

function shouldUnpivotSizeMatrix(columns: SlipColumns, dataRows: readonly TextRow[]): boolean {
  const listsSizesByRow = dataRows.some((row) => {
    const size = textAt(row, columns.size)
    return size !== '' && !isSkipSkuAttributeName(size)
  })
  return !listsSizesByRow && isSizeMatrix(columns.sizes)
}

function isGoods(row: TextRow, headers: TextRow): boolean {
  const fields = new Map(headers.map((header, column) => [header, textAt(row, column)]))
  return readSlipLine(fields).kind === 'goods'
}

/** Goods above the first style code have one that wasn't read: the user is asked for it. */
function groupByStyle(rows: readonly TextRow[], columns: SlipColumns): SlipStyle[] {
  const styles: { styleCode: string; name: string; rows: [TextRow, ...TextRow[]] }[] = []
  for (const row of rows) {
    const style = readStyle(textAt(row, columns.style))
    if (style.styleCode !== '' || styles.length === 0) styles.push({ ...style, rows: [row] })
    else styles.at(-1)?.rows.push(row)
  }
  return styles
}

/** Suppliers write the style and its name in one cell, [3]K12/连衣裙, and may number the goods. */
function readStyle(text: string): Omit<SlipStyle, 'rows'> {
  const [styleCode = '', ...names] = text.replace(/^(?:\[\d+\])?[\s/]*/, '').split('/')
  return { styleCode: styleCode.trim(), name: names.join('/').trim() }
}

/** A style with nothing but a total in its first row was bought without regard to sizes. */
function linesOfStyle(style: SlipStyle, columns: SlipColumns): PurchaseOcrExpandedRow[] {
  const lines = style.rows.flatMap((row) =>
    linesOfRow(row, countPieces(row, columns), style, columns),
  )
  if (lines.length > 0) return lines
  const [styleRow] = style.rows
  return linesOfRow(styleRow, countUndivided(styleRow, columns), style, columns)
}

function linesOfRow(
  row: TextRow,
  counts: readonly SizeCount[],
  style: SlipStyle,
  columns: SlipColumns,
): PurchaseOcrExpandedRow[] {
  const name = textAt(row, columns.name) || textAt(style.rows[0], columns.name) || style.name
  const unitPrice = parseHandwrittenPrice(textAt(row, columns.price))
  const extraFields = collectExtraFields(row, columns)
  return counts.map(({ sizeName, quantity }) => ({
    styleCode: style.styleCode,
    ...(name && { name }),
    colorName: textAt(row, columns.color) || SKIP_SKU_ATTRIBUTE_NAMES.COLOR,
    sizeName,
    quantity,
    ...(unitPrice !== undefined && { unitPrice, amount: lineAmount(unitPrice, quantity) }),
    extraFields,
  }))
}

/**
 * What went back stands below zero, and is told later; what can't be read counts nothing, and is asked for. A total
 * beside a colour is goods too; one that stands alone may sum up the rows around it.
 */
function countPieces(row: TextRow, columns: SlipColumns): SizeCount[] {
  const counts = columns.sizes.flatMap(({ index, sizeName }) => {
    const text = textAt(row, index)
    const quantity = readHandwrittenQuantity(text)
    if (quantity === 0 || hasNoPieces(text)) return []
    return [{ sizeName, quantity: quantity ?? 0 }]
  })
  if (counts.length > 0 || textAt(row, columns.color) === '') return counts
  return countUndivided(row, columns)
}

function countUndivided(row: TextRow, columns: SlipColumns): SizeCount[] {
  const quantity = columns.totals
    .map((index) => parsePurchaseOcrQuantity(textAt(row, index)))
    .find((total) => total > 0)
  return quantity === undefined ? [] : [{ sizeName: SKIP_SKU_ATTRIBUTE_NAMES.SIZE, quantity }]
}

/** A remark belongs to the whole row of the slip, not to each of its sizes, unless they went back. */
function collectExtraFields(row: TextRow, columns: SlipColumns): Readonly<Record<string, string>> {
  return Object.fromEntries(
    columns.extras
      .map(({ header, index }) => [header, textAt(row, index)] as const)
      .filter(([header, text]) => text !== '' && (header !== '备注' || isReturnRemark(text))),
  )
}

function textAt(row: TextRow, column: number): string {
  return row[column]?.trim() ?? ''
}
