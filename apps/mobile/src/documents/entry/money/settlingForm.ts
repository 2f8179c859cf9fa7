/** The fields of a receipt or payment, and how they follow from one another. */

import {
  PAYMENT_METHODS,
  type PartnerType,
  type PaymentMethod,
  parseOptionalPositiveMoney,
} from '@corvane/shared/ledger'
import { formatAmountCompact, parseMoney, safeAdd, safeSubtract } from '@corvane/shared/money'
import type { Cascades, FormCheck } from '../../data/form/documentForm'

export const SETTLING_WORDS = {
  customer: { money: '收款', partner: '客户', unpaid: '未收', prepaid: '预收' },
  supplier: { money: '付款', partner: '供应商', unpaid: '未付', prepaid: '预付' },
} as const satisfies Readonly<Record<PartnerType, object>>

export interface SettledOrder {
  readonly id: string
  readonly billNo: string
  /** An ISO text. */
  readonly billDate: string
  readonly unpaidAmount: number
}

export interface SettlingValues<Order extends SettledOrder> {
  readonly partner: { readonly id: string; readonly name: string } | undefined
  /** What the money is for. */
  readonly orders: readonly Order[]
  readonly amount: string
  /** The user has typed the amount: it no longer follows from the orders. */
  readonly isAmountTyped: boolean
  readonly method: PaymentMethod
  readonly remark: string
  readonly day: Date | undefined
}

export function emptySettling<Order extends SettledOrder>(): SettlingValues<Order> {
  return {
    partner: undefined,
    orders: [],
    amount: '',
    isAmountTyped: false,
    method: PAYMENT_METHODS.WECHAT,
    remark: '',
    day: undefined,
  }
}

export function settlingCascades<Order extends SettledOrder>(): Cascades<SettlingValues<Order>> {
  return {
    partner: (next, previous, values) =>
      next?.id === previous?.id ? {} : { orders: [], ...followOrders([], values) },
    orders: (next, _, values) => followOrders(next, values),
  }
}

/** What another screen asks for. An amount that it names counts like a typed one. */
export function askedSettling<Order extends SettledOrder>(asked: {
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

/** What no chosen order takes. It lowers the rest of the partner's debt, or stays as a prepayment. */
export function beyondOrders({
  orders,
  amount,
}: Pick<SettlingValues<SettledOrder>, 'orders' | 'amount'>): number {
  if (orders.length === 0) return 0
  return Math.max(0, safeSubtract(parseMoney(amount), totalUnpaid(orders)))
}

/** Older orders are paid first. */
export function ordersToSettle<Order extends SettledOrder>(orders: readonly Order[]) {
  return [...orders]
    .sort((one, other) => one.billDate.localeCompare(other.billDate))
    .map(({ id: orderId, ...order }) => ({ ...order, orderId }))
}

export function checkSettling(
  { partner, amount }: Pick<SettlingValues<SettledOrder>, 'partner' | 'amount'>,
  partnerWord: string,
): FormCheck {
  const issues = [
    ...checkAmount(amount),
    ...(partner ? [] : [{ path: ['partner'], message: `请选择${partnerWord}` }]),
  ]
  return issues.length === 0 ? { ok: true } : { ok: false, issues }
}

export function checkAmount(amount: string) {
  const read = parseOptionalPositiveMoney(amount)
  if (typeof read === 'number') return []
  const message = read === 'invalid' ? '金额最多保留两位小数' : '请输入金额'
  return [{ path: ['amount'], message }]
}

function followOrders(
  orders: readonly SettledOrder[],
  { isAmountTyped }: { readonly isAmountTyped: boolean },
): { readonly amount?: string } {
  return isAmountTyped ? {} : { amount: totalText(orders) }
}

function totalText(orders: readonly SettledOrder[]): string {
  return orders.length > 0 ? formatAmountCompact(totalUnpaid(orders)) : ''
}

function totalUnpaid(orders: readonly SettledOrder[]): number {
  return safeAdd(...orders.map(({ unpaidAmount }) => unpaidAmount))
}
