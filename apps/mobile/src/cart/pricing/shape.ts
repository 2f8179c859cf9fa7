/** Whether a line is priced as a whole or by colour and size, and which catalogue prices stand above it. */

import {
  type PriceDefaults,
  type PriceShape,
  resolveArchivePriceLabelForScene,
  resolveEffectiveSkuPriceShape,
  resolveEffectiveSkuPriceShapeBundle,
  type SkuPriceInput,
  type SummaryOptions,
} from '@corvane/shared/catalog'
import { toSkuPriceInput } from '../../queries/products/searchProduct'
import type { CartItem, CartSku } from '../line'

type ShapeFields = 'specMode' | 'skuState' | 'isNewProductDraft' | 'customFields'

export interface CartItemPriceShapeSource extends PriceDefaults, Pick<CartItem, ShapeFields> {
  readonly catalogSkus?: readonly CartSku[] | undefined
  readonly forceSessionMixed?: boolean | undefined
}

export interface CartItemPricingViewModel {
  readonly skuPriceShape: PriceShape
  readonly archiveTopPriceLabel: string | null
}

/**
 * The line's own cost and retail prices become the defaults that its cells are compared with.
 * forceSessionMixed is left unset, so for this source the flag in customFields decides alone.
 */
export function toCartItemPriceShapeSource(line: CartItem): CartItemPriceShapeSource {
  const { specMode, skuState, isNewProductDraft, customFields } = line
  return {
    specMode,
    skuState,
    isNewProductDraft,
    customFields,
    catalogSkus: line.skus,
    defaultCostPrice: line.costPrice,
    defaultRetailPrice: line.retailPrice,
  }
}

/** The label is for lines whose colours and sizes cost differently. */
export function buildCartItemPricingViewModel({
  scene,
  displayRatio,
  ...source
}: CartItemPriceShapeSource & {
  readonly scene?: CartItem['scene'] | undefined
  readonly displayRatio?: number | null | undefined
}): CartItemPricingViewModel {
  // Shape and summaries come out of one call on one input, so the label can't describe other
  // prices than those the shape was judged by.
  const { shape, ...summaries } = resolveEffectiveSkuPriceShapeBundle(shapeInput(source))
  // Null for a line that isn't mixed, and also for a mixed one when the caller gave no scene.
  const archiveTopPriceLabel =
    shape === 'mixed' && scene
      ? resolveArchivePriceLabelForScene({ scene, displayRatio, ...summaries })
      : null
  return { skuPriceShape: shape, archiveTopPriceLabel }
}

export function resolveEffectiveSkuPriceShapeFromCart(
  source: CartItemPriceShapeSource,
): PriceShape {
  return resolveEffectiveSkuPriceShape(shapeInput(source))
}

/**
 * The flag stands after the spread so that it overrides the source's own; the source itself isn't
 * changed.
 */
export function resolveNewProductDraftSkuPriceShape(source: CartItemPriceShapeSource): PriceShape {
  return resolveEffectiveSkuPriceShapeFromCart({ ...source, isNewProductDraft: true })
}

export function catalogSkusToPriceInputs(skus: readonly CartSku[] = []): SkuPriceInput[] {
  return skus.map(toSkuPriceInput)
}

/** Once cells cost differently, those still without pieces show their prices too. */
export function buildZeroQuantityPriceOptions(
  includeUnfilled: boolean,
  shape: PriceShape,
): SummaryOptions | undefined {
  // A mixed shape turns the option on even if includeUnfilled is false. Otherwise undefined is
  // returned, not an option set to false.
  return includeUnfilled || shape === 'mixed' ? { includeZeroQuantityPriced: true } : undefined
}

/**
 * Turns SKUs into price inputs and reduces customFields to one flag, leaving the rest of them out.
 * The two derived fields follow the spread, or the raw forceSessionMixed would win. The custom
 * field has to be exactly true: 1 or 'true' doesn't count.
 */
function shapeInput({ catalogSkus, customFields, ...source }: CartItemPriceShapeSource) {
  return {
    ...source,
    catalogSkus: catalogSkusToPriceInputs(catalogSkus),
    forceSessionMixed: source.forceSessionMixed || customFields?.ocrSessionStickyMixed === true,
  }
}
