/** The colours and sizes of a line as rows of the product form, and back. */

import {
  allCells,
  buildSkuAllocationKey,
  CODE_SEPARATOR,
  createMatrixSkuState,
  createSingleSkuState,
  createSkuAllocation,
  finalizeMatrixSkuState,
  hasVisiblePrefillColor,
  hasVisiblePrefillSize,
  type MatrixPricingSkuRow,
  type SkuAllocation,
  type SkuCatalogColor,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import {
  firstExplicitCatalogPrice,
  normalizePersistedCatalogPrice,
  readExplicitPrice,
  type StoredPrice,
} from '@corvane/shared/money'
import type { FormSkuItem } from './matrixPricing'

/**
 * Pieces kept apart from the rows; for the same colour and size they go before the row's
 * `inventory`.
 */
export interface CellQuantity {
  readonly colorId: string
  readonly sizeId: string
  readonly quantity: number
}

/**
 * Fills the place of an empty product code, so the joined code doesn't begin with a separator.
 */
const CODE_OF_UNNAMED_PRODUCT = 'TEMP'

/** Cells without prices of their own take those given; a retail price that was cleared stays away. */
export function cartSkuStateToFormSkus(
  skuState: SkuState,
  productCode: string,
  defaultCost: StoredPrice,
  defaultRetail: StoredPrice,
): MatrixPricingSkuRow[] {
  return allCells(skuState).map((cell) => {
    // A retail price of null means cleared and is passed on as null, whereas undefined means the
    // cell has none and takes the default. Mixing up the two would bring cleared prices back.
    const { colorId, sizeId, colorName, sizeName, entered, archiveRetailPrice: retail } = cell
    return {
      sku: formSkuCode(productCode, colorName, sizeName),
      colorId,
      sizeId,
      colorName,
      sizeName,
      costPrice: firstExplicitCatalogPrice(entered, defaultCost),
      retailPrice: retail === null ? null : firstExplicitCatalogPrice(retail, defaultRetail),
      inventory: cell.quantity,
    }
  })
}

/** To be read; the code to store is composed when the SKU is written. */
export function formSkuCode(productCode: string, colorName: string, sizeName: string): string {
  return [
    productCode || CODE_OF_UNNAMED_PRODUCT,
    ...(hasVisiblePrefillColor(colorName) ? [colorName] : []),
    ...(hasVisiblePrefillSize(sizeName) ? [sizeName] : []),
  ].join(CODE_SEPARATOR)
}

/** A row names a colour and a size also where it stands for no cell. */
export function formSkusToCartSkuState(
  rows: readonly FormSkuItem[],
  specMode: SpecMode,
  cellQuantities: readonly CellQuantity[] = [],
): SkuState {
  // A single product has no cells, so the rows and quantities are dropped here.
  if (specMode === 'single') return createSingleSkuState()
  // Keyed the same way as the cells below, or the lookup would miss. When a colour and size come
  // twice, the last quantity counts.
  const quantities = new Map(
    cellQuantities.map((cell) => [buildSkuAllocationKey(cell.colorId, cell.sizeId), cell.quantity]),
  )
  const colors = new Map<string, SkuCatalogColor>()
  const sizes = new Map<string, SkuCatalogColor>()
  const allocations: Record<string, SkuAllocation> = {}
  for (const row of rows) {
    const color = { id: row.colorId ?? '', name: row.colorName ?? '' }
    const size = { id: row.sizeId ?? '', name: row.sizeName ?? '' }
    // Colours and sizes are collected before incomplete rows are skipped, so a row with a colour
    // but no size still adds its colour to the catalog. The first name seen for an id is kept.
    if (color.id && !colors.has(color.id)) colors.set(color.id, color)
    if (size.id && !sizes.has(size.id)) sizes.set(size.id, size)
    if (!color.id || !size.id) continue
    const key = buildSkuAllocationKey(color.id, size.id)
    // A given quantity of 0 wins over the row: with 0 in the map and 4 in `inventory` the cell
    // gets 0. Only a missing entry falls through to the row.
    const quantity = quantities.get(key) ?? row.inventory ?? 0
    // A later row for the same colour and size replaces the whole cell; pieces are not added up.
    allocations[key] = withPrices(createSkuAllocation(color, size, quantity), row)
  }
  // Maps keep insertion order, so colours and sizes stand in the order in which the rows first
  // name them. Sizes all get the same sort order, which leaves no ranking among them.
  const catalog = {
    colors: [...colors.values()],
    sizes: [...sizes.values()].map((size) => ({ ...size, sortOrder: 0 })),
  }
  return finalizeMatrixSkuState(createMatrixSkuState({ policy: 'optional', catalog, allocations }))
}

/**
 * A price that is left out leaves its field off the cell, so the cell counts as having none of its
 * own. A retail price of null isn't left out: it is normalized and written, which keeps a cleared
 * price apart from a missing one.
 */
function withPrices(cell: SkuAllocation, { costPrice, retailPrice }: FormSkuItem): SkuAllocation {
  const entered = readExplicitPrice(costPrice)
  return {
    ...cell,
    ...(entered !== undefined && { entered }),
    ...(retailPrice !== undefined && {
      archiveRetailPrice: normalizePersistedCatalogPrice(retailPrice),
    }),
  }
}
