/** Voiding appends rows of a cancellation type; this pairs each type with the one that undoes it. */

import { ownValue } from '../sync/rows/ownValue'
import type { ReferenceType } from './enums'
import { toDebtSnapshotDate } from './rowValues'

export const REFERENCE_TYPE_CANCEL_MAP = {
  sales: 'sales_cancellation',
  purchase: 'purchase_cancellation',
  purchase_return: 'purchase_return_cancellation',
  manual_receipt: 'manual_receipt_cancellation',
  manual_payment: 'manual_payment_cancellation',
  sales_exchange_in: 'sales_exchange_in_cancel',
  sales_exchange_out: 'sales_exchange_out_cancel',
  deposit: 'deposit_cancellation',
  inventory_check: 'inventory_check_cancellation',
  transfer: 'transfer_cancellation',
} as const satisfies Partial<Record<ReferenceType, ReferenceType>>

export const CANCELLATION_REFERENCE_SOURCE_MAP: Readonly<Record<string, string>> =
  Object.fromEntries(
    Object.entries(REFERENCE_TYPE_CANCEL_MAP).map(([source, cancellation]) => [
      cancellation,
      source,
    ]),
  )

export const DOCUMENT_CANCELLED_STATUS = 'cancelled'

export interface CancellableHeader {
  readonly status?: string | null | undefined
  readonly cancelledAt?: Date | number | string | null | undefined
}

export function isCancellationReferenceType(referenceType: string | null | undefined): boolean {
  return sourceOfCancellation(referenceType ?? '') !== undefined
}

/** The type that a document's rows carry when it is written ("create") or voided ("cancel"). */
export function resolveReferenceTypeForAction(referenceType: string, action: string): string {
  const source = sourceOfCancellation(referenceType)
  if (action !== 'cancel') return source ?? referenceType.replace(/_cancellation$/, '')
  if (source !== undefined) return referenceType
  const cancellation = ownValue(REFERENCE_TYPE_CANCEL_MAP, referenceType)
  if (cancellation !== undefined) return cancellation
  return /_cancel(lation)?$/.test(referenceType) ? referenceType : `${referenceType}_cancellation`
}

export function normalizeFinanceCancellationSource(
  referenceType: string | null | undefined,
  fallback?: string | null | undefined,
): string | undefined {
  const type = referenceType || fallback || undefined
  return type === undefined ? undefined : (sourceOfCancellation(type) ?? type)
}

/** Whoever may write a kind of row may also write the row that cancels it, unless the map says otherwise. */
export function resolveReferenceTypeSyncPermission<Permission extends string>(
  referenceType: string,
  permissions: Readonly<Record<string, Permission>>,
): Permission | undefined {
  const permission = ownValue(permissions, referenceType)
  if (permission) return permission
  const source = sourceOfCancellation(referenceType)
  return source === undefined ? undefined : ownValue(permissions, source)
}

export function isDocumentTerminalCancelled(header: CancellableHeader): boolean {
  return (
    header.status === DOCUMENT_CANCELLED_STATUS ||
    toDebtSnapshotDate(header.cancelledAt) !== undefined
  )
}

export interface FieldCondition {
  readonly field: string
  readonly operator: 'notEquals' | 'isNull'
  readonly value?: string
}

/** What a query must ask, every condition at once, to see only documents in force. */
export function currentBusinessDocumentClauses(): readonly FieldCondition[] {
  return [
    { field: 'status', operator: 'notEquals', value: DOCUMENT_CANCELLED_STATUS },
    { field: 'cancelledAt', operator: 'isNull' },
  ]
}

function sourceOfCancellation(referenceType: string): string | undefined {
  return ownValue(CANCELLATION_REFERENCE_SOURCE_MAP, referenceType)
}
