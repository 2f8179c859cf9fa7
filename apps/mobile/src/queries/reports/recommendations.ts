/** Which products to show first: what sells, what lies too long, and what a supplier should bring again. */

import { DAY_MS, INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowString } from '../../database/projections/projectionRows'
import type { SearchProduct } from '../products/searchProduct'
import { ProductSearchService } from '../search/ProductSearchService'
import { productBalancesSql, type ShopOfTenant } from '../stock/productBalances'
import type { ReportPeriod } from './readers'
import { getProductSalesRanking } from './salesRanking'
import {
  detailWhere,
  SALES_DETAIL_TABLE_BY_FAMILY,
  SALES_FAMILIES,
  type SalesFamily,
  type SalesScope,
} from './salesScopeSql'
import type { SalesMetric } from './spuGroups'

/**
 * Both recommendation reads take this request. Without a supplierId, or with an empty one, goods
 * of every supplier are looked at, and limit falls back to DEFAULT_LIMIT.
 */
export interface SupplierOfShop extends ShopOfTenant {
  readonly supplierId?: string | undefined
  readonly limit?: number | undefined
}

export interface PurchaseRestockService {
  readonly getRecommendations: (request: SupplierOfShop) => Promise<readonly SearchProduct[]>
}

/**
 * Serves twice: as the span in which sales are counted, and as the age a product needs before it
 * can be a slow mover.
 */
const RECENT_DAYS = 30
const DEFAULT_LIMIT = 50

export async function readTopSellers(
  database: Database,
  scope: SalesScope,
  limit = DEFAULT_LIMIT,
  metric: SalesMetric = 'quantity',
) {
  // One row more than asked, because the product that is filtered out below may take a place. With
  // limit 1 and 99 pieces sold under that code, the second row is the one returned.
  const products = await getProductSalesRanking(database, scope, metric, limit + 1)
  return (
    products
      .filter(({ productCode }) => productCode !== INVENTORY_SALE_PRODUCT_CODE)
      // In a quiet month goods that only came back are among the first, too.
      .filter(({ quantity }) => quantity > 0)
      .slice(0, limit)
  )
}

/**
 * In stock for a month or longer: those that sold least, and of these the greatest stock first. Sales are those of
 * the last month unless other days are given.
 */
export async function readSlowMovers(
  database: Database,
  request: SupplierOfShop & { readonly soldIn?: ReportPeriod | undefined },
  now = Date.now(),
): Promise<readonly string[]> {
  // A product without a balance row has NULL here, which fails the comparison, so it is no slow
  // mover. Returns lower soldQuantity, so goods that mostly came back are listed first.
  return readProductIds(database, request, now, {
    where: `balance.total_quantity > 0 AND balance.product_created_at < ${now - RECENT_DAYS * DAY_MS}`,
    orderBy: 'soldQuantity, balance.total_quantity DESC',
  })
}

/** The supplier's products on sale of which less is left than was sold in a month, the greatest gap first. */
export function createPurchaseRestockService(
  database: Database,
  now: () => number = Date.now,
): PurchaseRestockService {
  return {
    // The clock is read at each request, so a service that is kept for days still looks at the
    // last 30 days.
    async getRecommendations(request) {
      // SQLite lets WHERE use the alias soldQuantity. A missing balance counts as 0 left, so goods
      // that sold out without a balance row are still found; stock equal to the sales is enough
      // and leaves the product out.
      const ids = await readProductIds(database, request, now(), {
        where: "p.status != 'inactive' AND COALESCE(balance.total_quantity, 0) < soldQuantity",
        orderBy: 'soldQuantity - COALESCE(balance.total_quantity, 0) DESC',
      })
      const { tenantId, shopId } = request
      return new ProductSearchService(database, tenantId).searchByBusinessIds(ids, shopId)
    },
  }
}

/**
 * Runs the query that both lists share. where and orderBy go into the statement as text and may
 * name p, balance and soldQuantity, so they must be written in code and not come from input. They
 * have no placeholders; one in where would need its value between the supplier's and the limit.
 */
async function readProductIds(
  database: Database,
  request: SupplierOfShop & { readonly soldIn?: ReportPeriod | undefined },
  now: number,
  { where, orderBy }: { readonly where: string; readonly orderBy: string },
): Promise<readonly string[]> {
  const { tenantId, shopId, supplierId, limit = DEFAULT_LIMIT } = request
  // A given soldIn replaces the default period as a whole and isn't merged with it. The default
  // has a start but no end.
  const { soldIn = { startDate: new Date(now - RECENT_DAYS * DAY_MS) } } = request
  const balances = await productBalancesSql(database, { tenantId, shopId })
  const sold = SALES_FAMILIES.map((family) => soldSql(family, { tenantId, shopId, ...soldIn }))
  // The plus signs keep SQLite from using an index for those columns, which leaves supplier_id to
  // lead the lookup. The test for supplierId must be the same as the one in the parameters, or the
  // values after it shift by one.
  const isSupplied = supplierId
    ? `AND p.business_id IN (SELECT l.product_business_id FROM product_suppliers l
        WHERE +l.tenant_id = p.tenant_id AND l.supplier_id = ? AND +l.is_latest = 1 AND +l.is_deleted = 0)`
    : ''
  // The left joins keep products that have no stock row or no sales. UNION ALL matters, as UNION
  // would merge two lines of equal product and quantity into one. Parameters follow the order of
  // the placeholders in the text, and business_id settles ties so that LIMIT cuts at the same
  // place each time.
  const rows = await fetchSqlRows(
    database,
    `SELECT p.business_id AS id, COALESCE(sold.quantity, 0) AS soldQuantity
     FROM products p
     LEFT JOIN ${balances.sql} balance ON balance.product_business_id = p.business_id
     LEFT JOIN (
       SELECT id, SUM(quantity) AS quantity FROM (${sold.map(({ sql }) => sql).join(' UNION ALL ')})
       GROUP BY id
     ) sold ON sold.id = p.business_id
     WHERE p.tenant_id = ? AND p.is_latest = 1 AND p.is_deleted = 0 AND p.code != ? ${isSupplied}
       AND ${where}
     ORDER BY ${orderBy}, p.business_id LIMIT ?`,
    [
      ...balances.params,
      ...sold.flatMap(({ params }) => params),
      tenantId,
      INVENTORY_SALE_PRODUCT_CODE,
      ...(supplierId ? [supplierId] : []),
      limit,
    ],
  )
  return rows.map((row) => readRowString(row, 'id'))
}

function soldSql(family: SalesFamily, scope: SalesScope) {
  const { sql, params } = detailWhere(family, scope)
  // Return lines store positive quantities, so they are negated to be taken off in the sum: one
  // coat sold and one brought back make 1 - 1 = 0.
  const sign = family === 'return' ? '-' : ''
  return {
    sql: `SELECT d.product_business_id AS id, ${sign}d.quantity AS quantity
      FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d WHERE ${sql}`,
    params,
  }
}
