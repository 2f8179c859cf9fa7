/**
 * Ranks what was sold within SQLite: a year sells more SKUs than a phone has room for. The discount of an
 * order is spread over its lines as `allocateSalesReportAmounts` does it; exchanges, which are few, come
 * with the shares that it gave them.
 */

import { sqliteRoundHalfUpCents } from '@corvane/shared/money'
import type { SqlFragment } from '../documents/listSql'
import { activeHeaderWhere, type SalesScope } from './salesScopeSql'
import type { SalesMetric } from './spuGroups'

/** A line with its share of the document. */
export type SharedLine = readonly [
  skuBusinessId: string,
  productBusinessId: string,
  productCode: string,
  sku: string,
  colorName: string,
  sizeName: string,
  quantity: number,
  salesCents: number,
  costCents: number,
  outQuantity: number,
  returnQuantity: number,
  documentKey: string,
]

export interface RankedSales {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly sku: string
  readonly quantity: number
  readonly outQuantity: number
  readonly returnQuantity: number
  readonly salesAmount: number
  readonly profit: number
  /** Joined by ",". */
  readonly documentKeys: string
}

export interface RankingCut {
  readonly metric?: SalesMetric | undefined
  /** All that equal the last one come too: their codes decide later. */
  readonly limit?: number | undefined
  /** Of products all SKUs come. */
  readonly of: 'SKUs' | 'products'
  /** Only these, however they sold. */
  readonly productBusinessIds?: readonly string[] | undefined
}

export function buildSalesRankingSql(
  scope: SalesScope,
  exchangeLines: readonly SharedLine[],
  { metric = 'quantity', limit, of, productBusinessIds }: RankingCut,
): SqlFragment {
  const orders = activeHeaderWhere('h', scope)
  const figure = FIGURES[metric] ?? FIGURES.quantity
  const cut = productBusinessIds
    ? { sql: OF_PRODUCTS, params: [JSON.stringify(productBusinessIds)] }
    : limit === undefined
      ? { sql: '', params: [] }
      : { sql: FIRST[of](figure), params: [Math.max(0, limit - 1)] }
  return {
    sql: `WITH singles AS (
        SELECT business_id FROM products
        WHERE tenant_id = ? AND spec_mode = 'single' AND is_latest = 1 AND is_deleted = 0
      ),
      -- Read from text, each of their fields would cost as much as all of them.
      exchanged AS MATERIALIZED (SELECT jsonb(value) AS fields FROM json_each(?)),
      sold (${FIGURES_OF_LINE}, line, productCode, sku, documentKey) AS MATERIALIZED (
        SELECT ${GOODS}, cents, costCents, 0, 0, line, NULL, NULL, NULL
        FROM (${ORDER_LINES} WHERE ${orders.sql} AND h.final_amount IS h.total_amount)
        UNION ALL
        SELECT ${GOODS}, cents - (${dueSql('passed')} - ${dueSql('passed - weight')}), costCents, 0, 0,
          line, NULL, NULL, NULL
        FROM (
          SELECT *, total - netCents AS discount, MAX(CASE WHEN top > 0 THEN cents ELSE 1 END, 0) AS weight,
            CASE WHEN top > 0 THEN allPriced ELSE allLines END AS allWeight,
            CASE WHEN top > 0 THEN pricedSoFar ELSE linesSoFar END AS passed
          FROM (
            SELECT *, MAX(cents) OVER whole AS top, SUM(cents) OVER whole AS total,
              SUM(MAX(cents, 0)) OVER whole AS allPriced, COUNT(*) OVER whole AS allLines,
              SUM(MAX(cents, 0)) OVER soFar AS pricedSoFar, COUNT(*) OVER soFar AS linesSoFar
            FROM (${ORDER_LINES} WHERE ${orders.sql} AND h.final_amount IS NOT h.total_amount)
            -- In one order for both, so that SQLite sorts once.
            WINDOW whole AS (PARTITION BY bill ORDER BY place, line
                ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING),
              soFar AS (PARTITION BY bill ORDER BY place, line ROWS UNBOUNDED PRECEDING)
          )
        )
        UNION ALL
        SELECT fields ->> 0, fields ->> 1, ${variantSql('fields ->> 1', 'fields ->> 4', 'fields ->> 5')},
          fields ->> 6, fields ->> 7, fields ->> 8, fields ->> 9, fields ->> 10,
          NULL, fields ->> 2, fields ->> 3, fields ->> 11
        FROM exchanged
      ),
      totals AS MATERIALIZED (
        SELECT skuBusinessId, variant, MAX(productBusinessId) AS productBusinessId,
          SUM(quantity) AS quantity, SUM(outQuantity) AS outQuantity,
          SUM(returnQuantity) AS returnQuantity, SUM(salesCents) / 100.0 AS salesAmount,
          (SUM(salesCents) - SUM(costCents)) / 100.0 AS profit
        FROM sold GROUP BY skuBusinessId, variant
      ),
      best AS MATERIALIZED (SELECT * FROM totals ${cut.sql})
      -- Texts are read for these alone.
      SELECT best.*, MAX(COALESCE(sold.productCode, d.product_code)) AS productCode,
        MAX(COALESCE(sold.sku, d.sku)) AS sku,
        GROUP_CONCAT(COALESCE(sold.documentKey, d.bill_no)) AS documentKeys
      FROM sold
        CROSS JOIN best ON best.skuBusinessId = sold.skuBusinessId AND best.variant IS sold.variant
        LEFT JOIN sales_order_details d ON d.rowid = sold.line
      GROUP BY best.skuBusinessId, best.variant`,
    params: [
      scope.tenantId,
      JSON.stringify(exchangeLines),
      ...orders.params,
      ...orders.params,
      ...cut.params,
    ],
  }
}

/** With the figure of the last one that is wanted all that reach it are found; SQLite need not sort the rest. */
const FIRST: Readonly<Record<RankingCut['of'], (figure: string) => string>> = {
  SKUs: (figure) => `
    WHERE ${figure} >= COALESCE(
      (SELECT ${figure} FROM totals ORDER BY ${figure} DESC LIMIT 1 OFFSET ?), ${figure}
    )`,
  products: (figure) => `
    WHERE productBusinessId IN (
      SELECT productBusinessId FROM totals GROUP BY productBusinessId
      HAVING SUM(${figure}) >= COALESCE((
        SELECT SUM(${figure}) AS figure FROM totals GROUP BY productBusinessId
        ORDER BY figure DESC LIMIT 1 OFFSET ?
      ), SUM(${figure}))
    )`,
}

const OF_PRODUCTS = 'WHERE productBusinessId IN (SELECT value FROM json_each(?))'

const GOODS = 'skuBusinessId, productBusinessId, variant, quantity'
const FIGURES_OF_LINE = `${GOODS}, salesCents, costCents, outQuantity, returnQuantity`

/** A product with a single SKU is told apart by what stands on its lines. */
function variantSql(productBusinessId: string, colorName: string, sizeName: string): string {
  return `CASE WHEN ${productBusinessId} IN singles THEN TRIM(${colorName}) || '__' || TRIM(${sizeName}) END`
}

/** Lines of old documents have only the cost of a piece. */
const ORDER_LINES = `
  SELECT d.sku_business_id AS skuBusinessId, d.product_business_id AS productBusinessId,
    ${variantSql('d.product_business_id', 'd.color_name', 'd.size_name')} AS variant,
    d.quantity, ${sqliteRoundHalfUpCents('d.amount')} AS cents,
    CASE WHEN d.total_cost IS NULL
      THEN ${sqliteRoundHalfUpCents('(COALESCE(d.unit_cost_snapshot, 0) * d.quantity)')}
      ELSE ${sqliteRoundHalfUpCents('d.total_cost')} END AS costCents,
    ${sqliteRoundHalfUpCents('h.final_amount')} AS netCents, h.rowid AS bill,
    d.rowid AS line, d.sort_order AS place
  FROM sales_orders h CROSS JOIN sales_order_details d ON d.bill_no = h.bill_no
    AND +d.tenant_id = h.tenant_id AND +d.is_latest = 1 AND +d.is_deleted = 0`

const FIGURES: Readonly<Record<SalesMetric, string>> = {
  quantity: 'quantity',
  amount: 'salesAmount',
  profit: 'profit',
}

/** The part of an order's discount that is due when lines of this weight have passed, in whole cents. */
function dueSql(weight: string): string {
  const due = `(discount * ((${weight}) * 1.0 / allWeight) + 0.5)`
  return `(CAST(${due} AS INTEGER) - (${due} < CAST(${due} AS INTEGER)))`
}
