/** Reads and writes rows of the shared tables. Names in SQL come from the tables' declaration, never from a request. */

import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import type { Sql, SqlValue } from '../database/database'
import { isLookupColumn } from '../database/lookupColumns'
import { cleanText, type Field, fieldsOf } from './fields'

export interface Write {
  readonly table: SyncTableName
  readonly row: SyncRecord
}

export interface StampWindow {
  readonly tenantId: string
  /** The first stamp that is not wanted any more, and the last that is. */
  readonly after: number
  readonly until: number
  readonly withDeleted: boolean
}

/** The tables that hold something in their window: one question instead of one for every table. */
export async function findChangedTables(
  sql: Sql,
  tenantId: string,
  until: number,
  windows: readonly { readonly table: SyncTableName; readonly after: number }[],
): Promise<ReadonlySet<SyncTableName>> {
  if (windows.length === 0) return new Set()
  const questions = windows.map(
    ({ table }, index) =>
      `select '${table}' as "table" where exists (
         select 1 from ${table}
         where ${ownerOf(table)} = $1 and last_modified > $${index + 3} and last_modified <= $2)`,
  )
  const values = [tenantId, until, ...windows.map(({ after }) => after)]
  const changed = await sql.query<{ readonly table: SyncTableName }>(
    questions.join(' union all '),
    values,
  )
  return new Set(changed.map(({ table }) => table))
}

export interface PageWindow {
  readonly tenantId: string
  readonly until: number
  readonly windows: readonly { readonly table: SyncTableName; readonly after: number }[]
}

/** The stamp with which so many rows of the tables are reached; nothing when they have fewer. */
export async function findPageEnd(
  sql: Sql,
  { tenantId, until, windows }: PageWindow,
  count: number,
): Promise<number | undefined> {
  const stamps = windows.map(
    ({ table }, index) =>
      `select last_modified from ${table}
       where ${ownerOf(table)} = $1 and last_modified > $${index + 4} and last_modified <= $2`,
  )
  const [end] = await sql.query<{ readonly last_modified: number }>(
    `select last_modified from (${stamps.join(' union all ')}) as stamps
     order by last_modified offset $3 limit 1`,
    [tenantId, until, count - 1, ...windows.map(({ after }) => after)],
  )
  return end?.last_modified
}

/** A tenant's rows in the order of their stamps. */
export function readWindow(
  sql: Sql,
  table: SyncTableName,
  { tenantId, after, until, withDeleted }: StampWindow,
): Promise<readonly SyncRecord[]> {
  const live = withDeleted ? '' : 'and is_deleted is not true'
  return sql.query(
    `select ${selectionOf(table)} from ${table}
     where ${ownerOf(table)} = $1 and last_modified > $2 and last_modified <= $3 ${live}
     order by last_modified`,
    [tenantId, after, until],
  )
}

/** A tenant's rows whose column holds one of the values. */
export function findRows(
  sql: Sql,
  table: SyncTableName,
  tenantId: string,
  column: string,
  values: Iterable<string>,
): Promise<readonly SyncRecord[]> {
  const condition = `${ownerOf(table)} = $2 and ${columnOf(table, column)} = any(${LISTED})`
  return selectListed(
    sql,
    `select ${selectionOf(table)} from ${table} where ${condition}`,
    values,
    [tenantId],
  )
}

/** Who owns these ids. An id is taken once for all tenants. */
export function findOwners(
  sql: Sql,
  table: SyncTableName,
  ids: Iterable<string>,
): Promise<readonly { readonly id: string; readonly tenantId: string }[]> {
  const owner = ownerOf(table)
  return selectListed(
    sql,
    `select id, ${owner} as "tenantId" from ${table} where id = any(${LISTED})`,
    ids,
  )
}

/** Rows with a known id are replaced as a whole. */
export async function writeRows(
  sql: Sql,
  table: SyncTableName,
  rows: readonly SyncRecord[],
): Promise<void> {
  const fields = fieldsOf(table)
  const columns = fields.map(({ column }) => column)
  const given = fields.map((field) => `"${field.name}" ${columnType(field)}`)
  const replaced = columns.filter((column) => column !== 'id')
  const owner = ownerOf(table)
  const written = await sql.query(
    `insert into ${table} (${columns.join(', ')})
     select ${fields.map(({ name }) => `"${name}"`).join(', ')}
     from json_to_recordset($1::json) as given (${given.join(', ')})
     on conflict (id) do update
       set ${replaced.map((column) => `${column} = excluded.${column}`).join(', ')}
       where ${table}.${owner} = excluded.${owner}
     returning id`,
    [JSON.stringify(rows)],
  )
  // Another tenant took one of the ids a moment ago. The next push finds it taken.
  if (written.length !== rows.length) throw new Error(`Rows of ${table} belong to somebody else`)
}

const LISTED = 'array(select json_array_elements_text($1::json))'

async function selectListed<Row>(
  sql: Sql,
  statement: string,
  values: Iterable<string>,
  others: readonly SqlValue[] = [],
): Promise<readonly Row[]> {
  const listed = [...new Set(values)].map(cleanText).filter((value) => value !== '')
  return listed.length === 0 ? [] : sql.query(statement, [JSON.stringify(listed), ...others])
}

function selectionOf(table: SyncTableName): string {
  return fieldsOf(table)
    .map(({ column, name }) => `${column} as "${name}"`)
    .join(', ')
}

function ownerOf(table: SyncTableName): string {
  return table === 'tenants' ? 'id' : 'tenant_id'
}

function columnOf(table: SyncTableName, column: string): string {
  if (column === 'id' || column === ownerOf(table) || isLookupColumn(table, column)) return column
  throw new Error(`${table} has no index on ${column}`)
}

function columnType({ kind }: Field): string {
  if (kind === 'time') return 'bigint'
  return kind === 'number' ? 'double precision' : kind
}
