/** The products that a sentence may mean, as the carts take them. */

import type { Database } from '@nozbe/watermelondb'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import {
  fetchVoiceProductIdentityBusinessIds,
  orderHardMatchesByRankedResults,
} from './productIdentity'

export interface SpokenProducts {
  readonly searchProducts: (identity: string) => Promise<readonly SearchProduct[]>
  readonly loadProduct: (productBusinessId: string) => Promise<SearchProduct | undefined>
}

const MOST_RANKED_PRODUCTS = 50

export function spokenProductsOf(
  database: Database,
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
): SpokenProducts {
  const catalogue = new ProductSearchService(database, tenantId)
  return {
    /** All that carry what was said, the likeliest first: the same question must find the same products again. */
    async searchProducts(identity) {
      const hits = await fetchVoiceProductIdentityBusinessIds(database, tenantId, 'sales', identity)
      if (hits.length < 2) return catalogue.searchByBusinessIds(hits, shopId)
      const ranked = await catalogue.search({
        keyword: identity,
        shopId,
        limit: MOST_RANKED_PRODUCTS,
        inputSource: 'voice',
        searchScene: 'sales',
      })
      const rankedIds = ranked.items.map(({ productBusinessId }) => productBusinessId)
      const ids = orderHardMatchesByRankedResults(hits, rankedIds)
      return catalogue.searchByBusinessIds(ids, shopId)
    },
    loadProduct: async (id) => (await catalogue.searchByBusinessIds([id], shopId))[0],
  }
}
