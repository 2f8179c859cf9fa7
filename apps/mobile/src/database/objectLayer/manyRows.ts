import type { Database } from '@nozbe/watermelondb'
import { type DirtyRaw, sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import { encodeInsert, schemaOfTable } from './encodeWrites'

/**
 * Stores new rows past the object layer, which would keep a record of each until the application restarts: 2 MB
 * for every thousand, though most are never looked at. To be called in a write; live queries show the rows after
 * `reloadLiveQueries`.
 */
export function insertManyRows(
  database: Database,
  rowsByTable: ReadonlyMap<string, readonly DirtyRaw[]>,
): Promise<void> {
  const inserts = [...rowsByTable].map(([table, rows]) => {
    const schema = schemaOfTable(database.schema, table)
    return encodeInsert(
      schema,
      rows.map((row) => sanitizedRaw(row, schema)),
    )
  })
  return database.adapter.unsafeExecute({ sqls: inserts.map(([sql, rows]) => [sql, [rows]]) })
}
