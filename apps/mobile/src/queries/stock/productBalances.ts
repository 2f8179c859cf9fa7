/**
 * The stock of each product in a shop, as rows for other statements to read: those of the projection, or while
 * that isn't ready the same rows made from the ledger.
 */

import { sqlSumUnitsFromCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { MOVED } from '../../database/projections/liveStockSql'
import type { SqlFragment } from '../documents/listSql'
import { fetchInventoryProjectionReadiness } from './balances'

export interface ShopOfTenant {
  readonly tenantId: string
  readonly shopId: string
}

/**
 * To be written after FROM. Columns: product_business_id, category_id, status, product_created_at,
 * total_quantity, total_in_quantity, total_out_quantity.
 */
export async function productBalancesSql(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
  /** Without them all products of the shop. */
  productBusinessIds?: readonly string[],
): Promise<SqlFragment> {
  const { useProjectionTable } = await fetchInventoryProjectionReadiness(database, tenantId)
  const products = productBusinessIds ? [JSON.stringify(productBusinessIds)] : []
  if (useProjectionTable) {
    const isWanted = productBusinessIds
      ? 'AND product_business_id IN (SELECT value FROM json_each(?))'
      : ''
    return {
      sql: `(SELECT * FROM product_inventory_balances WHERE tenant_id = ? AND shop_id = ? ${isWanted})`,
      params: [tenantId, shopId, ...products],
    }
  }
  return {
    sql: `(SELECT p.business_id AS product_business_id, NULLIF(p.category_id, '') AS category_id,
        p.status, p.created_at AS product_created_at,
        ${sqlSumUnitsFromCents('(SUM(in_cents) - SUM(out_cents))')} AS total_quantity,
        ${sqlSumUnitsFromCents('SUM(in_cents)')} AS total_in_quantity,
        ${sqlSumUnitsFromCents('SUM(out_cents)')} AS total_out_quantity
      FROM (${productBusinessIds ? MOVED_OF_PRODUCTS : MOVED_IN_SHOP}) moved
      CROSS JOIN product_skus s ON s.business_id = moved.sku
      CROSS JOIN products p ON p.business_id = s.product_business_id AND +p.tenant_id = s.tenant_id
        AND +p.is_latest = 1 AND +p.is_deleted = 0
      WHERE +s.tenant_id = ? AND +s.is_latest = 1 AND +s.is_deleted = 0
      GROUP BY p.business_id)`,
    params: [tenantId, shopId, ...products, tenantId],
  }
}

const SUMS = `m.sku_business_id AS sku, SUM(${MOVED.inCents}) AS in_cents,
  SUM(${MOVED.outCents}) AS out_cents FROM stock_movements m`

// A "+" keeps SQLite from entering the ledger by that column.
const MOVED_IN_SHOP = `SELECT ${SUMS}
  WHERE +m.tenant_id = ? AND m.shop_id = ? AND +m.is_deleted = 0 GROUP BY m.sku_business_id`

const MOVED_OF_PRODUCTS = `SELECT ${SUMS}
  WHERE m.tenant_id = ? AND m.shop_id = ? AND +m.is_deleted = 0 AND m.sku_business_id IN (
    SELECT business_id FROM product_skus WHERE product_business_id IN (SELECT value FROM json_each(?))
  ) GROUP BY m.sku_business_id`
