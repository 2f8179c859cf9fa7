/** The fields of a receipt or payment, and how they follow from one another. */

import {
  type PartnerType,
  type PaymentMethod,
  parseOptionalPositiveMoney,
} from '@corvane/shared/ledger'
import {
  formatAmountCompact,
  formatCurrencyCompact,
  readTypedNumber,
  safeAdd,
  safeSubtract,
} from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { Cascades, FormCheck } from '../../../screenData/form/documentForm'
import { amountFault } from '../../detail/settle/amountFault'
import { USUAL_PAYMENT_METHOD } from '../frame/formFields'

export const SETTLING_WORDS = {
  customer: { money: '收款', partner: '客户', unpaid: '未收', prepaid: '预收' },
  supplier: { money: '付款', partner: '供应商', unpaid: '未付', prepaid: '预付' },
} as const satisfies Readonly<Record<PartnerType, object>>

export interface OpenOrder {
  readonly id: string
  readonly billNo: string
  /** An ISO text. */
  readonly billDate: string
  readonly unpaidAmount: number
}

export interface SettlingValues<Order extends OpenOrder> {
  readonly partner: { readonly id: string; readonly name: string } | undefined
  /** What the money is for, as it was chosen. */
  readonly orders: readonly Order[]
  /** By partner, also for those who were chosen before: another one may be a slip of the finger. */
  readonly ordersOf?: Readonly<Record<string, readonly Order[]>>
  readonly amount: string
  /** The user has typed the amount: it no longer follows from the orders. */
  readonly isAmountTyped: boolean
  readonly method: PaymentMethod
  readonly remark: string
  readonly day: Date | undefined
}

export function emptySettling<Order extends OpenOrder>(): SettlingValues<Order> {
  return {
    partner: undefined,
    orders: [],
    amount: '',
    isAmountTyped: false,
    method: USUAL_PAYMENT_METHOD,
    remark: '',
    day: undefined,
  }
}

export function settlingCascades<Order extends OpenOrder>(): Cascades<SettlingValues<Order>> {
  return {
    partner(next, previous, values) {
      if (next?.id === previous?.id) return {}
      const ordersOf = { ...values.ordersOf, [previous?.id ?? '']: values.orders }
      const orders = ownValue(ordersOf, next?.id ?? '') ?? []
      return { ordersOf, orders, ...followOrders(orders, values) }
    },
    orders: (next, _, values) => followOrders(next, values),
  }
}

/** What another screen asks for. An amount that it names counts like a typed one. */
export function askedSettling<Order extends OpenOrder>(asked: {
  readonly partner: SettlingValues<Order>['partner']
  readonly orders: readonly Order[]
  readonly amount: number | undefined
  readonly remark: string | undefined
}): Partial<SettlingValues<Order>> {
  const { partner, orders, amount, remark = '' } = asked
  const isAmountTyped = amount !== undefined
  const amountText = isAmountTyped ? formatAmountCompact(amount) : totalText(orders)
  return { partner, orders, remark, isAmountTyped, amount: amountText }
}

export interface SettlingNotes {
  /** The chosen orders lack less than when they were chosen: somebody else may have entered the same money. */
  readonly doubt?: string | undefined
  /** To be seen before the money is taken: it is more than is owed. */
  readonly surplus?: string
  readonly note?: string
}

/** Where the money goes, when it isn't simply what the chosen orders lack. */
export function settlingNotes(
  { orders, amount }: Pick<SettlingValues<OpenOrder>, 'orders' | 'amount'>,
  byNow: {
    readonly orders: readonly OpenOrder[]
    /** What the partner owes in all, or the shop the supplier; below 0 for money paid in advance. Undefined until it is known. */
    readonly owed: number | undefined
  },
  partnerType: PartnerType,
): SettlingNotes {
  const { money, unpaid, prepaid } = SETTLING_WORDS[partnerType]
  const { owed } = byNow
  const paid = readTypedNumber(amount) ?? 0
  const open = totalUnpaid(byNow.orders)
  const doubt =
    open < totalUnpaid(orders)
      ? `所选单据刚有${money}、退货或作废，${unpaid} ${formatCurrencyCompact(open)}`
      : undefined
  const debt = Math.max(0, owed ?? Number.POSITIVE_INFINITY)
  if (paid > debt) {
    const more = formatCurrencyCompact(safeSubtract(paid, debt))
    return { doubt, surplus: `比欠款多 ${more}，多出的记为${prepaid}` }
  }
  if (orders.length === 0 || paid <= open) return { doubt }
  const beyond = formatCurrencyCompact(safeSubtract(paid, open))
  const orPrepaid = owed === undefined ? `或记为${prepaid}` : ''
  return { doubt, note: `超出所选单据 ${beyond}，冲抵其他欠款${orPrepaid}` }
}

/** Older orders are paid first. */
export function ordersToSettle<Order extends OpenOrder>(orders: readonly Order[]) {
  return [...orders]
    .sort((one, other) => one.billDate.localeCompare(other.billDate))
    .map(({ id: orderId, ...order }) => ({ ...order, orderId }))
}

export function checkSettling(
  { partner, amount }: Pick<SettlingValues<OpenOrder>, 'partner' | 'amount'>,
  partnerWord: string,
): FormCheck {
  const issues = [
    ...checkAmount(amount),
    ...(partner ? [] : [{ path: ['partner'], message: `请选择${partnerWord}` }]),
  ]
  return issues.length === 0 ? { ok: true } : { ok: false, issues }
}

export function checkAmount(amount: string) {
  if (typeof parseOptionalPositiveMoney(amount) === 'number') return []
  return [{ path: ['amount'], message: amountFault(amount) ?? '请输入金额' }]
}

function followOrders(
  orders: readonly OpenOrder[],
  { isAmountTyped }: Pick<SettlingValues<OpenOrder>, 'isAmountTyped'>,
): { readonly amount?: string } {
  return isAmountTyped ? {} : { amount: totalText(orders) }
}

function totalText(orders: readonly OpenOrder[]): string {
  const total = totalUnpaid(orders)
  return total > 0 ? formatAmountCompact(total) : ''
}

function totalUnpaid(orders: readonly OpenOrder[]): number {
  return safeAdd(...orders.map(({ unpaidAmount }) => unpaidAmount))
}
