/*
 * Puts together what the picking screen shows: rows, categories with their counts, and the state
 * of loading. The rows come either from the recommendation shelf or from a paged product list,
 * filtered by category or by supplier. When the whole catalogue is shown, selected products that
 * the loaded pages lack are read separately and merged in. A separate hook marks what a customer
 * has bought before.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { useMemo, useState } from 'react'
import { defer, map, of } from 'rxjs'
import { policyOf } from '../../cart/policies/policies'
import { productSearchPolicyOf } from '../../cart/policies/productSearch'
import type { CartScene } from '../../cart/scenes'
import { useDatabase } from '../../database/DatabaseProvider'
import { createPricingService } from '../../queries/partners/repurchase'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import {
  type CategoryProductCounts,
  deriveCategoryProductCounts,
} from '../../queries/stock/facetCube'
import {
  observeProductFacetCube$,
  queryInStockCategoryProductCounts,
} from '../../queries/stock/facets'
import { useObservable } from '../../queries/useObservable'
import {
  type ProductSelectionParams,
  useProductSelectionData,
} from '../../screenData/products/useProductSelection'
import { useProducts } from '../../screenData/products/useProducts'
import { useSessionShop } from '../../services/session/useSessionShop'
import type { Category } from '../../ui/choices/categories'
import type { SelectionMap } from './items'
import { mergePinnedSelectionProducts } from './pinnedRows'

/** The entry for what the shop should think of; its title says what that is. */
export const AI_RECOMMEND_ID = 'recommended'
const OF_SUPPLIER_ID = 'of-supplier'
const PAGE_SIZE = 60
/**
 * One shared empty array keeps its identity between renders, so the memos that depend on it aren't
 * computed again for nothing.
 */
const NO_ROWS: readonly SearchProduct[] = []

/** The products to pick from, in the category that the user has chosen. A search goes through all of them. */
export function useSelectionCatalogue({
  params: { scene, supplierId },
  keyword,
  inputSource,
  selections,
  forcedId,
}: {
  readonly params: ProductSelectionParams
  readonly keyword: string
  readonly inputSource: SearchInputSource
  readonly selections: SelectionMap
  readonly forcedId: string | undefined
}) {
  const [chosenId, setCategoryId] = useState('')
  const data = useProductSelectionData({
    scene,
    filters: { supplierId },
    enableAiRecommendation: true,
  })
  const { aiRecommendation: shelf, supplierProductBusinessIds: supplied } = data
  const isSearching = keyword.trim() !== ''
  // A search sets the chosen category aside without forgetting it: chosenId is kept, and applies
  // again once the keyword is cleared.
  const categoryId = isSearching ? '' : chosenId
  const isShelf = categoryId === AI_RECOMMEND_ID && shelf !== null
  const isOfSupplier = categoryId === OF_SUPPLIER_ID && supplied !== null
  const { searchScene, filters } = productSearchPolicyOf(scene)
  // The supplier's entry filters by product ids in place of a category, and the shelf by neither;
  // spreading false adds nothing. The list is asked for even while the shelf is shown, since a
  // hook can't be skipped, but its rows, error and paging are then held back.
  const list = useProducts({
    keyword,
    inputSource,
    limit: PAGE_SIZE,
    searchScene,
    preferredSupplierId: supplierId,
    filters: {
      hideSystemProduct: true,
      ...filters,
      ...(isOfSupplier && { productBusinessIds: supplied }),
      ...(!isShelf && !isOfSupplier && { categoryId }),
    },
  })
  const selected = useUnlistedRows(selections, list.products, categoryId === '')
  const products = useMemo(
    () =>
      isShelf
        ? shelf.products
        : mergePinnedSelectionProducts(list.products, selected, keyword, forcedId),
    [isShelf, shelf, list.products, selected, keyword, forcedId],
  )
  const counts = useCategoryCounts(scene)
  // The two special entries appear only if there is something in them. A category's count stays
  // undefined until the counts have arrived; after that, a category missing from them shows 0.
  const categories: readonly Category[] = [
    ...(shelf && shelf.badgeCount > 0
      ? [{ id: AI_RECOMMEND_ID, label: shelf.title, count: shelf.badgeCount }]
      : []),
    ...(supplied && supplied.length > 0 ? [{ id: OF_SUPPLIER_ID, label: '本供应商' }] : []),
    ...data.categories.map(({ id, name }) => ({
      id,
      label: name,
      count: counts && (counts.byCategoryId[id] ?? 0),
    })),
  ]
  return {
    products,
    categories,
    allCount: counts?.total,
    categoryId,
    setCategoryId,
    isLoading: isShelf ? data.aiLoading : list.loading,
    error: isShelf ? undefined : list.error,
    isLoadingMore: !isShelf && list.isLoadingMore,
    loadMore: isShelf ? doNothing : list.loadMore,
    refresh: list.refreshPreservingLoadedPages,
  }
}

function doNothing(): void {}

/** Undefined until they are counted. */
function useCategoryCounts(scene: CartScene): CategoryProductCounts | undefined {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // These two settings decide how counting is done: with onlyWithStock the in-stock query is run,
  // otherwise the counts are derived anew from each cube that is observed.
  const { status, onlyWithStock } = productSearchPolicyOf(scene).filters
  const { value } = useObservable<CategoryProductCounts | undefined>(
    () =>
      onlyWithStock
        ? defer(() => queryInStockCategoryProductCounts(database, { tenantId, shopId }))
        : observeProductFacetCube$(database, tenantId).pipe(
            map((cube) => deriveCategoryProductCounts(cube, status)),
          ),
    [database, tenantId, shopId, status, onlyWithStock],
    undefined,
  )
  return value
}

/**
 * What is in the cart may stand on a page of the catalogue that nobody has scrolled to. Only that is read, or each
 * tap would read all that was picked before.
 */
function useUnlistedRows(
  selections: SelectionMap,
  listed: readonly SearchProduct[],
  isWholeCatalogue: boolean,
): readonly SearchProduct[] {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const listedIds = new Set(listed.map(({ productBusinessId }) => productBusinessId))
  // Products already on a loaded page are left out, and inside a single category nothing is read
  // at all.
  const ids = isWholeCatalogue
    ? [...selections.keys()].filter((id) => id !== '' && !listedIds.has(id))
    : []
  // The ids are joined into a string because the array is a new one on every render; as a
  // dependency it would start the read again each time.
  const { value } = useObservable(
    () => {
      if (ids.length === 0) return of(NO_ROWS)
      const catalogue = new ProductSearchService(database, tenantId)
      return defer(() => catalogue.searchByBusinessIds(ids, shopId))
    },
    [database, tenantId, shopId, ids.join()],
    NO_ROWS,
  )
  // Drops rows whose product has left the selection, should the last result still hold them.
  return useMemo(
    () =>
      isWholeCatalogue
        ? value.filter(({ productBusinessId }) => selections.has(productBusinessId))
        : NO_ROWS,
    [value, selections, isWholeCatalogue],
  )
}

/** Which of the products the customer has bought before. */
export function useTradedProducts(
  scene: CartScene,
  customerId: string | undefined,
  products: readonly SearchProduct[],
): ReadonlySet<string> {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const isMarked = policyOf(scene).partnerQuote?.showTradedBadge === true
  const ids = products.map(({ productBusinessId }) => productBusinessId)
  const { value } = useObservable<ReadonlySet<string>>(
    () => {
      // Without a customer, a scene that shows the badge or any products, no query is made.
      if (!customerId || !isMarked || ids.length === 0) return of(NOTHING_TRADED)
      const question = { tenantId, shopId, customerId, productBusinessIds: ids }
      const pricing = createPricingService(database)
      // The cutoff is taken when the query is subscribed to, not when the component renders.
      return defer(() =>
        pricing.getCustomerRepurchaseMapAtTime({ ...question, cutoffTime: new Date() }),
      ).pipe(map((answers) => new Set(ids.filter((id) => answers.get(id)))))
    },
    [database, tenantId, shopId, customerId, isMarked, ids.join()],
    NOTHING_TRADED,
  )
  return value
}

/**
 * Shared for the same reason as NO_ROWS: a new set on each render would look like a change to
 * whoever receives it.
 */
const NOTHING_TRADED: ReadonlySet<string> = new Set()
