/** How the screen on which several products are picked at once fills itself for a scene. */

export interface ProductSelectionPreset {
  /** By what a supplier narrows the selection: the categories of its products, or the products. */
  readonly supplierCatalogLoadMode: 'categoryIds' | 'productBusinessIds'
  readonly useAllCategories: boolean
  readonly defaultEnableAiRecommendation: boolean
  readonly enableSpuSalesRanking: boolean
  readonly enableSlowMoving: boolean
  readonly enablePurchaseRecommendations: boolean
  readonly aiRecommendation:
    | { readonly mode: 'none' }
    | { readonly mode: 'topseller' | 'restock' | 'slowmove'; readonly title: string }
  /** "activeOnly" leaves out what was taken off sale. */
  readonly listingFilter: 'activeOnly' | 'any'
}

export const defaultProductSelection: ProductSelectionPreset = {
  supplierCatalogLoadMode: 'categoryIds',
  useAllCategories: false,
  defaultEnableAiRecommendation: false,
  enableSpuSalesRanking: false,
  enableSlowMoving: false,
  enablePurchaseRecommendations: false,
  aiRecommendation: { mode: 'none' },
  listingFilter: 'any',
}

export const salesProductSelection: ProductSelectionPreset = {
  ...defaultProductSelection,
  defaultEnableAiRecommendation: true,
  enableSpuSalesRanking: true,
  aiRecommendation: { mode: 'topseller', title: '畅销推荐' },
  listingFilter: 'activeOnly',
}

export const salesExchangeOutProductSelection: ProductSelectionPreset = {
  ...defaultProductSelection,
  listingFilter: 'activeOnly',
}

export const purchaseProductSelection: ProductSelectionPreset = {
  ...defaultProductSelection,
  supplierCatalogLoadMode: 'productBusinessIds',
  useAllCategories: true,
  enablePurchaseRecommendations: true,
  aiRecommendation: { mode: 'restock', title: '补货推荐' },
}

export const purchaseReturnProductSelection: ProductSelectionPreset = {
  ...defaultProductSelection,
  useAllCategories: true,
  enableSlowMoving: true,
  aiRecommendation: { mode: 'slowmove', title: '滞销推荐' },
}
