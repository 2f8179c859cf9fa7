/*
 * Ties a paged product search to React and adds the live stock of the loaded products. One page
 * store per mounted component holds the rows and reads its search through a ref, so operations
 * called later use the latest options. When the database, tenant, shop or options change, the
 * store is closed, opened again and refreshed from the top. The combined hook collects the ids of
 * the loaded products and follows their stock, so each further page widens what is followed.
 */
import { useEffect, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { useDatabase } from '../../database/DatabaseProvider'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import {
  type ProductSearchRequest,
  ProductSearchService,
} from '../../queries/search/ProductSearchService'
import type { ProductSearchFilters } from '../../queries/search/scope'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { createProductPages, type ProductPagesSource } from './productPages'
import {
  buildSortedProductIdsKey,
  createProductSummaries,
  initialProductInventorySummaryState,
} from './summaries'

export interface ProductListOptions extends Omit<ProductSearchRequest, 'cursor' | 'shopId'> {
  readonly filters?: ProductSearchFilters | undefined
}

const PAGE_SIZE = 50

/** The products of a search, page by page. */
export function useProducts(options: ProductListOptions = {}) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // The caller's `limit` becomes the size of a page; the rest of the options goes into each
  // search.
  const { filters, limit: pageSize = PAGE_SIZE, ...request } = options
  const latest = useLatestRef<ProductPagesSource>({
    pageSize,
    // With `only`, the search asks for one product under the same filters, so a product that no
    // longer meets them isn't found. That id replaces any `productBusinessIds` in the filters for
    // this search.
    search: ({ only, ...page }) =>
      new ProductSearchService(database, tenantId).search(
        { ...request, ...page, shopId },
        only ? { ...filters, productBusinessIds: [only] } : filters,
      ),
  })
  // The initialiser runs once, so the store and its operations keep their identity while the
  // component is mounted.
  const [pages] = useState(() => createProductPages(() => latest.current))
  // Callers may build the options anew at each drawing. As text they are compared by content, so
  // equal options don't start the search again.
  const searchKey = JSON.stringify([tenantId, shopId, options])
  // biome-ignore lint/correctness/useExhaustiveDependencies: another search begins at its top
  useEffect(() => {
    // The store is opened before its first refresh, and closed when the search changes or the
    // component goes.
    pages.open()
    void pages.refresh()
    return pages.close
  }, [pages, database, searchKey])
  // Opening and closing belong to the effect above and are kept from callers.
  const { state, open: _open, close: _close, ...operations } = pages
  return { ...useStore(state), ...operations }
}

/** The stock of these products in the shop of the user, as it changes. */
export function useProductInventorySummary(productBusinessIds: readonly string[]) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // Made once per database, tenant and shop, and then called with each new list of ids, so a
  // further page doesn't need a new follower.
  const follow = useMemo(
    () => createProductSummaries(database, { tenantId, shopId }),
    [database, tenantId, shopId],
  )
  const { value: inventoryState } = useObservable(
    () => follow(productBusinessIds),
    [follow, productBusinessIds.join()],
    initialProductInventorySummaryState(productBusinessIds),
  )
  return { inventoryState }
}

export function useProductListWithInventory(options?: ProductListOptions) {
  const {
    loading: productsLoading,
    error: productsError,
    refresh: refreshProducts,
    ...list
  } = useProducts(options)
  const { products } = list
  // Thousands may be loaded; most drawings bring no new ones.
  const ids = useMemo(
    () => uniqueNonEmptyStrings(products.map(({ productBusinessId }) => productBusinessId)),
    [products],
  )
  const productIdsKey = useMemo(() => buildSortedProductIdsKey(ids), [ids])
  const { inventoryState } = useProductInventorySummary(ids)
  return { ...list, productsLoading, productsError, refreshProducts, inventoryState, productIdsKey }
}
