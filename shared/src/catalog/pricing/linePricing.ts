/**
 * The price layers of a cart line and of its colour × size cells: what the user typed wins over the
 * partner's last price, which wins over the catalogue. A price of 0 is a price.
 */

import { lineAmount, safeDivide, sumLineAmounts } from '../../money/cents'
import {
  firstExplicitCatalogPrice,
  isExplicitFiniteUnitPrice,
  isWritableUnitPrice,
  type PriceKind,
  readExplicitPrice,
  resolveSkuDefaultUnitPrice,
  type SkuPriceRecord,
  type StoredPrice,
  UNPRICED,
  type UnitPrice,
  unitPriceFrom,
  unitPriceOrZeroForDisplay,
  unitPriceValue,
} from '../../money/unitPrice'
import { ownValue } from '../../sync/rows/ownValue'
import { allCells, copyWith, filledCells, mapCells } from '../matrix/matrixCells'
import {
  calculateSkuStateQuantity,
  isMatrixSkuState,
  type MatrixSkuState,
  type SkuAllocation,
  type SkuState,
  type SpecMode,
} from '../matrix/skuState'
import { displayUnitPrice, PIECE_PRICE_SCALE } from '../packs/pack'

/** Yuan for one piece in each layer; a missing layer has no price. */
export interface CartLinePricing {
  readonly entered?: number | undefined
  readonly history?: number | undefined
  readonly catalog?: number | undefined
}

export type CartPriceLayer = keyof CartLinePricing

/** For each layer: a number sets it, null clears it, nothing leaves it alone. */
export type CartLinePricingPatch = Readonly<Partial<Record<CartPriceLayer, StoredPrice>>>

/** What decides the unit price of a whole cart line. */
export interface PricedLine {
  readonly linePricing?: CartLinePricing | undefined
  readonly skuState?: SkuState | undefined
  readonly specMode?: SpecMode | undefined
}

export interface LineQuantity {
  readonly linePricing?: CartLinePricing | undefined
  readonly quantity: number
}

export type SkuCatalogPrices = Pick<SkuPriceRecord, 'costPrice' | 'retailPrice'>

/** Leads from a cell to its SKU and from there to the catalogue's prices. */
export interface CellSkuPrices {
  readonly skuBusinessIdByAllocationKey: Readonly<Record<string, string>>
  readonly skuPricesByBusinessId: Readonly<Record<string, SkuCatalogPrices>>
}

export interface MatrixCatalogPrices extends CellSkuPrices {
  readonly skuState: MatrixSkuState
  readonly kind: PriceKind
  readonly productRetailPrice?: StoredPrice
  readonly productCostPrice?: StoredPrice
}

export type PriceAdjustment = 'set' | 'delta' | 'percent'

const LAYERS_BY_PRECEDENCE = ['entered', 'history', 'catalog'] as const

export function resolveActiveCartPriceLayer(
  pricing: CartLinePricing | undefined,
): CartPriceLayer | null {
  if (!pricing) return null
  return LAYERS_BY_PRECEDENCE.find((layer) => isExplicitFiniteUnitPrice(pricing[layer])) ?? null
}

export function resolveActivePrice(pricing: CartLinePricing | undefined): number | null {
  return firstExplicitCatalogPrice(pricing?.entered, pricing?.history, pricing?.catalog)
}

export function readLayerPrice(
  pricing: CartLinePricing | undefined,
  layer: CartPriceLayer,
): number | undefined {
  return readExplicitPrice(pricing?.[layer])
}

export function resolveUnitPrice(pricing: CartLinePricing | undefined): UnitPrice {
  return unitPriceFrom(resolveActivePrice(pricing))
}

export function resolveAllocationUnitPrice(cell: SkuAllocation): UnitPrice {
  return resolveUnitPrice(cell)
}

/** A matrix line costs the mean of its filled cells, weighted by their pieces. */
export function resolveLineUnitPrice({ linePricing, skuState, specMode }: PricedLine): UnitPrice {
  if (!isMatrixSkuState(skuState)) return resolveUnitPrice(linePricing)
  const quantity = calculateSkuStateQuantity(skuState)
  if (quantity > 0) return averageCellPrice(skuState, quantity)
  const isUnrefined = skuState.policy === 'optional' && specMode === 'single'
  return isUnrefined ? resolveUnitPrice(linePricing) : commonCellPrice(skuState)
}

/** For display only: a line without a price shows 0. */
export function deriveLineUnitPrice(line: PricedLine): number {
  return unitPriceOrZeroForDisplay(resolveLineUnitPrice(line))
}

export function calculateActiveLineAmount({ linePricing, quantity }: LineQuantity): number | null {
  const price = resolveActivePrice(linePricing)
  return price === null ? null : lineAmount(price, quantity)
}

export function calculateActiveLineAmountSafe(
  line: LineQuantity,
):
  | { readonly amount: number; readonly noPrice: false }
  | { readonly amount: null; readonly noPrice: true } {
  const amount = calculateActiveLineAmount(line)
  return amount === null ? { amount, noPrice: true } : { amount, noPrice: false }
}

export function resolveCartDisplayUnitPrice({
  linePricing,
  displayRatio,
}: {
  readonly linePricing?: CartLinePricing | undefined
  readonly displayRatio?: number | null | undefined
}): number | undefined {
  const price = resolveActivePrice(linePricing)
  return price === null ? undefined : displayUnitPrice(price, displayRatio)
}

export function allocationPricingToShapeCostInput(cell: SkuAllocation): number | undefined {
  return resolveActivePrice(cell) ?? undefined
}

export function allocationPricingToShapeRetailInput(cell: SkuAllocation): number | undefined {
  return readExplicitPrice(cell.archiveRetailPrice)
}

export function createEmptyCartLinePricing(): CartLinePricing {
  return {}
}

/** Always a fresh copy. A price that no document could store leaves its layer as it was. */
export function applyCartLinePricingPatch(
  pricing: CartLinePricing | undefined,
  patch: CartLinePricingPatch,
): CartLinePricing {
  return LAYERS_BY_PRECEDENCE.reduce<CartLinePricing>(
    (patched, layer) =>
      patch[layer] === undefined ? patched : replaceLayer(patched, layer, patch[layer]),
    { ...pricing },
  )
}

/** Without a price the layer stays; null clears it. */
export function setEnteredUnitPrice(
  pricing: CartLinePricing | undefined,
  entered: StoredPrice,
): CartLinePricing {
  return applyCartLinePricingPatch(pricing, { entered })
}

/** Without a price the layer is cleared: the new partner has no last price for these goods. */
export function setHistoryUnitPrice(
  pricing: CartLinePricing,
  history: StoredPrice,
): CartLinePricing {
  return replaceLayer(pricing, 'history', history)
}

/** Without a price the layer is cleared. */
export function setCatalogUnitPrice(
  pricing: CartLinePricing,
  catalog: StoredPrice,
): CartLinePricing {
  return replaceLayer(pricing, 'catalog', catalog)
}

/** Without a price the cell stays as it is; null clears the layer. */
export function applyEnteredUnitPriceToAllocation(
  cell: SkuAllocation,
  entered: StoredPrice,
): SkuAllocation {
  return entered === undefined ? cell : replaceLayer(cell, 'entered', entered)
}

/** Without a price the layer is cleared. */
export function applyHistoryUnitPriceToAllocation(
  cell: SkuAllocation,
  history: StoredPrice,
): SkuAllocation {
  return replaceLayer(cell, 'history', history)
}

export function applyCatalogUnitPricesToMatrixAllocations(
  prices: MatrixCatalogPrices,
): MatrixSkuState {
  return mapCells(prices.skuState, (cell, key) =>
    withLayer(cell, 'catalog', catalogPriceOfCell(key, prices)),
  )
}

/** The SKU that a cell stands for in the catalogue, with its prices. */
export function findCellSkuPrices(
  key: string,
  { skuBusinessIdByAllocationKey: skuIds, skuPricesByBusinessId: skuPrices }: CellSkuPrices,
): SkuCatalogPrices | undefined {
  const skuId = ownValue(skuIds, key)
  return skuId === undefined ? undefined : ownValue(skuPrices, skuId)
}

/** A copy with the layer set, or without it when there is no price. */
export function withLayer<T extends CartLinePricing>(
  record: T,
  layer: CartPriceLayer,
  price: number | undefined,
): T {
  if (price !== undefined) return copyWith(record, { [layer]: price })
  const copy = { ...record }
  const layers: { -readonly [L in CartPriceLayer]?: CartLinePricing[L] } = copy
  delete layers[layer]
  return copy
}

/** "set" works without a current price; the others have nothing to start from then. */
export function calculateAdjustedUnitPrice(
  current: StoredPrice,
  mode: PriceAdjustment,
  value: number,
): number | undefined {
  if (mode === 'set') return value
  if (current === undefined || current === null) return undefined
  const adjusted = mode === 'delta' ? current + value : current * (1 + value / 100)
  return Number(adjusted.toFixed(PIECE_PRICE_SCALE))
}

function averageCellPrice(matrix: MatrixSkuState, quantity: number): UnitPrice {
  const filled = filledCells(matrix)
  const priced = filled.flatMap((cell) => {
    const unitPrice = resolveActivePrice(cell)
    return unitPrice === null ? [] : { unitPrice, quantity: cell.quantity }
  })
  if (priced.length < filled.length) return UNPRICED
  return unitPriceFrom(safeDivide(sumLineAmounts(priced), quantity, PIECE_PRICE_SCALE))
}

function commonCellPrice(matrix: MatrixSkuState): UnitPrice {
  const prices = allCells(matrix)
    .map(resolveActivePrice)
    .filter((price) => price !== null)
  return new Set(prices).size === 1 ? unitPriceFrom(prices[0]) : UNPRICED
}

function catalogPriceOfCell(key: string, prices: MatrixCatalogPrices): number | undefined {
  const { kind, productCostPrice, productRetailPrice } = prices
  const sku = findCellSkuPrices(key, prices)
  return unitPriceValue(
    resolveSkuDefaultUnitPrice({ kind, sku, productCostPrice, productRetailPrice }),
  )
}

/** No price clears the layer; an unwritable one changes nothing. */
function replaceLayer<T extends CartLinePricing>(
  record: T,
  layer: CartPriceLayer,
  price: StoredPrice,
): T {
  if (price === undefined || price === null) return withLayer(record, layer, undefined)
  return isWritableUnitPrice(price) ? withLayer(record, layer, price) : record
}
