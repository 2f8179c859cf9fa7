/** Counts settlements once more towards an order that was changed elsewhere since they were written. */

import { clampAllocationAmount } from '@corvane/shared/ledger'
import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { type OrderPaymentStatus, resolveOrderPaymentStatus } from '@corvane/shared/sync'

export interface SettledAmount {
  readonly sourceBillNo: string
  /** Below 0 when an allocation is taken back. */
  readonly amount: number
}

export interface OrderToRecount {
  readonly total: number
  readonly paidAmount: number
  /** True where the shop itself may have to pay: an exchange for cheaper goods. */
  readonly mayOwe: boolean
  /** What each receipt or payment settles of it already. */
  readonly settledBySource: ReadonlyMap<string, number>
  /** Receipts and payments that were voided. */
  readonly voidedSources: ReadonlySet<string>
}

export interface Recount<Row> {
  readonly row: Row
  /** What the order's paid amount changes by; 0 when the settlement no longer has any effect. */
  readonly difference: number
  readonly paidAmount: number
  readonly status: OrderPaymentStatus
  /** The receipt was voided since, so that the money goes back. */
  readonly isVoided: boolean
}

/** Each settlement finds the order as the one before has left it, and takes no more than is still unpaid. */
export function recountSettlements<Row extends SettledAmount>(
  rows: readonly Row[],
  { total, mayOwe, voidedSources, ...order }: OrderToRecount,
): readonly Recount<Row>[] {
  const settledBySource = new Map(order.settledBySource)
  let paid = order.paidAmount
  return rows.map((row) => {
    const { sourceBillNo, amount } = row
    const isVoided = amount > 0 && voidedSources.has(sourceBillNo)
    const settled = settledBySource.get(sourceBillNo) ?? 0
    const paidAmount =
      amount > 0 && !isVoided
        ? clampAllocationAmount(amount, paid, total).newPaidAmount
        : takeBack(paid, settled, mayOwe)
    const difference = safeSubtract(paidAmount, paid)
    settledBySource.set(sourceBillNo, safeAdd(settled, difference))
    paid = paidAmount
    const status = resolveOrderPaymentStatus(total, paidAmount)
    return { row, difference, paidAmount, status, isVoided }
  })
}

function takeBack(paid: number, settled: number, mayOwe: boolean): number {
  const left = safeSubtract(paid, Math.max(0, settled))
  return mayOwe ? left : Math.max(0, left)
}
