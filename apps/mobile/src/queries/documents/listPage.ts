/**
 * Reads a page of a document list, newest first. SQLite picks the page, so only its documents become records;
 * should that fail, all that match are read and the page is cut from them.
 */

import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowString, type SqlRow } from '../../database/projections/projectionRows'
import { fetchRecordsInOrder } from '../../database/queries/chunks'
import { projectCurrentBusinessRows } from '../../database/queries/effectiveRows'
import type { RecordOf } from '../../database/recordClass'
import { createLogger } from '../../log/logger'
import { BusinessReadContext } from '../readContext'
import { sqlFirst } from '../sqlFirst'
import {
  compareDocumentAnchors,
  type DocumentAnchor,
  documentAnchor,
  resolveDocumentAnchorIndex,
} from './anchors'
import { fetchMatchingDocuments } from './listInMemory'
import type { DocumentListQuery, DocumentListTable } from './listQuery'
import { fetchPartnersByPinyinKeyword } from './listSearch'
import {
  buildDocumentListAnchorLookupSql,
  buildDocumentListAnchorPositionSql,
  buildDocumentListPageSql,
  type DocumentListPageSpec,
  type PartnerSearchMatch,
  type SqlFragment,
} from './listSql'
import { readAllOpenAmounts, readOpenAmounts } from './openAmounts'
import { accountsOf, whichAreSettled } from './settledFilter'

export interface DocumentListPageRequest {
  /** Documents already loaded. */
  readonly offset: number
  /**
   * With zero or less nothing is read. With an anchor the first page may be longer than this.
   */
  readonly limit: number
  /** The first page reaches a page beyond this document. */
  readonly anchor?: DocumentAnchor | undefined
}

export interface DocumentListPageResult<Table extends DocumentListTable = DocumentListTable> {
  readonly rows: readonly RecordOf<Table>[]
  readonly hasMore: boolean
  /**
   * Offset for the next request. It counts the rows returned, so it stays right after a first page
   * that an anchor made longer.
   */
  readonly nextOffset: number
}

type PageSpec = DocumentListPageSpec & { readonly limit: number; readonly offset: number }

/**
 * Also the number of documents added beyond an anchor, whatever limit was asked for.
 */
export const DOCUMENT_LIST_PAGE_SIZE = 50

const logger = createLogger('DocumentListPage')

/** A caller that already reads hands on its context. */
export async function fetchDocumentListPage<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  request: DocumentListPageRequest,
  context?: BusinessReadContext,
): Promise<DocumentListPageResult<Table>> {
  // Throws for a context that isn't reading, before any query runs. Without a context the call
  // opens a read of its own, so that partners, open amounts and the page come from the same state.
  context?.assertActive(database)
  return (context ?? new BusinessReadContext(database)).withConsistentRead(async () => {
    if (query.tenantId === '' || request.limit <= 0) {
      return { rows: [], hasMore: false, nextOffset: request.offset }
    }
    // Found before the ways part, so SQL and memory search for the same partners.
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

/**
 * Without a keyword, or if its list names no partner table or fields, nobody matches and the
 * search goes by text and goods alone.
 */
export async function resolvePartnerHits(
  database: Database,
  { tenantId, keyword }: DocumentListQuery,
): Promise<PartnerSearchMatch> {
  const { partnerMasterEntity, partnerIdField, partnerNameField, text = '' } = keyword ?? {}
  if (!partnerMasterEntity || !partnerIdField || !partnerNameField) return { ids: [], names: [] }
  return fetchPartnersByPinyinKeyword(database, tenantId, partnerMasterEntity, text)
}

/**
 * Puts the partners found into the keyword, where the SQL builder looks for them. A query without
 * a keyword drops them.
 */
export function toPageSpec(
  query: DocumentListQuery,
  { offset, limit }: DocumentListPageRequest,
  { ids, names }: PartnerSearchMatch,
): PageSpec {
  const { keyword, ...rest } = query
  const found = keyword && { ...keyword, partnerIds: ids, partnerNames: names }
  return { ...rest, keyword: found, offset, limit }
}

/**
 * Works out the place of each row once, not at every comparison, and leaves the given array as it
 * is.
 */
export function sortDocumentRowsNewestFirst<Row extends object>(
  rows: readonly Row[],
  dateColumn: string,
): readonly Row[] {
  return rows
    .map((row) => ({ row, place: documentAnchor(row, dateColumn) }))
    .sort((a, b) => compareDocumentAnchors(a.place, b.place))
    .map(({ row }) => row)
}

/**
 * The limit has to be settled first, since an anchor may raise it and both the query and `hasMore`
 * go by it. Only ids are picked in SQL; the surplus row is cut off before the records are fetched,
 * and these come back in the order of the ids.
 */
async function fetchPageViaSql<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  request: DocumentListPageRequest,
  hits: PartnerSearchMatch,
): Promise<DocumentListPageResult<Table>> {
  const spec = toPageSpec(query, request, hits)
  const limit = await limitReachingAnchor(
    database,
    request,
    (anchor) => buildDocumentListAnchorLookupSql(spec, anchor),
    (place) => buildDocumentListAnchorPositionSql(spec, place),
  )
  const found = await findRows(database, { ...spec, limit })
  const page = splitPage(
    found.map((row) => readRowString(row, 'id')),
    limit,
    spec.offset,
  )
  const { table, tenantId } = query
  return { ...page, rows: await fetchRecordsInOrder(database, table, tenantId, page.rows) }
}

/** One row more than asked for, if there is one. */
async function findRows(database: Database, spec: PageSpec): Promise<readonly SqlRow[]> {
  const { settled, shopId, offset, limit } = spec
  const read = (page: Pick<PageSpec, 'offset' | 'limit' | 'billNos'>) => {
    const { sql, params } = buildDocumentListPageSql({ ...spec, ...page })
    return fetchSqlRows(database, sql, params)
  }
  if (!settled) return read(spec)
  // `offset` counts documents in the wanted state, which SQL alone can't tell, so every page looks
  // from the top again. The 1 is the row that shows whether more follow.
  const wanted = offset + limit + 1
  const accounts = accountsOf(spec)
  // Grows over the batches and keeps their order, so the page can be sliced from it at the end.
  const kept: SqlRow[] = []
  // The newest mostly fill the page. Else the open ones are sought where the shop's debts are.
  for (let seen = 0, size = 100 + 2 * wanted; ; seen += size, size *= 2) {
    // A read returns one row more than its limit, so this one yields up to `size` rows and the
    // next starts right behind them. For a first page of 50, `wanted` is 51: the first batch has
    // 202 rows, the next 404 from row 202 on.
    const rows = await read({ offset: seen, limit: size - 1 })
    const billNos = rows.map((row) => readRowString(row, 'bill_no'))
    const open = await readOpenAmounts(database, accounts, billNos)
    kept.push(...rows.filter(whichAreSettled(spec, open)))
    // Fewer rows than `size` means that the list has ended, so what was kept is all there is.
    if (kept.length >= wanted || rows.length < size) return kept.slice(offset, wanted)
    // Settled documents can't be looked up by what is still owed, and without a shop there is no
    // set of debts to start from. Both go on with ever larger batches.
    if (!shopId || settled === 'completed') continue
    const allOpen = await readAllOpenAmounts(database, { ...accounts, shopId })
    if (allOpen.size === 0) return []
    // Starts over from the top with the shop's open bills alone, so `kept` is left behind and
    // `offset` applies to the new rows.
    const found = await read({ offset: 0, limit: allOpen.size, billNos: [...allOpen.keys()] })
    return found.filter(whichAreSettled(spec, allOpen)).slice(offset, wanted)
  }
}

/**
 * How many documents the page is to have. An anchor that the list no longer shows keeps the place that its dates
 * give it.
 */
export async function limitReachingAnchor(
  database: Database,
  { anchor, offset, limit }: DocumentListPageRequest,
  toLookup: (anchor: DocumentAnchor) => SqlFragment,
  toCountBefore: (place: DocumentAnchor) => SqlFragment,
): Promise<number> {
  // Later pages start behind what is loaded, so the anchor is already covered.
  if (!anchor || offset > 0) return limit
  const lookup = toLookup(anchor)
  const [row] = await fetchSqlRows(database, lookup.sql, lookup.params)
  // The stored dates win over those in the anchor, which may have changed since it was taken.
  const place = row
    ? { ...anchor, dateMs: Number(row.date_ms), createdAtMs: Number(row.created_at_ms) }
    : anchor
  const position = toCountBefore(place)
  const [count] = await fetchSqlRows(database, position.sql, position.params)
  return pageReaching(Number(count?.anchor_offset ?? 0), limit)
}

/**
 * Must give the same page as `fetchPageViaSql`. Voided documents and those in another state go
 * first, then the rest is sorted, and only then can the anchor's place and the offset be counted.
 */
async function fetchPageViaMaterialize<Table extends DocumentListTable>(
  database: Database,
  query: DocumentListQuery<Table>,
  { offset, limit, anchor }: DocumentListPageRequest,
  hits: PartnerSearchMatch,
): Promise<DocumentListPageResult<Table>> {
  const { table, tenantId, dateColumn } = query
  const matching = await fetchMatchingDocuments(database, query, hits)
  const shown = query.excludeVoided
    ? await projectCurrentBusinessRows(database, tenantId, table, matching)
    : matching
  const billNos = shown.map(({ billNo }) => String(billNo))
  // Without a `settled` filter no bill needs its open amount, so none is passed.
  const open = await readOpenAmounts(database, accountsOf(query), query.settled ? billNos : [])
  const isSettled = whichAreSettled(query, open)
  const kept = shown.filter(({ _raw }) => isSettled({ ..._raw }))
  const rows = sortDocumentRowsNewestFirst(kept, dateColumn)
  const window =
    anchor && offset === 0
      ? pageReaching(resolveDocumentAnchorIndex(rows, anchor, dateColumn), limit)
      : limit
  // Takes one row beyond the window, from which `splitPage` tells whether more follow.
  return splitPage(rows.slice(offset, offset + window + 1), window, offset)
}

/**
 * With 119 documents before the anchor and a limit of 50 the page has 169. A limit above that sum
 * stays as it is.
 */
function pageReaching(documentsBefore: number, limit: number): number {
  return Math.max(limit, documentsBefore + DOCUMENT_LIST_PAGE_SIZE)
}

/**
 * Expects up to `limit` + 1 rows and never returns the surplus one. Three rows for a limit of 2 at
 * offset 4 give two rows, `hasMore` and a next offset of 6.
 */
function splitPage<Row>(found: readonly Row[], limit: number, offset: number) {
  const rows = found.slice(0, limit)
  return { rows, hasMore: found.length > limit, nextOffset: offset + rows.length }
}
