/** The SKU rows of the product form, read into prices by colour and size and written back. */

import {
  areCatalogPricesEqual,
  normalizePersistedCatalogPrice,
  readExplicitPrice,
} from '../../money/unitPrice'
import { CODE_SEPARATOR } from '../codes/codes'
import {
  buildSkuAllocationKey,
  createMatrixSkuState,
  type SkuAllocation,
  type SkuMatrixCatalog,
} from '../matrix/skuState'
import {
  type CellPriceOverride,
  createMatrixPricingState,
  type MatrixPricingState,
  resolveCellCost,
  resolveCellRetail,
  type UniformPrices,
} from './matrixPricing'

export interface MatrixPricingSkuRow {
  readonly sku: string
  readonly colorId: string
  readonly sizeId: string
  readonly colorName: string
  readonly sizeName: string
  readonly costPrice: number | null
  readonly retailPrice: number | null
  readonly inventory: number
}

/** Reads the product form's rows; a price that repeats the product-level one is no override. */
export function skuRowsToMatrixPricing(
  rows: readonly MatrixPricingSkuRow[],
  catalog: SkuMatrixCatalog,
  uniform: UniformPrices,
): MatrixPricingState {
  const allocations: Record<string, SkuAllocation> = {}
  const overrides: Record<string, CellPriceOverride> = {}
  // Of two rows for one cell the later counts, for its prices and for its flags.
  const rowsByKey = new Map(
    rows.map((row) => [buildSkuAllocationKey(row.colorId, row.sizeId), row]),
  )
  for (const [key, row] of rowsByKey) {
    const ownCost = !areCatalogPricesEqual(row.costPrice, uniform.cost)
    const ownRetail = !areCatalogPricesEqual(row.retailPrice, uniform.archiveRetail)
    const entered = ownCost ? readExplicitPrice(row.costPrice) : undefined
    allocations[key] = {
      key,
      colorId: row.colorId,
      colorName: row.colorName,
      sizeId: row.sizeId,
      sizeName: row.sizeName,
      quantity: row.inventory,
      inventory: 0,
      ...(entered !== undefined && { entered }),
      ...(ownRetail && { archiveRetailPrice: normalizePersistedCatalogPrice(row.retailPrice) }),
    }
    if (ownCost || ownRetail) {
      overrides[key] = { ...(ownCost && { cost: true }), ...(ownRetail && { archiveRetail: true }) }
    }
  }
  const matrix = createMatrixSkuState({ policy: 'required', catalog, allocations })
  return createMatrixPricingState(matrix, uniform, overrides)
}

/** `sku` is a text to show; the code to store comes from `composeSkuCode`. */
export function matrixPricingToSkuRows(
  state: MatrixPricingState,
  productCode: string,
): MatrixPricingSkuRow[] {
  const { catalog, allocations } = state.matrix
  const colorNames = new Map(catalog.colors.map((color) => [color.id, color.name]))
  const sizeNames = new Map(catalog.sizes.map((size) => [size.id, size.name]))
  return Object.values(allocations).map(({ colorId, sizeId, quantity }) => {
    const colorName = colorNames.get(colorId) ?? colorId
    const sizeName = sizeNames.get(sizeId) ?? sizeId
    return {
      sku: [productCode, colorName, sizeName].join(CODE_SEPARATOR),
      colorId,
      sizeId,
      colorName,
      sizeName,
      costPrice: resolveCellCost(state, colorId, sizeId) ?? null,
      retailPrice: resolveCellRetail(state, colorId, sizeId) ?? null,
      inventory: quantity,
    }
  })
}
