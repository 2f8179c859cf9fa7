/**
 * A document is never changed in place: each change is a new row that copies the latest version.
 * The writer gives the new row its own id and retires the version before it.
 */

import { generateId } from '../../catalog/codes/ids'
import { calculateOrderTotals } from '../../ledger/balances/orderTotals'
import type { PricedQuantity } from '../../money/cents'
import { resolveOrderPaymentStatus } from '../writePolicies/paymentStatus'
import { LAST_SEQUENCE } from './eventFields'

/** What a new version takes from the one before it. */
export interface DocumentHead {
  readonly sequence?: number | null | undefined
  readonly eventId?: string | null | undefined
  readonly createdBy?: string | null | undefined
  readonly remark?: string | null | undefined
}

export interface PurchaseTotals {
  /** In single pieces. */
  readonly totalQuantity: number
  readonly totalAmount: number
  readonly discountAmount: number
  readonly finalAmount: number
  readonly paidAmount: number
}

export function calculateNextSequence(sequence?: number | null): number {
  return Math.min((sequence ?? 0) + 1, LAST_SEQUENCE)
}

/** What tells a version apart from the one that it follows. */
export function nextVersion({ sequence, eventId }: Pick<DocumentHead, 'sequence' | 'eventId'>) {
  return {
    sequence: calculateNextSequence(sequence),
    isLatest: true,
    eventId: generateId(),
    prevEventId: eventId,
  }
}

export function buildModifyEventData<Head extends DocumentHead, Changes extends object>(
  current: Head,
  changes: Changes,
) {
  const { createdBy } = current
  const version = { ...nextVersion(current), eventType: 'modified' as const }
  return { ...current, ...changes, createdBy, ...version }
}

export function buildCancelEventData<Head extends DocumentHead>(
  current: Head,
  cancel: {
    readonly operatedBy: string
    readonly reason?: string | undefined
    readonly cancelledAt?: Date | undefined
  },
) {
  return {
    ...current,
    ...nextVersion(current),
    eventType: 'cancelled' as const,
    status: 'cancelled' as const,
    operatedBy: cancel.operatedBy,
    cancelledBy: cancel.operatedBy,
    cancelledReason: cancel.reason ?? '',
    cancelledAt: cancel.cancelledAt ?? new Date(),
  }
}

export function buildDetailEventBase(lineIndex: number, eventType = 'created') {
  const position = lineIndex + 1
  return { sequence: position, sortOrder: position, eventType, isLatest: true }
}

export function calculatePurchaseTotals(
  items: readonly PricedQuantity[],
  discountAmount?: number | null,
  finalAmount?: number | null,
  paidAmount?: number | null,
): PurchaseTotals {
  const totals = calculateOrderTotals({ items, discountAmount: discountAmount ?? 0 })
  return { ...totals, finalAmount: finalAmount ?? totals.finalAmount, paidAmount: paidAmount ?? 0 }
}

interface DocumentForm {
  readonly billDate?: Date | null | undefined
  readonly items?: unknown
}

interface PurchaseOrderForm extends DocumentForm {
  readonly paymentMethod?: unknown
  readonly isLinkedToOrder?: unknown
  readonly purchasePricingConfig?: unknown
}

/** A modification has no sequence yet: its writer knows the latest version and numbers it. */
export function preparePurchaseOrderEventData<Form extends PurchaseOrderForm>(
  input: Form,
  totals: PurchaseTotals,
  isModification = false,
) {
  const { items, paymentMethod, isLinkedToOrder, purchasePricingConfig, ...header } = input
  return {
    ...header,
    billDate: input.billDate ?? new Date(),
    totalQuantity: totals.totalQuantity,
    totalAmount: totals.totalAmount,
    discountAmount: totals.discountAmount,
    finalAmount: totals.finalAmount,
    paidAmount: totals.paidAmount,
    status: resolveOrderPaymentStatus(totals.finalAmount, totals.paidAmount),
    sequence: isModification ? undefined : 1,
    eventType: isModification ? ('modified' as const) : ('created' as const),
  }
}

export function preparePurchaseReturnEventData<Form extends DocumentForm>(
  input: Form,
  totals: Pick<PurchaseTotals, 'totalQuantity'>,
) {
  const { items, ...header } = input
  return {
    ...header,
    billDate: input.billDate ?? new Date(),
    totalQuantity: totals.totalQuantity,
    status: 'confirmed' as const,
    sequence: 1,
    eventType: 'created' as const,
  }
}

interface StoredVersion {
  readonly eventType?: string | null | undefined
  readonly isDeleted?: boolean | null | undefined
}

/** The header as the document was first written. */
export function pickOpeningHeaderRow<
  Row extends StoredVersion & { readonly sequence?: number | string | null | undefined },
  Fallback,
>(rows: readonly Row[], fallback: Fallback): Row | Fallback {
  const kept = rows.filter((row) => row.isDeleted !== true)
  return (
    kept.find((row) => row.eventType === 'created') ??
    kept.find((row) => Number(row.sequence ?? 0) === 1) ??
    fallback
  )
}

/** The lines as the document was first written, in their order. */
export function pickOpeningDetailRows<
  Row extends StoredVersion & { readonly sortOrder?: number | string | null | undefined },
>(rows: readonly Row[], fallback: readonly Row[]): readonly Row[] {
  const opening = rows.filter((row) => row.eventType === 'created' && row.isDeleted !== true)
  if (opening.length === 0) return fallback
  return opening.sort((a, b) => Number(a.sortOrder ?? 0) - Number(b.sortOrder ?? 0))
}
