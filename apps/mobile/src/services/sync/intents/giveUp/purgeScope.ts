/** Which rows go when the ordinary repairs have not settled a conflict: whole products and documents, or one row. */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../../database/queries/versionedRows'
import { collectLinkedOrderAggregates, unsyncedRecordsOf } from '../../orders/aggregate'
import {
  addOrderAggregateKey,
  mergeOrderKeysFromRecords,
  type OrderKeyMap,
} from '../../orders/keys'
import { buildConflictKey, type ConflictIntent, readRecordId } from '../group/records'
import { fetchUnsyncedProductRows, uniqueRecords } from './purgePlan'

/** The conflicting rows are always among them: one that was left out would be refused for ever. */
export async function resolveConflictPurgeScope(
  database: Database,
  intents: readonly ConflictIntent[],
  conflicts: readonly SyncConflict[],
): Promise<readonly Model[]> {
  const keys = new Set(conflicts.map(buildConflictKey))
  const implicated = intents.filter((intent) => intent.conflictKeys.some((key) => keys.has(key)))
  const rows = await fetchRowLevelPurgeRecords(database, conflicts)
  const products = await fetchProducts(database, implicated)
  const documents: OrderKeyMap = new Map()
  for (const { dirtyScope } of implicated) {
    if (!('billNo' in dirtyScope)) continue
    addOrderAggregateKey(documents, dirtyScope.table, dirtyScope.billNo, dirtyScope.tenantId)
  }
  mergeOrderKeysFromRecords(documents, rows)
  const aggregates = await collectLinkedOrderAggregates(database, documents)
  return uniqueRecords([...products, ...aggregates.flatMap(unsyncedRecordsOf), ...rows])
}

/** The local rows of the conflicts, as far as there are any that the server doesn't have as they are. */
export async function fetchRowLevelPurgeRecords(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<readonly Model[]> {
  const rows: Model[] = []
  for (const conflict of conflicts) {
    const id = readRecordId(conflict)
    if (id === '' || !Object.hasOwn(database.schema.tables, conflict.table)) continue
    const row = await findOptionalById(database.get(conflict.table), id)
    if (row && row.syncStatus !== 'synced') rows.push(row)
  }
  return uniqueRecords(rows)
}

async function fetchProducts(
  database: Database,
  intents: readonly ConflictIntent[],
): Promise<readonly Model[]> {
  const products = await Promise.all(
    intents.map(async ({ dirtyScope }) => {
      if (dirtyScope.kind !== 'product' || dirtyScope.localBusinessId === '') return []
      return fetchUnsyncedProductRows(database, dirtyScope.localBusinessId, dirtyScope.tenantId)
    }),
  )
  return products.flat()
}
