import {
  formatPrintQuantityColumn,
  formatPrintQuantityTotal,
  isPrintedInPacks,
  type PackFields,
} from '@corvane/shared/catalog'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import type { PrintCommand } from '../paper/commands'
import { formatQuantityTotal } from '../paper/texts'
import { type FramedDocument, figureRow, frameReceipt } from './frame'
import { type DocumentFormatter, type ReceiptLayout, resolveReceiptLayout } from './layout'

export interface StockPrintLine extends PackFields {
  readonly code: string
  readonly spec: string | undefined
}

export interface InventoryCheckPrintOptions extends FramedDocument {
  readonly items: readonly (StockPrintLine & {
    readonly bookQuantity: number
    readonly actualQuantity: number
  })[]
  /** Without it only what was counted is told. */
  readonly canViewStock: boolean
}

export const inventoryCheckFormatter: DocumentFormatter<InventoryCheckPrintOptions> = (
  context,
  check,
  templateContent,
) => {
  const layout = resolveReceiptLayout(context, templateContent)
  const { canViewStock } = check
  const diffOnly = canViewStock && layout.content.inventoryCheck.diffOnly
  const lines = check.items.map((line) => {
    const { bookQuantity, actualQuantity } = line
    const shown = canViewStock ? [bookQuantity, actualQuantity] : [actualQuantity]
    const difference = safeSubtract(actualQuantity, bookQuantity)
    return { ...line, difference, isPackPrice: isPrintedInPacks(line, shown) }
  })
  const shownLines = lines.filter((line) => !diffOnly || line.difference !== 0)
  const rows = shownLines.map((line) => [
    ...goodsOf(line),
    ...(canViewStock ? [packedQuantity(line, line.bookQuantity)] : []),
    packedQuantity(line, line.actualQuantity),
    ...(canViewStock ? [signed(packedQuantity(line, line.difference), line.difference)] : []),
  ])
  const headers = canViewStock ? ['账面', '实际', '差异'] : ['实际']
  const difference = safeAdd(...lines.map((line) => line.difference))
  const differenceText = formatPrintQuantityTotal(
    difference,
    shownLines.some(({ isPackPrice }) => isPackPrice),
  )
  const body = [
    ...buildTable(headers, rows, layout),
    figureRow('盘点项数', String(lines.length)),
    ...(canViewStock ? [figureRow('净差异', signed(differenceText, difference), true)] : []),
  ]
  return frameReceipt('inventory_checks', context, layout, check, body)
}

export interface InventoryTransferPrintOptions extends FramedDocument {
  readonly sourceShopName: string
  readonly targetShopName: string
  readonly items: readonly (StockPrintLine & { readonly quantity: number })[]
}

export const inventoryTransferFormatter: DocumentFormatter<InventoryTransferPrintOptions> = (
  context,
  transfer,
  templateContent,
) => {
  const layout = resolveReceiptLayout(context, templateContent)
  const { sourceShopName, targetShopName, items } = transfer
  const rows = items.map((line) => [...goodsOf(line), packedQuantity(line, line.quantity)])
  const body = [
    figureRow('调出', sourceShopName),
    figureRow('调入', targetShopName),
    ...buildTable(['数量'], rows, layout),
    figureRow('合计', formatQuantityTotal(items), true),
  ]
  return frameReceipt('inventory_transfers', context, layout, transfer, body)
}

function goodsOf({ code, spec = '' }: StockPrintLine): readonly [code: string, spec: string] {
  return [code, spec]
}

/** In whole packs where the goods are priced so. */
export function packedQuantity(
  { isPackPrice, packRatio: ratio, packUnitName }: PackFields,
  baseQty: number,
): string {
  return formatPrintQuantityColumn({ baseQty, isPackPrice, ratio, packUnitName })
}

function signed(text: string, quantity: number): string {
  return quantity > 0 ? `+${text}` : text
}

const GOODS_FLEX = [30, 22]
const FIGURE_FLEX = 14
const RULE: PrintCommand = { type: 'line', char: '-' }

/** Goods with their colour and size at the left, figures at the right. */
function buildTable(
  figureHeaders: readonly string[],
  rows: readonly (readonly string[])[],
  { hasGrid }: ReceiptLayout,
): readonly PrintCommand[] {
  const rowOf = (texts: readonly string[], bold = false): PrintCommand => ({
    type: 'table-row',
    variant: hasGrid ? 'bordered' : 'spaced',
    bold,
    cells: texts.map((text, index) => {
      const flex = GOODS_FLEX[index]
      return flex === undefined
        ? { text, flex: FIGURE_FLEX, align: 'right' }
        : { text, flex, align: 'left', preferWrap: true }
    }),
  })
  const headers = rowOf(['商品', '规格', ...figureHeaders], true)
  return [RULE, headers, RULE, ...rows.map((row) => rowOf(row)), RULE]
}
