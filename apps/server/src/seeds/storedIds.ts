import type { SyncedTable } from '@corvane/shared/sync'
import type { Sql } from '../database/database'

/** Throws when the business has no such row. */
export type IdOf = (value: string) => string

/** The ids of a business's rows by what one column holds. */
export async function readIds(
  sql: Sql,
  tenantId: string,
  table: SyncedTable,
  column: 'name' | 'code' | 'phone',
): Promise<IdOf> {
  const rows = await sql.query<{ readonly id: string; readonly value: string }>(
    `select id, ${column} as value from ${table} where tenant_id = $1`,
    [tenantId],
  )
  const ids = new Map(rows.map(({ id, value }) => [value, id]))
  return (value) => {
    const id = ids.get(value)
    if (!id) throw new Error(`There is no ${value} in ${table}`)
    return id
  }
}
