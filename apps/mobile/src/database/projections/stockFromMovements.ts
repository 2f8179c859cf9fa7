/** Stock straight from the ledger, for when the projection isn't ready or must not be trusted. */

import {
  calculateBatchInOutStock,
  type StockMovement as MovementOfStock,
} from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import type { StockMovement } from '../models'
import { fetchByTenantAndFieldChunks, uniqueNonEmptyStrings } from '../queries/chunks'
import { groupBy } from './groupBy'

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
  movements: readonly MovementOfStock[],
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
  const movements = await fetchMovements(database, tenantId, ids, [Q.where('shop_id', shopId)])
  return currentQuantities(ids, movements)
}

/** By shop, those in which one of the SKUs has moved. */
export async function fetchSkuQuantitiesFromMovementsGroupedByShop(
  database: Database,
  tenantId: string,
  skuBusinessIds: readonly string[],
): Promise<Readonly<Record<string, SkuQuantities>>> {
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  if (tenantId === '') return {}
  const movements = await fetchMovements(database, tenantId, ids)
  const shops = groupBy(movements, (movement) => movement.shopId)
  return Object.fromEntries([...shops].map(([id, moved]) => [id, currentQuantities(ids, moved)]))
}

export function groupSkuIdsByProduct(
  skus: readonly { readonly businessId: string; readonly productBusinessId: string }[],
): Readonly<Record<string, readonly string[]>> {
  const products = groupBy(skus, (sku) => sku.productBusinessId)
  return Object.fromEntries(
    [...products].map(([id, skusOfProduct]) => [id, skusOfProduct.map((sku) => sku.businessId)]),
  )
}

function fetchMovements(
  database: Database,
  tenantId: string,
  skuBusinessIds: readonly string[],
  clauses: readonly Q.Clause[] = [],
): Promise<readonly StockMovement[]> {
  const live = [Q.where('is_deleted', false), ...clauses]
  return fetchByTenantAndFieldChunks(
    database,
    'stock_movements',
    tenantId,
    'sku_business_id',
    skuBusinessIds,
    live,
  )
}

function currentQuantities(
  skuBusinessIds: readonly string[],
  movements: readonly MovementOfStock[],
): SkuQuantities {
  const stockBySku = calculateBatchInOutStock(movements, skuBusinessIds)
  return Object.fromEntries(Object.entries(stockBySku).map(([id, { current }]) => [id, current]))
}
