/** A sales draft in the product editor, and what the editor hands back to the cart. */

import {
  allCells,
  type MatrixPricingState,
  type MatrixSkuState,
  resolveCellRetail,
  type SpecMode,
} from '@corvane/shared/catalog'
import { areCatalogPricesEqual, type StoredPrice } from '@corvane/shared/money'
import type { MediaReference } from '@corvane/shared/records'
import type { CartItem } from '../line'
import type { PurchaseProductDraft } from '../purchaseDraft/draft'
import { normalizeSalesProductCatalogDraft } from './normalise'
import { requireMatrix } from './productGrid'
import type { SalesNewProductDraft, SalesProductCatalogDraft } from './record'

/** Its quantities are the opening stock. */
export type ProductEditorDraft = Omit<PurchaseProductDraft, 'supplierId'>

/** Retail prices that were changed: only these go on to the prices of the sale. */
export interface SalesRetailPriceEdits {
  readonly single?: StoredPrice
  /**
   * Keyed by the cells of the edited matrix. A null says that the cell now has no retail price;
   * applySalesDraftRetailEdits skips such entries, so they change no price of the sale.
   */
  readonly byAllocationKey?: Readonly<Record<string, number | null>> | undefined
}

export interface SalesDraftHandoff {
  /**
   * buildSalesDraftHandoffCandidate compares this with the line and returns nothing when the two
   * differ.
   */
  readonly productBusinessId: string
  /** The line that was edited; missing for one that is to be added. */
  readonly cartItemId?: string | undefined
  readonly productCode: string
  readonly specMode: SpecMode
  /** Its cells count the opening stock. */
  readonly editedMatrix: MatrixSkuState
  /**
   * For a product without colours and sizes only `single` can be filled, otherwise only
   * `byAllocationKey`. It is empty when no retail price was changed.
   */
  readonly retailPriceEdits: SalesRetailPriceEdits
  readonly salesNewProductDraft: SalesNewProductDraft
}

export interface SalesDraftEditorSave
  extends Pick<SalesNewProductDraft, 'categoryId' | 'isPackPrice' | 'packRatio' | 'packUnitName'> {
  /** As the editor was opened. */
  readonly editorDraft: ProductEditorDraft
  readonly editedPricing: MatrixPricingState
  readonly specMode: SpecMode
  readonly code: string
  /** Without a price the draft keeps its own. */
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
  /**
   * When it is missing, the flag of the opened draft is kept.
   */
  readonly retailManuallyEdited?: boolean | undefined
  /** The opening stock of a product without colours and sizes. */
  readonly singleQuantity: number
  readonly barcode?: string | undefined
  readonly description?: string | undefined
  readonly images?: readonly MediaReference[] | undefined
}

/**
 * Returns nothing for a line that sells no new product. The catalogue part comes through the
 * normaliser, so a draft in the early form opens with its grid and retail price as well.
 */
export function salesCartItemToProductEditorDraft(line: CartItem): ProductEditorDraft | undefined {
  const draft = line.salesNewProductDraft
  if (!draft) return undefined
  const { categoryId, barcode, description, images, isPackPrice = false } = draft
  // The opening quantity is taken out of the spread because the editor's draft carries it as
  // `lineQuantity`, where a negative number becomes 0.
  const { singleOpeningQuantity, ...catalogDraft } = normalizeSalesProductCatalogDraft(line)
  return {
    ...catalogDraft,
    productBusinessId: draft.productBusinessId,
    productCode: draft.productCode,
    cartItemId: line.id,
    specMode: line.specMode,
    meta: { categoryId, barcode, description, images },
    isExpanded: line.isExpanded ?? line.specMode === 'multi',
    lineQuantity: Math.max(0, singleOpeningQuantity),
    isPackPrice,
    packRatio: draft.packRatio ?? null,
    packUnitName: draft.packUnitName ?? null,
    productIsPackPrice: isPackPrice,
  }
}

/**
 * Settles the prices first and then uses the same `pricing` for the retail comparison and for the
 * catalogue draft, so that the reported edits and the stored prices can't drift apart.
 */
export function buildSalesDraftHandoff(save: SalesDraftEditorSave): SalesDraftHandoff {
  const { editorDraft, editedPricing, specMode, code: productCode } = save
  const { productBusinessId, cartItemId } = editorDraft
  const editedMatrix = requireMatrix(editedPricing.matrix)
  // `??` falls back only for a missing price. An entered 0 counts: with 12 in the draft, 0 gives
  // 0, while null gives 12.
  const cost = save.costPrice ?? editorDraft.spuCostPrice
  const archiveRetail = save.retailPrice ?? editorDraft.spuRetailPrice
  // The matrix and its cell prices stay as edited; only the prices for the whole product are
  // replaced.
  const pricing = { ...editedPricing, uniform: { cost, archiveRetail } }
  return {
    productBusinessId,
    cartItemId,
    productCode,
    specMode,
    editedMatrix,
    retailPriceEdits: findRetailEdits(editorDraft, specMode, pricing),
    salesNewProductDraft: {
      productBusinessId,
      productCode,
      catalogDraft: catalogDraftOf(save, pricing),
      categoryId: save.categoryId,
      barcode: save.barcode?.trim() || undefined,
      description: save.description?.trim() || undefined,
      images: save.images,
      isPackPrice: save.isPackPrice,
      packRatio: save.packRatio,
      packUnitName: save.packUnitName,
    },
  }
}

/** Colours and sizes outlive a time in which the product has none. */
function catalogDraftOf(
  { editorDraft, specMode, singleQuantity, retailManuallyEdited }: SalesDraftEditorSave,
  pricing: MatrixPricingState,
): SalesProductCatalogDraft {
  const { colors, sizes } = pricing.matrix.catalog
  // One colour or one size is enough for the grid to be worth keeping.
  const hasAxes = colors.length > 0 || sizes.length > 0
  const before = editorDraft.pricingStash
  const common = {
    spuCostPrice: pricing.uniform.cost,
    spuRetailPrice: pricing.uniform.archiveRetail,
    retailManuallyEdited: retailManuallyEdited ?? editorDraft.retailManuallyEdited,
    singleOpeningQuantity: Math.max(0, singleQuantity),
  }
  // With colours and sizes the grid is live and the former stash is passed on untouched. Without
  // them `pricing` must be null, so the grid moves to the stash. If the edited grid is empty, the
  // former stash stays, or else the grid that the editor was opened with; otherwise a switch to a
  // plain product would lose it.
  return specMode === 'multi'
    ? { ...common, pricing, pricingStash: before }
    : {
        ...common,
        pricing: null,
        pricingStash: hasAxes ? pricing : (before ?? editorDraft.pricing),
      }
}

function findRetailEdits(
  { pricing, pricingStash, spuRetailPrice }: ProductEditorDraft,
  specMode: SpecMode,
  after: MatrixPricingState,
): SalesRetailPriceEdits {
  // A plain product has one retail price, so the cells are not looked at, even if the grid still
  // holds some.
  if (specMode === 'single') {
    const { archiveRetail } = after.uniform
    return areCatalogPricesEqual(archiveRetail, spuRetailPrice) ? {} : { single: archiveRetail }
  }
  // A product that was plain when the editor opened may have its grid in the stash. Comparing with
  // that keeps cells that merely come back from being reported as changed.
  const before = pricing ?? pricingStash
  const edits = allCells(after.matrix).flatMap(({ key, colorId, sizeId }) => {
    // Without any earlier grid, a cell is measured against the price of the whole product: with 50
    // there, a new cell at 50 is no edit and one at 60 is.
    const retailBefore = before ? resolveCellRetail(before, colorId, sizeId) : spuRetailPrice
    const retail = resolveCellRetail(after, colorId, sizeId)
    return areCatalogPricesEqual(retail, retailBefore) ? [] : [[key, retail ?? null] as const]
  })
  // No edits give an empty object, on which applySalesDraftRetailEdits returns before it writes
  // anything. A discount already agreed for this sale thus survives an edit that leaves retail
  // alone.
  return edits.length > 0 ? { byAllocationKey: Object.fromEntries(edits) } : {}
}
