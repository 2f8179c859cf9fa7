/**
 * What one customer bought, or one supplier delivered, added up within SQLite: all sales without a name are those of
 * one customer, and there are tens of thousands of them.
 */

import { sqlNetShares } from '@corvane/shared/ledger'
import { sqliteRoundHalfUpCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import type { PurchaseScope } from '../reports/purchaseSlices'
import { activeHeaderWhere, type SalesScope } from '../reports/salesScopeSql'

/** Of one product, either delivered or brought back. Amounts in cents. */
export interface TradedGoods {
  readonly productBusinessId: string
  readonly productCode: string
  readonly isReturned: 0 | 1
  /** Above 0, whichever way the goods went. */
  readonly quantity: number
  readonly cents: number
  /** Less its share of discounts, and below 0 for what was brought back. */
  readonly netCents: number
  /** Joined by ",", and repeated where a document has several lines. */
  readonly billNos: string
}

export interface TradedSums {
  readonly discountCents: number
  readonly netCents: number
}

interface DocumentKind {
  readonly headers: string
  /** What the partner paid in the end, and what was taken off before. */
  readonly net: string
  readonly discount: string
  /** Whose lines bear no part of a discount: shares are dear to reckon, and most sales need none. */
  readonly isPlain: string
  readonly lines: readonly (readonly [table: string, isReturned: 0 | 1])[]
}

const DOCUMENT_KINDS = {
  customer: [
    {
      headers: 'sales_orders',
      net: 'h.final_amount',
      discount: 'h.discount_amount',
      isPlain: 'h.final_amount IS h.total_amount',
      lines: [['sales_order_details', 0]],
    },
    {
      headers: 'sales_exchanges',
      net: 'h.net_amount',
      discount: 'h.discount_amount',
      isPlain: 'false',
      lines: [
        ['sales_exchange_out_details', 0],
        ['sales_exchange_return_details', 1],
      ],
    },
  ],
  supplier: [
    {
      headers: 'purchase_orders',
      net: 'h.final_amount',
      discount: 'h.discount_amount',
      isPlain: 'h.final_amount IS h.total_amount',
      lines: [['purchase_order_details', 0]],
    },
    {
      headers: 'purchase_returns',
      net: '-h.total_amount',
      discount: '0',
      isPlain: 'true',
      lines: [['purchase_return_details', 1]],
    },
  ],
} as const satisfies Record<string, readonly DocumentKind[]>

export function readTradedGoods(
  database: Database,
  partnerType: keyof typeof DOCUMENT_KINDS,
  scope: SalesScope & PurchaseScope,
): Promise<{ readonly goods: readonly TradedGoods[]; readonly sums: readonly TradedSums[] }> {
  const { sql: where, params } = activeHeaderWhere('h', scope)
  const kinds: readonly DocumentKind[] = DOCUMENT_KINDS[partnerType]
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const goods = await fetchSqlRows<TradedGoods>(
      database,
      `SELECT productBusinessId, MAX(productCode) AS productCode, returned AS isReturned,
         SUM(quantity) AS quantity, SUM(cents) AS cents, SUM(share) AS netCents,
         GROUP_CONCAT(billNo) AS billNos
       FROM (${kinds.map((kind) => sharesSql(kind, where)).join(' UNION ALL ')})
       GROUP BY productBusinessId, returned`,
      kinds.flatMap(({ lines }) => [...lines, ...lines].flatMap(() => params)),
    )
    const sums = await fetchSqlRows<TradedSums>(
      database,
      kinds.map((kind) => sumsSql(kind, where)).join(' UNION ALL '),
      kinds.flatMap(() => params),
    )
    return { goods, sums }
  })
}

/** How many documents these goods are on, and when the newest of them were written. */
export async function readNewestTrades(
  database: Database,
  partnerType: keyof typeof DOCUMENT_KINDS,
  scope: SalesScope & PurchaseScope,
  limit: number,
): Promise<{ readonly count: number; readonly billDates: readonly number[] }> {
  const { sql: where, params } = activeHeaderWhere('h', scope)
  const headers = DOCUMENT_KINDS[partnerType].map(
    (kind) => `SELECT h.bill_date AS billDate FROM ${kind.headers} h WHERE ${where}`,
  )
  const newest = await fetchSqlRows<{ readonly billDate: number; readonly count: number }>(
    database,
    `SELECT billDate, COUNT(*) OVER () AS count FROM (${headers.join(' UNION ALL ')})
     ORDER BY billDate DESC LIMIT ?`,
    [...headers.flatMap(() => params), limit],
  )
  return { count: newest[0]?.count ?? 0, billDates: newest.map(({ billDate }) => billDate) }
}

function sharesSql(kind: DocumentKind, where: string): string {
  const columns = 'productBusinessId, productCode, billNo, quantity, cents, returned'
  const plain = linesSql(kind, `${where} AND ${kind.isPlain}`)
  const reduced = linesSql(kind, `${where} AND NOT (${kind.isPlain})`)
  return `SELECT ${columns}, cents * (1 - 2 * returned) AS share FROM (${plain})
    UNION ALL SELECT ${columns}, share FROM (${sqlNetShares(reduced)})`
}

function linesSql({ headers, net, lines }: DocumentKind, where: string): string {
  return lines
    .map(
      ([table, isReturned]) => `
        SELECT d.product_business_id AS productBusinessId, d.product_code AS productCode,
          d.bill_no AS billNo, d.quantity, ${sqliteRoundHalfUpCents('d.amount')} AS cents,
          ${sqliteRoundHalfUpCents(net)} AS netCents, h.rowid AS bill, ${isReturned} AS returned,
          d.sort_order AS place, d.rowid AS line
        FROM ${headers} h CROSS JOIN ${table} d ON d.bill_no = h.bill_no
          AND +d.tenant_id = h.tenant_id AND +d.is_latest = 1 AND +d.is_deleted = 0
        WHERE ${where}`,
    )
    .join(' UNION ALL ')
}

function sumsSql({ headers, net, discount }: DocumentKind, where: string): string {
  return `SELECT COALESCE(SUM(${sqliteRoundHalfUpCents(discount)}), 0) AS discountCents,
      COALESCE(SUM(${sqliteRoundHalfUpCents(net)}), 0) AS netCents
    FROM ${headers} h WHERE ${where}`
}
