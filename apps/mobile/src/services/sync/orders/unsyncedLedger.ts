/** Settlements that are in force on this device and unknown to the server. */

import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type SettlementAllocation } from '../../../database/models'
import { IS_UNSYNCED } from './unsyncedRows'

/**
 * A field that is left out, undefined or an empty string doesn't narrow the question.
 */
export interface LedgerFilter {
  readonly tenantId?: string | undefined
  readonly orderTable?: string | undefined
  readonly orderBillNo?: string | undefined
}

export function fetchActiveUnsyncedLedgerRows(
  database: Database,
  filter?: LedgerFilter,
): Promise<readonly SettlementAllocation[]> {
  return recordsOf(database, 'settlement_allocations')
    .query(...activeUnsyncedLedgerClauses(filter))
    .fetch()
}

/**
 * Built from the same clauses as the fetch above, so both agree on which rows count; here no
 * records are loaded.
 */
export function countActiveUnsyncedLedgerRows(
  database: Database,
  filter?: LedgerFilter,
): Promise<number> {
  return recordsOf(database, 'settlement_allocations')
    .query(...activeUnsyncedLedgerClauses(filter))
    .fetchCount()
}

/**
 * With { tenantId: 't1', orderBillNo: '' } three clauses come out: unsynced, not deleted and the
 * tenant. Without a filter the first two remain, over the rows of all tenants.
 */
function activeUnsyncedLedgerClauses(filter: LedgerFilter = {}): readonly Q.Clause[] {
  const { tenantId, orderTable, orderBillNo } = filter
  return [
    IS_UNSYNCED,
    Q.where('is_deleted', false),
    ...(tenantId ? [Q.where('tenant_id', tenantId)] : []),
    ...(orderTable ? [Q.where('order_table', orderTable)] : []),
    ...(orderBillNo ? [Q.where('order_bill_no', orderBillNo)] : []),
  ]
}
