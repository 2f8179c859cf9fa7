/** Spreads money over what it settles; no document takes more than it still lacks. */

import { safeAdd, safeSubtract } from '../../money/cents'
import { BusinessValidationError } from '../../records/validation/issues'
import {
  type OrderPaymentStatus,
  resolveOrderPaymentStatus,
} from '../../sync/writePolicies/paymentStatus'
import { type CancellableHeader, isDocumentTerminalCancelled } from '../referenceTypes'
import { type RowTime, toDebtSnapshotDate } from '../rowValues'
import { getOrderUnpaid } from './orderTotals'

export interface OrderForAllocation {
  readonly id: string
  readonly billNo: string
  /**
   * May be 0 or negative for an order that is paid or overpaid; such an order gets no share.
   */
  readonly unpaidAmount: number
}

export interface OrderAllocation {
  readonly id: string
  readonly billNo: string
  /**
   * Above 0 in each entry, because spread drops empty shares.
   */
  readonly allocatedAmount: number
}

/** In the order given, which is the user's; orders that get nothing are left out. */
export function allocatePaymentToOrders(
  orders: readonly OrderForAllocation[],
  amount: number,
): readonly OrderAllocation[] {
  // No sorting here: the position in the list decides who is paid first when the amount doesn't
  // reach for all.
  const { shares } = spread(orders, (order) => order.unpaidAmount, amount)
  return shares.map(({ document, share }) => ({
    id: document.id,
    billNo: document.billNo,
    allocatedAmount: share,
  }))
}

export interface FifoDocument {
  readonly id: string
  readonly documentNo: string
  readonly documentType: string
  readonly date: RowTime
  readonly amount: number
  /**
   * What was settled before this run. It is subtracted from amount to get what is open, so a stale
   * value here would hand out too much or too little.
   */
  readonly allocatedAmount: number
}

export interface FifoAllocation {
  readonly documentId: string
  readonly documentNo: string
  readonly documentType: string
  readonly allocateAmount: number
}

/** Oldest first; documents without a readable date come last. */
export function calculateFifoAllocations(
  documents: readonly FifoDocument[],
  amount: number,
): { readonly allocations: readonly FifoAllocation[]; readonly remaining: number } {
  // Sorts a copy, since sort works in place and the list belongs to the caller. The sort is
  // stable, so documents of the same date keep the order they came in.
  const oldestFirst = [...documents].sort((a, b) => timeOf(a) - timeOf(b))
  const { shares, remaining } = spread(
    oldestFirst,
    (document) => safeSubtract(document.amount, document.allocatedAmount),
    amount,
  )
  const allocations = shares.map(({ document, share }) => ({
    documentId: document.id,
    documentNo: document.documentNo,
    documentType: document.documentType,
    allocateAmount: share,
  }))
  // For a positive amount, remaining is above 0 only once every open document is filled; the
  // caller decides what becomes of it.
  return { allocations, remaining }
}

export interface ClampedAllocation {
  /** The order has nothing left to pay. */
  readonly shouldSkip: boolean
  /**
   * True when less was granted than requested, which includes the case where nothing was left to
   * pay.
   */
  readonly wasClamped: boolean
  readonly clampedAmount: number
  readonly newPaidAmount: number
  readonly newStatus: OrderPaymentStatus
}

/** Between choosing an amount and writing it the order may have been paid by somebody else. */
export function clampAllocationAmount(
  requestedAmount: number,
  paidAmount: number,
  orderTotal: number,
): ClampedAllocation {
  // An order paid 120 of 100 counts as having 0 open. Without the floor the negative difference
  // would become the clamped amount and lower what has been paid.
  const unpaid = Math.max(0, getOrderUnpaid({ finalAmount: orderTotal, paidAmount }))
  const clampedAmount = Math.min(requestedAmount, unpaid)
  // Status is resolved from the total after this allocation, not before it: 20.1 paid and 30
  // granted make 50.1 of 100, which is 'partial'.
  const newPaidAmount = safeAdd(paidAmount, clampedAmount)
  return {
    shouldSkip: unpaid === 0,
    wasClamped: clampedAmount < requestedAmount,
    clampedAmount,
    newPaidAmount,
    newStatus: resolveOrderPaymentStatus(orderTotal, newPaidAmount),
  }
}

export function assertEligibleForLinkedSettlementAllocation(
  order: CancellableHeader,
  billNo: string,
): void {
  if (isDocumentTerminalCancelled(order))
    throw new BusinessValidationError(`单据 ${billNo} 已作废，不能收付款`)
}

/**
 * The asserts signature narrows order for the caller, so code after the call can use it without a
 * null check of its own.
 */
export function assertLinkedSettlementAllocationTargetFound<Order extends object>(
  order: Order | null | undefined,
  billNo: string,
): asserts order is Order {
  if (!order) throw new BusinessValidationError(`找不到单据 ${billNo}，请同步后重试`)
}

/**
 * Both allocation functions go through this loop and differ only in the order of the documents and
 * in how the open amount is found. Each document takes the smaller of what is left and what it has
 * open.
 */
function spread<Document>(
  documents: readonly Document[],
  openAmountOf: (document: Document) => number,
  amount: number,
) {
  const shares: { readonly document: Document; readonly share: number }[] = []
  let remaining = amount
  for (const document of documents) {
    // An amount of 0 or less ends the loop at once, with no shares and remaining handed back
    // unchanged.
    if (remaining <= 0) break
    const share = Math.min(remaining, openAmountOf(document))
    // Goes on instead of stopping, because later documents may still be open. Letting a share of
    // -5 through would raise the remaining money, for example from 0.2 to 5.2.
    if (share <= 0) continue
    shares.push({ document, share })
    remaining = safeSubtract(remaining, share)
  }
  return { shares, remaining }
}

/** A number even when unknown: the difference of two infinities would be none. */
function timeOf(document: FifoDocument): number {
  // Undated documents all get the same number, so they compare as equal and stay in their given
  // order behind the dated ones.
  return toDebtSnapshotDate(document.date)?.getTime() ?? Number.MAX_SAFE_INTEGER
}
