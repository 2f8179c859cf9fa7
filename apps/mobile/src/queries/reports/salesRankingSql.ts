/** Ranks what was sold within SQLite: a year sells more SKUs than a phone has room for. */

import { sqlLineTotalCostCents, sqlNetShares } from '@corvane/shared/ledger'
import { sqliteRoundHalfUpCents, sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { SqlFragment } from '../documents/listSql'
import {
  activeHeaderWhere,
  SALES_DETAIL_TABLE_BY_FAMILY,
  SALES_HEADER_TABLE_BY_FAMILY,
  type SalesFamily,
  type SalesScope,
} from './salesScopeSql'
import type { SalesMetric } from './spuGroups'

/**
 * One row for each SKU and variant. Amounts are in units again, although all adding before was
 * done in cents.
 */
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

/**
 * Builds one statement in steps: gather the lines, total one figure, keep the best, then read the
 * remaining figures for those alone. The result has no order, so the caller has to rank it.
 */
export function buildSalesRankingSql(
  scope: SalesScope,
  { metric = 'quantity', limit, of, productBusinessIds }: RankingCut,
): SqlFragment {
  const { sql: inScope, params: ofScope } = activeHeaderWhere('h', scope)
  const orders = `${linesSql('order')} WHERE ${inScope}`
  // IS NOT also works with NULL: an order with a final amount but no total goes this way too. Only
  // orders whose two amounts differ need their difference shared out over the lines; the others
  // can use the line amounts directly.
  const reducedOrders = `${orders} AND h.final_amount IS NOT h.total_amount`
  const exchanges = `${linesSql('out')} WHERE ${inScope} UNION ALL ${linesSql('return')} WHERE ${inScope}`
  // A metric unknown at run time falls back to quantity, just as rankSales does, so the cut and
  // the later order agree.
  const figure = FIGURES[metric] ?? FIGURES.quantity
  // Named products go before a limit. Otherwise the offset points at the last one wanted: a limit
  // of 3 skips 2 and takes the third figure as the bar. With fewer rows than that there is no bar
  // and each is compared with itself, so all pass. A limit of 0 still reads the leaders, and the
  // caller's slice drops them.
  const cut = productBusinessIds
    ? { sql: OF_PRODUCTS, params: [JSON.stringify(productBusinessIds)] }
    : limit === undefined
      ? { sql: '', params: [] }
      : { sql: FIRST[of], params: [Math.max(0, limit - 1)] }
  // Pieces can be ranked without the money, which takes half as long again.
  const countsMoneyLater = metric === 'quantity' && limit !== undefined
  // The columns must stand in the order of the "sold" list. An order has nothing handed out or
  // taken back in exchange, hence the two zeros. The NULLs for code, SKU and document are filled
  // at the end from the line's rowid.
  const fromOrders = (money: string, lines: string) =>
    `SELECT ${GOODS}, ${money}, 0, 0, line, NULL, NULL, NULL FROM (${lines})`
  // When money comes later, both amounts stay NULL here and "shares" works them out for the chosen
  // bills. It takes all lines of such a bill, not just the best ones, since the share of one line
  // depends on the others.
  const soldInOrders = countsMoneyLater
    ? fromOrders('NULL, NULL', orders)
    : `${fromOrders('cents, costCents', `${orders} AND h.final_amount IS h.total_amount`)}
      UNION ALL ${fromOrders('share, costCents', sqlNetShares(reducedOrders))}`
  // Sorted with each line, so only where it is asked for.
  const product = of === 'products' ? ', MAX(productBusinessId) AS productBusinessId' : ''
  // Parameters are bound by position, so their list must follow the question marks from top to
  // bottom: tenant, orders once or twice, exchanges out and back, the cut, then the shares. For a
  // tenant and shop, quantity with a limit takes 1 + 2 + 4 + 1 + 2 = 10. Variants are compared
  // with IS because they are NULL for products with several SKUs, and "=" would lose those rows.
  return {
    sql: `WITH singles AS MATERIALIZED (
        SELECT business_id FROM products
        WHERE tenant_id = ? AND spec_mode = 'single' AND is_latest = 1 AND is_deleted = 0
      ),
      sold (${FIGURES_OF_LINE}, line, productCode, sku, documentKey) AS MATERIALIZED (
        ${soldInOrders}
        UNION ALL
        SELECT skuBusinessId, productBusinessId, variant, quantity * (1 - 2 * returned), share,
          costCents * (1 - 2 * returned), quantity * (1 - returned), quantity * returned,
          NULL, productCode, sku, documentKey
        FROM (${sqlNetShares(exchanges)})
      ),
      totals AS MATERIALIZED (
        SELECT skuBusinessId, variant, ${figure} AS figure${product}
        FROM sold GROUP BY skuBusinessId, variant
      ),
      best AS MATERIALIZED (SELECT * FROM totals ${cut.sql}),
      -- All else is read and added up for these alone.
      bestSold AS MATERIALIZED (
        SELECT sold.* FROM sold
          CROSS JOIN best ON best.skuBusinessId = sold.skuBusinessId AND best.variant IS sold.variant
      ),
      shares AS MATERIALIZED (
        SELECT line, share FROM (${sqlNetShares(`${reducedOrders} AND h.bill_no IN (
          SELECT bill_no FROM bestSold CROSS JOIN sales_order_details ON rowid = line WHERE salesCents IS NULL
        )`)})
      )
      SELECT skuBusinessId, MAX(productBusinessId) AS productBusinessId, SUM(sold.quantity) AS quantity,
        SUM(outQuantity) AS outQuantity, SUM(returnQuantity) AS returnQuantity,
        ${sqlSumUnitsFromCents(SALES_CENTS)} AS salesAmount,
        ${sqlSumUnitsFromCents(`(${SALES_CENTS} - ${COST_CENTS})`)} AS profit,
        MAX(COALESCE(sold.productCode, d.product_code)) AS productCode,
        MAX(COALESCE(sold.sku, d.sku)) AS sku,
        GROUP_CONCAT(COALESCE(sold.documentKey, d.bill_no)) AS documentKeys
      FROM bestSold sold
        LEFT JOIN shares ON shares.line = sold.line
        LEFT JOIN sales_order_details d ON d.rowid = sold.line
      GROUP BY skuBusinessId, variant`,
    params: [
      scope.tenantId,
      ...(countsMoneyLater ? ofScope : [...ofScope, ...ofScope]),
      ...ofScope,
      ...ofScope,
      ...cut.params,
      ...ofScope,
    ],
  }
}

/** With the figure of the last one that is wanted all that reach it are found; SQLite need not sort the rest. */
const FIRST: Readonly<Record<RankingCut['of'], string>> = {
  SKUs: `
    WHERE figure >= COALESCE(
      (SELECT figure FROM totals ORDER BY figure DESC LIMIT 1 OFFSET ?), figure
    )`,
  products: `
    WHERE productBusinessId IN (
      SELECT productBusinessId FROM totals GROUP BY productBusinessId
      HAVING SUM(figure) >= COALESCE((
        SELECT SUM(figure) AS ofProduct FROM totals GROUP BY productBusinessId
        ORDER BY ofProduct DESC LIMIT 1 OFFSET ?
      ), SUM(figure))
    )`,
}

/**
 * The ids travel as one JSON text, so the statement has a single parameter however many there are.
 */
const OF_PRODUCTS = 'WHERE productBusinessId IN (SELECT value FROM json_each(?))'

/**
 * These pieces expect the detail table to be called "d", both where lines are gathered and in the
 * last SELECT.
 */
const AMOUNT_OF_LINE = sqliteRoundHalfUpCents('d.amount')
const COST_OF_LINE = sqlLineTotalCostCents('d', sqliteRoundHalfUpCents)
/**
 * The first amount known counts: the one already worked out, then the share of a reduced order,
 * then the line's own amount for an order that was not reduced.
 */
const SALES_CENTS = `SUM(COALESCE(salesCents, share, ${AMOUNT_OF_LINE}))`
const COST_CENTS = `SUM(COALESCE(costCents, ${COST_OF_LINE}))`
const GOODS = 'skuBusinessId, productBusinessId, variant, quantity'
const FIGURES_OF_LINE = `${GOODS}, salesCents, costCents, outQuantity, returnQuantity`

/** The lines of orders or exchanges. A product with a single SKU is told apart by what stands on them. */
function linesSql(family: SalesFamily): string {
  const isOrder = family === 'order'
  // The variant is NULL unless the product has a single SKU, and GROUP BY puts NULLs together, so
  // other products get one row for each SKU. Trimming makes " 蓝 " and "蓝" one variant. Orders
  // leave out code, SKU and bill number, which are read later for the best alone. CROSS JOIN makes
  // SQLite start from the headers, and the "+" keeps it from choosing an index on those columns.
  return `
    SELECT d.sku_business_id AS skuBusinessId, d.product_business_id AS productBusinessId,
      CASE WHEN d.product_business_id IN singles
        THEN TRIM(d.color_name) || '__' || TRIM(d.size_name) END AS variant,
      d.quantity, ${AMOUNT_OF_LINE} AS cents,
      ${COST_OF_LINE} AS costCents,
      ${sqliteRoundHalfUpCents(isOrder ? 'h.final_amount' : 'h.net_amount')} AS netCents,
      h.rowid AS bill, ${family === 'return' ? 1 : 0} AS returned, d.sort_order AS place, d.rowid AS line
      ${isOrder ? '' : ', d.product_code AS productCode, d.sku, d.bill_no AS documentKey'}
    FROM ${SALES_HEADER_TABLE_BY_FAMILY[family]} h
      CROSS JOIN ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d ON d.bill_no = h.bill_no
        AND +d.tenant_id = h.tenant_id AND +d.is_latest = 1 AND +d.is_deleted = 0`
}

/**
 * Amount and profit need the cents of each line in "sold", which is why only quantity can put the
 * money off. These figures only choose rows; the ones shown are added up again.
 */
const FIGURES: Readonly<Record<SalesMetric, string>> = {
  quantity: 'SUM(quantity)',
  amount: 'SUM(salesCents)',
  profit: 'SUM(salesCents) - SUM(costCents)',
}
