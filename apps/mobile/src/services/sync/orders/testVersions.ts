/** For tests: the versions of sales and purchases. */

import { generateId } from '@corvane/shared/catalog'
import type { CausalityConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import {
  findLatestHeaderByBillNo,
  listHistoryByBillNo,
} from '../../../database/queries/versionedRows'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { type CreateRow, columnsOf, creatorOf, shopOf, stamp } from './testRows'
import { type Order, type Trade, tradeOf } from './testTrades'

/** The next version on this device; the one before is retired. */
export function addVersion(
  database: Database,
  billNo: string,
  changes: Partial<StoredRow<Trade['orderTable']>> = {},
): Promise<Order> {
  return writeWithProjections(database, 'test', async (context) => {
    const head = await headOf(database, billNo)
    const [version, retired] = prepareVersion(creatorOf(database, 'here'), head, changes)
    await context.commit([version, retired])
    return version
  })
}

/** Another device's version, as a pull stores it. */
export async function receiveVersion(
  database: Database,
  billNo: string,
  version: Partial<StoredRow<Trade['orderTable']>>,
): Promise<void> {
  const received = { bill_no: billNo, event_type: 'modified', is_latest: true, ...version }
  await storeRows(database, { sales_orders: [{ ...received, ...stamp(database, 'server') }] })
}

export async function headOf(database: Database, billNo: string): Promise<Order> {
  const { tenantId } = shopOf(database)
  const head = await findLatestHeaderByBillNo(database, tradeOf(billNo).orderTable, {
    tenantId,
    billNo,
  })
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
  return versions.map(
    ({ sequence, syncStatus, isLatest }) => `${sequence} ${syncStatus}${isLatest ? ' *' : ''}`,
  )
}

/** With the one before, retired. */
export function prepareVersion(
  create: CreateRow,
  head: Order,
  changes: Partial<StoredRow<Trade['orderTable']>>,
): readonly [Order, Order] {
  const version = create(tradeOf(head.billNo).orderTable, {
    ...columnsOf(head),
    sequence: head.sequence + 1,
    event_type: 'modified',
    event_id: generateId(),
    prev_event_id: head.eventId,
    ...changes,
  })
  return [version, head.prepareUpdate((row) => Object.assign(row, { isLatest: false }))]
}
