/** Two devices may void the same receipt; these keys tell that both wrote the same reversal. */

import { ownValue } from '../../sync/rows/ownValue'
import type { SyncRow } from '../../sync/rows/recordFields'

/** Their records are never changed: a reverse record voids them. */
export const FINANCIAL_REVERSE_HEADER_TABLES: ReadonlySet<string> = new Set([
  'receipts',
  'payments',
  'expenses',
])

export const MANUAL_FINANCIAL_CANCEL_AR_REFERENCE_TYPES: ReadonlySet<string> = new Set([
  'manual_receipt_cancellation',
  'manual_payment_cancellation',
])

export const DEPOSIT_CANCEL_WALLET_REFERENCE_TYPES: ReadonlySet<string> = new Set([
  'deposit_cancellation',
])

/**
 * The keys also decide which tables have their reference numbers normalized, so a table added here
 * changes how its effects are matched in effectiveRows.ts.
 */
export const FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE: Readonly<
  Record<string, ReadonlySet<string>>
> = {
  partner_ar_flows: MANUAL_FINANCIAL_CANCEL_AR_REFERENCE_TYPES,
  partner_wallet_flows: DEPOSIT_CANCEL_WALLET_REFERENCE_TYPES,
}

export interface FinancialReverseBusinessKey {
  readonly tenantId: string
  readonly partnerId: string
  readonly partnerType: string
  readonly flowType: string
  readonly referenceNo: string
  readonly referenceType: string
}

export interface ReplayKey {
  readonly field: 'bill_no' | 'financial_reverse_key'
  readonly value: string
}

/**
 * Reads snake case first and camel case after it, and gives null unless all six parts are
 * non-empty texts.
 */
export function readFinancialReverseSideEffectBusinessKey(
  record: SyncRow,
): FinancialReverseBusinessKey | null {
  // The ?? operator passes over null and undefined but not over an empty text, so an empty
  // tenant_id hides a filled tenantId and the key is refused.
  const key = {
    tenantId: text(record.tenant_id ?? record.tenantId),
    partnerId: text(record.partner_id ?? record.partnerId),
    partnerType: text(record.partner_type ?? record.partnerType),
    flowType: text(record.flow_type ?? record.flowType),
    referenceNo: text(record.reference_no ?? record.referenceNo),
    referenceType: text(record.reference_type ?? record.referenceType),
  }
  // Records that lack the same part could otherwise share a key and be taken for one reversal.
  return Object.values(key).includes('') ? null : key
}

/**
 * The order of the parts belongs to the key: two devices agree only if they join them alike.
 */
export function buildFinancialReverseSideEffectKeyString(key: FinancialReverseBusinessKey): string {
  return [
    key.tenantId,
    key.partnerId,
    key.partnerType,
    key.flowType,
    key.referenceNo,
    key.referenceType,
  ].join('|')
}

export function buildFinancialReverseSideEffectReplayKey(record: SyncRow): ReplayKey | null {
  const key = readFinancialReverseSideEffectBusinessKey(record)
  return (
    key && { field: 'financial_reverse_key', value: buildFinancialReverseSideEffectKeyString(key) }
  )
}

export function buildFinancialReverseHeaderReplayKey(billNo: string): ReplayKey {
  return { field: 'bill_no', value: billNo }
}

export function isAllowedFinancialReverseSideEffectReferenceType(
  table: string,
  referenceType: string,
): boolean {
  // Reading own properties alone keeps a name such as constructor from finding something
  // inherited. An unknown table accepts no type.
  const allowed = ownValue(FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE, table)
  return allowed?.has(referenceType) ?? false
}

export function isFinancialReverseSideEffectTable(table: string): boolean {
  return Object.hasOwn(FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE, table)
}

/**
 * Numbers and other values count as missing, so a partnerId of 7 gives no key.
 */
function text(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
