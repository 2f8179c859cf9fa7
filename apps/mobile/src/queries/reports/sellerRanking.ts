/** The products that went best or hardly at all in a time, each with what is left of it. */

import type { Database } from '@nozbe/watermelondb'
import type { ReportPeriod } from './readers'
import { readSlowMovers, readTopSellers } from './recommendations'
import {
  attachSpuInventoryTotals,
  enrichProductIdentifiers,
  getSalesOfProducts,
} from './salesRanking'
import type { SalesMetric } from './spuGroups'

export interface RankedProduct {
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName?: string | undefined
  readonly quantity: number
  readonly salesAmount: number
  readonly inventory: number
}

/**
 * Unlike in a sales scope the shop is required here, since what is left is counted in one shop.
 */
interface ShopScope extends ReportPeriod {
  readonly tenantId: string
  readonly shopId: string
}

export async function readTopSellerRanking(
  database: Database,
  scope: ShopScope,
  metric: SalesMetric,
  limit?: number,
): Promise<readonly RankedProduct[]> {
  const products = await readTopSellers(database, scope, limit, metric)
  // The stock is replaced by that of all the product's SKUs, so sizes that did not sell count as
  // well.
  return attachSpuInventoryTotals(database, products, scope.tenantId, scope.shopId)
}

export async function readSlowSellerRanking(
  database: Database,
  scope: ShopScope,
  limit?: number,
): Promise<readonly RankedProduct[]> {
  const { tenantId, shopId, startDate, endDate } = scope
  const soldIn = { startDate, endDate }
  const ids = await readSlowMovers(database, { tenantId, shopId, soldIn, limit })
  // Products without a sale are missing from this answer, and among slow ones they are to be
  // expected; the map below turns them into zeros.
  const sales = await getSalesOfProducts(database, scope, ids)
  const sold = new Map(sales.map((product) => [product.productBusinessId, product]))
  // Going through the ids, not the sales, keeps the order of the slow movers and loses none of
  // them. The empty code and the zero stock only hold the place until the two steps below.
  const products = ids.map((productBusinessId) => ({
    productBusinessId,
    productCode: '',
    inventory: 0,
    quantity: sold.get(productBusinessId)?.quantity ?? 0,
    salesAmount: sold.get(productBusinessId)?.salesAmount ?? 0,
  }))
  const named = await enrichProductIdentifiers(database, tenantId, products)
  // A product without SKUs keeps the 0 from above.
  return attachSpuInventoryTotals(database, named, tenantId, shopId)
}
