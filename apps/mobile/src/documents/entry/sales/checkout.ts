/** What a sale says beside its goods: for whom, how it is paid, and where the cart came from. */

import { z } from 'zod'
import { calculateCartStats } from '../../../cart/stats'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { createCheckoutForm } from '../frame/checkoutForm'
import {
  type ChosenCustomer,
  customerField,
  IN_FULL,
  isWalkIn,
  payableOf,
  settle,
  settlementFields,
} from '../frame/formFields'

export const salesCheckoutSchema = z.object({
  selectedCustomer: customerField,
  ...settlementFields,
  /** The request of a customer that the goods were taken from. */
  customerOrderRequestId: z.string().nullable().catch(null),
  /** Until then no other device can take it. */
  requestClaimedUntil: z.number().catch(0),
  parkedOrderId: z.string().nullable().catch(null),
  /** The voided order that is written anew. */
  originalOrderId: z.string().nullable().catch(null),
})

export type SalesCheckout = z.infer<typeof salesCheckoutSchema>

export const salesCheckout = createCheckoutForm('sales', salesCheckoutSchema)

/** Walk-in customers pay in full. Of others, money counts as received only when somebody says so. */
export function checkoutAmounts(
  total: number,
  { selectedCustomer, discount, paidAmount }: SalesCheckout,
  balance?: number,
) {
  const paid = isWalkIn(selectedCustomer) ? IN_FULL : paidAmount
  return settle(payableOf(total, discount), paid, balance)
}

/** Of what stands there now. */
export function readAmounts() {
  const { totalAmount } = calculateCartStats(getCartSceneItems('sales'), 'sales')
  return checkoutAmounts(totalAmount, salesCheckout.read())
}

/**
 * A sale that was shown as paid doesn't become a debt because its customer is named last, unless somebody has said
 * how much was paid.
 */
export function chooseSalesCustomer(selectedCustomer: ChosenCustomer | null): void {
  const { selectedCustomer: before, paidAmount, paidOf } = salesCheckout.read()
  const wasPaid = isWalkIn(before) && getCartSceneItems('sales').some((line) => line.quantity > 0)
  const said = { paidAmount: paidAmount || (wasPaid ? IN_FULL : ''), paidOf }
  salesCheckout.change({
    selectedCustomer,
    ...(isWalkIn(selectedCustomer) ? { paidAmount: '' } : said),
  })
}
