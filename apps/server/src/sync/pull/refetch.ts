import {
  isProductAggregateTable,
  isSyncTable,
  resolveSyncTableAccess,
  type SyncChanges,
  type SyncRecord,
  type SyncTableChanges,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import { findRows } from '../rows/storedRows'

/** The server's version of rows that a device no longer trusts; what the server doesn't hold is to go. */
export async function refetchRows(
  sql: Sql,
  tenantId: string,
  idsByTable: Readonly<Record<string, readonly string[]>>,
): Promise<SyncChanges> {
  const changes: Record<string, SyncTableChanges> = {}
  for (const [table, ids] of Object.entries(idsByTable)) {
    // A device can only have spoilt what it may write.
    if (!isSyncTable(table) || !resolveSyncTableAccess(table).writable || ids.length === 0) continue
    const rows = await findNamedRows(sql, tenantId, table, ids)
    const held = new Set(rows.flatMap(({ id, businessId }) => [id, businessId]))
    changes[table] = {
      created: [],
      updated: [...rows],
      deleted: [...new Set(ids)].filter((id) => !held.has(id)),
    }
  }
  return changes
}

/** A product's row may have another id on the device; its business id is the same everywhere. */
async function findNamedRows(
  sql: Sql,
  tenantId: string,
  table: SyncTableName,
  ids: readonly string[],
): Promise<readonly SyncRecord[]> {
  const rows = await findRows(sql, table, tenantId, 'id', ids)
  if (!isProductAggregateTable(table)) return rows
  const others = await findRows(sql, table, tenantId, 'business_id', ids)
  return [...new Map([...rows, ...others].map((row) => [row.id, row])).values()]
}
