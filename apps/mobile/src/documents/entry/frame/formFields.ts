/** What the forms of several documents say beside their goods. */

import {
  calculateFinalAmount,
  owedForNewest,
  PAYMENT_METHODS,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { parseMoney, safeAdd } from '@corvane/shared/money'
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import { z } from 'zod'
import { agreedField } from '../../../cart/ui/stores/cartTotal'
import type { PickedCustomer } from '../../../services/selectorResults'
import type { RemarkAndDayProps } from './RemarkAndDay'

/** Null for a walk-in customer. */
export const customerField = z
  .object({ id: z.string().min(1), name: z.string().catch(''), phone: z.string().catch('') })
  .nullable()
  .catch(null)

export type ChosenCustomer = NonNullable<z.infer<typeof customerField>>

export const supplierField = z
  .object({ id: z.string().min(1), name: z.string().catch('') })
  .nullable()
  .catch(null)

/** Parked sales hold it as text. */
export const discountField = z.coerce.number().min(0).catch(0)

/** Of whoever says nothing else. */
export const USUAL_PAYMENT_METHOD: PaymentMethod = PAYMENT_METHODS.WECHAT

export const paymentMethodField = z.enum(PAYMENT_METHODS).catch(USUAL_PAYMENT_METHOD)

/** Stands for the amount paid: all that is due, also when goods, discount or account change. */
export const IN_FULL = 'full'

export const noteFields = {
  remark: z.string().catch(''),
  /** Null for today, whenever that will be. */
  day: z.number().nullable().catch(null),
}

export const settlementFields = {
  paymentMethod: paymentMethodField,
  discount: discountField,
  /** Null where the discount was named by itself. */
  agreed: agreedField,
  /** In plain digits, or all of it; empty until somebody says that money was paid, whoever is chosen. */
  paidAmount: z.string().catch(''),
  /** What was due by then: of goods that came later nothing was said. Null where nobody has spoken of money. */
  paidOf: z.number().nullable().catch(null),
  /** The customer by then. Null for a stranger. */
  paidBy: z.string().nullable().catch(null),
  ...noteFields,
}

export const customerSettlementFields = { selectedCustomer: customerField, ...settlementFields }

interface Note {
  readonly remark: string
  readonly day: number | null
}

/** As the picker hands him over. */
export function toChosenCustomer(customer: PickedCustomer | undefined): ChosenCustomer | null {
  return customer ? { ...customer, phone: customer.phone ?? '' } : null
}

export function isWalkIn(customer: ChosenCustomer | null | undefined): boolean {
  return !customer || isWalkInCustomerPhone(customer.phone)
}

/** Whose earlier prices count. Strangers share one record, but nobody is to pay what another one haggled for. */
export function namedCustomerId(customer: ChosenCustomer | null | undefined): string | undefined {
  return isWalkIn(customer) ? undefined : customer?.id
}

/** Never below 0: a discount beyond the total is refused when the document is written. */
export function payableOf(totalAmount: number, discountAmount: number): number {
  return Math.max(0, calculateFinalAmount({ totalAmount, discountAmount }))
}

/** Who gets a name once all was paid keeps what is on her account. */
export function creditFor(
  { selectedCustomer, paidAmount, paidBy }: z.infer<z.ZodObject<typeof customerSettlementFields>>,
  balance = 0,
): number {
  const isOfOther = paidBy !== (namedCustomerId(selectedCustomer) ?? null)
  return paidAmount === IN_FULL && isOfOther ? 0 : balance
}

/** What a partner comes to owe of an amount that isn't paid: the credit on the account covers it first. */
export function owedAfterCredit(unpaid: number, balance: number): number {
  return owedForNewest(unpaid, safeAdd(unpaid, balance))
}

/** What is due of an amount, what of it is paid, and what its field says: nothing as long as nobody has named any. */
export function settle(payable: number, paidAmount: string, balance = 0) {
  const due = owedAfterCredit(payable, balance)
  return paidAmount === IN_FULL
    ? { payable, due, paid: due, paidText: String(due) }
    : { payable, due, paid: parseMoney(paidAmount), paidText: paidAmount }
}

/** As the summary of the document shows and changes it. */
export function noteInputs(
  { remark, day }: Note,
  change: (patch: Partial<Note>) => void,
  remarkInputId: string,
): RemarkAndDayProps {
  return {
    remark,
    onRemarkChange: (text) => change({ remark: text }),
    remarkInputId,
    day: day === null ? undefined : new Date(day),
    onDayChange: (date) => change({ day: date.getTime() }),
  }
}

/** As documents are written with it. */
export function noteOf({ remark, day }: Note) {
  return {
    remark: remark.trim() || undefined,
    billDate: day === null ? undefined : new Date(day),
  }
}
