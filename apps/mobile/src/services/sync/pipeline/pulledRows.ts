/** What becomes of pulled rows beside those that this device has under their ids. */

import { isProductAggregateTable, type SyncRecord } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type DirtyRaw, sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import { type DbMutationPlan, emptyDbMutationPlan } from '../mutations/plan'

/** What the rows that are here become. */
export type RowReplacements = ReadonlyMap<Model, DirtyRaw>

export async function planPulledRows(
  database: Database,
  table: string,
  pulled: readonly SyncRecord[],
): Promise<{ readonly replacements: RowReplacements; readonly plan: DbMutationPlan }> {
  const ids = pulled.map(({ id }) => id)
  const [records, deletedHere] = await Promise.all([
    fetchRecords(database, table, ids),
    fetchDeletedIds(database, table, ids),
  ])
  const replacements = new Map<Model, DirtyRaw>()
  for (const row of pulled) {
    const record = records.get(row.id)
    const merged = record && mergePulledRow(record, row)
    if (record && merged) replacements.set(record, merged)
  }
  // A deletion that is yet to be sent stands.
  const added = pulled.filter(({ id }) => !records.has(id) && !deletedHere.has(id))
  const collection = database.get(table)
  const restoreRaws = added.map((row) => ({ collection, raw: { ...row, _status: 'synced' } }))
  return { replacements, plan: { ...emptyDbMutationPlan(), restoreRaws } }
}

/**
 * What was changed here stays as long as the server doesn't have it. Everything else is the server's, and a row of
 * this device that comes back whole was sent, even if the answer to that was lost. Nothing: the row is as it was.
 */
function mergePulledRow({ _raw, collection }: Model, pulled: SyncRecord): DirtyRaw | undefined {
  const local: DirtyRaw = _raw
  const server: DirtyRaw = sanitizedRaw({ ...pulled }, collection.schema)
  const changed = _raw._changed
    .split(',')
    .filter((column) => column !== '' && column !== 'last_modified')
  const differs = (column: string) => local[column] !== server[column]
  // Whoever has removed the row, too, says so again: nobody else misses what was changed before.
  const kept = changed.some(differs)
    ? changed.filter((column) => differs(column) || column === 'is_deleted')
    : []
  const merged: DirtyRaw = {
    ...server,
    ...Object.fromEntries(kept.map((column) => [column, local[column]])),
    _status: kept.length > 0 ? 'updated' : 'synced',
    _changed: kept.join(','),
  }
  const isSame = Object.keys(merged).every((column) => merged[column] === local[column])
  return isSame ? undefined : merged
}

/** Rows that this device took for the server's and that the server never had, by the names of the refetch list. */
export async function fetchUnknownRecords(
  database: Database,
  table: string,
  names: readonly string[],
): Promise<readonly Model[]> {
  if (names.length === 0) return []
  const column = isProductAggregateTable(table) ? 'business_id' : 'id'
  return fetchInFieldChunks(database, table, column, names, [Q.where('_status', 'synced')])
}

async function fetchRecords(
  database: Database,
  table: string,
  ids: readonly string[],
): Promise<ReadonlyMap<string, Model>> {
  const sql = `select * from "${table}" where "_status" != 'deleted' and ${IS_LISTED}`
  const records = await database
    .get(table)
    .query(Q.unsafeSqlQuery(sql, [JSON.stringify(ids)]))
    .fetch()
  return new Map(records.map((record) => [record.id, record]))
}

async function fetchDeletedIds(
  database: Database,
  table: string,
  ids: readonly string[],
): Promise<ReadonlySet<string>> {
  const sql = `select "id" from "${table}" where "_status" = 'deleted' and ${IS_LISTED}`
  const rows: readonly { readonly id: string }[] = await database
    .get(table)
    .query(Q.unsafeSqlQuery(sql, [JSON.stringify(ids)]))
    .unsafeFetchRaw()
  return new Set(rows.map(({ id }) => id))
}

const IS_LISTED = '"id" in (select value from json_each(?))'
