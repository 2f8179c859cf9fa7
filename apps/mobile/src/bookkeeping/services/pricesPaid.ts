import {
  allocateSalesReportAmounts,
  type Goods,
  type GoodsLine,
  type LineOfSale,
  matchReturns,
  type ReportDocumentKey,
} from '@corvane/shared/ledger'
import {
  lineAmount,
  safeAdd,
  safeDivide,
  safeMultiply,
  safeSubtract,
  toCents,
} from '@corvane/shared/money'
import type { ReturnedGoods } from '../exchangesOfSale'

interface PricedGoods extends Goods {
  readonly quantity?: number | undefined
  readonly unitPrice?: number | undefined
}

export interface PaidSale extends ReportDocumentKey {
  readonly paidAmount: number
  /** What has come back of it. */
  readonly returned: readonly ReturnedGoods[]
}

/**
 * The goods of a sale at what was paid for them, a piece. A discount was given on all of them together, and is not to
 * be paid out when they come back.
 */
export function atPricesPaid<Line extends PricedGoods>(
  { tenantId, billNo, paidAmount, returned }: PaidSale,
  goods: readonly Line[],
): readonly Line[] {
  const { orderDetails } = allocateSalesReportAmounts({
    orders: [{ tenantId, billNo, discountAmount: 0, finalAmount: paidAmount }],
    orderDetails: goods.map((line) => ({ tenantId, billNo, line, amount: amountOf(line) })),
    exchanges: [],
    outDetails: [],
    returnDetails: [],
  })
  const sold = orderDetails.map(({ source: { line, amount }, netAmount }) => {
    const { quantity = 0, unitPrice = 0 } = line
    const isAsSold = netAmount === amount || quantity === 0
    const pricePaid = isAsSold ? unitPrice : safeDivide(netAmount, quantity, 8)
    return { ...line, quantity, unitPrice: pricePaid, source: line, netAmount, isAsSold }
  })
  return matchReturns(sold, returned).map((line) => {
    const { source, isAsSold, unitPrice } = line.line
    const priceOfRest = findPriceOfRest(line)
    if (priceOfRest === undefined && isAsSold) return source
    return { ...source, unitPrice: priceOfRest ?? unitPrice }
  })
}

/**
 * What earlier returns got too much or too little, since they were rounded to the cent, goes with the rest. Where a
 * clerk chose their price there is none: what a worn piece lost is not paid out with the next.
 */
function findPriceOfRest({
  line: { quantity: pieces, netAmount: paid },
  left,
  returned,
}: LineOfSale<GoodsLine & { readonly netAmount: number }, ReturnedGoods>): number | undefined {
  if (left <= 0 || left >= pieces) return undefined
  const refunded = safeAdd(
    ...returned.map(({ goods, quantity }) =>
      safeDivide(safeMultiply(goods.amount, quantity), goods.quantity),
    ),
  )
  const centsAside = toCents(refunded) - (toCents(paid) * (pieces - left)) / pieces
  if (Math.abs(centsAside) > returned.length) return undefined
  return safeDivide(safeSubtract(paid, refunded), left, 8)
}

function amountOf({ quantity = 0, unitPrice = 0 }: PricedGoods): number {
  return lineAmount(unitPrice, quantity)
}
