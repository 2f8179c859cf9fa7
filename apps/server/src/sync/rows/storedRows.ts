/** Reads and writes rows of the shared tables. Names in SQL come from the tables' declaration, never from a request. */

import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import type { Sql, SqlValue } from '../../database/database'
import { isLookupColumn } from '../../database/lookupColumns'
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
      // In order, as `exists` may go through a whole table that was only written to of late.
      `select '${table}' as "table" where (
         select last_modified from ${table}
         where ${ownerOf(table)} = $1 and last_modified > $${index + 3} and last_modified <= $2
         order by last_modified limit 1) is not null`,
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
  // Without a limit of its own, each table would be read to its end for every page.
  const stamps = windows.map(
    ({ table }, index) =>
      `(select last_modified from ${table}, ${countedBySize(table)}
        where ${ownerOf(table)} = $1 and last_modified > $${index + 4} and last_modified <= $2
        order by last_modified limit $3)`,
  )
  const [end] = await sql.query<{ readonly last_modified: number }>(
    `select last_modified from (${stamps.join(' union all ')}) as stamps
     order by last_modified offset $3 - 1 limit 1`,
    [tenantId, until, count, ...windows.map(({ after }) => after)],
  )
  return end?.last_modified
}

/** In bytes of its texts. */
const USUAL_ROW = 5_000

/** A longer row counts as several: a page has to fit a device's memory. */
function countedBySize(table: SyncTableName): string {
  const texts = fieldsOf(table).filter(({ kind }) => kind === 'text')
  const size = `octet_length(concat(${texts.map(({ column }) => column).join()}))`
  return `generate_series(0, ${size} / ${USUAL_ROW})`
}

/** A tenant's rows in the order of their stamps. */
export async function readWindow(
  sql: Sql,
  table: SyncTableName,
  { tenantId, after, until, withDeleted }: StampWindow,
): Promise<readonly SyncRecord[]> {
  const live = withDeleted ? '' : 'and is_deleted is not true'
  const rows = await readRecords(
    sql,
    table,
    `${ownerOf(table)} = $1 and last_modified > $2 and last_modified <= $3 ${live}`,
    [tenantId, after, until],
  )
  return rows.sort((a, b) => Number(a.lastModified) - Number(b.lastModified))
}

/** Others wait while rows are read. */
const VALUES_PER_STATEMENT = 1_000

/** A tenant's rows whose column holds one of the values. */
export async function findRows(
  sql: Sql,
  table: SyncTableName,
  tenantId: string,
  column: string,
  values: Iterable<string>,
): Promise<readonly SyncRecord[]> {
  const wanted = [...new Set(values)]
  const found: (readonly SyncRecord[])[] = []
  for (let start = 0; start < wanted.length; start += VALUES_PER_STATEMENT) {
    const list = listOf(wanted.slice(start, start + VALUES_PER_STATEMENT))
    if (list === '[]') continue
    const isWanted = `${ownerOf(table)} = $2 and ${columnOf(table, column)} = any(${listed(1)})`
    found.push(await readRecords(sql, table, isWanted, [list, tenantId]))
  }
  return found.flat()
}

/** All rows in one text would take the embedded database memory that it never gives back. */
const ROWS_PER_TEXT = 100

/** As JSON, they are read in a third of the time that value by value would take. */
async function readRecords(
  sql: Sql,
  table: SyncTableName,
  condition: string,
  values: readonly SqlValue[],
): Promise<SyncRecord[]> {
  const texts = await sql.query<{ readonly records: readonly SyncRecord[] }>(
    `select json_agg(record) as records from (
       select record, row_number() over () / ${ROWS_PER_TEXT} as part
       from (select ${selectionOf(table)} from ${table} where ${condition}) as record
     ) as parts group by part order by part`,
    values,
  )
  return texts.flatMap(({ records }) => records)
}

/** Who owns these ids, by table. An id is taken once for all tenants. */
export async function findOwners(
  sql: Sql,
  idsByTable: ReadonlyMap<SyncTableName, readonly string[]>,
): Promise<
  readonly { readonly table: SyncTableName; readonly id: string; readonly tenantId: string }[]
> {
  const tables = [...idsByTable.keys()]
  const questions = tables.map(
    (table, place) =>
      `select '${table}' as "table", id, ${ownerOf(table)} as "tenantId" from ${table}
       where id = any(${listed(place + 1)})`,
  )
  const values = [...idsByTable.values()].map(listOf)
  return tables.length === 0 ? [] : sql.query(questions.join(' union all '), values)
}

/** More take the embedded database longer each, and nobody else is served meanwhile. */
const ROWS_PER_STATEMENT = 500

/** Rows with a known id are replaced as a whole. All tables in one statement, or a sale would need five. */
export async function writeRows(
  sql: Sql,
  rowsByTable: ReadonlyMap<SyncTableName, readonly SyncRecord[]>,
): Promise<void> {
  const small = new Map<SyncTableName, readonly SyncRecord[]>()
  for (const [table, rows] of rowsByTable) {
    const last = rows.length - (rows.length % ROWS_PER_STATEMENT)
    for (let start = 0; start < last; start += ROWS_PER_STATEMENT) {
      await insertRows(sql, new Map([[table, rows.slice(start, start + ROWS_PER_STATEMENT)]]))
    }
    if (last < rows.length) small.set(table, rows.slice(last))
  }
  await insertRows(sql, small)
}

async function insertRows(
  sql: Sql,
  rowsByTable: ReadonlyMap<SyncTableName, readonly SyncRecord[]>,
): Promise<void> {
  const tables = [...rowsByTable.keys()]
  if (tables.length === 0) return
  const values: string[] = []
  const inserts = [...rowsByTable].map(
    ([table, rows]) => `${table}_ as (${insertionOf(table, rows, values)})`,
  )
  const counts = tables.map((table) => `(select count(*) from ${table}_)`)
  const [written] = await sql.query<{ readonly count: number }>(
    `with ${inserts.join(', ')} select ${counts.join(' + ')} as count`,
    values,
  )
  const wanted = [...rowsByTable.values()].reduce((sum, { length }) => sum + length, 0)
  // Another tenant took one of the ids a moment ago. The next push finds it taken.
  if (written?.count !== wanted) throw new Error(`Rows of ${tables} belong to somebody else`)
}

/** Adds what the statement stands for to `values`. */
function insertionOf(table: SyncTableName, rows: readonly SyncRecord[], values: string[]): string {
  const fields = fieldsOf(table)
  const repeated = findRepeated(fields, rows)
  const own = fields.filter((field) => !repeated.includes(field))
  const give = (from: 'json_to_recordset' | 'json_to_record', given: unknown, of: Fields) => {
    const names = of.map(({ name }) => name)
    const place = values.push(JSON.stringify(given, names))
    const columns = of.map((field) => `"${field.name}" ${columnType(field)}`)
    return `${from}($${place}::json) as given${place} (${columns.join(', ')})`
  }
  const sources = [give('json_to_recordset', rows, own)]
  if (repeated.length > 0) sources.push(give('json_to_record', rows[0], repeated))
  const columns = fields.map(({ column }) => column)
  const replaced = columns.filter((column) => column !== 'id')
  const owner = ownerOf(table)
  return `insert into ${table} (${columns.join(', ')})
    select ${fields.map(({ name }) => `"${name}"`).join(', ')} from ${sources.join(', ')}
    on conflict (id) do update
      set ${replaced.map((column) => `${column} = excluded.${column}`).join(', ')}
      where ${table}.${owner} = excluded.${owner}
    returning id`
}

type Fields = readonly Field[]

/** The lines of a large document say mostly the same: the database reads that once, in two thirds of the time. */
function findRepeated(fields: Fields, rows: readonly SyncRecord[]): Fields {
  if (rows.length < ROWS_PER_STATEMENT) return []
  return fields.filter(({ name }) => rows.every((row) => row[name] === rows[0]?.[name]))
}

const listed = (place: number) => `array(select json_array_elements_text($${place}::json))`

function listOf(values: Iterable<string>): string {
  return JSON.stringify([...new Set(values)].map(cleanText).filter((value) => value !== ''))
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
