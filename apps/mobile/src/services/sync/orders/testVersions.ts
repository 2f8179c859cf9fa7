/** For tests: the versions of sales. */

import type { CausalityConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { dbWriter } from '../../../bookkeeping/dbWriter'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { salesOrderEvents } from '../../../bookkeeping/events'
import type { DocumentVersion } from '../../../database/queries/documentVersion'
import {
  findLatestHeaderByBillNo,
  listHistoryByBillNo,
} from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { buildUserSyncWriteOptions } from '../../rights/writeOptions'
import { shopOf, stamp } from './testRows'

/**
 * Tests name a version of a sale by this type, whether addVersion prepared it or headOf read it
 * back.
 */
export type Order = RecordOf<'sales_orders'>

/** The next version on this device; the one before is retired. */
export function addVersion(
  database: Database,
  billNo: string,
  changes: Partial<DocumentVersion<'sales_orders'>> = {},
): Promise<Order> {
  // The tenant and user are those that shopOf gives for this database, so a test names only the
  // bill.
  const { tenantId, userId } = shopOf(database)
  const store = createEventStore(database)
  return dbWriter(
    database,
    async () => {
      // The state is read in the callback given to dbWriter and not before it, so the new version
      // continues what is stored when the callback runs.
      const state = await store.getLatestState('sales_orders', billNo, tenantId)
      // Only a bill that has a version can get the next one; a mistyped number fails here with its
      // name.
      if (!state) throw new Error(`${billNo} was never sold`)
      // The changes are spread last, so a test that passes operatedBy makes somebody else the
      // author, while the write options below still name userId.
      const ops = salesOrderEvents.prepareModify(store, state, { operatedBy: userId, ...changes })
      // Callers get the first operation as their new version, which relies on prepareModify
      // listing it first.
      return { ops, result: ops[0] }
    },
    buildUserSyncWriteOptions({ tenantId, userId, permissions: ['*'] }),
  )
}

/** Another device's version, as a pull stores it. */
export async function receiveVersion(
  database: Database,
  billNo: string,
  version: Partial<StoredRow<'sales_orders'>>,
): Promise<void> {
  // These are defaults that the given version overrides. Nothing here retires the head that this
  // device has, so with is_latest left at true both are in force.
  const received = { bill_no: billNo, event_type: 'modified', is_latest: true, ...version }
  // The stamp is spread last: the columns that it sets win over the same ones in the given
  // version.
  await storeRows(database, { sales_orders: [{ ...received, ...stamp(database, 'server') }] })
}

export async function headOf(database: Database, billNo: string): Promise<Order> {
  const { tenantId } = shopOf(database)
  const head = await findLatestHeaderByBillNo(database, 'sales_orders', { tenantId, billNo })
  if (!head) throw new Error(`${billNo} was never sold`)
  return head
}

/** The server's answer to a version that doesn't continue its own. */
export function conflictOn(
  version: Order,
  serverHead: CausalityConflict['serverHead'],
): CausalityConflict {
  return {
    type: 'causality_conflict',
    table: 'sales_orders',
    entityType: 'order',
    entityKey: { field: 'bill_no', value: version.billNo },
    recordId: version.id,
    serverHead,
  }
}

/** Each version as its number, state of synchronisation and, when in force, a star. */
export async function versionsOf(
  database: Database,
  billNo: string,
  table: 'sales_orders' | 'sales_order_details' = 'sales_orders',
): Promise<readonly string[]> {
  const { tenantId } = shopOf(database)
  const versions = await listHistoryByBillNo(database, table, { tenantId, billNo })
  // Version 2, created here and in force, reads "2 created *"; a retired first version that the
  // server has reads "1 synced".
  return versions.map(
    ({ sequence, syncStatus, isLatest }) => `${sequence} ${syncStatus}${isLatest ? ' *' : ''}`,
  )
}
