/** Unit prices that tell "never given" from "given as 0". */

import { formatCurrencyCompact, formatPriceRange } from './amountText'
import { fitsDecimalBounds } from './decimalBounds'

/**
 * The value exists only on the priced variant, so code has to look at the kind before it can
 * reckon with a price.
 */
export type UnitPrice =
  { readonly kind: 'unpriced' } | { readonly kind: 'priced'; readonly value: number }

export type PriceKind = 'retail' | 'cost'

/** A price as records and forms hold it: only a finite number counts as given. */
export type StoredPrice = number | null | undefined

export interface SkuPriceRecord {
  readonly skuBusinessId: string
  readonly retailPrice?: StoredPrice
  readonly costPrice?: StoredPrice
  readonly supplierPrice?: StoredPrice
}

/**
 * A uniform summary has all of uniformPrice, minPrice and maxPrice, a mixed one only the last two.
 * The shape 'none' has no prices: without any id there were no SKUs, with ids one of the SKUs had
 * no price.
 */
export interface PriceSummary {
  readonly shape: 'none' | 'uniform' | 'mixed'
  readonly uniformPrice?: number | undefined
  readonly minPrice?: number | undefined
  readonly maxPrice?: number | undefined
  /** The first SKU without a price; because of it there is no summary. */
  readonly missingSkuBusinessId?: string | undefined
  /** The SKU that a caller selects when the user has not. */
  readonly defaultSkuBusinessId?: string | undefined
}

/**
 * One object serves every missing price, so it is frozen: a change made by one holder would reach
 * all the others.
 */
export const UNPRICED: UnitPrice = Object.freeze({ kind: 'unpriced' })

/**
 * Throws for NaN and the infinities, but lets negative numbers through; isWritableUnitPrice is
 * what refuses those. For values that may be missing, unitPriceFrom gives UNPRICED instead of
 * throwing.
 */
export function priced(value: number): UnitPrice {
  if (!Number.isFinite(value)) throw new Error(`priced() requires a finite number, got ${value}`)
  return { kind: 'priced', value }
}

export function unitPriceFrom(value: unknown): UnitPrice {
  return typeof value === 'number' && Number.isFinite(value) ? priced(value) : UNPRICED
}

export function isPriced(price: UnitPrice): price is Extract<UnitPrice, { kind: 'priced' }> {
  return price.kind === 'priced'
}

/**
 * Order of the arguments is order of preference. A price of 0 wins over a later 5, and with no
 * priced argument the result is UNPRICED.
 */
export function firstPriced(...prices: readonly UnitPrice[]): UnitPrice {
  return prices.find(isPriced) ?? UNPRICED
}

export function unitPriceValue(price: UnitPrice): number | undefined {
  return isPriced(price) ? price.value : undefined
}

export function unitPriceOrZeroForDisplay(price: UnitPrice): number {
  return unitPriceValue(price) ?? 0
}

/** Document lines have no column for "no price". */
export function unitPriceOrZeroForWrite(price: UnitPrice): number {
  return unitPriceValue(price) ?? 0
}

/**
 * Null keeps the difference that a written 0 would lose: unitPriceFrom turns it back into
 * UNPRICED.
 */
export function unitPriceToPersisted(price: UnitPrice): number | null {
  return unitPriceValue(price) ?? null
}

/**
 * Number.isFinite converts nothing, so null is refused; the global isFinite would take it for 0
 * and accept it.
 */
export function isExplicitFiniteUnitPrice(price: StoredPrice): price is number {
  return Number.isFinite(price)
}

export function readExplicitPrice(price: StoredPrice): number | undefined {
  return isExplicitFiniteUnitPrice(price) ? price : undefined
}

export function normalizePersistedCatalogPrice(price: StoredPrice): number | null {
  return readExplicitPrice(price) ?? null
}

export function firstExplicitCatalogPrice(...prices: readonly StoredPrice[]): number | null {
  return prices.find(isExplicitFiniteUnitPrice) ?? null
}

/**
 * Without a finite price the change isn't called and the input comes back as it was, so null stays
 * null and undefined stays undefined.
 */
export function mapExplicitFiniteUnitPrice(
  price: StoredPrice,
  change: (price: number) => number,
): StoredPrice {
  return isExplicitFiniteUnitPrice(price) ? change(price) : price
}

type SkuPrices = Pick<SkuPriceRecord, 'retailPrice' | 'costPrice'>

/** The catalogue stores a price that nobody has set as 0. */
export function withoutZeroPrices<Row extends Partial<SkuPrices>>(row: Row): Row {
  // Here || is meant to catch 0, unlike the ?? used elsewhere for prices. Missing fields become
  // null too, and the given row is left as it is.
  return { ...row, costPrice: row.costPrice || null, retailPrice: row.retailPrice || null }
}

/**
 * Null, undefined and NaN all become null first and so equal each other, while 0 and null differ.
 * Two numbers must match exactly.
 */
export function areCatalogPricesEqual(a: StoredPrice, b: StoredPrice): boolean {
  return normalizePersistedCatalogPrice(a) === normalizePersistedCatalogPrice(b)
}

export function readSkuPrice(
  sku: SkuPrices | null | undefined,
  kind: PriceKind,
): number | undefined {
  return readExplicitPrice(kind === 'retail' ? sku?.retailPrice : sku?.costPrice)
}

/**
 * Asks the price given outright, then the SKU, then the product; the kind picks the field in both
 * of the latter. For retail, an SKU with null and a product at 59 give 59, but an explicit 0 ends
 * the search at 0.
 */
export function resolveSkuDefaultUnitPrice(sources: {
  readonly kind: PriceKind
  readonly explicitUnitPrice?: StoredPrice
  readonly sku?: SkuPrices | null | undefined
  readonly productRetailPrice?: StoredPrice
  readonly productCostPrice?: StoredPrice
}): UnitPrice {
  const { kind, productRetailPrice, productCostPrice } = sources
  return firstGiven(
    sources.explicitUnitPrice,
    readSkuPrice(sources.sku, kind),
    kind === 'retail' ? productRetailPrice : productCostPrice,
  )
}

export function resolveRetailUnitPrice(sources: {
  readonly explicitUnitPrice?: StoredPrice
  readonly sku?: SkuPrices | null | undefined
  readonly productRetailPrice?: StoredPrice
}): UnitPrice {
  // The kind stands behind the spread so that a kind carried along in the sources can't replace
  // it.
  return resolveSkuDefaultUnitPrice({ ...sources, kind: 'retail' })
}

export function resolveCatalogCostUnitPrice(sources: {
  readonly explicitUnitPrice?: StoredPrice
  readonly sku?: SkuPrices | null | undefined
  readonly productCostPrice?: StoredPrice
}): UnitPrice {
  return resolveSkuDefaultUnitPrice({ ...sources, kind: 'cost' })
}

/** What this supplier took last time, else what is registered for the SKU, else for the style. */
export function resolveSupplierHistoryUnitPrice(prices: {
  readonly lastDeal?: StoredPrice
  readonly skuRegistered?: StoredPrice
  readonly spuRegistered?: StoredPrice
}): UnitPrice {
  return firstGiven(prices.lastDeal, prices.skuRegistered, prices.spuRegistered)
}

/**
 * A missing price becomes 0 here, where normalizePersistedCatalogPrice would give null.
 */
export function resolveCreateCostPrice(price: StoredPrice): number {
  return readExplicitPrice(price) ?? 0
}

const COST_SCENES: readonly string[] = ['purchase', 'purchaseReturn', 'inventoryCheck']

/**
 * Every scene that isn't listed counts as retail, unknown names included, so a new scene that
 * works with costs has to be added to the list.
 */
export function resolvePriceKindForCartScene(scene: string): PriceKind {
  return COST_SCENES.includes(scene) ? 'cost' : 'retail'
}

/** The largest price of a DECIMAL(19,8) column is this very number as a double, so it is shut out. */
const UNIT_PRICE_LIMIT = 1e11

/**
 * Zero may be written, a negative price may not. More than eight decimals are refused as well:
 * 33.333333333 has nine and doesn't fit the scale.
 */
export function isWritableUnitPrice(price: StoredPrice): price is number {
  return (
    isExplicitFiniteUnitPrice(price) &&
    price >= 0 &&
    price < UNIT_PRICE_LIMIT &&
    fitsDecimalBounds(price, 19, 8)
  )
}

/** Costs and retail prices obey one rule. */
export function shouldRejectAllocationUnitPriceWrite(
  price: StoredPrice,
  _kind?: PriceKind,
): boolean {
  return !isWritableUnitPrice(price)
}

/**
 * Missing is narrower than not writable: -1 isn't missing, yet isWritableUnitPrice refuses it.
 */
export function isMissingAllocationUnitPrice(price: StoredPrice): boolean {
  return !isExplicitFiniteUnitPrice(price)
}

/** A gift is sold at 0: in every scene an entered 0 is a price. */
export function allowsExplicitZeroAllocationUnitPrice(_kind?: PriceKind): boolean {
  return true
}

export function buildPriceSummary(
  skus: readonly SkuPriceRecord[],
  kind: PriceKind,
  options: { readonly includeSupplier?: boolean | undefined } = {},
): PriceSummary {
  const [first] = skus
  if (!first) return { shape: 'none' }

  // The first price replaces both infinities. The list isn't empty at this point, and a missing
  // price returns early, so neither can reach the result.
  let minPrice = Number.POSITIVE_INFINITY
  let maxPrice = Number.NEGATIVE_INFINITY
  for (const sku of skus) {
    const supplierPrice = kind === 'cost' && options.includeSupplier ? sku.supplierPrice : undefined
    // A supplier price of 0 counts; only a missing one falls back to the SKU's own price.
    const price = readExplicitPrice(supplierPrice) ?? readSkuPrice(sku, kind)
    // One gap ends the whole summary, since a range over the other SKUs would hide it: 10, null,
    // 12 gives 'none' and names the second SKU.
    if (price === undefined) return summaryWithout(sku.skuBusinessId)
    minPrice = Math.min(minPrice, price)
    maxPrice = Math.max(maxPrice, price)
  }

  // The default is the first SKU in the given order, not the cheapest: for 12.5 and 10 it is the
  // one at 12.5.
  const bounds = { minPrice, maxPrice, defaultSkuBusinessId: first.skuBusinessId }
  return minPrice === maxPrice
    ? { shape: 'uniform', uniformPrice: minPrice, ...bounds }
    : { shape: 'mixed', ...bounds }
}

export function buildSkuPriceSummary(
  skus: readonly SkuPriceRecord[],
  kind: PriceKind,
): PriceSummary {
  return buildPriceSummary(skus, kind)
}

export function formatSkuPriceRangeLabel(
  summary: PriceSummary,
  _kind?: PriceKind,
): string | undefined {
  // The shape 'none' has no label, and the caller gets undefined. 12.5 and 10 read as ¥10-12.5,
  // the lower price first.
  const { shape, uniformPrice, minPrice, maxPrice } = summary
  if (shape === 'uniform' && uniformPrice !== undefined) {
    return formatCurrencyCompact(uniformPrice)
  }
  if (shape === 'mixed' && minPrice !== undefined && maxPrice !== undefined) {
    return formatPriceRange(minPrice, maxPrice)
  }
  return undefined
}

/**
 * The map also hands over index and array, which unitPriceFrom ignores; a second parameter added
 * there would receive the index.
 */
function firstGiven(...prices: readonly StoredPrice[]): UnitPrice {
  return firstPriced(...prices.map(unitPriceFrom))
}

/**
 * Both ids name the SKU without a price, so a caller that selects the default lands on the one
 * that still needs a price.
 */
function summaryWithout(skuBusinessId: string): PriceSummary {
  return {
    shape: 'none',
    missingSkuBusinessId: skuBusinessId,
    defaultSkuBusinessId: skuBusinessId,
  }
}
