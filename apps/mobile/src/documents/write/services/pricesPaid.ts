import { allocateSalesReportAmounts, type ReportDocumentKey } from '@corvane/shared/ledger'
import { lineAmount, safeAdd, safeDivide, safeSubtract, toCents } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { ReturnedGoods } from '../exchangesOfSale'

interface PricedGoods {
  readonly skuBusinessId?: string | undefined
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
export function atPricesPaid<Goods extends PricedGoods>(
  { tenantId, billNo, paidAmount, returned }: PaidSale,
  goods: readonly Goods[],
): readonly Goods[] {
  const { orderDetails } = allocateSalesReportAmounts({
    orders: [{ tenantId, billNo, discountAmount: 0, finalAmount: paidAmount }],
    orderDetails: goods.map((line) => ({ tenantId, billNo, line, amount: amountOf(line) })),
    exchanges: [],
    outDetails: [],
    returnDetails: [],
  })
  const sold = orderDetails.map(({ source: { line, amount }, netAmount }) => {
    const { skuBusinessId = '', quantity = 0 } = line
    return { line, skuBusinessId, quantity, amount, netAmount }
  })
  const soldOf = groupBy(sold, skuOf)
  const returnedOf = groupBy(returned, skuOf)
  return sold.map(({ line, skuBusinessId: sku, quantity, amount, netAmount }) => {
    const priceOfRest = findPriceOfRest(soldOf.get(sku) ?? [], returnedOf.get(sku) ?? [])
    if (priceOfRest === undefined && netAmount === amount) return line
    return { ...line, unitPrice: priceOfRest ?? safeDivide(netAmount, quantity, 8) }
  })
}

/**
 * Of one SKU. What earlier returns got too much or too little, since they were rounded to the cent, goes with the rest.
 * Where a clerk chose their price there is none: what a worn piece lost is not paid out with the next.
 */
function findPriceOfRest(
  sold: readonly { readonly quantity: number; readonly netAmount: number }[],
  returned: readonly ReturnedGoods[],
): number | undefined {
  const pieces = safeAdd(...sold.map(({ quantity }) => quantity))
  const piecesBack = safeAdd(...returned.map(({ quantity }) => quantity))
  if (piecesBack === 0 || piecesBack >= pieces) return undefined
  const paid = safeAdd(...sold.map(({ netAmount }) => netAmount))
  const refunded = safeAdd(...returned.map(({ amount }) => amount))
  const centsAside = toCents(refunded) - (toCents(paid) * piecesBack) / pieces
  if (Math.abs(centsAside) > returned.length) return undefined
  return safeDivide(safeSubtract(paid, refunded), safeSubtract(pieces, piecesBack), 8)
}

function amountOf({ quantity = 0, unitPrice = 0 }: PricedGoods): number {
  return lineAmount(unitPrice, quantity)
}

function skuOf({ skuBusinessId }: { readonly skuBusinessId: string }): string {
  return skuBusinessId
}
