/*
 * Changes some columns of one row of a tenant and gives the row a fresh stamp in the same
 * statement. An id that the tenant doesn't have changes nothing and raises no error.
 */
import type { SyncedTable } from '@corvane/shared/sync'
import type { NewRow } from '../accounts/sharedRows'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'

export interface ChangedRow<Table extends SyncedTable> {
  readonly tenantId: string
  readonly table: Table
  readonly id: string
  /** The columns' names go into the statement: they are written in the code, never taken from a request. */
  readonly changes: Partial<NewRow<Table>>
}

export async function changeRow<Table extends SyncedTable>(
  sql: Sql,
  { tenantId, table, id, changes }: ChangedRow<Table>,
): Promise<void> {
  const changed = { ...changes, last_modified: await takeStamps(sql, tenantId, 1) }
  const columns = Object.keys(changed).join(', ')
  // jsonb_populate_record converts the JSON values to the table's column types. Only the listed
  // columns are selected, so the others keep their values.
  await sql.query(
    `update ${table} set (${columns}) =
       (select ${columns} from jsonb_populate_record(null::${table}, $1::jsonb))
     where id = $2 and tenant_id = $3`,
    [JSON.stringify(changed), id, tenantId],
  )
}
