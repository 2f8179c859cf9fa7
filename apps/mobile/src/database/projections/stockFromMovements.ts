/** Stock straight from the ledger, for when the projection isn't ready or must not be trusted. */

import {
  calculateBatchInOutStock,
  inOutStockFromCents,
  type StockMovement,
} from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { uniqueNonEmptyStrings } from '../queries/chunks'
import { MOVED } from './liveStockSql'
import { fetchSqlRows, readRowNumber, readRowString } from './projectionRows'

export interface SkuMovementQuantities {
  readonly quantity: number
  readonly totalInQuantity: number
  readonly totalOutQuantity: number
}

/** Pieces by SKU business id. */
export type SkuQuantities = Readonly<Record<string, number>>

/** Goods that came and went again leave no stock, but they did move. */
export function hasMovementActivity(quantities: SkuMovementQuantities): boolean {
  const { quantity, totalInQuantity, totalOutQuantity } = quantities
  return quantity !== 0 || totalInQuantity !== 0 || totalOutQuantity !== 0
}

/** Only SKUs that moved are in the answer. */
export function buildSkuQuantitiesFromMovements(
  skuBusinessIds: readonly string[],
  movements: readonly StockMovement[],
): Readonly<Record<string, SkuMovementQuantities>> {
  const stockBySku = calculateBatchInOutStock(movements, skuBusinessIds)
  const quantities = Object.entries(stockBySku).map(([skuBusinessId, stock]) => {
    const { current: quantity, totalIn: totalInQuantity, totalOut: totalOutQuantity } = stock
    return [skuBusinessId, { quantity, totalInQuantity, totalOutQuantity }] as const
  })
  return Object.fromEntries(quantities.filter(([, moved]) => hasMovementActivity(moved)))
}

/** Every SKU asked for has a quantity; without a shop there is no answer. */
export async function fetchSkuQuantitiesFromMovements(
  database: Database,
  tenantId: string,
  shopId: string,
  skuBusinessIds: readonly string[],
): Promise<SkuQuantities> {
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  if (tenantId === '' || shopId === '') return {}
  const sums = await fetchSums(database, tenantId, ids)
  return quantitiesOf(
    ids,
    sums.filter((sum) => sum.shopId === shopId),
  )
}

/** By shop, those in which one of the SKUs has moved. */
export async function fetchSkuQuantitiesFromMovementsGroupedByShop(
  database: Database,
  tenantId: string,
  skuBusinessIds: readonly string[],
): Promise<Readonly<Record<string, SkuQuantities>>> {
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  const shops = groupBy(await fetchSums(database, tenantId, ids), ({ shopId }) => shopId)
  return Object.fromEntries([...shops].map(([id, sums]) => [id, quantitiesOf(ids, sums)]))
}

export function groupSkuIdsByProduct(
  skus: readonly { readonly businessId: string; readonly productBusinessId: string }[],
): Readonly<Record<string, readonly string[]>> {
  const products = groupBy(skus, (sku) => sku.productBusinessId)
  return Object.fromEntries(
    [...products].map(([id, skusOfProduct]) => [id, skusOfProduct.map((sku) => sku.businessId)]),
  )
}

interface StockSum {
  readonly shopId: string
  readonly skuBusinessId: string
  readonly quantity: number
}

/** Added up by SQLite: what sells every day has moved a hundred thousand times, too often for a record of each. */
async function fetchSums(
  database: Database,
  tenantId: string,
  skuBusinessIds: readonly string[],
): Promise<readonly StockSum[]> {
  const rows = await fetchSqlRows(database, SUMS_SQL, [tenantId, JSON.stringify(skuBusinessIds)])
  return rows.map((row) => ({
    shopId: readRowString(row, 'shopId'),
    skuBusinessId: readRowString(row, 'skuBusinessId'),
    quantity: inOutStockFromCents({
      inCents: readRowNumber(row, 'inCents'),
      outCents: readRowNumber(row, 'outCents'),
    }).current,
  }))
}

/** Values: tenant, list of SKUs. */
const SUMS_SQL = `
  SELECT m.shop_id AS shopId, m.sku_business_id AS skuBusinessId,
    SUM(${MOVED.inCents}) AS inCents, SUM(${MOVED.outCents}) AS outCents
  FROM stock_movements m
  WHERE m.tenant_id = ? AND m.sku_business_id IN (SELECT value FROM json_each(?)) AND +m.is_deleted = 0
  GROUP BY m.shop_id, m.sku_business_id`

function quantitiesOf(ids: readonly string[], sums: readonly StockSum[]): SkuQuantities {
  const quantities = new Map(sums.map(({ skuBusinessId, quantity }) => [skuBusinessId, quantity]))
  return Object.fromEntries(ids.map((id) => [id, quantities.get(id) ?? 0]))
}
