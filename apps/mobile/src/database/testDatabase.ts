/** The shop's database for tests: the full schema on real SQLite. */

import type { Database } from '@nozbe/watermelondb'
import type { OpenSqlite } from '../platform/sqlite/connection'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'
import { MOBILE_MODEL_CLASSES } from './models'
import { storeBatch } from './objectLayer/ownBatches'
import { openDatabase } from './openDatabase'
import { schema } from './schema'
import type { StoredRow, TableName } from './schema/tables'

/** In memory, or in the file at `path`, which another opening finds again. */
export function openTestDatabase(
  path = ':memory:',
  openSqlite: OpenSqlite = openNodeSqlite,
): Promise<Database> {
  return openDatabase({ name: path, schema, modelClasses: MOBILE_MODEL_CLASSES, openSqlite })
}

export type TestRows = {
  readonly [Table in TableName]?: readonly Partial<StoredRow<Table>>[]
}

/**
 * Stores rows by their column names. A column left out is null, or else '', 0 or false; a row counts as
 * created on this device unless it has an `id` and another `_status`.
 */
export async function storeRows(database: Database, rows: TestRows): Promise<void> {
  const records = Object.entries(rows).flatMap(([table, tableRows]) =>
    tableRows.map((row) => database.get(table).prepareCreateFromDirtyRaw(row)),
  )
  await database.write(() => storeBatch(database, records))
}
