/**
 * Documents keep their versions, as goods once did. The live row of a bill or a product is the latest one
 * that isn't deleted; of goods an index allows only one.
 */

import { type Collection, type Database, type Model, Q, type Query } from '@nozbe/watermelondb'
import type { RecordOf } from '../recordClass'
import type { TableName } from '../schema/tables'
import { fetchByTenantAndFieldChunks, type ListedValues } from './chunks'

export interface BillKey {
  readonly tenantId: string
  readonly billNo: string
}

export function latest<Table extends TableName>(
  database: Database,
  table: Table,
  ...clauses: readonly Q.Clause[]
): Query<RecordOf<Table>> {
  return database.get<RecordOf<Table>>(table).query(...IS_LIVE, ...clauses)
}

const IS_LIVE = [Q.where('is_deleted', false), Q.where('is_latest', true)]

export function latestByTenant<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  ...clauses: readonly Q.Clause[]
): Query<RecordOf<Table>> {
  return latest(database, table, Q.where('tenant_id', tenantId), ...clauses)
}

/** Goods that the catalogue has no more, as they were last. */
export function removedByTenant<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  ...clauses: readonly Q.Clause[]
): Query<RecordOf<Table>> {
  const isRemoved = [Q.where('is_deleted', true), Q.where('is_latest', true)]
  return database
    .get<RecordOf<Table>>(table)
    .query(Q.where('tenant_id', tenantId), ...isRemoved, ...clauses)
}

/** `latestByTenant` for a list of values that may be long. */
export function fetchLiveVersions<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  field: string,
  values: ListedValues,
  ...clauses: readonly Q.Clause[]
): Promise<readonly RecordOf<Table>[]> {
  const live = [...IS_LIVE, ...clauses]
  return fetchByTenantAndFieldChunks(database, table, tenantId, field, values, live)
}

export function latestHeaderByBillNo<Table extends TableName>(
  database: Database,
  headerTable: Table,
  { tenantId, billNo }: BillKey,
): Query<RecordOf<Table>> {
  return latestByTenant(database, headerTable, tenantId, Q.where('bill_no', billNo), Q.take(1))
}

export async function findLatestHeaderByBillNo<Table extends TableName>(
  database: Database,
  headerTable: Table,
  bill: BillKey,
): Promise<RecordOf<Table> | undefined> {
  return firstOf(latestHeaderByBillNo(database, headerTable, bill))
}

/** The lines of a bill as they were entered. */
export function latestDetailsByBillNo<Table extends TableName>(
  database: Database,
  detailTable: Table,
  { tenantId, billNo }: BillKey,
  sortColumn = 'sort_order',
): Query<RecordOf<Table>> {
  const inOrder = Q.sortBy(sortColumn, Q.asc)
  return latestByTenant(database, detailTable, tenantId, Q.where('bill_no', billNo), inOrder)
}

export function listLatestDetailsByBillNo<Table extends TableName>(
  database: Database,
  detailTable: Table,
  bill: BillKey,
  sortColumn?: string,
): Promise<readonly RecordOf<Table>[]> {
  return latestDetailsByBillNo(database, detailTable, bill, sortColumn).fetch()
}

/** Every version of a bill or of its lines, oldest first, deleted ones included. */
export function historyByBillNo<Table extends TableName>(
  database: Database,
  table: Table,
  { tenantId, billNo }: BillKey,
): Query<RecordOf<Table>> {
  return database
    .get<RecordOf<Table>>(table)
    .query(Q.where('tenant_id', tenantId), Q.where('bill_no', billNo), Q.sortBy('sequence', Q.asc))
}

export function listHistoryByBillNo<Table extends TableName>(
  database: Database,
  table: Table,
  bill: BillKey,
): Promise<readonly RecordOf<Table>[]> {
  return historyByBillNo(database, table, bill).fetch()
}

export function listHistoryByLineBusinessId<Table extends TableName>(
  database: Database,
  detailTable: Table,
  bill: BillKey,
  lineBusinessId: string,
): Promise<readonly RecordOf<Table>[]> {
  return historyByBillNo(database, detailTable, bill)
    .extend(Q.where('line_business_id', lineBusinessId))
    .fetch()
}

export async function findLatestByBusinessId<Table extends TableName>(
  database: Database,
  table: Table,
  tenantId: string,
  businessId: string,
): Promise<RecordOf<Table> | undefined> {
  const isWanted = Q.where('business_id', businessId)
  return firstOf(latestByTenant(database, table, tenantId, isWanted, Q.take(1)))
}

/** Unlike the collection's own `find`, answers nothing for a row that isn't there. */
export async function findOptionalById<Row extends Model>(
  collection: Collection<Row>,
  id: string,
  ...clauses: readonly Q.Clause[]
): Promise<Row | undefined> {
  return firstOf(collection.query(Q.where('id', id), ...clauses, Q.take(1)))
}

async function firstOf<Row extends Model>(query: Query<Row>): Promise<Row | undefined> {
  const [row] = await query.fetch()
  return row
}
