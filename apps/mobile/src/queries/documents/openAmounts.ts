/** What is open of the documents that a partner and the shop have to settle. Lists, pages and reports ask here. */

import {
  getStillOwed,
  limitToDebt,
  type PaidDocument,
  resolveSettledStatus,
  sqlText,
} from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { TOTAL_COLUMNS } from '../../services/sync/settlement/settledOrders'
import { type PartnerBalanceScope, queryPartnerAccountBalances } from '../partners/balances'
import { readGoodsBack } from './goodsBack'

/** By bill number. A document that is missing leaves open what was not paid for it. */
export type OpenAmounts = ReadonlyMap<string, number>

interface UnpaidDocument extends PaidDocument {
  readonly billNo: string
  /** Old sales have none. */
  readonly partnerId: string | null
}

/** Goods that come back name a document of the first. */
const TABLES = {
  customer: ['sales_orders', 'sales_exchanges'],
  supplier: ['purchase_orders'],
} as const

/** Where a change may settle documents, or open them again. */
export const SETTLING_TABLES = ['partner_ar_flows', ...TABLES.customer, ...TABLES.supplier] as const

/** Of all documents, or of those of the partners who have one of the named to settle. */
export async function readOpenAmounts(
  database: Database,
  scope: PartnerBalanceScope,
  billNos?: readonly string[],
): Promise<OpenAmounts> {
  const documents = await readOpenDocuments(database, scope, billNos)
  return new Map(documents.map(([{ billNo }, open]) => [billNo, open]))
}

/** The documents that are settled further than is stored of them, with how far that is. */
export async function readSettledFurther(
  database: Database,
  scope: PartnerBalanceScope,
): Promise<ReadonlyMap<string, string>> {
  const documents = await readOpenDocuments(database, scope)
  const reached = documents.map(
    ([document, open]) => [document.billNo, resolveSettledStatus(document, open)] as const,
  )
  return new Map(reached.filter(([, status]) => status !== 'unpaid'))
}

async function readOpenDocuments(
  database: Database,
  scope: PartnerBalanceScope,
  billNos?: readonly string[],
) {
  const documents = await readUnpaidDocuments(database, scope, billNos)
  if (documents.length === 0) return []
  const { tenantId, partnerType } = scope
  const [goodsBack, debts] = await Promise.all([
    readGoodsBack(
      database,
      TABLES[partnerType][0],
      tenantId,
      billNos && documents.map(({ billNo }) => billNo),
    ),
    queryPartnerAccountBalances(database, scope),
  ])
  return [...groupBy(documents, ({ partnerId }) => partnerId)].flatMap(([partnerId, own]) => {
    const owed = own.map(
      (document) => [document, getStillOwed(document, goodsBack.get(document.billNo))] as const,
    )
    return limitToDebt(owed, debts.get(partnerId ?? '') ?? Number.POSITIVE_INFINITY)
  })
}

/** Newest first. Each "+" keeps SQLite from entering by what most documents share. */
function readUnpaidDocuments(
  database: Database,
  { tenantId, partnerType, shopId }: PartnerBalanceScope,
  billNos?: readonly string[],
): Promise<readonly UnpaidDocument[]> {
  const unpaid = TABLES[partnerType]
    .map(
      (table) =>
        `SELECT bill_no AS billNo, bill_date AS billDate, ${partnerType}_id AS partnerId,
           ${TOTAL_COLUMNS[table]} AS finalAmount, paid_amount AS paidAmount
         FROM ${table}
         WHERE tenant_id = ${sqlText(tenantId)} AND +is_latest = 1 AND is_deleted = 0
           AND status IN ('confirmed', 'partial')
           ${shopId ? `AND +shop_id = ${sqlText(shopId)}` : ''}`,
    )
    .join(' UNION ALL ')
  const ofPartners = billNos
    ? `WHERE partnerId IN
         (SELECT partnerId FROM (${unpaid}) WHERE billNo IN (SELECT value FROM json_each(?)))`
    : ''
  return fetchSqlRows(
    database,
    `SELECT * FROM (${unpaid}) ${ofPartners} ORDER BY billDate DESC, billNo DESC`,
    billNos ? [JSON.stringify(billNos)] : [],
  )
}
