/**
 * What an order comes to. Its screen, the check before it is written, its row and the server all ask here:
 * nobody owes another amount than was shown.
 */

import { type PricedQuantity, safeSubtract, sumLineAmounts } from '../../money/cents'

export interface OrderTotals {
  readonly totalQuantity: number
  readonly totalAmount: number
  readonly discountAmount: number
  readonly finalAmount: number
  readonly paidAmount: number | null
}

/** Goods that somebody pays for, with the discount on all of them. */
export interface DiscountedGoods {
  readonly totalAmount: number
  readonly discountAmount: number
}

export interface ExchangedGoods {
  readonly returnTotalAmount: number
  readonly outTotalAmount: number
  readonly discountAmount: number
}

export interface PaidDocument {
  readonly finalAmount: number
  readonly paidAmount: number
}

export function calculateOrderTotals(order: {
  readonly items: readonly PricedQuantity[]
  readonly discountAmount?: number | undefined
  readonly paidAmount?: number | null | undefined
}): OrderTotals {
  const { items, discountAmount = 0, paidAmount = 0 } = order
  const totalAmount = sumLineAmounts(items)
  return {
    totalQuantity: items.reduce((sum, item) => sum + item.quantity, 0),
    totalAmount,
    discountAmount,
    finalAmount: calculateFinalAmount({ totalAmount, discountAmount }),
    paidAmount,
  }
}

/** What is due. Below 0 when the discount is more than the goods, which no order may be written with. */
export function calculateFinalAmount({ totalAmount, discountAmount }: DiscountedGoods): number {
  return safeSubtract(totalAmount, discountAmount)
}

/** What the customer has to pay for an exchange; below 0 when the shop pays. */
export function calculateExchangeNetAmount(goods: ExchangedGoods): number {
  const { returnTotalAmount, outTotalAmount: totalAmount, discountAmount } = goods
  return safeSubtract(calculateFinalAmount({ totalAmount, discountAmount }), returnTotalAmount)
}

/** What an order leaves open as it is written; below 0 when more was paid. What is open today, the partner's account tells. */
export function getOrderUnpaid(order: PaidDocument): number {
  return safeSubtract(order.finalAmount, order.paidAmount)
}

export function canConfirmOrder(
  totals: Pick<OrderTotals, 'totalQuantity' | 'finalAmount'>,
): boolean {
  return totals.totalQuantity > 0 && totals.finalAmount >= 0
}
