/**
 * A line as its spec commands see it: it counts one quantity or its cells, and keeps what the other side
 * held. Written back, a line of stored goods stays what the catalogue says; a new product becomes what the
 * line has become.
 */

import {
  applyHistoryUnitPriceToAllocation,
  calculateSkuStateQuantity,
  createMatrixPricingState,
  createSingleSkuState,
  type DealSpecState,
  isMatrixSkuState,
  type MatrixPricingState,
  type MatrixSkuState,
  mapCells,
  matrixOfSpecState,
  type ProductDraftSpecCheck,
  reconcileMatrixPricingCatalog,
  type SkuAllocation,
  type SpecCellName,
  validateProductDraftSpecReadiness,
  validateProjectedProductDraftSpec,
} from '@corvane/shared/catalog'
import { type CartItem, ensureCartSkuState, isPurchaseNewProductDraft } from '../line'
import { applyPurchaseDraftToCartItem, purchaseDraftFromCartItem } from '../purchaseDraft/cartLine'
import { type PurchaseProductDraft, reconcileDraftPricing } from '../purchaseDraft/draft'
import { purchaseProductDraftReducer } from '../purchaseDraft/reducer'
import { productGridOf } from '../salesDraft/productGrid'
import type { SalesProductCatalogDraft } from '../salesDraft/record'
import { withoutSkuQuantityModeLocked, withSkuQuantityModeLocked } from './quantityLock'
import { resolveCartLineQuantityState } from './quantityState'

/**
 * Sources are tried in order. A new purchase product is read from its draft. Any other line reads
 * as multi only when it holds cells and its quantity comes from them. Everything else reads as
 * single, with any cells passed along as the other side, so a later write doesn't drop them.
 */
export function readDealSpecState(line: CartItem): DealSpecState {
  if (isPurchaseNewProductDraft(line)) return stateOfPurchaseDraft(purchaseDraftFromCartItem(line))
  const skuState = ensureCartSkuState(line)
  const { specEditStash, quantity } = line
  const matrix = isMatrixSkuState(skuState) ? skuState : undefined
  // The shape of `skuState` doesn't settle the mode: a line can hold cells while its outer
  // quantity is the one that counts.
  if (matrix && resolveCartLineQuantityState(line).quantitySource === 'matrix') {
    return { mode: 'multi', matrix, singleQuantityStash: specEditStash?.singleQuantity }
  }
  // Cells set aside earlier come before those still in `skuState`.
  return singleState(quantity, specEditStash?.matrix ?? matrix)
}

/** Stored goods keep their spec mode: those without colours that count some carry the lock instead. */
export function projectArchivedLineState(line: CartItem, state: DealSpecState): void {
  // This has to come first: it replaces `specEditStash` from `state`, and the last step below
  // edits that new stash.
  writeDealSpecState(line, state)
  if (state.mode === 'multi') {
    // `specMode` stays untouched here, so the lock is what marks a `single` line as counted by
    // cells. A `multi` line needs no such mark.
    if (line.specMode === 'single') line.customFields = withSkuQuantityModeLocked(line.customFields)
    return
  }
  line.customFields = withoutSkuQuantityModeLocked(line.customFields)
  // The partner may be another one when the cells come back.
  const matrix = line.specEditStash?.matrix
  // After a single write the stash holds nothing but the cells, so rebuilding it from the matrix
  // alone loses nothing.
  if (matrix) line.specEditStash = { matrix: mapCells(matrix, withoutHistory) }
}

/**
 * The reducer switches the mode on a draft read out of the line. Its result is spread first, so
 * the quantities and cells of `state` win over what the reducer left there. The finished draft is
 * then written back in one go.
 */
export function projectPurchaseState(line: CartItem, state: DealSpecState): void {
  const draft = purchaseProductDraftReducer(purchaseDraftFromCartItem(line), {
    type: 'SET_SPEC_MODE',
    specMode: state.mode,
  })
  applyPurchaseDraftToCartItem(
    line,
    state.mode === 'multi'
      ? {
          ...reconcileDraftPricing(draft, state.matrix),
          lineQuantity: state.singleQuantityStash ?? draft.lineQuantity,
        }
      : {
          ...draft,
          lineQuantity: state.singleQuantity,
          pricingStash: reconcileStash(draft, state.multiStash?.matrix),
        },
  )
}

/**
 * The product that will be created has the colours and sizes that are sold, and its own opening stock. The
 * line's prices follow in `recalcCartLinePricing`.
 */
export function projectSalesDraftState(line: CartItem, state: DealSpecState): void {
  // Unlike stored goods, the mode itself changes here, so no quantity lock is involved.
  line.specMode = state.mode
  writeDealSpecState(line, state)
  const draft = line.salesNewProductDraft
  if (!draft?.catalogDraft) return
  const { catalogDraft } = draft
  const { singleOpeningQuantity, pricing, pricingStash } = catalogDraft
  if (state.mode === 'single') {
    // A negative opening quantity counts as none: -3 gives an inventory of 0.
    line.inventory = Math.max(0, singleOpeningQuantity)
    // Cell prices are set aside, not dropped. When `pricing` is already null the earlier stash
    // stays, so projecting to single twice keeps it.
    const stashed = { ...catalogDraft, pricing: null, pricingStash: pricing ?? pricingStash }
    line.salesNewProductDraft = { ...draft, catalogDraft: stashed }
    return
  }
  // The inventory is summed over the catalogue's own cells after they have followed the sold
  // colours and sizes, not over the quantities being sold.
  const followed = catalogPricingOf(catalogDraft, state.matrix)
  line.inventory = calculateSkuStateQuantity(followed.matrix)
  // The cells come back with their prices, so the product does, too.
  const { cost: spuCostPrice, archiveRetail: spuRetailPrice } = followed.uniform
  // The line and the catalogue draft get the same retail price, both from the uniform prices of
  // the cells.
  line.retailPrice = spuRetailPrice
  const prices = { spuCostPrice, spuRetailPrice }
  const opened = { ...catalogDraft, ...prices, pricing: followed, pricingStash: null }
  line.salesNewProductDraft = { ...draft, catalogDraft: opened }
}

/** What the colour and the size with these ids are called, also while the line counts neither. */
export function resolveDealSpecAxisValueNames(
  line: CartItem,
  ids: { readonly axis1Id?: string | undefined; readonly axis2Id?: string | undefined },
): SpecCellName {
  const state = readDealSpecState(line)
  const matrix = matrixOfSpecState(state)
  return {
    axis1Value: matrix?.catalog.colors.find(({ id }) => id === ids.axis1Id)?.name,
    axis2Value: matrix?.catalog.sizes.find(({ id }) => id === ids.axis2Id)?.name,
  }
}

/** `requireSettled` asks whether the line can be submitted as it is. */
export function validateCartItemSpecState(
  line: CartItem,
  { requireSettled = false }: { readonly requireSettled?: boolean | undefined } = {},
): ProductDraftSpecCheck {
  // The order of these checks decides which code a caller sees: a contradictory quantity state is
  // reported before an unfinished one, and both before a draft that belongs to another product.
  const { quantitySource, canSubmit } = resolveCartLineQuantityState(line)
  if (quantitySource === 'invalid') return { ok: false, code: 'spec_mode_sku_state_mismatch' }
  if (requireSettled && !canSubmit) return { ok: false, code: 'matrix_required' }
  const { salesNewProductDraft: salesDraft, productBusinessId, productCode } = line
  // A line without a sales draft passes; with one, both the id and the code must agree.
  const isSameProduct =
    !salesDraft ||
    (salesDraft.productBusinessId === productBusinessId && salesDraft.productCode === productCode)
  if (!isSameProduct) return { ok: false, code: 'draft_cart_mismatch' }
  const spec = { ...line, skuState: ensureCartSkuState(line), salesDraft }
  return requireSettled
    ? validateProductDraftSpecReadiness(spec)
    : validateProjectedProductDraftSpec(spec)
}

function singleState(singleQuantity: number, matrix: MatrixSkuState | undefined): DealSpecState {
  return { mode: 'single', singleQuantity, multiStash: matrix && { matrix } }
}

/**
 * A draft marked multi but without pricing has no cells to count, so it reads as single with its
 * line quantity.
 */
function stateOfPurchaseDraft(draft: PurchaseProductDraft): DealSpecState {
  const { specMode, pricing, pricingStash, lineQuantity } = draft
  return specMode === 'multi' && pricing
    ? { mode: 'multi', matrix: pricing.matrix, singleQuantityStash: lineQuantity }
    : singleState(lineQuantity, pricingStash?.matrix)
}

/**
 * Each write replaces the stash with the side that isn't counted. With cells of 2 and 3 and a
 * former quantity of 7, the line gets quantity 5 and stashes 7; written back as single, it gets 7
 * and stashes the cells.
 */
function writeDealSpecState(line: CartItem, state: DealSpecState): void {
  line.isExpanded = state.mode === 'multi'
  if (state.mode === 'multi') {
    const { matrix, singleQuantityStash } = state
    line.skuState = matrix
    line.quantity = calculateSkuStateQuantity(matrix)
    // The test is for undefined, not for falsiness, so a stashed quantity of 0 survives.
    line.specEditStash =
      singleQuantityStash === undefined ? undefined : { singleQuantity: singleQuantityStash }
    return
  }
  line.skuState = createSingleSkuState(line.skuBusinessId)
  line.quantity = state.singleQuantity
  line.specEditStash = state.multiStash && { matrix: state.multiStash.matrix }
}

function withoutHistory(cell: SkuAllocation): SkuAllocation {
  return applyHistoryUnitPriceToAllocation(cell, undefined)
}

/**
 * The stash is put in the place of `pricing` so that the same reconciliation serves both. Without
 * new cells, or without a stash to fit them to, the old stash is returned as it is.
 */
function reconcileStash(
  draft: PurchaseProductDraft,
  matrix: MatrixSkuState | undefined,
): MatrixPricingState | null {
  const { pricingStash } = draft
  if (!matrix || !pricingStash) return pricingStash
  return reconcileDraftPricing({ ...draft, pricing: pricingStash }, matrix).pricing
}

/**
 * The live prices are the base, then the stashed ones, and only without either is a new state made
 * from the sold grid.
 */
function catalogPricingOf(
  { pricing, pricingStash, spuCostPrice, spuRetailPrice }: SalesProductCatalogDraft,
  sold: MatrixSkuState,
): MatrixPricingState {
  const base = pricing ?? pricingStash
  // The fallback is per price and only for a missing one, so a uniform price of 0 is kept.
  const uniform = {
    cost: base?.uniform.cost ?? spuCostPrice,
    archiveRetail: base?.uniform.archiveRetail ?? spuRetailPrice,
  }
  if (!base) return createMatrixPricingState(productGridOf(sold), uniform)
  // Only the catalogue is taken from the sold cells. The base keeps its own cells, so sold
  // quantities don't overwrite opening stock.
  const matrix = { ...base.matrix, catalog: sold.catalog }
  return reconcileMatrixPricingCatalog({ ...base, matrix, uniform })
}
