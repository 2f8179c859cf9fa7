/** What one colour × size cell costs, and what a whole cart line comes to. */

import { lineAmount, sumLineAmounts } from '../../money/cents'
import {
  type PriceKind,
  readExplicitPrice,
  readSkuPrice,
  type StoredPrice,
  type UnitPrice,
  unitPriceFrom,
} from '../../money/unitPrice'
import { cleanAttributeName } from '../codes/codes'
import { allCells, changeCell, copyWith, filledCells, mapCells } from '../matrix/matrixCells'
import {
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type MatrixSkuState,
  type SkuAllocation,
  type SkuState,
} from '../matrix/skuState'
import {
  applyCatalogUnitPricesToMatrixAllocations,
  type CartLinePricing,
  findCellSkuPrices,
  type MatrixCatalogPrices,
  resolveActivePrice,
  type SkuCatalogPrices,
  withLayer,
} from './linePricing'

/** Catalogue prices, by cell key, for cells that hold no price of their own. */
export interface AllocationPriceContext {
  readonly catalogUnitPriceByKey?: Readonly<Record<string, number>> | undefined
}

/**
 * A SKU that lacks a colour or a size belongs to no cell, and buildCatalogUnitPriceByAllocationKey
 * leaves it out.
 */
export interface CatalogSku extends SkuCatalogPrices {
  readonly id: string
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
}

/** A cell is named by its key or by its colour and size. */
export interface CellReference {
  readonly allocationKey?: string | undefined
  readonly colorId?: string | undefined
  readonly sizeId?: string | undefined
}

/**
 * The map leads from a cell key to a SKU's business id, and the prices are looked up by that id.
 * Cells that are not in the map are priced from the product.
 */
export interface CatalogPricing {
  readonly skuState: SkuState
  readonly kind: PriceKind
  readonly skuBusinessIdByAllocationKey?: Readonly<Record<string, string>> | undefined
  readonly skuPricesByBusinessId: Readonly<Record<string, SkuCatalogPrices>>
  readonly productRetailPrice?: StoredPrice
  readonly purchaseContext?: { readonly productCostPrice?: StoredPrice } | undefined
  /** Gives cells without an archive retail price the one of their SKU or product. */
  readonly stampRetailPrice?: boolean | undefined
}

export interface CartLineAmountInput {
  readonly skuState?: SkuState | undefined
  readonly quantity: number
  readonly unitPrice?: StoredPrice
  readonly linePricing?: CartLinePricing | undefined
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}

/**
 * The cell's own layers come first and the context only fills a gap. Since ?? passes over
 * undefined but not 0, a cell with a history price of 0 stays free even where the catalogue says
 * 15.
 */
export function resolveMatrixAllocationPiecePrice(
  cell: SkuAllocation,
  context?: AllocationPriceContext,
): number | undefined {
  return resolveActivePrice(cell) ?? readExplicitPrice(context?.catalogUnitPriceByKey?.[cell.key])
}

export function buildMatrixAllocationPriceContext({
  catalogUnitPriceByKey,
}: AllocationPriceContext): AllocationPriceContext {
  return { catalogUnitPriceByKey }
}

export function buildCatalogUnitPriceByAllocationKey({
  skus,
  kind,
}: {
  readonly skus: readonly CatalogSku[]
  readonly kind: PriceKind
}): Readonly<Record<string, number>> {
  const prices: Record<string, number> = {}
  for (const sku of skus) {
    const price = readSkuPrice(sku, kind)
    // SKUs without a price get no entry, so a missing key means "no catalogue price" to readers of
    // the map.
    if (!sku.colorId || !sku.sizeId || price === undefined) continue
    // If two SKUs share a colour and size, the later one in the list wins.
    prices[buildSkuAllocationKey(sku.colorId, sku.sizeId)] = price
  }
  return prices
}

export function buildMatrixAllocationPriceContextFromSkus({
  skuState,
  skus = [],
  kind = 'cost',
  catalogUnitPriceByKey,
}: AllocationPriceContext & {
  readonly skuState?: SkuState | undefined
  readonly skus?: readonly CatalogSku[] | undefined
  readonly kind?: PriceKind | undefined
}): AllocationPriceContext | undefined {
  // Only colour × size lines have cells to look up, so other lines get no context at all.
  if (!isMatrixSkuState(skuState)) return undefined
  // A price map handed in takes precedence and the SKUs are then not read. Without a map or SKUs
  // the context exists but holds no prices.
  if (catalogUnitPriceByKey || skus.length === 0) return { catalogUnitPriceByKey }
  return { catalogUnitPriceByKey: buildCatalogUnitPriceByAllocationKey({ skus, kind }) }
}

/** Writes the price as given: whoever calls has checked it. */
export function applyAllocationUnitPrice<S extends SkuState>({
  skuState,
  unitPrice,
  ...reference
}: CellReference & { readonly skuState: S; readonly unitPrice: number | undefined }): S {
  // A reference that names no cell is no error: the same state comes back, as it does for a key
  // that the matrix lacks.
  const key = keyOfReference(reference)
  if (key === undefined) return skuState
  return changeCell(skuState, key, (cell) => withLayer(cell, 'entered', unitPrice))
}

/** Anything but a finite price clears the partner's price of the cell. */
export function applyAllocationHistoryUnitPrice<S extends SkuState>({
  skuState,
  allocationKey,
  unitPrice,
}: {
  readonly skuState: S
  readonly allocationKey: string
  readonly unitPrice: StoredPrice
}): S {
  // readExplicitPrice turns NaN and the like into undefined, and withLayer then drops the layer
  // from the cell.
  return changeCell(skuState, allocationKey, (cell) =>
    withLayer(cell, 'history', readExplicitPrice(unitPrice)),
  )
}

/**
 * Works in two passes: the first writes the catalogue price of the chosen kind into the cells, the
 * second, on request, notes retail prices. Lines without cells come back as the same object.
 */
export function applyCatalogPricesToMatrixSkuState(pricing: CatalogPricing): SkuState {
  const { skuState, purchaseContext, skuBusinessIdByAllocationKey = {} } = pricing
  if (!isMatrixSkuState(skuState)) return skuState
  const productCostPrice = purchaseContext?.productCostPrice
  // The named fields must follow the spread, or an undefined SKU map in the input would override
  // the empty default. Both passes share this object, so they look up the SKU of a cell in the
  // same way.
  const prices = { ...pricing, skuState, skuBusinessIdByAllocationKey, productCostPrice }
  const priced = applyCatalogUnitPricesToMatrixAllocations(prices)
  // Stamping continues from the priced matrix; starting again from skuState would lose the
  // catalogue prices just written.
  return pricing.stampRetailPrice ? stampRetailPrices(priced, prices) : priced
}

export const reconcileMatrixCatalogPrices = applyCatalogPricesToMatrixSkuState

/** Cells without a price add nothing. */
export function calculatePricedSkuStateAmount({
  skuState,
  quantity,
  lineUnitPrice,
  allocationPriceContext,
}: {
  readonly skuState: SkuState
  readonly quantity: number
  readonly lineUnitPrice: number
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}): number {
  // A line of one SKU has one price for its whole quantity. For a matrix, the line's quantity and
  // price are ignored and the cells alone count.
  if (!isMatrixSkuState(skuState)) return lineAmount(lineUnitPrice, quantity)
  return sumLineAmounts(
    filledCells(skuState).map((cell) => ({
      unitPrice: resolveMatrixAllocationPiecePrice(cell, allocationPriceContext) ?? 0,
      quantity: cell.quantity,
    })),
  )
}

/**
 * Decides between pricing the line as a whole and adding up its cells. A line of 2 at 12 comes to
 * 24 while its cells are empty, even if one holds a price of 5; once cells hold pieces, their own
 * quantities and prices take over.
 */
export function calculateCartItemLineAmount({
  skuState,
  quantity,
  unitPrice,
  linePricing,
  allocationPriceContext,
}: CartLineAmountInput): number {
  // A price from linePricing beats the plain unit price, even at 0. With neither, the line comes
  // to nothing instead of failing.
  const lineUnitPrice = resolveActivePrice(linePricing) ?? unitPrice ?? 0
  if (!skuState || calculateSkuStateQuantity(skuState) <= 0) {
    return lineAmount(lineUnitPrice, quantity)
  }
  return calculatePricedSkuStateAmount({
    skuState,
    quantity,
    lineUnitPrice,
    allocationPriceContext,
  })
}

export function findMatrixAllocationByNames(
  skuState: SkuState,
  colorName: string,
  sizeName: string,
): SkuAllocation | undefined {
  const color = cleanAttributeName(colorName)
  const size = cleanAttributeName(sizeName)
  // Stored names are cleaned like the ones asked for, so stray spaces on either side do not
  // matter. If cleaning makes two cells look alike, the first one found is used.
  return allCells(skuState).find(
    (cell) =>
      cleanAttributeName(cell.colorName) === color && cleanAttributeName(cell.sizeName) === size,
  )
}

/** The price that a document stores for one colour and size of a line. */
export function resolveMaterializedUnitPriceForEntry({
  skuState,
  colorName,
  sizeName,
  allocationPriceContext,
}: {
  readonly skuState: SkuState
  readonly colorName: string
  readonly sizeName: string
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}): UnitPrice {
  const cell = findMatrixAllocationByNames(skuState, colorName, sizeName)
  // A missing cell passes undefined on, so it ends up unpriced just like a cell without a price.
  return unitPriceFrom(cell && resolveMatrixAllocationPiecePrice(cell, allocationPriceContext))
}

function keyOfReference({ allocationKey, colorId, sizeId }: CellReference): string | undefined {
  // A given key wins, and the colour and size are then not looked at. Otherwise both of them are
  // needed; one alone gives no key.
  if (allocationKey !== undefined) return allocationKey
  return colorId && sizeId ? buildSkuAllocationKey(colorId, sizeId) : undefined
}

/** The product's price stands in only where no SKU exists yet: a SKU without one keeps none. */
function stampRetailPrices(matrix: MatrixSkuState, prices: MatrixCatalogPrices): MatrixSkuState {
  // Cells that gain nothing are returned as the same object, and a retail price that is already
  // there is kept.
  return mapCells(matrix, (cell, key) => {
    if (readExplicitPrice(cell.archiveRetailPrice) !== undefined) return cell
    const sku = findCellSkuPrices(key, prices)
    // This asks whether a SKU was found, not whether it has a price. With ?? instead, a SKU
    // without a retail price would wrongly take the product's: in a product at 89, a cell whose
    // SKU has no retail price must stay without one.
    const retailPrice = readExplicitPrice(sku ? sku.retailPrice : prices.productRetailPrice)
    return retailPrice === undefined ? cell : copyWith(cell, { archiveRetailPrice: retailPrice })
  })
}
