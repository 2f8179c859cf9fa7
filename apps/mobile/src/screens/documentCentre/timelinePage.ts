/** Reads one page of the timeline, with what the cards show of each document. */

import type { ExchangePieceCounts, MoneyTable } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import {
  fetchSqlRows,
  readRowNumber,
  readRowString,
} from '../../database/projections/projectionRows'
import { fetchRecordsInOrder } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { liveByTenant } from '../../database/queries/liveRows'
import { readExchangePieceCounts } from '../../queries/documents/exchangePieces'
import {
  type DocumentListPageRequest,
  limitReachingAnchor,
  resolvePartnerHits,
  toPageSpec,
} from '../../queries/documents/listPage'
import type { PartnerSearchMatch } from '../../queries/documents/listSql'
import { BusinessReadContext } from '../../queries/readContext'
import {
  isVoidedOriginal,
  sourceBillNos,
  voidingBillNos,
} from '../../screenData/lists/voidedOriginals'
import { DOCUMENT_TABLES, type DocumentType } from './categories'
import type { DocumentTimelineQuery } from './timelineQuery'
import {
  buildDocumentTimelineAnchorLookupSql,
  buildDocumentTimelineAnchorPositionSql,
  buildDocumentTimelinePageSql,
  type TimelineSource,
} from './timelineSql'

export interface DocumentTimelineRow {
  readonly id: string
  readonly documentType: DocumentType
  readonly billNo: string
  readonly businessDate: Date
  readonly createdAt: Date
  /** The stored document. */
  readonly fields: object
  /** Of sales returns and exchanges. */
  readonly pieceCounts?: ExchangePieceCounts | undefined
  /**
   * Can be true for receipts and payments only.
   */
  readonly isVoidedOriginal: boolean
}

interface DocumentTimelinePage {
  readonly rows: readonly DocumentTimelineRow[]
  readonly hasMore: boolean
}

/**
 * The sources are resolved once and then serve the anchor statements as well as the page, so that
 * the place counted for an anchor is its place in this very list. The rows found are bare keys and
 * dates, and `addFields` reads the rest for those alone.
 */
export function fetchDocumentTimelinePage(
  database: Database,
  query: DocumentTimelineQuery,
  request: DocumentListPageRequest,
): Promise<DocumentTimelinePage> {
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const sources = await resolveSources(database, query)
    const { offset } = request
    // With an anchor the limit may come out higher than the one asked for, so everything below
    // must use this value and not `request.limit`.
    const limit = await limitReachingAnchor(
      database,
      request,
      (anchor) => buildDocumentTimelineAnchorLookupSql(sources, anchor),
      (place) => buildDocumentTimelineAnchorPositionSql(sources, place),
    )
    // The statement returns up to `limit + 1` rows. With a limit of 50, a 51st row means that more
    // follow.
    const { sql, params } = buildDocumentTimelinePageSql(sources, { limit, offset })
    const found = (await fetchSqlRows(database, sql, params)).map((row) => ({
      id: readRowString(row, 'record_id'),
      documentType: readRowString(row, 'document_type'),
      billNo: readRowString(row, 'bill_no'),
      businessDate: new Date(readRowNumber(row, 'business_date')),
      createdAt: new Date(readRowNumber(row, 'created_at')),
    }))
    // The extra row is cut off before the fields are read. `hasMore` goes by `found` and not by
    // `rows`, because `addFields` may drop some.
    const rows = await addFields(database, query, found.slice(0, limit))
    return { rows, hasMore: found.length > limit }
  })
}

/**
 * The type is plain text here, as the database gave it. `addFields` turns it back into a
 * `DocumentType`.
 */
type FoundRow = Pick<DocumentTimelineRow, 'id' | 'billNo' | 'businessDate' | 'createdAt'> & {
  readonly documentType: string
}

/** Sales and receipts look for the same customers. */
async function resolveSources(
  database: Database,
  { sources }: DocumentTimelineQuery,
): Promise<readonly TimelineSource[]> {
  // Holds promises and not results. The sources are mapped at the same time, so the second one
  // that asks for the same table finds the search of the first still running and shares it.
  // Queries without a partner table share the key `undefined`.
  const hits = new Map<string | undefined, Promise<PartnerSearchMatch>>()
  const hitsOf = ({ query }: DocumentTimelineQuery['sources'][number]) => {
    const table = query.keyword?.partnerMasterEntity
    const found = hits.get(table) ?? resolvePartnerHits(database, query)
    hits.set(table, found)
    return found
  }
  // The offset and limit given to `toPageSpec` only fill its form: the timeline statements take
  // the conditions of the spec and set their own limits.
  return Promise.all(
    sources.map(async (source) => ({
      documentType: source.documentType,
      spec: toPageSpec(source.query, { offset: 0, limit: 1 }, await hitsOf(source)),
    })),
  )
}

/**
 * Fetches by kind but answers in the order of `found`, which is the order on the screen. Piece
 * counts and voidings are read alongside the records, as none of them needs the others.
 */
async function addFields(
  database: Database,
  { tenantId, sources }: DocumentTimelineQuery,
  found: readonly FoundRow[],
): Promise<readonly DocumentTimelineRow[]> {
  const byType = groupBy(found, ({ documentType }) => documentType)
  const ofType = (type: DocumentType) => byType.get(type) ?? []
  const returns = ofType('salesReturn').map(({ billNo }) => billNo)
  const [records, pieceCounts, voidedReceipts, voidedPayments] = await Promise.all([
    Promise.all(
      sources.map(async ({ documentType }) => {
        // Empty for a kind that has no document on this page.
        const ids = ofType(documentType).map(({ id }) => id)
        const table = DOCUMENT_TABLES[documentType]
        return fetchRecordsInOrder(database, table, tenantId, ids)
      }),
    ),
    readExchangePieceCounts(database, tenantId, returns),
    readVoidedSources(database, tenantId, 'receipts', ofType('receipt')),
    readVoidedSources(database, tenantId, 'payments', ofType('payment')),
  ])
  // One map serves the records of all tables, so it relies on ids that do not repeat between them.
  const fieldsById = new Map(records.flat().map((record) => [record.id, record]))
  const types = new Map(sources.map(({ documentType }) => [String(documentType), documentType]))
  return found.flatMap(({ documentType: type, ...row }) => {
    const documentType = types.get(type)
    const fields = fieldsById.get(row.id)
    // A row whose record was not fetched, or whose type is not among the sources, is left out. A
    // page can therefore hold fewer rows than its limit.
    if (!documentType || !fields) return []
    return {
      ...row,
      documentType,
      fields,
      pieceCounts: documentType === 'salesReturn' ? pieceCounts.get(row.billNo) : undefined,
      isVoidedOriginal:
        (documentType === 'receipt' && isVoidedOriginal('receipts', row.billNo, voidedReceipts)) ||
        (documentType === 'payment' && isVoidedOriginal('payments', row.billNo, voidedPayments)),
    }
  })
}

/**
 * Works out which bill numbers would void the listed ones, looks for those among the tenant's live
 * records, and turns the ones that exist back into the numbers they void. For `RCT-LATE` it looks
 * for `RCT-CAN-LATE`, which need not be on the same page.
 */
async function readVoidedSources(
  database: Database,
  tenantId: string,
  table: MoneyTable,
  listed: readonly FoundRow[],
): Promise<ReadonlySet<string>> {
  // A page without receipts, or without payments, costs no query for them.
  if (listed.length === 0) return new Set()
  const ofListed = isAnyOf(table, 'bill_no', voidingBillNos(table, listed))
  const voidings = liveByTenant(database, table, tenantId, ofListed)
  return sourceBillNos(table, await fetchFields(voidings, ['billNo']))
}
