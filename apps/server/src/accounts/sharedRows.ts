/** New rows of the tables that the devices share, and their removal: each with a stamp of its own. */

import { generateId } from '@corvane/shared/catalog'
import type { Column, SYNCED_TABLES, SyncedTable } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import { takeStamps } from '../database/stamps'

type Declared<Table extends SyncedTable> = (typeof SYNCED_TABLES)[Table]
type Filled = 'tenant_id' | 'created_at' | 'is_deleted' | 'last_modified'

type Value<Declaration> = Declaration extends `text${string}`
  ? string
  : Declaration extends `boolean${string}`
    ? boolean
    : number

type OptionalColumn<Columns> = {
  [Name in keyof Columns]: Columns[Name] extends Column & `${string} optional${string}`
    ? Name
    : never
}[keyof Columns]

/** What a new row must say: its tenant, its times and, unless given, its id are filled in. */
export type NewRow<Table extends SyncedTable> = { readonly id?: string } & {
  readonly [Name in Exclude<
    keyof Declared<Table>,
    Filled | OptionalColumn<Declared<Table>>
  >]: Value<Declared<Table>[Name]>
} & {
  readonly [Name in OptionalColumn<Declared<Table>>]?: Value<Declared<Table>[Name]>
}

export async function insertRows<Table extends SyncedTable>(
  sql: Sql,
  tenantId: string,
  table: Table,
  rows: readonly NewRow<Table>[],
): Promise<void> {
  const firstStamp = await takeStamps(sql, tenantId, rows.length)
  const stored = rows.map((row, place) => ({
    id: generateId(),
    ...row,
    tenant_id: tenantId,
    created_at: Date.now(),
    is_deleted: false,
    last_modified: firstStamp + place,
  }))
  await sql.query(
    `insert into ${table} select * from jsonb_populate_recordset(null::${table}, $1::jsonb)`,
    [JSON.stringify(stored)],
  )
}

/** The rows stay, so that the devices learn of it. */
export async function removeRows(
  sql: Sql,
  tenantId: string,
  table: SyncedTable,
  ids: readonly string[],
): Promise<void> {
  const firstStamp = await takeStamps(sql, tenantId, ids.length)
  await sql.query(
    `update ${table} set is_deleted = true, last_modified = $1::bigint + removed.place - 1
     from jsonb_array_elements_text($2::jsonb) with ordinality as removed (id, place)
     where ${table}.id = removed.id and ${table}.tenant_id = $3`,
    [firstStamp, JSON.stringify(ids), tenantId],
  )
}
