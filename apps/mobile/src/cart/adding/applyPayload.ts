/** Puts onto a line what a product brings: its prices, its packs, and a quantity that agrees with its cells. */

import { resolveCartItemQuantity, resolveLineUnitPrice } from '@corvane/shared/catalog'
import {
  firstExplicitCatalogPrice,
  readSkuPrice,
  resolvePriceKindForCartScene,
  unitPriceValue,
} from '@corvane/shared/money'
import { type CartItem, type CartSku, ensureCartSkuState } from '../line'
import { getPackQuantityStepDelta, seedCartItemPackFields } from '../packs'
import { applySearchCatalogPricesToSkuState, recalcCartLinePricing } from '../pricing/cells'
import { buildCartLinePricingLayers } from '../pricing/layers'
import type { CartAddPayload } from './payload'

export interface PricedCell {
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  /** The price of a recognised or copied row is what the user wants to pay. */
  readonly isRowPriceExplicit?: boolean | undefined
}

export function applyPayloadPrices(
  line: CartItem,
  payload: CartAddPayload,
  { colorName, sizeName, isRowPriceExplicit = false }: PricedCell = {},
): void {
  const { skus = [], linePricing: layers, spokenUnitPrice, unitPrice, costPrice } = payload
  const explicit =
    spokenUnitPrice ?? layers?.entered ?? (isRowPriceExplicit ? unitPrice : undefined)
  // The price of a new product's row says what it costs, not what it will sell at.
  const retailPrice = payload.retailPrice ?? (line.isNewProductDraft ? undefined : unitPrice)
  const kind = resolvePriceKindForCartScene(line.scene)
  const product = { costPrice, retailPrice }
  const rowUnitPrice =
    firstExplicitCatalogPrice(layers?.catalog, readSkuPrice(product, kind)) ??
    unitPriceValue(resolveLineUnitPrice(line))
  line.skuState = applySearchCatalogPricesToSkuState({
    skuState: ensureCartSkuState(line),
    skus,
    kind,
    product,
    rowUnitPrice,
    explicitUnitPrice: explicit,
    explicitColorName: colorName,
    explicitSizeName: sizeName,
  })
  line.linePricing = buildCartLinePricingLayers({
    catalog: rowUnitPrice,
    history: layers?.history ?? line.linePricing?.history,
    entered: layers?.entered ?? line.linePricing?.entered ?? explicit,
  })
  line.skus ??= skus.map(withoutSearchFields)
  line.costPrice ??= costPrice
  line.retailPrice ??= payload.retailPrice
  recalcCartLinePricing(line)
  applyPackFieldsFromProduct(line, payload)
}

export function applyPackFieldsFromProduct(line: CartItem, payload: CartAddPayload): void {
  seedCartItemPackFields(line, { ...payload, explicitIsPackPrice: payload.isPackPrice })
}

/** Without a quantity a product joins with one piece, or one pack where the line shows packs. */
export function resolveMergeQuantityDelta(line: CartItem, payload: CartAddPayload): number {
  return payload.quantity ?? getPackQuantityStepDelta(line.isPackPrice, line.packRatio)
}

/** The same record comes back when it agrees already: screens draw only what has changed. */
export function normalizeCartItemQuantity(line: CartItem): CartItem {
  const skuState = ensureCartSkuState(line)
  const quantity = resolveCartItemQuantity({
    specMode: line.specMode,
    skuState,
    explicitQuantity: line.quantity,
    defaultSingleWhenEmpty: false,
  })
  return line.skuState && quantity === line.quantity ? line : { ...line, skuState, quantity }
}

function withoutSearchFields(sku: CartSku): CartSku {
  const { id, colorId, sizeId, colorName, sizeName, costPrice, retailPrice } = sku
  return { id, colorId, sizeId, colorName, sizeName, costPrice, retailPrice }
}
