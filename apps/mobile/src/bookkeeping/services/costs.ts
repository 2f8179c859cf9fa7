/** What a piece costs where stock changes without a price of its own: its SKU's cost, else the product's. */

import { firstExplicitCatalogPrice } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import type { ListedValues } from '../../database/queries/chunks'
import { fetchLiveVersions } from '../../database/queries/versionedRows'
import { fetchLatestSkuRecordsByBusinessIds } from '../lineSnapshots'

export interface StockWriteCostPolicyService {
  /** By SKU. One without a cost is missing. */
  readPieceCosts(
    tenantId: string,
    skuBusinessIds: ListedValues,
  ): Promise<ReadonlyMap<string, number>>
}

/**
 * Makes two reads however many SKUs are asked for: the SKUs first, then the products they belong
 * to.
 */
export function createStockWriteCostPolicyService(database: Database): StockWriteCostPolicyService {
  return {
    async readPieceCosts(tenantId, skuBusinessIds) {
      const skus = await fetchLatestSkuRecordsByBusinessIds(database, tenantId, skuBusinessIds)
      const productIds = skus.map(({ productBusinessId }) => productBusinessId)
      const products = await fetchLiveVersions(
        database,
        'products',
        tenantId,
        'business_id',
        productIds,
      )
      // Keyed by business id, which is what a SKU refers to its product by, and not by the id of a
      // row.
      const productCosts = new Map(products.map((row) => [row.businessId, row.costPrice]))
      return new Map(
        skus.flatMap(({ businessId, productBusinessId, costPrice }) => {
          // The SKU's own cost comes first in the call, so the product's cost only fills in where
          // the SKU has none.
          const cost = firstExplicitCatalogPrice(costPrice, productCosts.get(productBusinessId))
          // Only null leaves the SKU out. Callers have to handle a missing key, as no cost of 0 is
          // put in its place.
          return cost === null ? [] : [[businessId, cost]]
        }),
      )
    },
  }
}
