/**
 * Reads a page of a document list, newest first. SQLite picks the page, so only its documents become records;
 * should that fail, all that match are read and the page is cut from them.
 */

import { type Database, Q } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import {
  fetchByTenantAndFieldChunks,
  fetchInFieldChunks,
  fetchRecordsInOrder,
  uniqueNonEmptyStrings,
} from '../../database/queries/chunks'
import { projectCurrentBusinessRows } from '../../database/queries/effectiveRows'
import type { RecordOf } from '../../database/recordClass'
import { createLogger } from '../../log/logger'
import { BusinessReadContext } from '../readContext'
import { buildTextContainsClause } from '../search/textConditions'
import { sqlFirst } from '../sqlFirst'
import {
  compareDocumentAnchors,
  type DocumentAnchor,
  documentAnchor,
  resolveDocumentAnchorIndex,
} from './anchors'
import type {
  ColumnComparison,
  DocumentListKeyword,
  DocumentListProductFilter,
  DocumentListQuery,
  DocumentListTable,
} from './listQuery'
import {
  fetchBillNosByProductCodeSearch,
  fetchPartnersByPinyinKeyword,
  fetchRecordsByDocumentSearchUnion,
  fetchSkuBusinessIdsByProduct,
} from './listSearch'
import {
  buildDocumentListAnchorLookupSql,
  buildDocumentListAnchorPositionSql,
  buildDocumentListPageSql,
  DOCUMENT_LIST_ID_COLUMN,
  type DocumentListPageSpec,
  type PartnerSearchMatch,
} from './listSql'

export interface DocumentListPageRequest {
  /** Documents already loaded. */
  readonly offset: number
  readonly limit: number
  /** The first page reaches a page beyond this document. */
  readonly anchor?: DocumentAnchor | undefined
}

export interface DocumentListPageResult<Table extends DocumentListTable = DocumentListTable> {
  readonly rows: readonly RecordOf<Table>[]
  readonly hasMore: boolean
  readonly nextOffset: number
}

type PageSpec = DocumentListPageSpec & { readonly limit: number; readonly offset: number }

export const DOCUMENT_LIST_PAGE_SIZE = 50

const logger = createLogger('DocumentListPage')

/** A caller that already reads hands on its context. */
export async function fetchDocumentListPage<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  request: DocumentListPageRequest,
  context?: BusinessReadContext,
): Promise<DocumentListPageResult<Table>> {
  context?.assertActive(database)
  return (context ?? new BusinessReadContext(database)).withConsistentRead(async () => {
    if (query.tenantId === '' || request.limit <= 0) {
      return { rows: [], hasMore: false, nextOffset: request.offset }
    }
    const hits = await resolvePartnerHits(database, query)
    return sqlFirst(database, {
      inSql: () => fetchPageViaSql(database, query, request, hits),
      inMemory: () => fetchPageViaMaterialize(database, query, request, hits),
      onFailure: (error) =>
        logger.warn('Document list SQL page failed; falling back to materialize', {
          table: query.table,
          error,
        }),
    })
  })
}

export async function resolvePartnerHits(
  database: Database,
  { tenantId, keyword }: DocumentListQuery,
): Promise<PartnerSearchMatch> {
  const { partnerMasterEntity, partnerIdField, partnerNameField, text = '' } = keyword ?? {}
  if (!partnerMasterEntity || !partnerIdField || !partnerNameField) return { ids: [], names: [] }
  return fetchPartnersByPinyinKeyword(database, tenantId, partnerMasterEntity, text)
}

export function toPageSpec(
  query: DocumentListQuery,
  { offset, limit }: DocumentListPageRequest,
  { ids, names }: PartnerSearchMatch,
): PageSpec {
  const { keyword, ...rest } = query
  const found = keyword && { ...keyword, partnerIds: ids, partnerNames: names }
  return { ...rest, keyword: found, offset, limit }
}

export function sortDocumentRowsNewestFirst<Row extends object>(
  rows: readonly Row[],
  dateColumn: string,
): readonly Row[] {
  return rows
    .map((row) => ({ row, place: documentAnchor(row, dateColumn) }))
    .sort((a, b) => compareDocumentAnchors(a.place, b.place))
    .map(({ row }) => row)
}

async function fetchPageViaSql<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  request: DocumentListPageRequest,
  hits: PartnerSearchMatch,
): Promise<DocumentListPageResult<Table>> {
  const spec = toPageSpec(query, request, hits)
  const limit =
    request.anchor && spec.offset === 0
      ? pageReaching(await countBefore(database, spec, request.anchor), spec.limit)
      : spec.limit
  const { sql, params } = buildDocumentListPageSql({ ...spec, limit })
  const found = await fetchSqlRows(database, sql, params)
  const page = splitPage(found.map(readDocumentListIdRow).filter(Boolean), limit, spec.offset)
  const { table, tenantId } = query
  return { ...page, rows: await fetchRecordsInOrder(database, table, tenantId, page.rows) }
}

/** A document that the list no longer shows keeps the place that its dates give it. */
async function countBefore(
  database: Database,
  spec: DocumentListPageSpec,
  anchor: DocumentAnchor,
): Promise<number> {
  const lookup = buildDocumentListAnchorLookupSql(spec, anchor)
  const [row] = await fetchSqlRows(database, lookup.sql, lookup.params)
  const place = row
    ? { ...anchor, dateMs: Number(row.date_ms), createdAtMs: Number(row.created_at_ms) }
    : anchor
  const position = buildDocumentListAnchorPositionSql(spec, place)
  const [count] = await fetchSqlRows(database, position.sql, position.params)
  return Number(count?.anchor_offset ?? 0)
}

function readDocumentListIdRow(row: Readonly<Record<string, unknown>>): string {
  const id = row[DOCUMENT_LIST_ID_COLUMN]
  return typeof id === 'string' ? id : ''
}

async function fetchPageViaMaterialize<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  { offset, limit, anchor }: DocumentListPageRequest,
  hits: PartnerSearchMatch,
): Promise<DocumentListPageResult<Table>> {
  const { table, tenantId, dateColumn } = query
  const matching = await fetchMatching(database, query, hits)
  const shown = query.excludeVoided
    ? await projectCurrentBusinessRows(database, tenantId, table, matching)
    : matching
  const rows = sortDocumentRowsNewestFirst(shown, dateColumn)
  const window =
    anchor && offset === 0
      ? pageReaching(resolveDocumentAnchorIndex(rows, anchor, dateColumn), limit)
      : limit
  return splitPage(rows.slice(offset, offset + window + 1), window, offset)
}

async function fetchMatching<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  hits: PartnerSearchMatch,
): Promise<readonly RecordOf<Table>[]> {
  const { table, keyword, productFilter } = query
  const clauses = baseClauses(query)
  const withProduct = productFilter && (await billNosOfProduct(database, query, productFilter))
  if (keyword) {
    const plan = await planSearch(database, query, keyword, hits)
    const request = { database, table, baseClauses: clauses, plan }
    const found = await fetchRecordsByDocumentSearchUnion(request)
    const bills = new Set<string | null>(withProduct)
    return withProduct ? found.filter((row) => bills.has(row.billNo)) : found
  }
  if (withProduct) return fetchInFieldChunks(database, table, 'bill_no', withProduct, clauses)
  return database
    .get<RecordOf<Table>>(table)
    .query(...clauses)
    .fetch()
}

function baseClauses(query: DocumentListQuery): readonly Q.Clause[] {
  const { tenantId, latestOnly, shopId, equals, orEquals, comparisons, dateColumn } = query
  const { startMs, endMs } = query.dateRange
  return [
    Q.where('tenant_id', tenantId),
    Q.where('is_deleted', false),
    ...(latestOnly ? [Q.where('is_latest', true)] : []),
    ...(shopId ? [Q.where('shop_id', shopId)] : []),
    ...equals.map(({ column, value }) => Q.where(column, value)),
    ...(orEquals.length > 0
      ? [Q.or(...orEquals.map(({ column, value }) => Q.where(column, value)))]
      : []),
    ...comparisons.map(comparisonClause),
    ...(startMs === undefined ? [] : [Q.where(dateColumn, Q.gte(startMs))]),
    ...(endMs === undefined ? [] : [Q.where(dateColumn, Q.lte(endMs))]),
  ]
}

function comparisonClause({ column, op, value }: ColumnComparison): Q.Where {
  if (typeof value === 'string') return Q.where(column, value)
  const comparisons = { '>': Q.gt, '<': Q.lt, '>=': Q.gte, '<=': Q.lte, '=': Q.eq }
  return Q.where(column, (comparisons[op] ?? Q.eq)(value))
}

async function billNosOfProduct(
  database: Database,
  { tenantId, shopId }: DocumentListQuery,
  { productBusinessId, detailTables }: DocumentListProductFilter,
): Promise<readonly string[]> {
  const skus = await fetchSkuBusinessIdsByProduct(database, tenantId, productBusinessId)
  const isLive = [Q.where('is_latest', true), Q.where('is_deleted', false)]
  const lines = await Promise.all(
    detailTables.map(({ table, shopScoped }) =>
      fetchByTenantAndFieldChunks(database, table, tenantId, 'sku_business_id', skus, [
        ...isLive,
        ...(shopScoped && shopId ? [Q.where('shop_id', shopId)] : []),
      ]),
    ),
  )
  return uniqueNonEmptyStrings(lines.flat().map(({ billNo }) => billNo))
}

async function planSearch(
  database: Database,
  { tenantId, shopId }: DocumentListQuery,
  { text, textColumns, detailTables, partnerIdField, partnerNameField }: DocumentListKeyword,
  hits: PartnerSearchMatch,
) {
  const billNos = await Promise.all(
    detailTables.map(({ table, shopScoped }) =>
      fetchBillNosByProductCodeSearch(
        database,
        tenantId,
        table,
        text,
        shopScoped ? shopId : undefined,
      ),
    ),
  )
  return {
    textOrs: textColumns.map((column) => buildTextContainsClause(column, text)),
    billNos: billNos.flat(),
    partnerIdField,
    partnerIds: hits.ids,
    partnerNameField,
    partnerNames: hits.names,
  }
}

function pageReaching(documentsBefore: number, limit: number): number {
  return Math.max(limit, documentsBefore + DOCUMENT_LIST_PAGE_SIZE)
}

function splitPage<Row>(found: readonly Row[], limit: number, offset: number) {
  const rows = found.slice(0, limit)
  return { rows, hasMore: found.length > limit, nextOffset: offset + rows.length }
}
