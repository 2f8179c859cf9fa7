/** Brings sales drafts that were stored by early versions into the present form. */

import {
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type MatrixPricingState,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import type { CartItem } from '../line'
import { pricingStateFromMatrix } from '../purchaseDraft/matrixPricing'
import { productGridOf } from './productGrid'
import type { SalesNewProductDraft, SalesProductCatalogDraft } from './record'

type DraftLine = Pick<CartItem, 'skuState' | 'salesNewProductDraft'>

/**
 * Returned as it is and shared by all lines without a draft, so a caller has to copy it before
 * changing anything.
 */
const EMPTY: SalesProductCatalogDraft = {
  spuCostPrice: null,
  spuRetailPrice: null,
  retailManuallyEdited: false,
  singleOpeningQuantity: 0,
  pricing: null,
  pricingStash: null,
}

/** An early draft knew a retail price, but neither cost nor stock. */
export function normalizeSalesProductCatalogDraft({
  skuState,
  salesNewProductDraft: draft,
}: DraftLine): SalesProductCatalogDraft {
  if (!draft) return EMPTY
  // A draft in the present form is handed back itself, not a copy, and its older fields are no
  // longer consulted.
  if (draft.catalogDraft) return draft.catalogDraft
  // Only a missing price counts as unstated: a stored 0 sets `retailManuallyEdited` to true.
  const retailPrice = draft.archiveRetailPrice ?? null
  return {
    ...EMPTY,
    spuRetailPrice: retailPrice,
    retailManuallyEdited: retailPrice !== null,
    pricing: gridOf(skuState, retailPrice),
    pricingStash: gridOf(draft.matrixStash, retailPrice),
  }
}

/** The pieces that the shop already has of a new product. */
export function projectSalesDraftOpeningQuantity(
  draft: SalesNewProductDraft | undefined,
  specMode: SpecMode,
): number {
  // Without a catalogue draft the answer is 0. Otherwise a plain product uses its own number, with
  // negatives raised to 0, and one with colours and sizes the sum of its grid.
  const { singleOpeningQuantity = 0, pricing } = draft?.catalogDraft ?? {}
  if (specMode === 'single') return Math.max(0, singleOpeningQuantity)
  return pricing ? calculateSkuStateQuantity(pricing.matrix) : 0
}

/**
 * Moves the old stashes to the line's `specEditStash` and builds the draft anew field by field,
 * which leaves the early fields behind. A second run finds no stashes and keeps what the first one
 * put there.
 */
export function normalizeSalesDraftCartItem(line: CartItem): CartItem {
  const draft = line.salesNewProductDraft
  if (!draft) return line
  const { productBusinessId, productCode, categoryId, barcode, description, images } = draft
  const { isPackPrice, packRatio, packUnitName } = draft
  const { matrixStash, singleQuantityStash: singleQuantity } = draft
  const matrix = isMatrixSkuState(matrixStash) ? matrixStash : undefined
  // A stashed quantity of 0 counts as well; only when both are missing does the line keep its own
  // stash.
  const hasStash = matrix !== undefined || singleQuantity !== undefined
  return {
    ...line,
    specEditStash: hasStash ? { matrix, singleQuantity } : line.specEditStash,
    salesNewProductDraft: {
      productBusinessId,
      productCode,
      catalogDraft: normalizeSalesProductCatalogDraft(line),
      categoryId,
      barcode,
      description,
      images,
      isPackPrice,
      packRatio,
      packUnitName,
    },
  }
}

function gridOf(
  skuState: SkuState | undefined,
  retailPrice: number | null,
): MatrixPricingState | null {
  // A plain product has no grid to price.
  if (!isMatrixSkuState(skuState)) return null
  return pricingStateFromMatrix(productGridOf(skuState), { costPrice: null, retailPrice })
}
