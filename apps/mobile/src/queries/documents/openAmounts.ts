/** What is open of the documents that a partner and the shop have to settle. Lists, pages and reports ask here. */

import {
  getStillOwed,
  limitToDebt,
  type PaidDocument,
  type PartnerType,
  sqlText,
} from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { TOTAL_COLUMNS } from '../../services/sync/settlement/settledOrders'
import { queryPartnerAccountBalances } from '../partners/balances'
import { readGoodsBack } from './goodsBack'

/** By bill number. A document that is missing leaves open what was not paid for it. */
export type OpenAmounts = ReadonlyMap<string, number>

/** Whose documents they are. */
export interface Accounts {
  readonly tenantId: string
  readonly partnerType: PartnerType
}

interface UnpaidDocument extends PaidDocument {
  readonly billNo: string
  readonly billDate: number
  readonly partnerId: string
  readonly shopId: string
}

/** With what is open of it. */
export type OpenDocument = readonly [UnpaidDocument, number]

/** Goods that come back name a document of the first. */
const TABLES = {
  customer: ['sales_orders', 'sales_exchanges'],
  supplier: ['purchase_orders'],
} as const

/** Where a change may settle documents, or open them again. */
export const SETTLING_TABLES = ['partner_ar_flows', ...TABLES.customer, ...TABLES.supplier] as const

export async function readOpenAmounts(
  database: Database,
  accounts: Accounts,
  billNos: readonly string[],
): Promise<OpenAmounts> {
  const documents = await readOpenDocuments(database, accounts, billNos)
  return new Map(documents.map(([{ billNo }, open]) => [billNo, open]))
}

/**
 * The named documents and all newer ones on their accounts. A partner has an account in each shop, and what is open of one
 * document depends on all others on its account.
 */
export async function readOpenDocuments(
  database: Database,
  accounts: Accounts,
  billNos: readonly string[],
): Promise<readonly OpenDocument[]> {
  const unpaid = await readUnpaidDocuments(database, accounts, billNos)
  const { tenantId, partnerType } = accounts
  const numbers = unpaid.map(({ billNo }) => billNo)
  const goodsBack = await readGoodsBack(database, TABLES[partnerType][0], tenantId, numbers)
  const inShops = [...groupBy(unpaid, ({ shopId }) => shopId)].map(async ([shopId, inShop]) => {
    const byPartner = groupBy(inShop, ({ partnerId }) => partnerId)
    const partners = { ...accounts, shopId, partnerIds: [...byPartner.keys()] }
    const debts = await queryPartnerAccountBalances(database, partners)
    return [...byPartner].flatMap(([partnerId, own]) =>
      limitToDebt(
        own.map((document) => [document, getStillOwed(document, goodsBack.get(document.billNo))]),
        debts.get(partnerId) ?? 0,
      ),
    )
  })
  return (await Promise.all(inShops)).flat()
}

/**
 * All that aren't paid in full on the accounts of the named documents, the newest first. What is older than all the named
 * changes nothing for them.
 */
function readUnpaidDocuments(
  database: Database,
  { tenantId, partnerType }: Accounts,
  billNos: readonly string[],
): Promise<readonly UnpaidDocument[]> {
  const selects = TABLES[partnerType].map((table) => {
    const total = TOTAL_COLUMNS[table]
    return `SELECT bill_no AS billNo, bill_date AS billDate, ${partnerType}_id AS partnerId,
        shop_id AS shopId, ${total} AS finalAmount, paid_amount AS paidAmount
      FROM ${table}
      WHERE tenant_id = ${sqlText(tenantId)} AND is_latest = 1 AND is_deleted = 0
        AND status IN ('confirmed', 'partial') AND ${total} > paid_amount`
  })
  return fetchSqlRows(
    database,
    `WITH unpaid AS NOT MATERIALIZED (${selects.join(' UNION ALL ')}),
       named AS MATERIALIZED (
         SELECT partnerId, shopId, billDate FROM unpaid WHERE billNo IN (SELECT value FROM json_each(?)))
     SELECT * FROM unpaid
     WHERE (partnerId, shopId) IN (SELECT partnerId, shopId FROM named)
       AND billDate >= (SELECT MIN(billDate) FROM named)
     ORDER BY billDate DESC, billNo DESC`,
    [JSON.stringify(billNos)],
  )
}
