/*
 * Selects a synced table's columns under their field names. Table and condition become SQL text
 * and must come from code; only `values` are bound as parameters.
 */
import type { SyncedTable } from '@corvane/shared/sync'
import type { Sql, SqlValue } from '../database/database'
import type { Row } from '../documents/rows'
import { fieldsOf } from '../sync/rows/fields'

/** Stored rows `h` for which the condition holds. */
export function readRows<Table extends SyncedTable>(
  sql: Sql,
  table: Table,
  condition: string,
  values: readonly SqlValue[],
): Promise<readonly Row<Table>[]> {
  const columns = fieldsOf(table).map(({ column, name }) => `h.${column} as "${name}"`)
  return sql.query(`select ${columns.join()} from ${table} h where ${condition}`, values)
}
