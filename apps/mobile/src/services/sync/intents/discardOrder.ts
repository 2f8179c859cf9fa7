/** Gives up this device's version of a document for the server's. */

import {
  type ConflictEntityKey,
  normalizeDocumentHeaderTable,
  type SyncConflict,
} from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import {
  loadOrderConflictLocalRecord,
  readBillNoFromConflict,
  readEntityKey,
  readTenantIdFromConflict,
  resolveLocalConflictRecordId,
} from '../orders/conflictRows'
import { rollBackWithoutDraft } from './rollBack'

export interface OrderDiscardCase {
  /** The header's. */
  readonly table: string
  /**
   * Names the whole document and not one row of it, so that everything stored under the number can
   * go together.
   */
  readonly entityKey: ConflictEntityKey
  readonly tenantId: string
}

/** Nothing when neither the conflict nor the local row says which document it is. */
export async function normalizeOrderDiscardCase(
  database: Database,
  conflict: SyncConflict,
): Promise<OrderDiscardCase | undefined> {
  // A conflict can be reported on a table other than the header's, while the lookup below and the
  // later rollback both need the header's.
  const table = normalizeDocumentHeaderTable(conflict.table)
  const recordId = resolveLocalConflictRecordId(conflict)
  // The row may be gone already; tenant and number are then read from the conflict alone.
  const record = await loadOrderConflictLocalRecord(database, table, recordId)
  const tenantId = readTenantIdFromConflict(record?._raw, conflict)
  const billNo = readBillNoFromConflict(readEntityKey(conflict), record?._raw)
  // One of the two missing is enough to stop, since the number is only used together with its
  // tenant.
  if (tenantId === '' || billNo === '') return undefined
  // The key is by `bill_no` whatever field the conflict was keyed by, the same form in which the
  // scoped cleanup names an order.
  return { table, entityKey: { field: 'bill_no', value: billNo }, tenantId }
}

/**
 * Takes what `normalizeOrderDiscardCase` returned, once the caller has ruled out `undefined`. A
 * failed rollback is not caught here.
 */
export async function discardLocalOrderConflict(
  database: Database,
  discard: OrderDiscardCase,
): Promise<void> {
  const reason = 'order_server_wins_auto_resolve'
  await rollBackWithoutDraft(database, { ...discard, entityType: 'order', reason })
}
