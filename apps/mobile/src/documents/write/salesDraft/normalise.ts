/** Brings sales drafts that were stored by early versions into the present form. */

import { isMatrixSkuState, type MatrixPricingState, type SkuState } from '@corvane/shared/catalog'
import type { CartItem } from '../../../cart/line'
import { pricingStateFromMatrix } from '../purchaseDraft/matrixPricing'
import { productGridOf } from './productGrid'
import type { SalesProductCatalogDraft } from './record'

/**
 * These two fields are enough to work out a catalog draft, so a caller needs no whole cart line.
 */
type DraftLine = Pick<CartItem, 'skuState' | 'salesNewProductDraft'>

/**
 * Lines without a draft get this very object, not a copy, so whoever receives it must not change
 * it in place.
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
  // A draft in the present form goes through untouched, so normalizing a line twice does no harm.
  if (draft.catalogDraft) return draft.catalogDraft
  // A price of 0 survives `??` and then counts as edited by hand; only a missing price gives null
  // and false.
  const retailPrice = draft.archiveRetailPrice ?? null
  return {
    ...EMPTY,
    spuRetailPrice: retailPrice,
    retailManuallyEdited: retailPrice !== null,
    pricing: gridOf(skuState, retailPrice),
    pricingStash: gridOf(draft.matrixStash, retailPrice),
  }
}

/**
 * Only the fields named here are carried over. The early price and stashes are left off the new
 * draft, since their content now lives in `catalogDraft` and `specEditStash`.
 */
export function normalizeSalesDraftCartItem(line: CartItem): CartItem {
  const draft = line.salesNewProductDraft
  if (!draft) return line
  const { productBusinessId, productCode, categoryId, barcode, description, images } = draft
  const { isPackPrice, packRatio, packUnitName } = draft
  const { matrixStash, singleQuantityStash: singleQuantity } = draft
  const matrix = matrixStash && isMatrixSkuState(matrixStash) ? matrixStash : undefined
  // Compared with undefined, so a stashed quantity of 0 still counts. With neither stash, as on a
  // second run, the line keeps the `specEditStash` it has.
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
  if (!skuState || !isMatrixSkuState(skuState)) return null
  return pricingStateFromMatrix(productGridOf(skuState), { costPrice: null, retailPrice })
}
