/**
 * Reads the rows that are still in force. Voiding deletes nothing, so what was undone stays beside what
 * undid it; the ledger's rules tell them apart once they have the rows that prove it.
 */

import {
  type BusinessValidity,
  businessValidityEvidenceRequests,
  type LedgerRow,
  projectEffectiveRows,
  type ValidityEvidenceRequest,
} from '@corvane/shared/ledger'
import {
  getDocumentVoidedRule,
  getHeaderTableForDetail,
  isSyncTable,
  type SyncTableName,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { RecordOf } from '../recordClass'
import { fetchByTenantAndFieldChunks, type ListedValues } from './chunks'

/**
 * One request serves both steps of a read: it shapes the query, then tells how the rows found are
 * judged.
 */
export interface EffectiveReadRequest<Table extends SyncTableName = SyncTableName> {
  readonly table: Table
  readonly tenantId: string
  /** May sort, but not page: a page is cut from the rows in force. */
  readonly clauses?: readonly Q.Clause[] | undefined
  /** Every version of a document or its lines, not only the latest. */
  readonly historicalDetails?: boolean | undefined
}

export interface EffectiveReadByFieldRequest<Table extends SyncTableName = SyncTableName>
  extends EffectiveReadRequest<Table> {
  readonly field: string
  readonly values: ListedValues
}

type SyncedRecord = RecordOf<SyncTableName>

export async function readEffectiveRows<Table extends SyncTableName>(
  database: Database,
  request: EffectiveReadRequest<Table>,
): Promise<readonly RecordOf<Table>[]>
export async function readEffectiveRows(
  database: Database,
  request: EffectiveReadRequest,
): Promise<readonly SyncedRecord[]> {
  const { table, tenantId } = request
  // The tenant is added here because storedRowClauses leaves it out. The read by field gets it
  // from the chunk reader instead.
  const clauses = [Q.where('tenant_id', tenantId), ...storedRowClauses(request)]
  const rows = await database
    .get<SyncedRecord>(table)
    .query(...clauses)
    .fetch()
  return keepRowsInForce(database, request, rows)
}

export async function readEffectiveRowsByField<Table extends SyncTableName>(
  database: Database,
  request: EffectiveReadByFieldRequest<Table>,
): Promise<readonly RecordOf<Table>[]>
export async function readEffectiveRowsByField(
  database: Database,
  request: EffectiveReadByFieldRequest,
): Promise<readonly SyncedRecord[]> {
  const { table, tenantId, field, values } = request
  const clauses = storedRowClauses(request)
  // The chunk reader throws on a sortBy clause, though storedRowClauses lets it pass. Whoever
  // reads by field sorts the answer afterwards.
  const rows = await fetchByTenantAndFieldChunks(database, table, tenantId, field, values, clauses)
  return keepRowsInForce(database, request, rows)
}

/**
 * For rows already at hand. They are taken as they are: tenant, deletion and version are not
 * checked again here, the tenant serves only to find the evidence.
 */
export async function projectCurrentBusinessRows<Row extends LedgerRow>(
  database: Database,
  tenantId: string,
  table: string,
  rows: readonly Row[],
): Promise<readonly Row[]> {
  // Without rows there is nothing to prove, which saves the queries for evidence.
  if (rows.length === 0) return []
  const validity = await loadBusinessValidity(database, tenantId, table, rows)
  return projectEffectiveRows({ table, rows, validity })
}

/** The rows that prove which of the given ones were undone. */
export async function loadBusinessValidity(
  database: Database,
  tenantId: string,
  table: string,
  rows: readonly LedgerRow[],
): Promise<BusinessValidity> {
  const requests = businessValidityEvidenceRequests(table, rows)
  const answers = await Promise.all(
    requests.map((request) => fetchEvidence(database, tenantId, request)),
  )
  const rowsByTable: Record<string, readonly LedgerRow[]> = {}
  // Promise.all answers in the order of the requests, so the index pairs them. Two requests may
  // name one table; their rows are joined, as overwriting would lose the proof found first.
  requests.forEach(({ table }, index) => {
    rowsByTable[table] = [...(rowsByTable[table] ?? []), ...(answers[index] ?? [])]
  })
  return { rowsByTable }
}

const NOT_DELETED = Q.where('is_deleted', false)
const IS_LATEST = Q.where('is_latest', true)

function storedRowClauses({
  table,
  clauses = [],
  historicalDetails,
}: EffectiveReadRequest): readonly Q.Clause[] {
  // A page cut by SQL would count rows that are dropped later: of 10 taken with 3 voided among
  // them, 7 would be left.
  if (clauses.some(({ type }) => type === 'take' || type === 'skip')) {
    throw new Error('Effective business pagination must follow validity filtering')
  }
  // Lines have versions like their documents. Tables of neither kind are read without the
  // condition on the latest version.
  const hasVersions = isDocumentHeader(table) || getHeaderTableForDetail(table) !== undefined
  return [NOT_DELETED, ...(hasVersions && !historicalDetails ? [IS_LATEST] : []), ...clauses]
}

/**
 * Judges rows in one of two ways. Rows that belong to a bill stand or fall with the latest version
 * of its header; others are judged by evidence fetched for the rows themselves.
 */
async function keepRowsInForce<Row extends LedgerRow>(
  database: Database,
  { table, tenantId, historicalDetails }: EffectiveReadRequest,
  rows: readonly Row[],
): Promise<readonly Row[]> {
  // Old versions of a header are judged by their own table's latest one. Otherwise a 'confirmed'
  // first version would speak for a bill that was cancelled since.
  const headerTable =
    getHeaderTableForDetail(table) ??
    (historicalDetails && isDocumentHeader(table) ? table : undefined)
  if (headerTable === undefined) return projectCurrentBusinessRows(database, tenantId, table, rows)
  const billNos = await billsInForce(database, tenantId, headerTable, rows)
  // A line whose bill has no live header falls out too, as its number never gets into the set.
  const rowsOfBills = rows.filter((row) => billNos.has(row.billNo))
  // The bills are settled by now, so no further evidence is loaded.
  return projectEffectiveRows({ table, rows: rowsOfBills, validity: { rowsByTable: {} } })
}

/** The numbers of those bills whose document wasn't cancelled. */
async function billsInForce(
  database: Database,
  tenantId: string,
  headerTable: string,
  rows: readonly LedgerRow[],
): Promise<ReadonlySet<unknown>> {
  // Many lines share a bill, but the chunk reader drops repeated and empty numbers before it asks.
  const billNos = rows.map((row) => row.billNo)
  const live = [IS_LATEST, NOT_DELETED]
  const headers = await fetchLedgerRows(database, headerTable, tenantId, 'bill_no', billNos, live)
  // Headers go straight to the check by evidence and not back through keepRowsInForce, so looking
  // up a header can't lead to another such lookup.
  const inForce = await projectCurrentBusinessRows(database, tenantId, headerTable, headers)
  return new Set(inForce.map((header) => header.billNo))
}

function fetchEvidence(
  database: Database,
  tenantId: string,
  { table, field, values, latestOnly }: ValidityEvidenceRequest,
): Promise<readonly LedgerRow[]> {
  // A deleted row proves nothing. Whether older versions count as proof is for each request to
  // say.
  const clauses = latestOnly ? [NOT_DELETED, IS_LATEST] : [NOT_DELETED]
  return fetchLedgerRows(database, table, tenantId, field, values, clauses)
}

async function fetchLedgerRows(
  database: Database,
  table: string,
  tenantId: string,
  field: string,
  values: ListedValues,
  clauses: readonly Q.Clause[],
): Promise<readonly LedgerRow[]> {
  // The ledger's rules name tables as plain text. An unknown one must fail loudly: with its
  // evidence silently missing, undone rows could pass as in force. The check also narrows the name
  // to a table that has a record type.
  if (!isSyncTable(table)) throw new Error(`No table ${table} in this database`)
  return fetchByTenantAndFieldChunks(database, table, tenantId, field, values, clauses)
}

function isDocumentHeader(table: string): boolean {
  // A table without a rule, or with a rule of another kind, is no header here, so its rows are
  // judged by evidence unless they are lines of a document.
  return getDocumentVoidedRule(table)?.kind === 'cancelledStatus'
}
