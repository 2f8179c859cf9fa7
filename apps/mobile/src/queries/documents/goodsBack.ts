/** What came back of sales and purchases. */

import { businessDocumentStateSql, type GoodsBack } from '@corvane/shared/ledger'
import { sqlRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'

/** By bill number. Documents of which nothing came back are missing. */
type GoodsBackByBillNo = ReadonlyMap<string, GoodsBack>

export const NOTHING_BACK: GoodsBackByBillNo = new Map()

/** An exchange after which the customer has to pay has a debt of its own, and settles none. */
export const RETURNS = {
  sales_orders: {
    returns: 'sales_exchanges',
    credited: 'MAX(0, -r.net_amount)',
    refunded: 'MAX(0, -r.paid_amount)',
  },
  purchase_orders: { returns: 'purchase_returns', credited: 'r.total_amount', refunded: '0' },
} as const

/** Up to now unless an end is given. Who returns goods names the version of the document that they saw. */
export async function readGoodsBack(
  database: Database,
  table: keyof typeof RETURNS,
  tenantId: string,
  billNos: readonly string[],
  end?: Date,
): Promise<GoodsBackByBillNo> {
  if (billNos.length === 0) return NOTHING_BACK
  const { returns, credited, refunded } = RETURNS[table]
  const total = (yuan: string) => sqlSumUnitsFromCents(`SUM(${sqlRoundHalfUpCents(yuan)})`)
  const rows = await fetchSqlRows<GoodsBack & { readonly billNo: string }>(
    database,
    `SELECT o.bill_no AS billNo, ${total(credited)} AS creditedAmount,
       ${total(refunded)} AS refundedAmount
     FROM ${returns} r CROSS JOIN ${table} o ON o.id = r.original_order_id
     WHERE r.tenant_id = ? AND r.is_latest = 1 AND r.is_deleted = 0
       AND ${businessDocumentStateSql('r')} ${end ? `AND r.bill_date <= ${end.getTime()}` : ''}
       AND +o.bill_no IN (SELECT value FROM json_each(?)) GROUP BY o.bill_no`,
    [tenantId, JSON.stringify(billNos)],
  )
  return new Map(rows.map(({ billNo, ...goods }) => [billNo, goods]))
}
