import { type Column, type Columns, isTime, SYNCED_TABLES } from '@corvane/shared/sync'
import type { Sql } from './database'

/**
 * Gives the database the tables that it shares with the devices, and the columns that have joined them
 * since. The rows keep their names and values; `last_modified` is this server's own stamp.
 */
export async function addSyncedTables(sql: Sql): Promise<void> {
  for (const [table, columns] of Object.entries<Columns>(SYNCED_TABLES)) {
    await sql.execute(tableStatements(table, columns))
  }
}

function tableStatements(table: string, columns: Columns): string {
  const added = Object.entries(columns).map(
    ([name, column]) => `add column if not exists ${name} ${columnType(column)}`,
  )
  // Pulls read a tenant's rows in the order of their stamps.
  const owner = 'tenant_id' in columns ? 'tenant_id' : 'id'
  return `
    create table if not exists ${table} (id text primary key);
    alter table ${table} ${added.join(', ')};
    create unique index if not exists ${table}_by_stamp on ${table} (${owner}, last_modified);
    ${Object.keys(columns)
      .filter(isLookup)
      .map((name) => lookupIndex(table, name))
      .join('\n')}`
}

/** Columns by which the server finds the rows of one document, product or settlement. */
function isLookup(column: string): boolean {
  return /^(bill_no|reference_no|order_bill_no|business_id|product_business_id)$/.test(column)
}

function lookupIndex(table: string, column: string): string {
  return `create index if not exists ${table}_by_${column} on ${table} (tenant_id, ${column});`
}

function columnType(column: Column): string {
  if (isTime(column)) return 'bigint'
  if (column.startsWith('number')) return 'double precision'
  return column.startsWith('boolean') ? 'boolean' : 'text'
}
