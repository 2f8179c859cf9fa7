/** Finds all documents of a list as records, for when SQLite couldn't pick a page of them. */

import { type Database, Q } from '@nozbe/watermelondb'
import { fetchInFieldChunks, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { ofShop } from '../../database/queries/liveRows'
import { fetchLiveVersions } from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import { buildTextContainsClause } from '../search/textConditions'
import type {
  ColumnComparison,
  DocumentListKeyword,
  DocumentListProductFilter,
  DocumentListQuery,
  DocumentListTable,
} from './listQuery'
import {
  fetchBillNosByProductCodeSearch,
  fetchRecordsByDocumentSearchUnion,
  fetchSkuBusinessIdsByProduct,
} from './listSearch'
import type { PartnerSearchMatch } from './listSql'
import { storedStatuses } from './settledFilter'

/**
 * Voided documents are still in the result, and `settled` has only narrowed it by stored status;
 * the caller drops the rest and sorts. Given both a keyword and a product, a document has to match
 * both.
 */
export async function fetchMatchingDocuments<Table extends DocumentListTable>(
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
    // An empty list of bills is truthy, so a product without lines leaves nothing here, whereas
    // without a product filter `withProduct` is undefined and all that was found stays.
    return withProduct ? found.filter((row) => bills.has(row.billNo)) : found
  }
  if (withProduct) return fetchInFieldChunks(database, table, 'bill_no', withProduct, clauses)
  return database
    .get<RecordOf<Table>>(table)
    .query(...clauses)
    .fetch()
}

/**
 * All of these have to hold, though one of `orEquals` is enough. An unset date bound adds no
 * clause, while 0 is a bound like any other; both bounds are included.
 */
function baseClauses(query: DocumentListQuery): readonly Q.Clause[] {
  const { tenantId, latestOnly, shopId, settled, dateColumn } = query
  const { equals, orEquals, comparisons } = query
  const { startMs, endMs } = query.dateRange
  return [
    Q.where('tenant_id', tenantId),
    Q.where('is_deleted', false),
    ...(latestOnly ? [Q.where('is_latest', true)] : []),
    ...ofShop(shopId),
    ...(settled ? [Q.where('status', Q.oneOf([...storedStatuses(settled)]))] : []),
    ...equals.map(({ column, value }) => Q.where(column, value)),
    ...(orEquals.length > 0
      ? [Q.or(...orEquals.map(({ column, value }) => Q.where(column, value)))]
      : []),
    ...comparisons.map(comparisonClause),
    ...(startMs === undefined ? [] : [Q.where(dateColumn, Q.gte(startMs))]),
    ...(endMs === undefined ? [] : [Q.where(dateColumn, Q.lte(endMs))]),
  ]
}

/**
 * A string is matched for equality whatever `op` says. For other values an unknown operator falls
 * back to equality too.
 */
function comparisonClause({ column, op, value }: ColumnComparison): Q.Where {
  if (typeof value === 'string') return Q.where(column, value)
  const comparisons = { '>': Q.gt, '<': Q.lt, '>=': Q.gte, '<=': Q.lte, '=': Q.eq }
  return Q.where(column, (comparisons[op] ?? Q.eq)(value))
}

/**
 * Goes from the product to its SKUs and from these to their lines, and returns each bill number
 * once, however many lines name it. Lines are held to the shop only in tables marked `shopScoped`.
 */
async function billNosOfProduct(
  database: Database,
  { tenantId, shopId }: DocumentListQuery,
  { productBusinessId, detailTables }: DocumentListProductFilter,
): Promise<readonly string[]> {
  const skus = await fetchSkuBusinessIdsByProduct(database, tenantId, productBusinessId)
  const lines = await Promise.all(
    detailTables.map(({ table, shopScoped }) => {
      const inShop = ofShop(shopScoped ? shopId : undefined)
      return fetchLiveVersions(database, table, tenantId, 'sku_business_id', skus, ...inShop)
    }),
  )
  return uniqueNonEmptyStrings(lines.flat().map(({ billNo }) => billNo))
}

/**
 * Collects the ways in which a keyword can find a document: text in its columns, a label for a
 * stored value, goods on its lines, or a partner. The partners come in as `hits`, so that this
 * search and the one in SQL go by the same matches.
 */
async function planSearch(
  database: Database,
  { tenantId, shopId }: DocumentListQuery,
  keyword: DocumentListKeyword,
  hits: PartnerSearchMatch,
) {
  const { text, textColumns, labelled = [], detailTables } = keyword
  const { partnerIdField, partnerNameField } = keyword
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
    textOrs: [
      ...textColumns.map((column) => buildTextContainsClause(column, text)),
      ...labelled.map(({ column, value }) => Q.where(column, value)),
    ],
    billNos: billNos.flat(),
    partnerIdField,
    partnerIds: hits.ids,
    partnerNameField,
    partnerNames: hits.names,
  }
}
