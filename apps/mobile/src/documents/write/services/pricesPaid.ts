import { allocateSalesReportAmounts, type ReportDocumentKey } from '@corvane/shared/ledger'
import { lineAmount, safeDivide } from '@corvane/shared/money'

interface PricedGoods {
  readonly quantity?: number | undefined
  readonly unitPrice?: number | undefined
}

/**
 * The goods of a sale at what was paid for them, a piece. A discount was given on all of them together, and is not to
 * be paid out when they come back.
 */
export function atPricesPaid<Goods extends PricedGoods>(
  { tenantId, billNo }: ReportDocumentKey,
  goods: readonly Goods[],
  paidAmount: number,
): readonly Goods[] {
  const { orderDetails } = allocateSalesReportAmounts({
    orders: [{ tenantId, billNo, discountAmount: 0, finalAmount: paidAmount }],
    orderDetails: goods.map((line) => ({ tenantId, billNo, line, amount: amountOf(line) })),
    exchanges: [],
    outDetails: [],
    returnDetails: [],
  })
  return orderDetails.map(({ source: { line, amount }, netAmount }) =>
    netAmount === amount
      ? line
      : { ...line, unitPrice: safeDivide(netAmount, line.quantity ?? 0, 8) },
  )
}

function amountOf({ quantity = 0, unitPrice = 0 }: PricedGoods): number {
  return lineAmount(unitPrice, quantity)
}
