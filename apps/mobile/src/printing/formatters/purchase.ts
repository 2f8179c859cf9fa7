/*
 * Builds the slips for goods bought from a supplier and for goods sent back, which differ in type
 * and in the label of the amount due. The goods table comes first, then a line and the sums, all
 * framed with the supplier as partner.
 */
import type { SalesPrintLine } from '../paper/mergeLines'
import { amountRow, type FramedDocument, frameReceipt } from './frame'
import { buildGoodsTable } from './goodsTable'
import { type DocumentFormatter, resolveReceiptLayout } from './layout'

export interface PurchasePrintOptions extends FramedDocument {
  readonly supplierName: string
  readonly partnerDeleted: boolean
  readonly items: readonly SalesPrintLine[]
  readonly totalAmount: number
  readonly discount?: number | undefined
  readonly finalAmount?: number | undefined
  readonly paidAmount?: number | undefined
}

export const purchaseOrderFormatter = formatterOf('purchase_orders', '应付')
export const purchaseReturnFormatter = formatterOf('purchase_returns', '应退')

function formatterOf(
  type: 'purchase_orders' | 'purchase_returns',
  dueLabel: string,
): DocumentFormatter<PurchasePrintOptions> {
  return (context, document, templateContent) => {
    const layout = resolveReceiptLayout(context, templateContent)
    // Without a final amount the total is what is due.
    const { totalAmount, discount, finalAmount = totalAmount, paidAmount } = document
    const partner = {
      role: '供应商',
      name: document.supplierName,
      isDeleted: document.partnerDeleted,
    } as const
    // A discount of 0 is turned into undefined and gets no row, whereas a paid amount of 0 is
    // printed and only a missing one is left out.
    const body = [
      ...buildGoodsTable(document.items, totalAmount, context, layout),
      { type: 'line' } as const,
      ...amountRow('优惠', discount || undefined),
      ...amountRow(dueLabel, finalAmount, true),
      ...amountRow('实付', paidAmount),
    ]
    // The partner comes after the spread, so it wins over one that the document may already carry.
    return frameReceipt(type, context, layout, { ...document, partner }, body)
  }
}
