import { type Database, Q } from '@nozbe/watermelondb'
import type { SqliteRow } from '../../platform/sqlite/connection'

/**
 * Rows as the file has them, whatever the records in memory say, by id. Calls reach SQLite in their order,
 * so a batch handed over right behind this call doesn't change the answer.
 */
export async function fetchStoredRows(
  database: Database,
  table: string,
  ids: readonly string[],
): Promise<ReadonlyMap<string, SqliteRow>> {
  const sql = `select * from "${table}" where "id" in (select value from json_each(?))`
  const query = database.get(table).query(Q.unsafeSqlQuery(sql, [JSON.stringify(ids)]))
  const rows: readonly SqliteRow[] = await query.unsafeFetchRaw()
  return new Map(rows.map((row) => [String(row.id), row]))
}
