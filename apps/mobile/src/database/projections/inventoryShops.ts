/** In which shops products have stock to count: moved there, or still with a balance. */

import { SQLITE_ONE_OF_CHUNK_SIZE } from '../queries/chunkClauses'
import { uniqueNonEmptyStrings } from '../queries/chunks'
import { readRowString, type SqlRow } from './projectionRows'
import { uniqueStrings } from './unique'

export interface SqlQuery {
  readonly sql: string
  readonly params: readonly string[]
}

/**
 * A pair of product and shop, which the query returns once however many movements or balances
 * point to it.
 */
export interface ProductShopScope {
  readonly productBusinessId: string
  readonly shopId: string
}

/** Null without products to look for. */
export function buildProductShopScopesSql(
  tenantId: string,
  productBusinessIds: readonly string[],
): SqlQuery | null {
  // Empty and repeated ids go first, so the limit below applies to the ids that are really looked
  // up.
  const ids = uniqueNonEmptyStrings(productBusinessIds)
  if (ids.length === 0) return null
  // Too many ids are refused and not split here, since one query is all that can be returned.
  if (ids.length > SQLITE_ONE_OF_CHUNK_SIZE) {
    throw new Error(
      `buildProductShopScopesSql: ${ids.length} ids exceed one chunk (${SQLITE_ONE_OF_CHUNK_SIZE}); chunk first`,
    )
  }
  const listed = ids.map(() => '?').join(', ')
  // The plus before the tenant keeps SQLite from choosing an index by tenant, which leaves the one
  // by product to narrow the rows.
  const balancesOf = (table: string) =>
    `SELECT product_business_id AS productBusinessId, shop_id AS shopId FROM ${table}
    WHERE +tenant_id = ? AND product_business_id IN (${listed})`
  // Movements count through live SKUs, but a balance counts even if its SKU is gone, so leftovers
  // are found too. UNION also removes pairs that occur twice.
  const sql = `
    SELECT s.product_business_id AS productBusinessId, m.shop_id AS shopId
    FROM product_skus s
    JOIN stock_movements m
      ON m.tenant_id = s.tenant_id AND m.sku_business_id = s.business_id AND m.is_deleted = 0
    WHERE +s.tenant_id = ? AND +s.is_latest = 1 AND +s.is_deleted = 0
    AND s.product_business_id IN (${listed})
    UNION ${balancesOf('sku_inventory_balances')}
    UNION ${balancesOf('product_inventory_balances')}`
  // Each of the three SELECTs takes the tenant and then the ids. For two ids that makes nine
  // values.
  const params = [tenantId, ...ids]
  return { sql, params: [...params, ...params, ...params] }
}

/**
 * Takes in each shop of the tenant without regard to products, so movements of SKUs that are gone
 * count here too.
 */
export function buildProjectionShopIdsSql(tenantId: string): SqlQuery {
  const sql = [
    'SELECT shop_id AS shopId FROM stock_movements WHERE tenant_id = ? AND is_deleted = 0',
    'SELECT shop_id AS shopId FROM sku_inventory_balances WHERE tenant_id = ?',
    'SELECT shop_id AS shopId FROM product_inventory_balances WHERE tenant_id = ?',
  ].join('\nUNION ')
  return { sql, params: [tenantId, tenantId, tenantId] }
}

/**
 * Columns are read under either spelling, and a row without a product or a shop is dropped, as it
 * names no place to count.
 */
export function readProductShopScopeRows(rows: readonly SqlRow[]): readonly ProductShopScope[] {
  return rows
    .map((row) => ({
      productBusinessId: readRowString(row, 'productBusinessId', 'product_business_id'),
      shopId: readShopId(row),
    }))
    .filter(({ productBusinessId, shopId }) => productBusinessId && shopId)
}

/**
 * UNION has removed repeated shops already, but rows from elsewhere may still hold them.
 */
export function readShopIdRows(rows: readonly SqlRow[]): readonly string[] {
  return uniqueStrings(rows.map(readShopId).filter(Boolean))
}

function readShopId(row: SqlRow): string {
  return readRowString(row, 'shopId', 'shop_id')
}
