/** What a sale says beside its goods: for whom, how it is paid, and where the cart came from. */

import { PAYMENT_METHODS, type PaymentMethod } from '@corvane/shared/ledger'
import { parseMoney } from '@corvane/shared/money'
import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import {
  type ChosenCustomer,
  customerField,
  discountField,
  isWalkIn,
  noteFields,
  payableOf,
} from '../frame/formFields'

export const salesCheckoutSchema = z.object({
  selectedCustomer: customerField,
  paymentMethod: z.enum(PAYMENT_METHODS).catch('wechat'),
  /** How the latest sales were paid, the newest first. */
  paidBefore: z.array(z.enum(PAYMENT_METHODS)).catch(['wechat', 'wechat']),
  discount: discountField,
  /** In plain digits, or all of it; empty until somebody says that money was received. */
  paidAmount: z.string().catch(''),
  ...noteFields,
  /** The request of a customer that the goods were taken from. */
  customerOrderRequestId: z.string().nullable().catch(null),
  /** Until then no other device can take it. */
  requestClaimedUntil: z.number().catch(0),
  parkedOrderId: z.string().nullable().catch(null),
  /** The voided order that is written anew. */
  originalOrderId: z.string().nullable().catch(null),
})

export type SalesCheckout = z.infer<typeof salesCheckoutSchema>

export const salesCheckout = createCartForm('sales', salesCheckoutSchema)

/** The amount paid is whatever the sale comes to, also when its goods change. */
export const IN_FULL = 'full'

export interface CheckoutAmounts {
  readonly payable: number
  readonly paid: number
}

const LATEST_SALES = 5

/** Most of a shop's customers pay alike: the next sale begins as most of the latest were paid. */
export function nextPayment({
  paymentMethod,
  paidBefore,
}: SalesCheckout): Pick<SalesCheckout, 'paymentMethod' | 'paidBefore'> {
  const latest = [paymentMethod, ...paidBefore].slice(0, LATEST_SALES)
  const countOf = (method: PaymentMethod) => latest.filter((each) => each === method).length
  const [usual = paymentMethod] = [...latest].sort((one, other) => countOf(other) - countOf(one))
  return { paymentMethod: usual, paidBefore: latest }
}

/** Walk-in customers pay in full. Of others, money counts as received only when somebody says so. */
export function checkoutAmounts(total: number, checkout: SalesCheckout): CheckoutAmounts {
  const payable = payableOf(total, checkout.discount)
  return { payable, paid: isPaidInFull(checkout) ? payable : parseMoney(checkout.paidAmount) }
}

/** What stands in the field: nothing, as long as nobody has named an amount. */
export function paidText(total: number, checkout: SalesCheckout): string {
  return isPaidInFull(checkout)
    ? String(checkoutAmounts(total, checkout).paid)
    : checkout.paidAmount
}

/**
 * A sale that was shown as paid doesn't become a debt because its customer is named last, unless somebody has said
 * how much was paid.
 */
export function chooseSalesCustomer(selectedCustomer: ChosenCustomer | null): void {
  const before = salesCheckout.read()
  const wasPaid = isWalkIn(before.selectedCustomer) && getCartSceneItems('sales').length > 0
  const paidAmount = before.paidAmount || (wasPaid ? IN_FULL : '')
  salesCheckout.change({
    selectedCustomer,
    paidAmount: isWalkIn(selectedCustomer) ? '' : paidAmount,
  })
}

function isPaidInFull({ selectedCustomer, paidAmount }: SalesCheckout): boolean {
  return isWalkIn(selectedCustomer) || paidAmount === IN_FULL
}
