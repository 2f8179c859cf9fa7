/** Turns a product found by a search into what its scene puts into the cart. */

import {
  calculateAllocatedQuantity,
  createSingleSkuState,
  isMatrixSkuState,
  isValidPackRatio,
  type SkuBreakdown,
  type SkuState,
} from '@corvane/shared/catalog'
import type { PriceKind } from '@corvane/shared/money'
import { applySearchCatalogPricesToSkuState } from '../pricing/cells'
import { buildCartLinePricingLayers } from '../pricing/layers'
import { resolvePartnerQuotePatchForCartItem } from '../pricing/partnerQuotes'
import {
  breakdownWithLeftovers,
  buildMatrixSkuStateFromBreakdown,
  createEmptyMatrixSkuState,
  type LockedIds,
  registeredIds,
} from '../skuRows'
import { mergeMatrixSkuStates, remapMatrixSkuStateToBaselineCatalog } from './baselineMatrix'
import type { SearchPayload, SearchPayloadContext } from './payload'
import { resolveSearchProductCatalogCostPrice, type UnitPriceResolver } from './searchPrices'

export function buildSearchPayloadDefault(
  context: SearchPayloadContext,
  resolveUnitPrice: UnitPriceResolver,
  kind: PriceKind = 'retail',
): SearchPayload {
  const { product, preset, specMode, enteredUnitPrice, requestedQuantity } = context
  // The SKU that was asked for sets the price; the preset one becomes the line's.
  const sku = {
    skuBusinessId: context.skuBusinessId ?? preset?.defaultSkuBusinessId ?? product.skuId,
    colorName: context.refinementColorName,
    sizeName: context.refinementSizeName,
  }
  const catalog =
    kind === 'cost'
      ? resolveSearchProductCatalogCostPrice({ product, ...sku })
      : resolveUnitPrice({
          product,
          enteredUnitPrice,
          preferredSupplierId: context.supplierId,
          ...sku,
        })
  const priced = applyCatalogPricesFromSearchCtx(context, pickSkuState(context), kind)
  const { skuState, history } = applyPartnerHistoryFromSearchCtx(context, priced, kind)
  return {
    ...productFields(context),
    linePricing: buildCartLinePricingLayers({ catalog, history, entered: enteredUnitPrice }),
    spokenUnitPrice: enteredUnitPrice,
    quantity: specMode === 'multi' ? Math.max(0, requestedQuantity ?? 0) : requestedQuantity,
    skuState,
    isExpanded: specMode === 'multi',
    hintMatchPolicy: context.hintMatchPolicy,
    isPackPrice: context.isPackPrice,
    packRatio: context.packRatio,
    packUnitName: context.packUnitName,
  }
}

/** Counting starts at the book stock, so that only what is found otherwise has to be typed. */
export function buildInventoryCheckSearchPayload(
  context: SearchPayloadContext,
  resolveUnitPrice: UnitPriceResolver,
): SearchPayload {
  const { product, preset, specMode, enteredUnitPrice, packRatio } = context
  const catalog = resolveUnitPrice({
    product,
    enteredUnitPrice,
    preferredSupplierId: context.supplierId ?? product.supplierId ?? undefined,
  })
  const breakdown = initializeInventoryCheckBreakdown(
    preset?.skuBreakdown ?? breakdownWithLeftovers(product.skus),
  )
  const hasCells = breakdown.length > 0
  const skuState = buildMatrixSkuStateFromBreakdown({
    breakdown,
    specMode,
    lockedIds: pickBaselineLockedIds(context),
    fallbackSkuBusinessId: pickSkuBusinessId(context),
  })
  const bookStock = hasCells ? sumInventory(breakdown) : (product.inventory ?? 0)
  const productIsPackPrice = context.productIsPackPrice === true
  return {
    ...productFields(context),
    linePricing: buildCartLinePricingLayers({ catalog, entered: enteredUnitPrice }),
    quantity: hasCells ? calculateAllocatedQuantity(breakdown) : firstCountOf(bookStock),
    inventory: bookStock,
    bookQuantitySnapshot: bookStock,
    skuState: applyCatalogPricesFromSearchCtx(context, skuState, 'cost'),
    isExpanded: hasCells,
    ...(packRatio && { packRatio, packUnitName: context.packUnitName }),
    productIsPackPrice,
    isPackPrice: productIsPackPrice && isValidPackRatio(packRatio),
  }
}

export function initializeInventoryCheckBreakdown(breakdown: SkuBreakdown): SkuBreakdown {
  return breakdown.map((row) => {
    const sizes = row.sizes.map((size) => ({ ...size, quantity: firstCountOf(size.inventory) }))
    return { ...row, colorTotalQty: sizes.reduce((sum, size) => sum + size.quantity, 0), sizes }
  })
}

/** Books may say less than none, but no shelf holds that. */
export function firstCountOf(bookQuantity: number): number {
  return Math.max(0, bookQuantity)
}

export function sumInventory(breakdown: SkuBreakdown): number {
  return breakdown.flatMap((row) => row.sizes).reduce((total, size) => total + size.inventory, 0)
}

function productFields(context: SearchPayloadContext): SearchPayload {
  const { product, specMode, supplierId, supplierName } = context
  return {
    productBusinessId: product.productBusinessId,
    productCode: product.productCode,
    specMode,
    skuBusinessId: pickSkuBusinessId(context),
    skus: product.skus,
    costPrice: product.costPrice,
    retailPrice: product.retailPrice,
    imageUrl: context.imageUrl ?? product.imageUrl,
    imageMediaRef: context.imageMediaRef ?? product.imageMediaRef,
    supplierId,
    supplierName,
  }
}

function pickSkuBusinessId({
  preset,
  skuBusinessId,
  product,
}: SearchPayloadContext): string | undefined {
  return preset?.defaultSkuBusinessId ?? skuBusinessId ?? product.skuId
}

/** What the stored product has can't be removed from its line. */
function pickBaselineLockedIds({ preset, product }: SearchPayloadContext): LockedIds {
  if (preset?.lockedColorIds || preset?.lockedSizeIds) {
    return { colorIds: preset.lockedColorIds ?? [], sizeIds: preset.lockedSizeIds ?? [] }
  }
  return registeredIds(product.skus ?? [])
}

function pickSkuState(context: SearchPayloadContext): SkuState {
  const { product, preset, specMode } = context
  if (preset?.skuState) return mergePresetSkuStateWithBaseline(context, preset.skuState)
  if (specMode === 'single') return createSingleSkuState(pickSkuBusinessId(context))
  const breakdown = breakdownWithLeftovers(product.skus)
  const lockedIds = pickBaselineLockedIds(context)
  // A line that must count colours and sizes waits for them when the product has none yet.
  if (breakdown.length === 0) return createEmptyMatrixSkuState({ specMode, lockedIds })
  return buildMatrixSkuStateFromBreakdown({ breakdown, specMode, lockedIds })
}

/** The product's own colours and sizes come first, with the wanted pieces laid over them. */
function mergePresetSkuStateWithBaseline(
  context: SearchPayloadContext,
  skuState: SkuState,
): SkuState {
  const { preset, specMode, hintMatchPolicy } = context
  const breakdown = preset?.skuBreakdown
  if (specMode === 'single' || !isMatrixSkuState(skuState) || !breakdown?.length) return skuState
  const lockedIds = pickBaselineLockedIds(context)
  const baseline = buildMatrixSkuStateFromBreakdown({ breakdown, specMode, lockedIds })
  if (!isMatrixSkuState(baseline)) return skuState
  const isSpoken = hintMatchPolicy === 'spoken'
  const remapped = remapMatrixSkuStateToBaselineCatalog(skuState, baseline, isSpoken)
  return mergeMatrixSkuStates(baseline, remapped)
}

function applyCatalogPricesFromSearchCtx(
  { product, enteredUnitPrice, refinementColorName, refinementSizeName }: SearchPayloadContext,
  skuState: SkuState,
  kind: PriceKind,
): SkuState {
  return applySearchCatalogPricesToSkuState({
    skuState,
    skus: product.skus ?? [],
    kind,
    product,
    explicitUnitPrice: enteredUnitPrice,
    explicitColorName: refinementColorName,
    explicitSizeName: refinementSizeName,
  })
}

function applyPartnerHistoryFromSearchCtx(
  context: SearchPayloadContext,
  skuState: SkuState,
  priceKind: PriceKind,
): { readonly skuState: SkuState; readonly history?: number | null | undefined } {
  const { product, partnerHistory } = context
  if (!partnerHistory) return { skuState }
  const patch = resolvePartnerQuotePatchForCartItem({
    skuState,
    skus: product.skus,
    defaultSkuBusinessId: pickSkuBusinessId(context),
    defaultRetailPrice: product.retailPrice,
    priceKind,
    skuLatestQuotedPriceByBusinessId: partnerHistory.bySku,
    productLatestQuotedPrice: partnerHistory.byProduct.get(product.productBusinessId),
  })
  return { skuState: patch?.skuState ?? skuState, history: patch?.linePricing?.history }
}
