/**
 * The colour × size prices of a product that is still being created, in the words of the product form:
 * a cell follows the price of the style until somebody sets one on the cell.
 */

import {
  applyCellPrice,
  applyUniformDefaults,
  broadcastMatrixFieldToColorCells,
  type CellPriceOverrides,
  createMatrixPricingState,
  type MatrixPriceField,
  type MatrixPricingSkuRow,
  type MatrixPricingState,
  type MatrixSkuState,
  mapCells,
  matrixPricingToSkuRows,
  overwriteUniformField,
  patchAllocationPricesWithoutOverride,
  reconcileMatrixPricingCatalog,
  setMatrixQuantityForColor,
  skuRowsToMatrixPricing,
  type UniformPrices,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice, type StoredPrice } from '@corvane/shared/money'

export type DraftPriceField = 'costPrice' | 'archiveRetailPrice'

export interface FormPrices {
  readonly costPrice: number | null
  readonly retailPrice: number | null
}

/** A row of the product form; its `inventory` are the pieces bought or opened with. */
export type FormSkuItem = {
  readonly [field in keyof MatrixPricingSkuRow]?: MatrixPricingSkuRow[field] | null | undefined
}

export interface QuickPrice {
  readonly applyCost: boolean
  readonly costPrice?: StoredPrice
  readonly applyArchiveRetail: boolean
  readonly archiveRetailPrice?: StoredPrice
}

export function pricingStateFromMatrix(
  matrix: MatrixSkuState,
  prices: FormPrices,
  overrides: CellPriceOverrides = {},
): MatrixPricingState {
  return createMatrixPricingState(matrix, toUniform(prices), overrides)
}

/**
 * After a change of colours or sizes: what nobody set on a cell follows the style's price again. A cell with a cost
 * of its own keeps the retail price that was suggested for it: at the style's it might sell below cost.
 */
export function reconcileProductDraftPricing(pricing: MatrixPricingState): MatrixPricingState {
  const { cost, archiveRetail } = pricing.uniform
  const completed = reconcileMatrixPricingCatalog(pricing)
  const levelled = applyUniformDefaults(completed, {
    cost,
    archiveRetail,
    applyCost: isExplicitFiniteUnitPrice(cost),
    applyArchiveRetail: isExplicitFiniteUnitPrice(archiveRetail),
  })
  const matrix = mapCells(levelled.matrix, (cell, key) => {
    const suggested = completed.matrix.allocations[key]?.archiveRetailPrice
    const keepsRetail = completed.overrides[key]?.cost && suggested !== undefined
    return keepsRetail ? { ...cell, archiveRetailPrice: suggested } : cell
  })
  return { ...levelled, matrix }
}

export function hydrateMatrixPricingFromMatrix(
  matrix: MatrixSkuState,
  prices: FormPrices,
  overrides?: CellPriceOverrides,
): MatrixPricingState {
  return reconcileProductDraftPricing(pricingStateFromMatrix(matrix, prices, overrides))
}

export function formSkusToMatrixPricing(
  items: readonly FormSkuItem[],
  matrix: MatrixSkuState,
  prices: FormPrices,
): MatrixPricingState {
  const rows = skuItemsToMatrixPricingRows(items)
  return skuRowsToMatrixPricing(rows, matrix.catalog, toUniform(prices))
}

export function hydrateMatrixPricingFromSkus(
  items: readonly FormSkuItem[],
  matrix: MatrixSkuState,
  prices: FormPrices,
): MatrixPricingState {
  return reconcileProductDraftPricing(formSkusToMatrixPricing(items, matrix, prices))
}

/** Null takes the style's price away. */
export function applyUniformField(
  pricing: MatrixPricingState,
  field: DraftPriceField,
  value: number | null,
): MatrixPricingState {
  return applyUniformDefaults(
    pricing,
    field === 'costPrice'
      ? { cost: value, applyCost: true }
      : { archiveRetail: value, applyArchiveRetail: true },
  )
}

export function applyUniformRetailIntent(
  pricing: MatrixPricingState,
  value: number | null,
): MatrixPricingState {
  return applyUniformField(pricing, 'archiveRetailPrice', value)
}

/** Also replaces what was set on single cells. */
export function overwriteProductDraftUniformField(
  pricing: MatrixPricingState,
  field: DraftPriceField,
  value: StoredPrice,
): MatrixPricingState {
  return overwriteUniformField(pricing, pricingField(field), value)
}

export function applyProductDraftQuickPrice(
  pricing: MatrixPricingState,
  { applyCost, costPrice, applyArchiveRetail, archiveRetailPrice }: QuickPrice,
): MatrixPricingState {
  const costed = applyCost
    ? overwriteProductDraftUniformField(pricing, 'costPrice', costPrice)
    : pricing
  return applyArchiveRetail
    ? overwriteProductDraftUniformField(costed, 'archiveRetailPrice', archiveRetailPrice)
    : costed
}

export function setProductDraftAllocationPrice(
  pricing: MatrixPricingState,
  colorId: string,
  sizeId: string,
  field: DraftPriceField,
  value: StoredPrice,
): MatrixPricingState {
  return applyCellPrice(pricing, colorId, sizeId, pricingField(field), value)
}

/** For prices that nobody typed: the style's price may replace them again. Null clears. */
export function setProductDraftAllocationPricesWithoutOverride(
  pricing: MatrixPricingState,
  allocationKeys: readonly string[],
  field: DraftPriceField,
  value: number | null,
): MatrixPricingState {
  return patchAllocationPricesWithoutOverride(pricing, allocationKeys, pricingField(field), value)
}

export function broadcastProductDraftFieldToColor(
  pricing: MatrixPricingState,
  colorId: string,
  field: DraftPriceField,
  value: StoredPrice,
): MatrixPricingState {
  return broadcastMatrixFieldToColorCells(pricing, colorId, pricingField(field), value)
}

export const setProductDraftQuantityForColor = setMatrixQuantityForColor

export function derivePriceTouchedKeysFromPricing({
  overrides,
}: MatrixPricingState): ReadonlySet<string> {
  const touched = Object.entries(overrides).filter(
    ([, override]) => override.cost || override.archiveRetail,
  )
  return new Set(touched.map(([key]) => key))
}

export const matrixPricingToFormSkus = matrixPricingToSkuRows

export function skuItemsToMatrixPricingRows(items: readonly FormSkuItem[]): MatrixPricingSkuRow[] {
  return items.map((item) => ({
    sku: item.sku ?? '',
    colorId: item.colorId ?? '',
    sizeId: item.sizeId ?? '',
    colorName: item.colorName ?? '',
    sizeName: item.sizeName ?? '',
    costPrice: item.costPrice ?? null,
    retailPrice: item.retailPrice ?? null,
    inventory: item.inventory ?? 0,
  }))
}

function toUniform({ costPrice, retailPrice }: FormPrices): UniformPrices {
  return { cost: costPrice, archiveRetail: retailPrice }
}

function pricingField(field: DraftPriceField): MatrixPriceField {
  return field === 'costPrice' ? 'cost' : 'archiveRetail'
}
