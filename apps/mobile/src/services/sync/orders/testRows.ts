/** For tests: writes rows as a device of a shop does, by whoever works there. */

import { generateId } from '@corvane/shared/catalog'
import type { Database, Model } from '@nozbe/watermelondb'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import { recordsOf } from '../../../database/models'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import type { RecordOf } from '../../../database/recordClass'
import type { StoredRow, TableName } from '../../../database/schema/tables'

// As the application does at its start.
setGenerator(generateId)

/** Who sells on a device, and where. */
export interface TestShop {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
}

/** For tests that need no other. */
export const SHOP: TestShop = {
  tenantId: '10000000-0000-4000-8000-000000000001',
  shopId: '20000000-0000-4000-8000-000000000001',
  userId: '30000000-0000-4000-8000-000000000001',
}
const shops = new WeakMap<Database, TestShop>()

export function sellIn(database: Database, shop: TestShop): void {
  shops.set(database, shop)
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
}

/** Written on this device, or known to the server. */
export type Origin = 'here' | 'server'

/** Prepares a new row of this device's shop and user, with an id of its own. */
export type CreateRow = <Table extends TableName>(
  table: Table,
  row: Partial<StoredRow<Table>>,
) => RecordOf<Table>

/** All rows of an action in one batch, as the application writes them. */
export function write(
  database: Database,
  prepare: (create: CreateRow) => readonly Model[],
): Promise<void> {
  const create: CreateRow = (table, row) =>
    recordsOf(database, table).prepareCreateFromDirtyRaw({ ...row, ...stamp(database, 'here') })
  return writeWithProjections(database, 'test', (context) => context.commit(prepare(create)))
}

export function shopOf(database: Database): TestShop {
  return shops.get(database) ?? SHOP
}

/** Of a product that was never changed. */
export function firstVersion() {
  return { sequence: 1, event_type: 'created', event_id: generateId(), is_latest: true }
}

/** Columns that a table doesn't have are left out when the row is prepared. */
export function stamp(database: Database, origin: Origin) {
  const { tenantId, shopId, userId } = shopOf(database)
  const now = Date.now()
  const times = ['created_at', 'last_modified', 'bill_date', 'receipt_date', 'occurred_at']
  return {
    ...Object.fromEntries([...times, 'operated_at'].map((column) => [column, now])),
    id: generateId(),
    tenant_id: tenantId,
    shop_id: shopId,
    operated_by: userId,
    created_by: userId,
    _status: origin === 'here' ? ('created' as const) : ('synced' as const),
    _changed: '',
  }
}
