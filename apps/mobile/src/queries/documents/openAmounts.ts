/** What is open of the documents that a partner and the shop have to settle. Lists, pages and reports ask here. */

import {
  businessDocumentStateSql,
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
import { type PartnerBalanceMap, queryPartnerAccountBalances } from '../partners/balances'
import { RETURNS, readGoodsBack } from './goodsBack'

/** By bill number. A document that is missing leaves open what was not paid for it. */
export type OpenAmounts = ReadonlyMap<string, number>

/** Whose documents they are. */
export interface Accounts {
  readonly tenantId: string
  readonly partnerType: PartnerType
}

interface UnpaidDocument extends PaidDocument {
  readonly billNo: string
  readonly partnerId: string
  readonly shopId: string
}

/** What partners owe in a shop, now or when a period ended. Unless given it is looked up. */
interface Debts {
  readonly owed: PartnerBalanceMap
  readonly end?: Date
}

/** Goods that come back name a document of the first. */
const TABLES = {
  customer: ['sales_orders', 'sales_exchanges'],
  supplier: ['purchase_orders'],
} as const

/** Where a change may settle documents, or open them again. */
export const SETTLING_TABLES = ['partner_ar_flows', ...TABLES.customer, ...TABLES.supplier] as const

export function readOpenAmounts(
  database: Database,
  accounts: Accounts,
  billNos: readonly string[],
  debts?: Debts,
): Promise<OpenAmounts> {
  const ofNamed = `SELECT partnerId, shopId, billDate FROM unpaid
    WHERE billNo IN (SELECT value FROM json_each(?))`
  return readAccounts(database, accounts, [ofNamed, JSON.stringify(billNos)], debts)
}

/**
 * Of all documents of a shop that leave something open. A debt is owed for the newest ones, so each partner's are read
 * back to where what wasn't paid for them comes to it, and to all that ever came back of them.
 */
export async function readAllOpenAmounts(
  database: Database,
  accounts: Accounts & { readonly shopId: string },
): Promise<OpenAmounts> {
  const { tenantId, partnerType } = accounts
  const owed = await queryPartnerAccountBalances(database, accounts)
  const debts = Object.fromEntries([...owed].filter(([, debt]) => debt > 0))
  const shopId = sqlText(accounts.shopId)
  const { returns, credited } = RETURNS[TABLES[partnerType][0]]
  // SQLite stops at the first, as long as it needn't sort them.
  const ofDebtors = `WITH debtor AS MATERIALIZED (
      SELECT key AS partnerId, value + (SELECT TOTAL(${credited}) FROM ${returns} r
        WHERE r.tenant_id = ${sqlText(tenantId)} AND r.${partnerType}_id = key
          AND r.is_latest = 1 AND r.is_deleted = 0) AS amount
      FROM json_each(?))
    SELECT partnerId, ${shopId} AS shopId, COALESCE((
      SELECT billDate FROM (
        SELECT billDate, SUM(finalAmount - paidAmount) OVER (ORDER BY billDate DESC) AS unpaidSince
        FROM unpaid WHERE partnerId = debtor.partnerId AND shopId = ${shopId})
      WHERE unpaidSince >= amount LIMIT 1), 0) AS billDate
    FROM debtor`
  return readAccounts(database, accounts, [ofDebtors, JSON.stringify(debts)], { owed })
}

/**
 * Of the documents on some accounts, since a date of each. A partner has an account in each shop, and what is open of one
 * document depends on the newer ones there.
 */
async function readAccounts(
  database: Database,
  accounts: Accounts,
  [accountsSql, value]: readonly [string, string],
  debts?: Debts,
): Promise<OpenAmounts> {
  const unpaid = await fetchSqlRows<UnpaidDocument>(
    database,
    `WITH unpaid AS NOT MATERIALIZED (${unpaidSql(accounts, debts)}),
       account AS MATERIALIZED (${accountsSql})
     SELECT unpaid.*
     FROM (SELECT partnerId, shopId, MIN(billDate) AS since FROM account GROUP BY partnerId, shopId)
     CROSS JOIN unpaid USING (partnerId, shopId)
     WHERE billDate >= since ORDER BY billDate DESC, billNo DESC`,
    [value],
  )
  const { tenantId, partnerType } = accounts
  const numbers = unpaid.map(({ billNo }) => billNo)
  const table = TABLES[partnerType][0]
  const goodsBack = await readGoodsBack(database, table, tenantId, numbers, debts?.end)
  const inShops = [...groupBy(unpaid, ({ shopId }) => shopId)].map(async ([shopId, inShop]) => {
    const byPartner = groupBy(inShop, ({ partnerId }) => partnerId)
    const partners = { ...accounts, shopId, partnerIds: [...byPartner.keys()] }
    const owed = debts?.owed ?? (await queryPartnerAccountBalances(database, partners))
    return [...byPartner].flatMap(([partnerId, own]) =>
      limitToDebt(
        own.map((document) => {
          const { billNo } = document
          return [billNo, getStillOwed(document, goodsBack.get(billNo))]
        }),
        owed.get(partnerId) ?? 0,
      ),
    )
  })
  return new Map((await Promise.all(inShops)).flat())
}

/** Documents that aren't paid in full, or weren't when a period ended: money that came later had settled nothing by then. */
function unpaidSql({ tenantId, partnerType }: Accounts, debts?: Debts): string {
  const tenant = sqlText(tenantId)
  const end = debts?.end?.getTime()
  const partners = [...(debts?.owed.keys() ?? [])].map(sqlText).join()
  const paid = end
    ? `paid_amount - COALESCE((
        SELECT SUM(amount) FROM settlement_allocations
        WHERE order_bill_no = bill_no AND is_deleted = 0 AND source_bill_no IN (
          SELECT reference_no FROM partner_ar_flows
          WHERE tenant_id = ${tenant} AND partner_id IN (${partners}) AND occurred_at > ${end})), 0)`
    : 'paid_amount'
  const selects = TABLES[partnerType].map((table) => {
    const total = TOTAL_COLUMNS[table]
    return `SELECT bill_no AS billNo, bill_date AS billDate, ${partnerType}_id AS partnerId,
        shop_id AS shopId, ${total} AS finalAmount, ${paid} AS paidAmount
      FROM ${table}
      WHERE tenant_id = ${tenant} AND is_latest = 1 AND is_deleted = 0
        AND ${businessDocumentStateSql(table)} AND ${total} > ${paid}
        ${end ? `AND bill_date <= ${end}` : ''}`
  })
  return selects.join(' UNION ALL ')
}
