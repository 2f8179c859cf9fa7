/** The table of goods on a receipt. Which columns it has depends on the paper and on what the goods have to say. */

import {
  formatPrintQuantityColumn,
  formatPrintUnitPriceColumn,
  type PackFields,
} from '@corvane/shared/catalog'
import type { PrintCommand, TableRowCommand } from './commands'
import { formatMoney } from './texts'
import { getDisplayWidth } from './width'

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
  /** For dot-matrix printers: rules between the columns, and barcodes never in one of their own. */
  readonly hasGrid?: boolean | undefined
}

export function buildLineItemTable(
  items: readonly LineItem[],
  options: LineItemTableOptions,
): readonly PrintCommand[] {
  const { lineWidth, showUnitPrice, showSpec, barcodes, totals, hasGrid = false } = options
  const hasSpecs = showSpec && items.some(({ spec }) => spec?.trim())
  const hasBarcodes = items.some(({ barcode }) => barcode?.trim())
  const hasSpecColumn = hasSpecs && lineWidth >= SPEC_COLUMN_MIN_LINE_WIDTH
  const hasBarcodeColumn = hasBarcodes && barcodes === 'column' && !hasGrid
  const hasBarcodeCaptions = hasBarcodes && barcodes !== 'none' && !hasBarcodeColumn
  const rows = items.map((item) => ({ item, cells: itemCells(item, showUnitPrice) }))
  const totalCells: Cells = {
    name: '合计:',
    barcode: undefined,
    spec: undefined,
    unitPrice: undefined,
    ...totals,
  }
  const allCells = [...rows.map(({ cells }) => cells), totalCells]
  const buildColumns = (): Columns => {
    if (hasGrid) return gridColumns(lineWidth, hasSpecColumn, showUnitPrice, allCells)
    return hasSpecColumn && !hasBarcodeColumn
      ? specColumns(lineWidth, showUnitPrice, allCells)
      : withWholeFigures(
          fixedColumns(hasBarcodeColumn, hasSpecColumn, showUnitPrice),
          lineWidth,
          allCells,
        )
  }
  const columns = buildColumns()
  const variant = hasGrid ? 'bordered' : 'spaced'
  const rowOf = (cells: Cells, bold = false) => buildRow(columns, cells, variant, bold)
  return [
    RULE,
    rowOf(HEADERS, true),
    RULE,
    ...rows.flatMap(({ item, cells }) => [
      rowOf(cells),
      ...(hasSpecs && !hasSpecColumn ? specCaption(item, lineWidth) : []),
      ...(hasBarcodeCaptions ? barcodeCaption(item, hasGrid) : []),
    ]),
    RULE,
    rowOf(totalCells, true),
  ]
}

/** From left to right. Every layout below says how wide each of them is. */
const COLUMN_NAMES = ['name', 'barcode', 'spec', 'quantity', 'unitPrice', 'amount'] as const
type ColumnName = (typeof COLUMN_NAMES)[number]
type Cells = Readonly<Record<ColumnName, string | undefined>>
/** The share of the row; 0 for a column that the table doesn't have. */
type Columns = Readonly<Record<ColumnName, number>>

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
      : { name: 18, barcode: 22, spec: 32, quantity: 12, unitPrice: 0, amount: 16 }
  }
  if (hasBarcodes) {
    return hasPrices
      ? { name: 24, barcode: 26, spec: 0, quantity: 16, unitPrice: 16, amount: 18 }
      : { name: 32, barcode: 26, spec: 0, quantity: 18, unitPrice: 0, amount: 24 }
  }
  return hasPrices
    ? { name: 42, barcode: 0, spec: 0, quantity: 20, unitPrice: 20, amount: 18 }
    : { name: 52, barcode: 0, spec: 0, quantity: 22, unitPrice: 0, amount: 26 }
}

/** Figures get the room that they need and the product its least; all else is for colours and sizes. */
function specColumns(lineWidth: number, hasPrices: boolean, rows: readonly Cells[]): Columns {
  const least = lineWidth >= WIDE_LINE_WIDTH ? WIDE_COLUMNS : NARROW_COLUMNS
  const figures = figureColumns(least, hasPrices, rows)
  const columnCount = hasPrices ? 5 : 4
  const room = lineWidth - (columnCount - 1) - totalWidth(figures)
  const spec = Math.max(LEAST_SPEC_WIDTH, room - least.name)
  return { name: Math.max(LEAST_NAME_WIDTH, room - spec), barcode: 0, spec, ...figures }
}

/** Colours and sizes get what they need; the product has all the rest of the form. */
function gridColumns(
  lineWidth: number,
  hasSpecs: boolean,
  hasPrices: boolean,
  rows: readonly Cells[],
): Columns {
  const figures = figureColumns(WIDE_COLUMNS, hasPrices, rows)
  const spec = hasSpecs
    ? Math.min(MOST_GRID_SPEC_WIDTH, Math.max(LEAST_SPEC_WIDTH, widestOf(rows, 'spec')))
    : 0
  const others = { barcode: 0, spec, ...figures }
  const borders = countColumns(others) + 2
  return { name: lineWidth - borders - totalWidth(others), ...others }
}

/**
 * A figure that is wider than its share takes the room from the goods, and in every row: columns that shift from
 * row to row can't be read down.
 */
function withWholeFigures(shares: Columns, lineWidth: number, rows: readonly Cells[]): Columns {
  const { name, barcode, spec, unitPrice } = shares
  const room = lineWidth - (countColumns(shares) - 1)
  const isWhole = FIGURES.every(
    (figure) =>
      shares[figure] === 0 || widestOf(rows, figure) <= Math.floor((shares[figure] * room) / 100),
  )
  if (isWhole) return shares
  const figures = figureColumns(NARROW_COLUMNS, unitPrice > 0, rows)
  const left = Math.max(LEAST_NAME_WIDTH, room - totalWidth(figures))
  const widthOf = (share: number) => (left * share) / (name + barcode + spec)
  return { name: widthOf(name), barcode: widthOf(barcode), spec: widthOf(spec), ...figures }
}

const FIGURES = ['quantity', 'unitPrice', 'amount'] as const

type FigureWidths = Pick<Columns, (typeof FIGURES)[number]>

function figureColumns(
  least: FigureWidths,
  hasPrices: boolean,
  rows: readonly Cells[],
): FigureWidths {
  const widthOf = (name: keyof FigureWidths) => Math.max(least[name], widestOf(rows, name))
  return {
    quantity: widthOf('quantity'),
    unitPrice: hasPrices ? widthOf('unitPrice') : 0,
    amount: widthOf('amount'),
  }
}

function widestOf(rows: readonly Cells[], name: ColumnName): number {
  return Math.max(0, ...rows.map((cells) => getDisplayWidth(cells[name] ?? '')))
}

function totalWidth(columns: Partial<Columns>): number {
  return Object.values(columns).reduce((sum, width) => sum + width, 0)
}

function countColumns(columns: Partial<Columns>): number {
  return Object.values(columns).filter((width) => width > 0).length
}

const NARROW_COLUMNS = { name: 11, quantity: 4, unitPrice: 5, amount: 7 }
const WIDE_COLUMNS = { name: 14, quantity: 4, unitPrice: 6, amount: 8 }
const LEAST_SPEC_WIDTH = 6
const LEAST_NAME_WIDTH = 4
const MOST_GRID_SPEC_WIDTH = 28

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

function buildRow(
  columns: Columns,
  cells: Cells,
  variant: TableRowCommand['variant'],
  bold: boolean,
): TableRowCommand {
  const names = COLUMN_NAMES.filter((name) => columns[name] > 0)
  return {
    type: 'table-row',
    variant,
    bold,
    cells: names.map((name) => ({
      text: cells[name] ?? '',
      flex: columns[name],
      align: name === 'name' || name === 'barcode' || name === 'spec' ? 'left' : 'right',
      ...(name === 'spec' && { preferWrap: true }),
    })),
  }
}

function specCaption({ spec }: LineItem, lineWidth: number): readonly PrintCommand[] {
  if (!spec?.trim()) return []
  const cells = [
    { text: '', flex: 1 },
    { text: spec.trim(), flex: lineWidth - SPEC_CAPTION_INDENT },
  ]
  return [{ type: 'table-row', variant: 'spaced', cells }]
}

function barcodeCaption({ barcode }: LineItem, hasGrid: boolean): readonly PrintCommand[] {
  if (!barcode?.trim()) return []
  const text = `条码：${barcode.trim()}`
  return hasGrid
    ? [{ type: 'table-row', variant: 'bordered', cells: [{ text, flex: 1 }] }]
    : [{ type: 'text', content: `${text}\n` }]
}
