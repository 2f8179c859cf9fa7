/*
 * Turns the lines of a document into the commands of its goods table. Lines are merged first, then
 * named as they are to be printed, and then laid out for the width and grid of the receipt. The
 * template decides about price and spec, the system settings about barcodes.
 */
import type { PrintCommand } from '../paper/commands'
import { mergeSalesOrderItemsBySpec, type SalesPrintLine } from '../paper/mergeLines'
import { buildLineItemTable } from '../paper/tables'
import { formatMoney, formatQuantityTotal } from '../paper/texts'
import type { PrintContext, ReceiptLayout } from './layout'

/** The goods of a document, those of one product and price in one row. */
export function buildGoodsTable(
  lines: readonly SalesPrintLine[],
  totalAmount: number,
  { settings }: PrintContext,
  { lineWidth, hasGrid, content: { lineItems } }: ReceiptLayout,
): readonly PrintCommand[] {
  const items = mergeSalesOrderItemsBySpec(lines).map((line) => ({
    ...line,
    name: line.isRepurchase ? `[补]${line.code}` : line.code,
    spec: line.colorSize,
  }))
  // The quantity is added up from the merged rows, but the amount is the one the caller passes in.
  return buildLineItemTable(items, {
    lineWidth,
    hasGrid,
    showUnitPrice: lineItems.showUnitPrice,
    showSpec: lineItems.showColorSize,
    barcodes: settings.showProductBarcode ? 'caption' : 'none',
    totals: {
      quantity: formatQuantityTotal(items),
      amount: formatMoney(totalAmount),
    },
  })
}
