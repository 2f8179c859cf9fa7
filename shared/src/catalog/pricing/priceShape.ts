/**
 * Whether the SKUs of a product or of a cart line share one price. A uniform line is priced as a row;
 * a mixed one SKU by SKU, with a range as its label.
 */

import {
  buildSkuPriceSummary,
  firstExplicitCatalogPrice,
  formatSkuPriceRangeLabel,
  type PriceKind,
  type PriceSummary,
  readSkuPrice,
  resolvePriceKindForCartScene,
  type SkuPriceRecord,
  type StoredPrice,
} from '../../money/unitPrice'
import { allCells } from '../matrix/matrixCells'
import type { SkuState, SpecMode } from '../matrix/skuState'
import { displayReadPriceSummary } from '../packs/pack'
import {
  allocationPricingToShapeCostInput,
  allocationPricingToShapeRetailInput,
  type SkuCatalogPrices,
} from './linePricing'

export type PriceShape = PriceSummary['shape']

export interface SkuPriceInput extends SkuCatalogPrices {
  readonly skuBusinessId?: string | null | undefined
}

/** The product's own prices, which stand in for a SKU without one. */
export interface PriceDefaults {
  readonly defaultCostPrice?: StoredPrice
  readonly defaultRetailPrice?: StoredPrice
}

export interface ProductPriceShapeInput extends PriceDefaults {
  readonly skus: readonly SkuPriceInput[]
}

/**
 * The shape covers cost and retail together, so it can be mixed while one of the summaries is not.
 * A slip can also force it to mixed without touching the summaries.
 */
export interface PriceShapeBundle {
  readonly shape: PriceShape
  readonly costSummary: PriceSummary
  readonly retailSummary: PriceSummary
}

/**
 * Leaving out `catalogSkus` counts as having no SKUs, and the line is then judged by its cells.
 */
export interface CartLineShapeInput extends PriceDefaults {
  readonly specMode: SpecMode
  readonly catalogSkus?: readonly SkuPriceInput[] | undefined
  readonly skuState?: SkuState | undefined
  readonly isNewProductDraft?: boolean | undefined
  /** Once a recognised slip brought different prices, the line stays mixed. */
  readonly forceSessionMixed?: boolean | undefined
}

export interface RecognisedPriceLine {
  readonly unitPrice?: StoredPrice
}

export interface SkuPersistPolicy {
  readonly persistsRowUnitPrice: boolean
  readonly allowRowUnitPriceCascade: boolean
}

/**
 * Replaces a missing price with the product's default, and gives null where neither exists. This
 * has to happen before prices are compared: costs of 10 and null are mixed, but with a default
 * cost of 10 they become 10 and 10, which is uniform.
 */
export function normalizeSkuPriceInputForProductShape<T extends SkuPriceInput>(
  sku: T,
  { defaultCostPrice, defaultRetailPrice }: PriceDefaults,
): T & { readonly costPrice: number | null; readonly retailPrice: number | null } {
  return {
    ...sku,
    costPrice: firstExplicitCatalogPrice(sku.costPrice, defaultCostPrice),
    retailPrice: firstExplicitCatalogPrice(sku.retailPrice, defaultRetailPrice),
  }
}

export function deriveProductPriceShape({
  skus,
  ...defaults
}: ProductPriceShapeInput): PriceShapeBundle {
  // A SKU without an id gets one made from its position, so that SKUs lacking ids stay distinct in
  // the summaries. An empty id is replaced as well.
  const priced = skus.map((sku, index) => ({
    ...normalizeSkuPriceInputForProductShape(sku, defaults),
    skuBusinessId: sku.skuBusinessId || `product-shape-sku-${index}`,
  }))
  return {
    shape: shapeOfSkus(priced),
    costSummary: buildSkuPriceSummary(priced, 'cost'),
    retailSummary: buildSkuPriceSummary(priced, 'retail'),
  }
}

export function deriveEditSkuPriceMode(product: ProductPriceShapeInput): PriceShape {
  return deriveProductPriceShape(product).shape
}

/** A product that is uniform in the catalogue becomes mixed once its cells are priced differently. */
export function resolveEffectiveSkuPriceShapeBundle(line: CartLineShapeInput): PriceShapeBundle {
  const { specMode, catalogSkus = [], isNewProductDraft = false, forceSessionMixed } = line
  // A line of one SKU has nothing to compare, so it ends here, before a slip's forced shape is
  // considered.
  if (specMode === 'single') return withoutPrices('none')
  // Fewer than two catalogue SKUs cannot differ from each other, and a draft's prices are still
  // being typed, so here the cells decide.
  if (isNewProductDraft || catalogSkus.length < 2) {
    // A draft also counts cells that have a price but no quantity yet. With fewer than two usable
    // cells the line is uniform, and its summaries carry no prices.
    const cells = deriveCellShape(line, isNewProductDraft) ?? withoutPrices('uniform')
    return forceSessionMixed ? { ...cells, shape: 'mixed' } : cells
  }
  const catalog = deriveProductPriceShape({ ...line, skus: catalogSkus })
  // A mixed catalogue settles the matter before the cells are looked at. When the slip forces the
  // shape, the summaries remain those of the catalogue, so they can still say uniform.
  if (catalog.shape === 'mixed' || forceSessionMixed) return { ...catalog, shape: 'mixed' }
  const cells = deriveCellShape(line, false)
  // The cells replace the catalogue's bundle only when they differ among themselves. With a
  // catalogue of 10 and 10, cells at 10 and 11 give a range of 10 to 11, while cells at 11 and 11
  // leave the catalogue's summaries in place.
  return cells?.shape === 'mixed' ? cells : catalog
}

export function resolveEffectiveSkuPriceShape(line: CartLineShapeInput): PriceShape {
  return resolveEffectiveSkuPriceShapeBundle(line).shape
}

export function resolveSkuPriceShapeModeFromLines(
  lines: readonly RecognisedPriceLine[],
  { fallbackUnitPrice }: { readonly fallbackUnitPrice?: StoredPrice } = {},
): PriceShape {
  // Lines that have neither a price nor a fallback are dropped rather than counted as different.
  // This is unlike a product's SKUs, where a missing price beside a known one makes the shape
  // mixed.
  const prices = lines
    .map((line) => firstExplicitCatalogPrice(line.unitPrice, fallbackUnitPrice))
    .filter((price) => price !== null)
  if (prices.length === 0) return 'none'
  return new Set(prices).size > 1 ? 'mixed' : 'uniform'
}

/** The catalogue's price or price range for the scene, per pack where the line is shown per pack. */
export function resolveArchivePriceLabelForScene({
  scene,
  costSummary,
  retailSummary,
  displayRatio,
}: {
  readonly scene: string
  readonly costSummary: PriceSummary
  readonly retailSummary: PriceSummary
  readonly displayRatio?: number | null | undefined
}): string | null {
  // Any scene whose price kind is not cost reads the retail summary.
  const summary = resolvePriceKindForCartScene(scene) === 'cost' ? costSummary : retailSummary
  // The ratio scales the range before it is formatted: 5 to 6 with 12 in a pack becomes 60 to 72.
  const shown = displayReadPriceSummary(summary, { isPackPrice: true, packRatio: displayRatio })
  return formatSkuPriceRangeLabel(shown) ?? null
}

/** A slip with different prices for goods that the catalogue prices alike. */
export function shouldStickyOcrPurchaseMixedPrice({
  specMode,
  catalogSkus,
  defaultCostPrice,
  ocrLines = [],
  ocrUnitPrice,
}: {
  readonly specMode: SpecMode
  readonly catalogSkus: readonly SkuPriceInput[]
  readonly defaultCostPrice?: StoredPrice
  readonly ocrLines?: readonly RecognisedPriceLine[] | undefined
  readonly ocrUnitPrice?: StoredPrice
}): boolean {
  if (specMode !== 'multi' || catalogSkus.length < 2) return false
  // Only a uniform catalogue needs the slip's help; a mixed one already makes the line mixed. A
  // slip line without a price takes `ocrUnitPrice`, so it counts as different only if that price
  // differs from the others.
  return (
    deriveProductPriceShape({ skus: catalogSkus, defaultCostPrice }).shape === 'uniform' &&
    resolveSkuPriceShapeModeFromLines(ocrLines, { fallbackUnitPrice: ocrUnitPrice }) === 'mixed'
  )
}

/**
 * Both permissions follow from the same test, so a row price is never cascaded to the SKUs of a
 * mixed line, where it would be allowed to overwrite their separate prices.
 */
export function buildSkuPersistPolicy(shape: PriceShape): SkuPersistPolicy {
  const isRowPriced = shouldPersistRowUnitPrice(shape)
  return { persistsRowUnitPrice: isRowPriced, allowRowUnitPriceCascade: isRowPriced }
}

/**
 * The shape `none` counts as row-priced too, which lets a line of one SKU keep its row price.
 */
export function shouldPersistRowUnitPrice(shape: PriceShape): boolean {
  return shape !== 'mixed'
}

/**
 * `none` stands for an empty list, not for absent prices: two SKUs without any price agree with
 * each other and are uniform. A difference in either cost or retail is enough for mixed.
 */
function shapeOfSkus(skus: readonly SkuPriceRecord[]): PriceShape {
  if (skus.length === 0) return 'none'
  return skus.length > 1 && (differ(skus, 'cost') || differ(skus, 'retail')) ? 'mixed' : 'uniform'
}

/** A SKU without a price beside one that has a price differs from it too. */
function differ(skus: readonly SkuPriceRecord[], kind: PriceKind): boolean {
  return new Set(skus.map((sku) => readSkuPrice(sku, kind))).size > 1
}

/** The shape of the line's own cells; fewer than two have none. */
function deriveCellShape(
  { skuState, defaultCostPrice, defaultRetailPrice }: CartLineShapeInput,
  includeUnfilled: boolean,
): PriceShapeBundle | undefined {
  const skus = allCells(skuState)
    .map((cell) => ({
      skuBusinessId: cell.key,
      quantity: cell.quantity,
      costPrice: allocationPricingToShapeCostInput(cell),
      retailPrice: allocationPricingToShapeRetailInput(cell),
    }))
    .filter(
      ({ quantity, costPrice, retailPrice }) =>
        quantity > 0 || (includeUnfilled && (costPrice ?? retailPrice) !== undefined),
    )
  // Returning undefined leaves the fallback to the caller, which takes a uniform shape without
  // prices for a draft or a short catalogue, and the catalogue's own bundle otherwise.
  if (skus.length < 2) return undefined
  return deriveProductPriceShape({ skus, defaultCostPrice, defaultRetailPrice })
}

/**
 * The summaries hold the shape alone, with no lowest or highest price.
 */
function withoutPrices(shape: PriceShape): PriceShapeBundle {
  return { shape, costSummary: { shape }, retailSummary: { shape } }
}
