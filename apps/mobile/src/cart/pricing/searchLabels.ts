/** What the goods found by a search cost: one price, or the range of their SKUs. */

import {
  displayReadPrice,
  displayReadPriceSummary,
  formatPricedText,
  type PackFields,
} from '@corvane/shared/catalog'
import {
  formatCurrencyCompact,
  formatSkuPriceRangeLabel,
  type PriceKind,
  type PriceSummary,
  resolvePriceKindForCartScene,
  type SkuPriceRecord,
  type StoredPrice,
} from '@corvane/shared/money'
import {
  buildSearchProductPriceSummaries,
  type ProductPriceSummaries,
  toSkuPriceInput,
} from '../../queries/products/searchProduct'
import type { CartSku } from '../line'
import type { CartScene } from '../scenes'

/**
 * Keys the price record of each SKU by its id. Where two SKUs share an id the later one wins,
 * since Object.fromEntries overwrites.
 */
export function buildSkuPriceMapFromSearchSkus(
  skus: readonly CartSku[],
): Readonly<Record<string, SkuPriceRecord>> {
  return Object.fromEntries(skus.map((sku) => [sku.id, toSkuPriceInput(sku)]))
}

/**
 * Builds both summaries from the same SKUs and defaults, then picks by kind: 'cost' takes the cost
 * summary, another kind the retail one. A summary that is missing becomes { shape: 'none' }, so
 * the caller needs no null check.
 */
export function summarizeSearchSkusPrice({
  skus,
  kind,
  defaultCostPrice,
  defaultRetailPrice,
}: {
  readonly skus: readonly CartSku[]
  readonly kind: PriceKind
  readonly defaultCostPrice?: StoredPrice
  readonly defaultRetailPrice?: StoredPrice
}): PriceSummary {
  const { costPriceSummary, retailPriceSummary } = buildSearchProductPriceSummaries({
    skus,
    costPrice: defaultCostPrice,
    retailPrice: defaultRetailPrice,
  })
  return (kind === 'cost' ? costPriceSummary : retailPriceSummary) ?? { shape: 'none' }
}

/**
 * Without a fallback price 0 is used, so a product with no range to show gets the text of a zero
 * price. The same pack goes to the amount and to the text around it; with two different packs the
 * number and its wording would disagree.
 */
export function formatProductSearchPriceLabel({
  summary,
  fallbackPrice,
  readPack = {},
}: {
  readonly summary?: PriceSummary | undefined
  readonly fallbackPrice?: StoredPrice
  readonly readPack?: PackFields | undefined
}): string {
  return formatPricedText(buildSummaryPriceDisplay(summary, fallbackPrice ?? 0, readPack), readPack)
}

/** Per pack where the product is priced so. The unit isn't in the text. */
export function buildSummaryPriceDisplay(
  summary: PriceSummary | undefined,
  fallbackPrice: number,
  pack: PackFields,
): string {
  const shown = displayReadPriceSummary(summary, pack)
  const range = shown && formatSkuPriceRangeLabel(shown)
  // A range label of null or undefined gives way to the fallback price, converted for the same
  // pack.
  return range ?? formatCurrencyCompact(displayReadPrice(fallbackPrice, pack))
}

/** The price that goods trade at in the scene; the fallback goes first once a supplier is chosen. */
export function formatProductSearchDisplayPriceLabel({
  scene,
  product,
  fallbackPrice,
  preferFallbackPrice = false,
}: {
  readonly scene: CartScene
  readonly product: ProductPriceSummaries & { readonly readPack?: PackFields | undefined }
  readonly fallbackPrice?: StoredPrice
  readonly preferFallbackPrice?: boolean | undefined
}): string {
  const kind = resolvePriceKindForCartScene(scene)
  const summary = kind === 'cost' ? product.costPriceSummary : product.retailPriceSummary
  // Withholding the summary leaves the fallback price as the one source for the label, even where
  // the product's SKUs have a range.
  return formatProductSearchPriceLabel({
    summary: preferFallbackPrice ? undefined : summary,
    fallbackPrice,
    readPack: product.readPack,
  })
}
