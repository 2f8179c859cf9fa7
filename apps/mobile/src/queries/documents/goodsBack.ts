/** What came back of sales and purchases or was paid for them before, and how far that has settled them. */

import {
  businessDocumentStateSql,
  type GoodsBack,
  MONEY_NUMBERS,
  resolveSettledStatus,
} from '@corvane/shared/ledger'
import { sqlRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { isSettledOrderTable } from '../../services/sync/settlement/settledOrders'
import { buildEffectiveBusinessSql } from './effectiveSql'

/** By bill number. Documents of which nothing came back are missing. */
export type GoodsBackByBillNo = ReadonlyMap<string, GoodsBack>

export const NOTHING_BACK: GoodsBackByBillNo = new Map()

/** An exchange after which the customer has to pay has a debt of its own, and settles none. */
const RETURNS = {
  sales_orders: {
    returns: 'sales_exchanges',
    credited: 'MAX(0, -r.net_amount)',
    refunded: 'MAX(0, -r.paid_amount)',
    partner: 'customer_id',
    money: 'receipts',
  },
  purchase_orders: {
    returns: 'purchase_returns',
    credited: 'r.total_amount',
    refunded: '0',
    partner: 'supplier_id',
    money: 'payments',
  },
} as const

export type ReturnableTable = keyof typeof RETURNS

/** Where a change may settle documents further. */
export const SETTLING_TABLES = Object.values(RETURNS).flatMap(({ returns, money }) => [
  returns,
  money,
])

/** Of all documents unless some are named. Who returns goods names the version of the document that they saw. */
export async function readGoodsBack(
  database: Database,
  table: ReturnableTable,
  tenantId: string,
  billNos?: readonly string[],
): Promise<GoodsBackByBillNo> {
  if (billNos?.length === 0) return NOTHING_BACK
  const { returns, credited, refunded } = RETURNS[table]
  const isNamed = billNos ? 'AND +o.bill_no IN (SELECT value FROM json_each(?))' : ''
  const values = [tenantId, ...(billNos ? [JSON.stringify(billNos)] : [])]
  const rows = await fetchSqlRows<GoodsBack & { readonly billNo: string }>(
    database,
    `SELECT billNo, SUM(credited) AS creditedAmount, SUM(refunded) AS refundedAmount,
       SUM(kept) AS keptAmount, SUM(voided) AS voidedAmount
     FROM (
       SELECT o.bill_no AS billNo, ${sumOf(credited)} AS credited, ${sumOf(refunded)} AS refunded,
         0 AS kept, (SELECT ${sumOf('-a.amount')} FROM settlement_allocations a
           WHERE a.order_bill_no = o.bill_no AND a.order_table = '${table}'
             AND a.action = 'cancel' AND a.is_deleted = 0) AS voided
       FROM ${returns} r CROSS JOIN ${table} o ON o.id = r.original_order_id
       WHERE r.tenant_id = ? AND r.is_latest = 1 AND r.is_deleted = 0
         AND ${businessDocumentStateSql('r')} ${isNamed} GROUP BY o.bill_no
       UNION ALL SELECT * FROM (${keptMoneySql(table, tenantId, isNamed)})
     ) GROUP BY billNo`,
    [...values, ...values],
  )
  return new Map(rows.map(({ billNo, ...goods }) => [billNo, goods]))
}

const sumOf = (yuan: string) => sqlSumUnitsFromCents(`SUM(${sqlRoundHalfUpCents(yuan)})`)

/**
 * An order in place of a voided one, which may have been in place of another, has what receipts or payments that stayed
 * in force had settled of those, as far as it is open. Partners with such money are few: without them every order would
 * be looked at.
 */
function keptMoneySql(table: ReturnableTable, tenantId: string, isNamed: string): string {
  const { partner, money } = RETURNS[table]
  return `WITH RECURSIVE former (bill_no, open, partner, former_no, original_id) AS (
      SELECT o.bill_no, MAX(0, o.final_amount - o.paid_amount), o.${partner}, NULL,
        o.original_order_id FROM ${table} o
      WHERE o.tenant_id = ? AND o.is_latest = 1 AND o.is_deleted = 0 AND o.original_order_id != ''
        ${isNamed} AND o.${partner} IN (
          SELECT v.${partner} FROM ${table} v WHERE v.status = 'cancelled' AND EXISTS
            (SELECT 1 FROM settlement_allocations a WHERE a.order_bill_no = v.bill_no))
      UNION SELECT former.bill_no, open, partner, o.bill_no, o.original_order_id
      FROM former JOIN ${table} o ON o.id = original_id AND o.${partner} = partner
    )
    SELECT former.bill_no, 0, 0, MIN(${sumOf('a.amount')}, open), 0 FROM former
    JOIN settlement_allocations a ON a.order_bill_no = former_no AND a.order_table = '${table}'
    JOIN ${money} m ON m.bill_no = '${MONEY_NUMBERS[money].numberOf('')}' || a.source_bill_no
    WHERE a.is_deleted = 0 AND m.is_deleted = 0
      AND ${buildEffectiveBusinessSql({ table: money, alias: 'm', tenantId })}
    GROUP BY former.bill_no`
}

/** The documents that are settled further than is stored of them, with how far that is. */
export async function readSettledByGoods(
  database: Database,
  table: string,
  tenantId: string,
): Promise<ReadonlyMap<string, string>> {
  if (!isSettledOrderTable(table)) return new Map()
  const isOpen = Q.where('status', Q.oneOf(['confirmed', 'partial']))
  if (table === 'sales_exchanges') {
    const isCredit = Q.where('net_amount', Q.lt(0))
    const credits = latestByTenant(database, table, tenantId, isOpen, isCredit)
    const billNos = await fetchFields(credits, ['billNo'])
    return new Map(billNos.map(({ billNo }) => [billNo, 'completed']))
  }
  const goodsBack = await readGoodsBack(database, table, tenantId)
  const ofGoods = isAnyOf(table, 'bill_no', [...goodsBack.keys()])
  const orders = await fetchFields(latestByTenant(database, table, tenantId, isOpen, ofGoods), [
    'billNo',
    'status',
    'cancelledAt',
    'finalAmount',
    'paidAmount',
  ])
  const reached = orders.map(
    (order) => [order.billNo, resolveSettledStatus(order, goodsBack.get(order.billNo))] as const,
  )
  return new Map(reached.filter(([, status]) => status !== 'unpaid'))
}
