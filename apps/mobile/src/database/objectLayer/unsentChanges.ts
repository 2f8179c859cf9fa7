/**
 * What was changed on this device and the server doesn't have yet. The object layer's own check counts
 * every table, also those that never leave the device.
 */

import { SYNC_PUSH_DENY_TABLES } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import type { SyncLocalChanges, SyncTableChangeSet } from '@nozbe/watermelondb/sync'

export async function hasUnsentChanges(database: Database): Promise<boolean> {
  const tables = await database.read(() => findChangedTables(database), 'has unsent changes')
  return tables.length > 0
}

/** As the object layer's `markLocalChangesAsSynced` takes them once they are sent. */
export function fetchUnsentChanges(database: Database): Promise<SyncLocalChanges> {
  return database.read(async () => {
    const tables = await findChangedTables(database)
    const changed = await Promise.all(tables.map((table) => fetchChangedRows(database, table)))
    return {
      changes: Object.fromEntries(changed.map(({ table, changes }) => [table, changes])),
      affectedRecords: changed.flatMap(({ records }) => records),
    }
  }, 'fetch unsent changes')
}

interface ChangedRows {
  readonly table: string
  readonly changes: SyncTableChangeSet
  readonly records: readonly Model[]
}

async function fetchChangedRows(database: Database, table: string): Promise<ChangedRows> {
  const [records, deleted] = await Promise.all([
    database
      .get(table)
      .query(Q.where('_status', Q.oneOf(['created', 'updated'])))
      .fetch(),
    database.adapter.getDeletedRecords(table),
  ])
  // Copies: a row that changes again while it is on its way to the server has to be sent again.
  const rowsOf = (status: string) =>
    records.filter(({ syncStatus }) => syncStatus === status).map(({ _raw }) => ({ ..._raw }))
  return {
    table,
    changes: { created: rowsOf('created'), updated: rowsOf('updated'), deleted },
    records,
  }
}

export function pushedTables(database: Database): readonly string[] {
  return Object.keys(database.schema.tables).filter((table) => !SYNC_PUSH_DENY_TABLES.has(table))
}

/** One statement instead of three for each table: most of them have nothing to send. */
async function findChangedTables(database: Database): Promise<readonly string[]> {
  const sql = pushedTables(database).map(
    (table) =>
      `select '${table}' as name where exists (select 1 from "${table}" where "_status" in ('created', 'updated', 'deleted'))`,
  )
  const changed: { readonly name: string }[] = await database
    .get('tenants')
    .query(Q.unsafeSqlQuery(sql.join(' union all ')))
    .unsafeFetchRaw()
  return changed.map(({ name }) => name)
}
