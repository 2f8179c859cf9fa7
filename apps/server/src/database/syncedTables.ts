import { type Column, type Columns, isTime, SYNCED_TABLES } from '@corvane/shared/sync'
import type { Sql } from './database'
import { isLookupColumn, LONGEST_ID, TYPED_PHONE } from './lookupColumns'

/**
 * Gives the database the tables that it shares with the devices, and the columns that have joined them
 * since. The rows keep their names and values; `last_modified` is this server's own stamp.
 */
export async function addSyncedTables(sql: Sql): Promise<void> {
  const present = await readNames(sql)
  // What is there isn't touched: another server may be at work on it.
  const missing = Object.entries<Columns>(SYNCED_TABLES).flatMap(([table, columns]) => [
    ...tableStatements(table, columns, present),
    ...indexStatements(table, columns, present),
  ])
  if (missing.length > 0) await sql.execute(missing.join(';\n'))
}

/** Of tables, their columns (as "table.column") and indexes. */
async function readNames(sql: Sql): Promise<ReadonlySet<string>> {
  const rows = await sql.query<{ readonly name: string }>(`
    select table_name as name from information_schema.tables where table_schema = current_schema()
    union all
    select table_name || '.' || column_name from information_schema.columns
    where table_schema = current_schema()
    union all
    select indexname from pg_indexes where schemaname = current_schema()`)
  return new Set(rows.map(({ name }) => name))
}

function tableStatements(
  table: string,
  columns: Columns,
  present: ReadonlySet<string>,
): readonly string[] {
  const missing = Object.entries(columns)
    .filter(([name]) => !present.has(`${table}.${name}`))
    .map(([name, column]) => `${name} ${columnType(column)}`)
  if (!present.has(table)) return [`create table ${table} (id text primary key, ${missing})`]
  return missing.map((column) => `alter table ${table} add ${column}`)
}

function indexStatements(
  table: string,
  columns: Columns,
  present: ReadonlySet<string>,
): readonly string[] {
  // Pulls read a tenant's rows in the order of their stamps.
  const owner = 'tenant_id' in columns ? 'tenant_id' : 'id'
  const indexes = {
    [`${table}_by_stamp`]: `create index ${table}_by_stamp on ${table} (${owner}, last_modified)`,
    ...Object.fromEntries(
      Object.keys(columns)
        .filter((name) => isLookupColumn(table, name))
        .map((name) => [`${table}_by_${name}`, lookupStatement(table, name)]),
    ),
    ...(table === 'customers' && {
      customers_by_typed_phone: `create index customers_by_typed_phone on customers (tenant_id) where ${TYPED_PHONE}`,
    }),
  }
  return Object.entries(indexes)
    .filter(([name]) => !present.has(name))
    .map(([, statement]) => statement)
}

/** Rows from before the index may have longer texts than it holds. */
function lookupStatement(table: string, column: string): string {
  const create = `create index ${table}_by_${column} on ${table} (tenant_id, ${column})`
  return `do $$ begin ${create};
    exception when program_limit_exceeded then
      alter table ${table} alter ${column} type text using left(${column}, ${LONGEST_ID});
      ${create};
    end $$`
}

function columnType(column: Column): string {
  if (isTime(column)) return 'bigint'
  if (column.startsWith('number')) return 'double precision'
  return column.startsWith('boolean') ? 'boolean' : 'text'
}
