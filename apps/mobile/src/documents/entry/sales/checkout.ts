/** What a sale says beside its goods: for whom, how it is paid, and where the cart came from. */

import { PAYMENT_METHODS } from '@corvane/shared/ledger'
import { parseMoney, safeSubtract } from '@corvane/shared/money'
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { createCartForm } from '../../../cart/ui/stores/cartForms'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'

const customerSchema = z.object({
  id: z.string().min(1),
  name: z.string().catch(''),
  phone: z.string().catch(''),
})

export const salesCheckoutSchema = z.object({
  /** Null for a walk-in customer. */
  selectedCustomer: customerSchema.nullable().catch(null),
  paymentMethod: z.enum(PAYMENT_METHODS).catch('wechat'),
  /** As typed. */
  discount: z.string().catch(''),
  paidAmount: z.string().catch(''),
  remark: z.string().catch(''),
  /** Null for today, whenever that will be. */
  day: z.number().nullable().catch(null),
  /** The request of a customer that the goods were taken from. */
  customerOrderRequestId: z.string().nullable().catch(null),
  /** Until then no other device can take it. */
  requestClaimedUntil: z.number().catch(0),
  parkedOrderId: z.string().nullable().catch(null),
})

export type SalesCheckout = z.infer<typeof salesCheckoutSchema>
export type SalesCustomer = NonNullable<SalesCheckout['selectedCustomer']>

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

export function isWalkIn(customer: SalesCustomer | null): boolean {
  return customer === null || customer.phone === DEFAULT_CUSTOMER.PHONE
}

/** Nothing for one who was deleted. */
export async function readCustomer(
  database: Database,
  id: string,
): Promise<SalesCustomer | undefined> {
  const row = await findOptionalById(recordsOf(database, 'customers'), id)
  return row && !row.isDeleted ? { id, name: row.name, phone: row.phone ?? '' } : undefined
}
