/** What a sale says beside its goods: for whom, how it is paid, and where the cart came from. */

import { z } from 'zod'
import { readCartTotal } from '../../../cart/ui/stores/cartTotal'
import { createCheckoutForm } from '../frame/checkoutForm'
import {
  creditFor,
  customerSettlementFields,
  IN_FULL,
  isWalkIn,
  payableOf,
  settle,
} from '../frame/formFields'

export const salesCheckoutSchema = z.object({
  ...customerSettlementFields,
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
export function checkoutAmounts(total: number, checkout: SalesCheckout, balance?: number) {
  const paid = isWalkIn(checkout.selectedCustomer) ? IN_FULL : checkout.paidAmount
  return settle(payableOf(total, checkout.discount), paid, creditFor(checkout, balance))
}

/** Of what stands there now. */
export function readAmounts() {
  return checkoutAmounts(readCartTotal('sales'), salesCheckout.read())
}
