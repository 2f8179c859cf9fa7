/** The words that a shop describes its goods and customers with. */

import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { liveByTenant } from '../../database/queries/liveRows'
import { setFields } from '../../database/recordClass'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'
import {
  assertCanWriteSyncTable,
  buildUserSyncWriteOptions,
  type SyncContext,
} from '../../services/rights/writeOptions'
import { dbWriter } from '../dbWriter'

export interface MasterDataName {
  readonly table: 'product_categories' | 'colors' | 'sizes' | 'customer_tags'
  /** Cleaned. */
  readonly name: string
  /** All ways to write a name come to one. */
  readonly clean: (name: string) => string
  /** What the user is doing, for who may not. */
  readonly label: string
}

/** The one that has the name already, or a new one. */
export async function findOrCreateMasterData(
  database: Database,
  context: SyncContext,
  { table, name, clean, label }: MasterDataName,
): Promise<{ readonly id: string; readonly name: string; readonly isNew: boolean }> {
  const { tenantId, permissions } = context
  const items = await liveByTenant(database, table, tenantId).fetch()
  const known = items.find((item) => clean(item.name) === name)
  if (known) return { id: known.id, name: known.name, isNew: false }
  assertCanWriteSyncTable(permissions, { table, operation: 'create', record: {}, label })
  await assertOfflineWriteAllowed('masterdata.create')
  const id = await dbWriter(
    database,
    () => {
      const created = recordsOf(database, table).prepareCreate((row) => {
        setFields(row, { tenantId, name, sortOrder: nextPlace(items), isDeleted: false })
      })
      return { ops: [created], result: created.id }
    },
    buildUserSyncWriteOptions(context),
  )
  return { id, name, isNew: true }
}

/** Below all others, also where some have been deleted. */
export function nextPlace(items: readonly { readonly sortOrder: number }[]): number {
  return Math.max(0, ...items.map(({ sortOrder }) => sortOrder)) + 1
}
