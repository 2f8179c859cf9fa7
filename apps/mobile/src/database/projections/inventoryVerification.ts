/** The stock projection must equal the stock ledger: the sums of both, and whether they agree. */

import { inOutStockFromCents } from '@corvane/shared/ledger'
import { MOVED } from './liveStockSql'
import { resolveStoredProductIdentity } from './productCodeIdentity'
import {
  projectionRowsRequireRebuild,
  readRowNumber,
  readRowString,
  type SqlRow,
} from './projectionRows'

/** The stock of one product in one shop. */
export interface InventoryProjectionAggregateRow {
  readonly shopId: string
  readonly productBusinessId: string
  readonly totalQuantity: number
  readonly totalInQuantity: number
  readonly totalOutQuantity: number
}

/** What a product's balances repeat of the product, so that stock lists can sort and filter by it. */
export interface LiveProduct {
  readonly businessId: string
  readonly code: string
  readonly categoryId: string | undefined
  readonly status: string
  readonly createdAtMs: number
}

export const INVENTORY_PROJECTION_AGGREGATE_TOLERANCE = 0.000001

// A "+" keeps SQLite from choosing an index by that column, which would tell few rows apart.

/** Values: tenant, tenant. */
export const INVENTORY_PROJECTION_EXPECTED_SQL = `
  SELECT m.shop_id AS shopId,
    s.product_business_id AS productBusinessId,
    SUM(${MOVED.inCents}) AS totalInCents,
    SUM(${MOVED.outCents}) AS totalOutCents
  FROM stock_movements m
  JOIN (
    SELECT business_id, MAX(product_business_id) AS product_business_id
    FROM product_skus
    WHERE tenant_id = ? AND +is_latest = 1 AND +is_deleted = 0
    GROUP BY business_id
  ) s ON s.business_id = m.sku_business_id
  WHERE m.tenant_id = ? AND m.is_deleted = 0
  GROUP BY m.shop_id, s.product_business_id
  HAVING totalInCents != 0 OR totalOutCents != 0`

/** Value: tenant. */
export const INVENTORY_PROJECTION_ACTUAL_SQL = `
  SELECT shop_id AS shopId,
    product_business_id AS productBusinessId,
    total_quantity AS totalQuantity,
    total_in_quantity AS totalInQuantity,
    total_out_quantity AS totalOutQuantity
  FROM product_inventory_balances
  WHERE tenant_id = ?`

/** Value: tenant. */
export const LIVE_PRODUCTS_SQL = `
  SELECT p.business_id AS businessId,
    p.code AS code,
    p.category_id AS categoryId,
    p.status AS status,
    p.created_at AS createdAt
  FROM products p
  WHERE p.tenant_id = ? AND p.is_latest = 1 AND p.is_deleted = 0`

/**
 * Expected rows must be those of live products (`keepRowsOfLiveProducts`): the others have no
 * balance, and no rebuild would give them one.
 */
export function inventoryProjectionRequiresRebuild(
  expectedRows: readonly InventoryProjectionAggregateRow[],
  actualRows: readonly InventoryProjectionAggregateRow[],
): boolean {
  return projectionRowsRequireRebuild(
    expectedRows,
    actualRows,
    inventoryAggregateKey,
    haveSameStock,
  )
}

/** A deleted product may leave live SKUs behind, whose movements the ledger's sums still hold. */
export function keepRowsOfLiveProducts<Row extends { readonly productBusinessId: string }>(
  rows: readonly Row[],
  liveProducts: Readonly<Record<string, LiveProduct>>,
): readonly Row[] {
  return rows.filter((row) => Object.hasOwn(liveProducts, row.productBusinessId))
}

export function inventoryAggregateKey(row: InventoryProjectionAggregateRow): string {
  return `${row.shopId}:${row.productBusinessId}`
}

export function mapInventoryProjectionExpectedRows(
  rows: readonly SqlRow[],
): readonly InventoryProjectionAggregateRow[] {
  return rows.map((row) => {
    const stock = readStock(row)
    return {
      shopId: readRowString(row, 'shopId', 'shop_id'),
      productBusinessId: readRowString(row, 'productBusinessId', 'product_business_id'),
      totalQuantity: stock.current,
      totalInQuantity: stock.totalIn,
      totalOutQuantity: stock.totalOut,
    }
  })
}

export function mapInventoryProjectionActualRows(
  rows: readonly SqlRow[],
): readonly InventoryProjectionAggregateRow[] {
  return rows.map((row) => ({
    shopId: readRowString(row, 'shopId', 'shop_id'),
    productBusinessId: readRowString(row, 'productBusinessId', 'product_business_id'),
    totalQuantity: readRowNumber(row, 'totalQuantity', 'total_quantity'),
    totalInQuantity: readRowNumber(row, 'totalInQuantity', 'total_in_quantity'),
    totalOutQuantity: readRowNumber(row, 'totalOutQuantity', 'total_out_quantity'),
  }))
}

/** By business id. */
export function mapLiveProducts(rows: readonly SqlRow[]): Readonly<Record<string, LiveProduct>> {
  const products = new Map<string, LiveProduct>()
  for (const row of rows) {
    const businessId = readRowString(row, 'businessId', 'business_id')
    if (businessId === '' || products.has(businessId)) continue
    products.set(businessId, {
      businessId,
      code: resolveStoredProductIdentity(row).code,
      categoryId: readRowString(row, 'categoryId', 'category_id') || undefined,
      status: readRowString(row, 'status'),
      createdAtMs: readRowNumber(row, 'createdAt', 'created_at'),
    })
  }
  return Object.fromEntries(products)
}

function readStock(row: SqlRow) {
  return inOutStockFromCents({
    inCents: readRowNumber(row, 'totalInCents', 'total_in_cents'),
    outCents: readRowNumber(row, 'totalOutCents', 'total_out_cents'),
  })
}

function haveSameStock(
  expected: InventoryProjectionAggregateRow,
  actual: InventoryProjectionAggregateRow,
): boolean {
  return (
    isSameQuantity(expected.totalQuantity, actual.totalQuantity) &&
    isSameQuantity(expected.totalInQuantity, actual.totalInQuantity) &&
    isSameQuantity(expected.totalOutQuantity, actual.totalOutQuantity)
  )
}

function isSameQuantity(one: number, other: number): boolean {
  return Math.abs(one - other) <= INVENTORY_PROJECTION_AGGREGATE_TOLERANCE
}
