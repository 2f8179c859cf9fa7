/** What a sale says beside its goods: for whom, how it is paid, and where the cart came from. */

import { PAYMENT_METHODS } from '@corvane/shared/ledger'
import { parseMoney, safeSubtract } from '@corvane/shared/money'
import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { customerField, isWalkIn, noteFields } from '../frame/formFields'

export const salesCheckoutSchema = z.object({
  selectedCustomer: customerField,
  paymentMethod: z.enum(PAYMENT_METHODS).catch('wechat'),
  /** In plain digits; empty until somebody names an amount. */
  discount: z.string().catch(''),
  paidAmount: z.string().catch(''),
  ...noteFields,
  /** The request of a customer that the goods were taken from. */
  customerOrderRequestId: z.string().nullable().catch(null),
  /** Until then no other device can take it. */
  requestClaimedUntil: z.number().catch(0),
  parkedOrderId: z.string().nullable().catch(null),
})

export type SalesCheckout = z.infer<typeof salesCheckoutSchema>

export const salesCheckout = createCartForm('sales', salesCheckoutSchema)

export interface CheckoutAmounts {
  readonly discount: number
  /** Never below 0; a discount beyond the total is refused when the order is written. */
  readonly payable: number
  readonly paid: number
}

/** Walk-in customers pay in full. Of others, money counts as received only when somebody says so. */
export function checkoutAmounts(total: number, checkout: SalesCheckout): CheckoutAmounts {
  const discount = parseMoney(checkout.discount)
  const payable = Math.max(0, safeSubtract(total, discount))
  return {
    discount,
    payable,
    paid: isWalkIn(checkout.selectedCustomer) ? payable : parseMoney(checkout.paidAmount),
  }
}
