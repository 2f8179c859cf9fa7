/** Reads rows by a list of values that may be long: SKUs of a cart, bills of a partner, pulled products. */

import { type Database, type Model, Q } from '@nozbe/watermelondb'
import encodeQuery from '@nozbe/watermelondb/adapters/sqlite/encodeQuery'
import type { RecordOf } from '../recordClass'
import type { TableName } from '../schema/tables'
import { assertChunkBaseClausesSafe, SQLITE_ONE_OF_CHUNK_SIZE } from './chunkClauses'

export type ListedValues = readonly (string | null | undefined)[]

/** All rows whose field holds one of the values, in the order of the values' chunks. */
export async function fetchInFieldChunks<Table extends TableName>(
  database: Database,
  table: Table,
  field: string,
  values: ListedValues,
  baseClauses?: readonly Q.Clause[],
): Promise<readonly RecordOf<Table>[]>
export async function fetchInFieldChunks(
  database: Database,
  table: string,
  field: string,
  values: ListedValues,
  baseClauses?: readonly Q.Clause[],
): Promise<readonly Model[]>
export async function fetchInFieldChunks(
  database: Database,
  table: string,
  field: string,
  values: ListedValues,
  baseClauses: readonly Q.Clause[] = [],
): Promise<readonly Model[]> {
  assertChunkBaseClausesSafe(baseClauses)
  const collection = database.get(table)
  const [rowsSql, baseValues] = encodeQuery(collection.query(...baseClauses).serialize())
  // One text for all lists: SQLite needn't prepare it anew for each cart.
  const sql = `select * from (${rowsSql}) where "${field}" in (select value from json_each(?))`
  const chunks = await Promise.all(
    chunksOf(values).map((chunk) =>
      collection.query(Q.unsafeSqlQuery(sql, [...baseValues, JSON.stringify(chunk)])).fetch(),
    ),
  )
  return chunks.flat()
}

export function fetchByTenantAndFieldChunks<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  field: string,
  values: ListedValues,
  extraClauses?: readonly Q.Clause[],
): Promise<readonly RecordOf<Table>[]>
export function fetchByTenantAndFieldChunks(
  database: Database,
  table: string,
  tenantId: string,
  field: string,
  values: ListedValues,
  extraClauses?: readonly Q.Clause[],
): Promise<readonly Model[]>
export function fetchByTenantAndFieldChunks(
  database: Database,
  table: string,
  tenantId: string,
  field: string,
  values: ListedValues,
  extraClauses: readonly Q.Clause[] = [],
): Promise<readonly Model[]> {
  const clauses = [Q.where('tenant_id', tenantId), ...extraClauses]
  return fetchInFieldChunks(database, table, field, values, clauses)
}

/** In the order of the ids, without those that are gone. */
export async function fetchRecordsInOrder<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  ids: readonly string[],
): Promise<readonly RecordOf<Table>[]> {
  const rows = await fetchByTenantAndFieldChunks(database, table, tenantId, 'id', ids)
  const byId = new Map(rows.map((row) => [row.id, row]))
  return ids.flatMap((id) => byId.get(id) ?? [])
}

/** For rows that several values may lead to: one row for each key. */
export async function fetchUnionByFieldChunks<Table extends TableName>(
  database: Database,
  table: Table,
  field: string,
  values: ListedValues,
  baseClauses: readonly Q.Clause[] = [],
  keyOf?: (row: RecordOf<Table>) => string,
): Promise<readonly RecordOf<Table>[]> {
  const rows = await fetchInFieldChunks(database, table, field, values, baseClauses)
  return mergeRecordsByKey(rows, keyOf)
}

/** Deleted ones too: another device may have given them to goods meanwhile. */
export function fetchColorsByIds(database: Database, tenantId: string, ids: ListedValues) {
  return fetchByTenantAndFieldChunks(database, 'colors', tenantId, 'id', ids)
}

export function fetchSizesByIds(database: Database, tenantId: string, ids: ListedValues) {
  return fetchByTenantAndFieldChunks(database, 'sizes', tenantId, 'id', ids)
}

/** Deleted ones too: their names still stand on old bills. */
export function fetchSuppliersByIds(database: Database, tenantId: string, ids: ListedValues) {
  return fetchByTenantAndFieldChunks(database, 'suppliers', tenantId, 'id', ids)
}

/** One condition for each chunk of the values; none when no value is left to look for. */
export function fieldChunkConditions(field: string, values: ListedValues): readonly Q.Where[] {
  return chunksOf(values).map((chunk) => Q.where(field, Q.oneOf([...chunk])))
}

function chunksOf(values: ListedValues): readonly (readonly string[])[] {
  return chunkArray(uniqueNonEmptyStrings(values), SQLITE_ONE_OF_CHUNK_SIZE)
}

export function uniqueNonEmptyStrings(values: ListedValues): readonly string[] {
  return [...new Set(values.filter((value): value is string => !!value))]
}

export function chunkArray<Item>(
  items: readonly Item[],
  size: number,
): readonly (readonly Item[])[] {
  if (size < 1) throw new Error(`Chunks can't hold ${size} items`)
  return Array.from({ length: Math.ceil(items.length / size) }, (_, index) =>
    items.slice(index * size, (index + 1) * size),
  )
}

/** For work that must not overlap: each chunk waits for the one before it. */
export async function forEachChunk<Item>(
  items: readonly Item[],
  size: number,
  action: (chunk: readonly Item[]) => Promise<void>,
): Promise<void> {
  for (const chunk of chunkArray(items, size)) await action(chunk)
}

/** A later row with a key already seen takes the earlier one's place. */
export function mergeRecordsByKey<Row extends { readonly id: string }>(
  rows: readonly Row[],
  keyOf: (row: Row) => string = (row) => row.id,
): readonly Row[] {
  return [...new Map(rows.map((row) => [keyOf(row), row])).values()]
}
