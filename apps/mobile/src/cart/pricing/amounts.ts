/** What a line costs: a piece, the unit in which it is shown, the whole line. */

import {
  type AllocationPriceContext,
  buildMatrixAllocationPriceContextFromSkus,
  calculateCartItemLineAmount,
  createSingleSkuState,
  deriveLineUnitPrice,
  displayUnitPrice,
  type PricedLine,
  resolveLineUnitPrice,
} from '@corvane/shared/catalog'
import { type PriceKind, resolvePriceKindForCartScene, unitPriceValue } from '@corvane/shared/money'
import type { CartItem } from '../line'
import { resolveCartDisplayRatio } from '../packs'
import { toCartDisplayFields } from '../purchaseDraft/display'
import { buildCartLinePricingLayers } from './layers'

/** As much of a line as its prices need; a product that is only about to join a cart has it too. */
export type PricedCartLine = Pick<
  CartItem,
  | 'specMode'
  | 'skuState'
  | 'linePricing'
  | 'skus'
  | 'costPrice'
  | 'retailPrice'
  | 'isNewProductDraft'
  | 'purchaseNewProductDraft'
>

/** 0 for a line without a price. */
export function getCartLineUnitPrice(line: PricedLine): number {
  return deriveLineUnitPrice(line)
}

export function resolveCartLineUnitPrice(line: PricedLine): number | undefined {
  return unitPriceValue(resolveLineUnitPrice(line))
}

export function getCartLineDisplayUnitPrice(line: CartItem): number {
  return displayUnitPrice(getCartLineUnitPrice(line), resolveCartDisplayRatio(line))
}

/** A purchase draft keeps its prices in the draft: its line shows them from there. */
export function resolveCartLineDisplayPricing<Line extends PricedCartLine>(
  line: Line,
): Line & Required<Pick<CartItem, 'unitPrice' | 'costPrice' | 'retailPrice'>> {
  const draft = toCartDisplayFields(line)
  if (draft) {
    const { skuState, unitPrice, costPrice, retailPrice } = draft
    return { ...line, skuState, unitPrice, costPrice, retailPrice }
  }
  const unitPrice = getCartLineUnitPrice(line)
  return {
    ...line,
    unitPrice,
    costPrice: line.costPrice ?? unitPrice,
    retailPrice: line.retailPrice ?? unitPrice,
  }
}

/** Cells without a price of their own cost what the catalogue says of their SKU. */
export function buildCartLineAllocationPriceContext(
  line: PricedCartLine,
  kind: PriceKind,
): AllocationPriceContext | undefined {
  const skuState = toCartDisplayFields(line)?.skuState ?? line.skuState
  return buildMatrixAllocationPriceContextFromSkus({ skuState, skus: line.skus, kind })
}

export function calculateSceneCartLineAmount(line: PricedCartLine & AmountFields): number {
  const kind = resolvePriceKindForCartScene(line.scene)
  const allocationPriceContext = buildCartLineAllocationPriceContext(line, kind)
  return calculateCartItemLineAmount({
    ...resolveCartLineDisplayPricing(line),
    allocationPriceContext,
  })
}

/** A row of the product selection may hold no more than a quantity and a price. */
export function calculateProductSelectionLineAmount(row: Partial<CartItem> & AmountFields): number {
  return calculateSceneCartLineAmount({
    ...row,
    specMode: row.specMode ?? 'single',
    skuState: row.skuState ?? createSingleSkuState(),
    linePricing: row.linePricing ?? buildCartLinePricingLayers({ catalog: row.unitPrice }),
  })
}

type AmountFields = Pick<CartItem, 'scene' | 'quantity'>
