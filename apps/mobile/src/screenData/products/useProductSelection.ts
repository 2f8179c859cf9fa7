/** What the screen offers on which several products are picked for a document. */

import { useCallback, useMemo } from 'react'
import { catchError, defer, of } from 'rxjs'
import { policyOf } from '../../cart/policies/policies'
import type { ProductSelectionPreset } from '../../cart/policies/productSelection'
import type { CartScene } from '../../cart/scenes'
import { useDatabase } from '../../database/DatabaseProvider'
import { createLogger } from '../../log/logger'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useProductCategories } from './useProductCategories'
import { useRecommendedProducts } from './useRecommendations'

/** What the screen is opened with: the kind of the document, and its partner. */
export interface ProductSelectionParams {
  readonly scene: CartScene
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
  readonly customerId?: string | undefined
  readonly customerName?: string | undefined
}

export interface ProductSelectionRequest {
  /**
   * Decides the preset, and with it the shelf, the way a supplier's catalogue is read and whether
   * the recommendation is on by default.
   */
  readonly scene: CartScene
  /** As the user has chosen on this screen. */
  readonly filters: { readonly supplierId?: string | undefined }
  /** Otherwise the scene decides. */
  readonly enableAiRecommendation?: boolean | undefined
}

export interface ProductRecommendation {
  readonly title: string
  readonly products: readonly SearchProduct[]
  readonly badgeCount: number
}

/** Null for what doesn't narrow the selection. */
interface SupplierCatalogue {
  /**
   * Null keeps all categories, while an empty set keeps none, since the filter asks `has` for each
   * id.
   */
  readonly categoryIds: ReadonlySet<string | null> | null
  readonly productBusinessIds: readonly string[] | null
}

const log = createLogger('ProductSelection')
/**
 * Stands for no narrowing in three cases: no supplier to look up, a read that failed, and the
 * initial value before the first answer.
 */
const EVERYTHING: SupplierCatalogue = { categoryIds: null, productBusinessIds: null }

export function useProductSelectionNavigation({
  scene,
  supplierId,
  supplierName,
  customerId,
  customerName,
}: ProductSelectionParams) {
  // The five values are dependencies one by one, so the callback stays the same when the caller
  // passes a new params object with equal contents.
  const getSelectionParams = useCallback(
    (): ProductSelectionParams => ({ scene, supplierId, supplierName, customerId, customerName }),
    [scene, supplierId, supplierName, customerId, customerName],
  )
  return { getSelectionParams }
}

export function useProductSelectionData({
  scene,
  filters: { supplierId },
  enableAiRecommendation,
}: ProductSelectionRequest) {
  // The scene alone picks the preset; the two hooks below and the shelf take their modes from it.
  const { productSelection: preset } = policyOf(scene)
  const { categoryIds, productBusinessIds } = useSupplierCatalogue(preset, supplierId)
  const { categories, loading: categoriesLoading } = useProductCategories()
  const { aiRecommendation: shelf } = preset
  const { products, isLoading: aiLoading } = useRecommendedProducts({
    mode: shelf.mode,
    // What sells and what lies too long is the same whoever has delivered it.
    supplierId: shelf.mode === 'restock' ? supplierId : undefined,
    enabled: enableAiRecommendation ?? preset.defaultEnableAiRecommendation,
  })
  // The memo keeps one array as long as the mode and the products are the same. Of three products
  // with one inactive, `restock` offers two and `slowmove` all three.
  const offered = useMemo(
    () =>
      // Goods that are off sale can only go back to who delivered them.
      shelf.mode === 'slowmove' ? products : products.filter(({ status }) => status === 'active'),
    [shelf.mode, products],
  )
  // The badge counts what is left after the status filter, so five recommended products with one
  // inactive give 4. Mode `none` gives null, not an empty shelf.
  const aiRecommendation: ProductRecommendation | null =
    shelf.mode === 'none'
      ? null
      : { title: shelf.title, products: offered, badgeCount: offered.length }
  // Categories are narrowed here, but the product ids are only handed on for the caller to apply.
  // Depending on the load mode, at most one of the two is set.
  return {
    selectionMode: 'multiple' as const,
    categories: categoryIds ? categories.filter(({ id }) => categoryIds.has(id)) : categories,
    categoriesLoading,
    aiRecommendation,
    aiLoading,
    supplierProductBusinessIds: productBusinessIds,
  }
}

function useSupplierCatalogue(
  { supplierCatalogLoadMode: mode, useAllCategories }: ProductSelectionPreset,
  chosenSupplierId: string | undefined,
): SupplierCatalogue {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // A preset that shows all categories has no use for a supplier's category ids, so the supplier
  // is dropped and nothing is read. In the other mode the supplier still counts, even with
  // `useAllCategories`, because there it narrows products.
  const supplierId = useAllCategories && mode === 'categoryIds' ? undefined : chosenSupplierId
  const { value } = useObservable(
    () => {
      // An undefined or empty supplier id ends here without touching the database.
      if (!supplierId) return of(EVERYTHING)
      const catalogue = new ProductSearchService(database, tenantId)
      // `defer` starts the read on subscription and turns a rejected promise into a stream error,
      // which `catchError` can then answer. The read gives one answer per subscription and doesn't
      // follow later changes of the tables.
      return defer(() => readSupplierCatalogue(catalogue, supplierId, mode)).pipe(
        catchError((error: unknown) => {
          log.warn('The catalogue of a supplier could not be read', error)
          // A failed read widens the choice to everything, so the user can still pick products.
          // The error goes to the log alone and isn't returned to the screen.
          return of(EVERYTHING)
        }),
      )
    },
    [database, tenantId, supplierId, mode],
    EVERYTHING,
  )
  return value
}

async function readSupplierCatalogue(
  catalogue: ProductSearchService,
  supplierId: string,
  mode: ProductSelectionPreset['supplierCatalogLoadMode'],
): Promise<SupplierCatalogue> {
  // Each mode fills one field and leaves the other null through the spread of `EVERYTHING`. Any
  // mode but `categoryIds` reads product ids.
  if (mode === 'categoryIds') {
    const categoryIds = await catalogue.getSupplierProductCategoryIds(supplierId)
    return { ...EVERYTHING, categoryIds }
  }
  const ids = await catalogue.getSupplierProductBusinessIds(supplierId)
  return { ...EVERYTHING, productBusinessIds: [...ids] }
}
