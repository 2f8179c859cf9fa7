/** What the keyword and the product of a document list lead to. */

import { type Database, Q } from '@nozbe/watermelondb'
import {
  fetchInFieldChunks,
  type ListedValues,
  mergeRecordsByKey,
  uniqueNonEmptyStrings,
} from '../../database/queries/chunks'
import { ofShop } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import { searchPartnersByKeyword } from '../partners/search'
import { buildTextContainsClause } from '../search/textConditions'
import type { DocumentDetailTable, DocumentListTable, PartnerTable } from './listQuery'
import { type PartnerSearchMatch, spellingsInCodes } from './listSql'

/** Ways to find a document by a keyword; each of them is enough. */
export interface DocumentSearchUnionPlan {
  readonly textOrs: readonly (Q.Where | Q.Or)[]
  readonly billNos: ListedValues
  readonly partnerIdField?: string | undefined
  readonly partnerIds: ListedValues
  readonly partnerNameField?: string | undefined
  readonly partnerNames: ListedValues
}

export async function fetchPartnersByPinyinKeyword(
  database: Database,
  tenantId: string,
  table: PartnerTable,
  keyword: string,
): Promise<PartnerSearchMatch> {
  const text = keyword.trim()
  const partners = text ? await searchPartnersByKeyword(database, tenantId, table, text) : []
  return {
    ids: uniqueNonEmptyStrings(partners.map(({ id }) => id)),
    names: uniqueNonEmptyStrings(partners.map(({ name }) => name.trim())),
  }
}

export async function fetchBillNosByProductCodeSearch(
  database: Database,
  tenantId: string,
  table: DocumentDetailTable,
  keyword: string,
  shopId?: string,
): Promise<readonly string[]> {
  const text = keyword.trim()
  if (text === '') return []
  const conditions = [
    Q.or(
      ...spellingsInCodes(text).map((spelling) =>
        buildTextContainsClause('product_code', spelling),
      ),
    ),
    ...ofShop(shopId),
  ]
  const lines = await latestByTenant(database, table, tenantId, ...conditions).fetch()
  return uniqueNonEmptyStrings(lines.map(({ billNo }) => billNo))
}

export async function fetchSkuBusinessIdsByProduct(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<readonly string[]> {
  const ofProduct = Q.where('product_business_id', productBusinessId)
  const skus = await latestByTenant(database, 'product_skus', tenantId, ofProduct).fetch()
  return uniqueNonEmptyStrings(skus.map(({ businessId }) => businessId))
}

/** Each document once, however many ways lead to it. */
export async function fetchRecordsByDocumentSearchUnion<Table extends DocumentListTable>({
  database,
  table,
  baseClauses,
  plan,
}: {
  readonly database: Database
  readonly table: Table
  readonly baseClauses: readonly Q.Clause[]
  readonly plan: DocumentSearchUnionPlan
}): Promise<readonly RecordOf<Table>[]> {
  const { textOrs, billNos, partnerIdField, partnerIds, partnerNameField, partnerNames } = plan
  const byText = database.get<RecordOf<Table>>(table).query(...baseClauses, Q.or(...textOrs))
  const having = (field: string | undefined, values: ListedValues) =>
    field ? fetchInFieldChunks(database, table, field, values, baseClauses) : []
  const found = await Promise.all([
    textOrs.length > 0 ? byText.fetch() : [],
    having('bill_no', billNos),
    having(partnerIdField, partnerIds),
    having(partnerNameField, partnerNames),
  ])
  return mergeRecordsByKey(found.flat())
}
