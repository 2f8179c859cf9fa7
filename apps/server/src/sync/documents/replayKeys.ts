/** Tells that two rows say the same thing once, whichever device wrote them: a reversal, or a receipt's share in an order. */

import {
  buildFinancialReverseHeaderReplayKey,
  buildFinancialReverseSideEffectReplayKey,
  FINANCIAL_REVERSE_HEADER_TABLES,
  isAllowedFinancialReverseSideEffectReferenceType,
  isDeterministicReverseBillNo,
} from '@corvane/shared/ledger'
import type { SyncRecord, SyncReplay } from '@corvane/shared/sync'

export interface ReplayKey {
  readonly reason: SyncReplay['reason']
  readonly entityKey: { readonly field: string; readonly value: string }
}

/** Nothing for rows that may be written any number of times. */
export function replayKeyOf(table: string, row: SyncRecord): ReplayKey | undefined {
  if (table === 'settlement_allocations') {
    const value = ALLOCATION_FIELDS.map((field) => row[field]).join(':')
    const entityKey = { field: 'settlement_allocation_key', value }
    return { reason: 'duplicate_settlement_allocation', entityKey }
  }
  const entityKey = reversalKeyOf(table, row)
  return entityKey && { reason: 'duplicate_financial_reverse', entityKey }
}

/** Two devices may each write an order's next version, for money of its own: its sequence wouldn't tell them apart. */
const ALLOCATION_FIELDS = ['orderTable', 'orderBillNo', 'orderEventId', 'sourceBillNo', 'action']

function reversalKeyOf(table: string, row: SyncRecord) {
  if (FINANCIAL_REVERSE_HEADER_TABLES.has(table)) {
    const billNo = String(row.billNo)
    return isDeterministicReverseBillNo(billNo)
      ? buildFinancialReverseHeaderReplayKey(billNo)
      : undefined
  }
  const isReversal = isAllowedFinancialReverseSideEffectReferenceType(
    table,
    String(row.referenceType),
  )
  return (isReversal && buildFinancialReverseSideEffectReplayKey(row)) || undefined
}

/** Of the version of an order to which a receipt's share belongs. */
export function anchorOf(
  orderTable: string,
  { billNo, eventId, shopId }: Readonly<Record<string, unknown>>,
): string {
  return ['anchor', orderTable, billNo, eventId, shopId].join('/')
}
