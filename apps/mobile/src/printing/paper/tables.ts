/** The table of goods on a receipt. Which columns it has depends on the paper and on what the goods have to say. */

import {
  formatPrintQuantityColumn,
  formatPrintUnitPriceColumn,
  type PackFields,
} from '@corvane/shared/catalog'
import type { PrintCommand, TableRowCommand } from './commands'
import { formatMoney, getDisplayWidth } from './texts'

export interface LineItem extends PackFields {
  readonly name: string
  /** Pieces, and yuan a piece. */
  readonly quantity: number
  readonly unitPrice: number
  readonly amount: number
  readonly spec?: string | undefined
  readonly barcode?: string | undefined
}

export interface LineItemTotals {
  readonly quantity: string
  readonly amount: string
}

export interface LineItemTableOptions {
  /** In characters. */
  readonly lineWidth: number
  readonly showUnitPrice: boolean
  readonly showSpec: boolean
  /** Beside the goods or below each of them, where they have any. */
  readonly barcodes: 'none' | 'column' | 'caption'
  readonly totals: LineItemTotals
}

export function buildLineItemTable(
  items: readonly LineItem[],
  { lineWidth, showUnitPrice, showSpec, barcodes, totals }: LineItemTableOptions,
): readonly PrintCommand[] {
  const hasSpecs = showSpec && items.some(({ spec }) => spec?.trim())
  const hasBarcodes = items.some(({ barcode }) => barcode?.trim())
  const hasSpecColumn = hasSpecs && lineWidth >= SPEC_COLUMN_MIN_LINE_WIDTH
  const hasBarcodeColumn = hasBarcodes && barcodes === 'column'
  const cellsOf = (item: LineItem) => itemCells(item, showUnitPrice)
  const columns =
    hasSpecColumn && !hasBarcodeColumn
      ? specColumns(lineWidth, showUnitPrice, [...items.map(cellsOf), totals])
      : fixedColumns(hasBarcodeColumn, hasSpecColumn, showUnitPrice)
  return [
    RULE,
    buildRow(columns, HEADERS, true),
    RULE,
    ...items.flatMap((item) => [
      buildRow(columns, cellsOf(item)),
      ...(hasSpecs && !hasSpecColumn ? specCaption(item, lineWidth) : []),
      ...(barcodes === 'caption' ? barcodeCaption(item) : []),
    ]),
    RULE,
    buildRow(columns, { name: '合计:', ...totals }, true),
  ]
}

type ColumnName = 'name' | 'barcode' | 'spec' | 'quantity' | 'unitPrice' | 'amount'
type Cells = { readonly [Name in ColumnName]?: string | undefined }
/** From left to right, each with its share of the row. */
type Columns = { readonly [Name in ColumnName]?: number }

/** Narrower paper shows colour and size below their product. */
const SPEC_COLUMN_MIN_LINE_WIDTH = 48
const SPEC_CAPTION_INDENT = 2
const WIDE_LINE_WIDTH = 64
const RULE: PrintCommand = { type: 'line', char: '-' }

const HEADERS: Cells = {
  name: '商品',
  barcode: '条码',
  spec: '规格',
  quantity: '数量',
  unitPrice: '单价',
  amount: '小计',
}

function fixedColumns(hasBarcodes: boolean, hasSpecs: boolean, hasPrices: boolean): Columns {
  if (hasBarcodes && hasSpecs) {
    return hasPrices
      ? { name: 16, barcode: 20, spec: 30, quantity: 10, unitPrice: 10, amount: 14 }
      : { name: 18, barcode: 22, spec: 32, quantity: 12, amount: 16 }
  }
  if (hasBarcodes) {
    return hasPrices
      ? { name: 24, barcode: 26, quantity: 16, unitPrice: 16, amount: 18 }
      : { name: 32, barcode: 26, quantity: 18, amount: 24 }
  }
  return hasPrices
    ? { name: 42, quantity: 20, unitPrice: 20, amount: 18 }
    : { name: 52, quantity: 22, amount: 26 }
}

/** Figures get the room that they need and the product its least; all else is for colours and sizes. */
function specColumns(lineWidth: number, hasPrices: boolean, rows: readonly Cells[]): Columns {
  const least = lineWidth >= WIDE_LINE_WIDTH ? WIDE_COLUMNS : NARROW_COLUMNS
  const widthOf = (name: 'quantity' | 'unitPrice' | 'amount') =>
    Math.max(least[name], ...rows.map((cells) => getDisplayWidth(cells[name] ?? '')))
  const figures = {
    quantity: widthOf('quantity'),
    ...(hasPrices && { unitPrice: widthOf('unitPrice') }),
    amount: widthOf('amount'),
  }
  const columnCount = hasPrices ? 5 : 4
  const taken = Object.values(figures).reduce((sum, width) => sum + width, 0)
  const room = lineWidth - (columnCount - 1) - taken
  const spec = Math.max(LEAST_SPEC_WIDTH, room - least.name)
  return { name: Math.max(LEAST_NAME_WIDTH, room - spec), spec, ...figures }
}

const NARROW_COLUMNS = { name: 11, quantity: 4, unitPrice: 5, amount: 7 }
const WIDE_COLUMNS = { name: 14, quantity: 4, unitPrice: 6, amount: 8 }
const LEAST_SPEC_WIDTH = 6
const LEAST_NAME_WIDTH = 4

function itemCells(item: LineItem, hasPrices: boolean): Cells {
  const { name, quantity: baseQty, unitPrice: piecePrice, isPackPrice, packUnitName } = item
  const pack = { baseQty, isPackPrice, ratio: item.packRatio, packUnitName }
  return {
    name,
    barcode: item.barcode?.trim(),
    spec: item.spec?.trim(),
    // The unit stands beside the price, or else beside the quantity.
    quantity: formatPrintQuantityColumn({ ...pack, showUnit: !hasPrices }),
    unitPrice: formatPrintUnitPriceColumn({ ...pack, piecePrice }),
    amount: formatMoney(item.amount),
  }
}

function buildRow(columns: Columns, cells: Cells, bold = false): TableRowCommand {
  const names = COLUMN_ORDER.filter((name) => columns[name] !== undefined)
  return {
    type: 'table-row',
    variant: 'spaced',
    bold,
    cells: names.map((name) => ({
      text: cells[name] ?? '',
      flex: columns[name] ?? 0,
      align: name === 'name' || name === 'barcode' || name === 'spec' ? 'left' : 'right',
      ...(name === 'spec' && { preferWrap: true }),
    })),
  }
}

const COLUMN_ORDER = ['name', 'barcode', 'spec', 'quantity', 'unitPrice', 'amount'] as const

function specCaption({ spec }: LineItem, lineWidth: number): readonly PrintCommand[] {
  if (!spec?.trim()) return []
  const cells = [
    { text: '', flex: 1 },
    { text: spec.trim(), flex: lineWidth - SPEC_CAPTION_INDENT },
  ]
  return [{ type: 'table-row', variant: 'spaced', cells }]
}

function barcodeCaption({ barcode }: LineItem): readonly PrintCommand[] {
  return barcode?.trim() ? [{ type: 'text', content: `条码：${barcode.trim()}\n` }] : []
}
