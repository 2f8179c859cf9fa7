import { resolvePartnerDisplayName } from '@corvane/shared/ledger'
import type { PrintCommand } from '../paper/commands'
import type { SalesOrderPrintOptions } from '../prepare/salesOrder'
import { amountRow, frameReceipt } from './frame'
import { buildGoodsTable } from './goodsTable'
import { type DocumentFormatter, type ReceiptLayout, resolveReceiptLayout } from './layout'

export const salesOrderFormatter: DocumentFormatter<SalesOrderPrintOptions> = (
  context,
  sale,
  templateContent,
) => {
  const layout = resolveReceiptLayout(context, templateContent)
  const body = [
    ...buildGoodsTable(sale.items, sale.subtotal, context, layout),
    { type: 'line' } as const,
    ...buildSummary(sale, layout),
  ]
  const partner = {
    role: '客户',
    name: resolvePartnerDisplayName('customer', sale.customerName),
    phone: sale.customerPhone,
    isDeleted: sale.partnerDeleted,
  } as const
  return frameReceipt('sales_orders', context, layout, { ...sale, partner }, body)
}

function buildSummary(
  sale: SalesOrderPrintOptions,
  layout: ReceiptLayout,
): readonly PrintCommand[] {
  const { showDebt, showPaymentDetail } = layout.content.summary
  const aboveZero = (amount = 0) => (amount > 0 ? amount : undefined)
  // A debt can't be checked without what was paid.
  const showsPayment = showPaymentDetail || showDebt
  return [
    ...amountRow('优惠', aboveZero(sale.discount)),
    ...amountRow('应收', sale.total, true),
    ...amountRow('实收', showsPayment ? sale.paidAmount : undefined),
    ...amountRow('找零', showsPayment ? aboveZero(sale.changeDue) : undefined),
    ...amountRow('本单欠款', showDebt ? aboveZero(sale.debtAmount) : undefined),
    ...buildDebts(sale, layout),
  ]
}

/** What the customer owed before the document, and with it. */
export function buildDebts(
  { previousDebt, totalDebt }: Pick<SalesOrderPrintOptions, 'previousDebt' | 'totalDebt'>,
  { content: { summary } }: ReceiptLayout,
): readonly PrintCommand[] {
  if (!summary.showPreviousDebt || (!previousDebt && !totalDebt)) return []
  return [...amountRow('上次欠款', previousDebt), ...amountRow('累计欠款', totalDebt, true)]
}
