/** A product that a line of the purchase cart buys and that the catalogue doesn't have yet. */

import type { MatrixPricingState, MatrixSkuState, SpecMode } from '@corvane/shared/catalog'
import type { MediaReference } from '@corvane/shared/records'
import { pricingStateFromMatrix, reconcileProductDraftPricing } from './matrixPricing'

/** Prices are per piece and quantities in pieces, whatever the pack fields say. */
export interface PurchaseProductDraft {
  /** The product will be created under it. */
  readonly productBusinessId: string
  readonly productCode: string
  /** The line that the draft was read from; never stored. */
  readonly cartItemId?: string | undefined
  readonly specMode: SpecMode
  readonly spuCostPrice: number | null
  readonly spuRetailPrice: number | null
  /** Once the user has typed a retail price, none is suggested any more. */
  readonly retailManuallyEdited: boolean
  /** While the product is kept by colour and size. */
  readonly pricing: MatrixPricingState | null
  /** What `pricing` was before the product became one without colours and sizes. */
  readonly pricingStash: MatrixPricingState | null
  readonly meta: DraftProductMeta
  readonly supplierId?: string | undefined
  readonly isExpanded: boolean
  /** Pieces of a single-spec product; kept, too, while the colours and sizes are counted. */
  readonly lineQuantity: number
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
  readonly productIsPackPrice: boolean
}

/** What somebody typed about a product beside its code, its prices and its specs. */
export interface DraftProductMeta {
  readonly barcode?: string | undefined
  readonly description?: string | undefined
  readonly categoryId?: string | undefined
  readonly images?: readonly MediaReference[] | undefined
}

export function createEmptyPurchaseProductDraft({
  productBusinessId,
  productCode = '',
  spuCostPrice = null,
  spuRetailPrice = null,
  supplierId,
}: {
  readonly productBusinessId: string
  readonly productCode?: string | undefined
  readonly spuCostPrice?: number | null | undefined
  readonly spuRetailPrice?: number | null | undefined
  readonly supplierId?: string | undefined
}): PurchaseProductDraft {
  return {
    productBusinessId,
    productCode,
    specMode: 'single',
    spuCostPrice,
    spuRetailPrice,
    retailManuallyEdited: false,
    pricing: null,
    pricingStash: null,
    meta: {},
    supplierId,
    isExpanded: false,
    lineQuantity: 1,
    isPackPrice: false,
    packRatio: null,
    packUnitName: null,
    productIsPackPrice: false,
  }
}

/** The style's prices are those that the cells follow. */
export function applyPricingToDraft(
  draft: PurchaseProductDraft,
  pricing: MatrixPricingState,
): PurchaseProductDraft {
  return {
    ...draft,
    pricing,
    spuCostPrice: pricing.uniform.cost,
    spuRetailPrice: pricing.uniform.archiveRetail,
  }
}

export function draftUniformPrices(draft: PurchaseProductDraft): MatrixPricingState['uniform'] {
  return {
    cost: draft.pricing?.uniform.cost ?? draft.spuCostPrice,
    archiveRetail: draft.pricing?.uniform.archiveRetail ?? draft.spuRetailPrice,
  }
}

/** Every change of the colours and sizes ends here. */
export function reconcileDraftPricing(
  draft: PurchaseProductDraft,
  matrix: MatrixSkuState,
): PurchaseProductDraft {
  const { cost, archiveRetail } = draft.pricing?.uniform ?? draftUniformPrices(draft)
  const prices = { costPrice: cost, retailPrice: archiveRetail }
  const pricing = pricingStateFromMatrix(matrix, prices, draft.pricing?.overrides)
  return applyPricingToDraft(draft, reconcileProductDraftPricing(pricing))
}

export function wholePieces(quantity: number): number {
  return Number.isFinite(quantity) ? Math.max(0, Math.floor(quantity)) : 0
}
