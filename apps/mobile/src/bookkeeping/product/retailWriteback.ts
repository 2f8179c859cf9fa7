/** The retail prices that products without one get from a purchase: one for all SKUs, or each its own. */

import { type MarkupSetting, type PriceShape, readPackDisplayRatio } from '@corvane/shared/catalog'
import {
  areCatalogPricesEqual,
  isExplicitFiniteUnitPrice,
  normalizePersistedCatalogPrice,
  type StoredPrice,
  toCents,
} from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { resolvePurchaseMaterializedLineRetailPrice } from '../../cart/purchaseDraft/retailIntent'
import { resolvePurchaseRetailFillCandidate } from '../../cart/purchaseDraft/suggestedRetail'
import type { MaterializedItem } from '../submitLine'

/**
 * In `uniform_cascade` mode `spuTarget` goes to all SKUs, including those that weren't bought, and
 * `skuTargets` isn't consulted for updates. In `per_sku` mode only the SKUs in `skuTargets`
 * change.
 */
export interface PurchaseRetailWritebackPlan {
  readonly productBusinessId: string
  readonly mode: 'uniform_cascade' | 'per_sku'
  /** The highest of the SKUs' prices is the product's. */
  readonly spuTarget: number
  /** By business id. */
  readonly skuTargets: ReadonlyMap<string, number>
}

/** A document line as far as it tells a retail price. */
export interface RetailLine
  extends Pick<
    MaterializedItem,
    | 'productBusinessId'
    | 'skuBusinessId'
    | 'unitPrice'
    | 'isPackPrice'
    | 'packRatio'
    | 'packUnitName'
  > {
  /** Set by hand; otherwise the shop's markup on the cost decides. */
  readonly targetRetailPrice?: number | undefined
}

export interface CatalogSkuRetail {
  readonly businessId: string
  readonly retailPrice?: StoredPrice
}

/**
 * Generic so that callers get back their own SKU rows, with whatever other fields these have.
 */
export interface SkuRetailUpdate<Sku extends CatalogSkuRetail> {
  readonly sku: Sku
  readonly retailPrice: number
}

type ByProduct<Value> = ReadonlyMap<string, Value>

/**
 * Copies the lines, in the same order, with the price that the cart gives for their colour and
 * size. 0 stands for none, so callers that want a fallback must treat it as missing.
 */
export function stampPurchaseWritebackLineRetailTargets<
  Line extends Pick<MaterializedItem, 'id' | 'productBusinessId' | 'colorName' | 'sizeName'>,
>(
  cartLines: readonly CartItem[],
  lines: readonly Line[],
): (Line & { readonly targetRetailPrice: number })[] {
  return lines.map((line) => {
    const { id, productBusinessId, colorName, sizeName } = line
    // The id comes first, as several cart lines may have the same product; the first line of that
    // product is only a fallback.
    const cartItem =
      cartLines.find((each) => each.id === id) ??
      cartLines.find((each) => each.productBusinessId === productBusinessId)
    const targetRetailPrice = cartItem
      ? resolvePurchaseMaterializedLineRetailPrice({ cartItem, colorName, sizeName })
      : 0
    return { ...line, targetRetailPrice }
  })
}

export function uniqueProductBusinessIdsFromCart(cartLines: readonly CartItem[]): string[] {
  const ids = cartLines.map(({ productBusinessId }) => productBusinessId)
  // Empty ids are dropped, and the others keep the order in which they first appear.
  return [...new Set(ids.filter((id) => id))]
}

export const readArchiveRetailPrice = normalizePersistedCatalogPrice

/** A price of 0 is a price: only where there is none does the purchase decide. */
export function shouldRecalculatePurchaseRetailPrice(catalogRetail: StoredPrice): boolean {
  return readArchiveRetailPrice(catalogRetail) === null
}

/**
 * Makes at most one plan for each product, and none for a product that has a price. A product
 * missing from `catalogRetailByProduct` counts as unpriced; one missing from `priceShapeByProduct`
 * is judged by its targets alone.
 */
export function buildPurchaseRetailWritebackPlansFromLines(
  lines: readonly RetailLine[],
  config: MarkupSetting,
  catalogRetailByProduct: ByProduct<StoredPrice>,
  priceShapeByProduct: ByProduct<PriceShape> = new Map(),
): ByProduct<PurchaseRetailWritebackPlan> {
  // Targets are kept by SKU within a product, so a line that lacks either id can't be assigned.
  const unpriced = lines.filter(
    ({ productBusinessId, skuBusinessId }) =>
      productBusinessId &&
      skuBusinessId &&
      shouldRecalculatePurchaseRetailPrice(catalogRetailByProduct.get(productBusinessId)),
  )
  const plans = new Map<string, PurchaseRetailWritebackPlan>()
  for (const [productBusinessId, ofProduct] of groupBy(
    unpriced,
    (line) => line.productBusinessId,
  )) {
    const skuTargets = highestTargets(ofProduct, config)
    const targets = [...skuTargets.values()]
    // Compared in cents, so that fractions don't split a price: 59.991 and 59.994 are both 5999
    // and stay uniform, 59.994 and 59.996 are 5999 and 6000 and don't. A catalogue that is mixed
    // already stays so even if all targets are equal.
    const isMixed =
      priceShapeByProduct.get(productBusinessId) === 'mixed' ||
      new Set(targets.map(toCents)).size > 1
    plans.set(productBusinessId, {
      productBusinessId,
      mode: isMixed ? 'per_sku' : 'uniform_cascade',
      spuTarget: Math.max(...targets),
      skuTargets,
    })
  }
  return plans
}

export function listPurchaseRetailSkuUpdates<Sku extends CatalogSkuRetail>(
  { mode, spuTarget, skuTargets }: PurchaseRetailWritebackPlan,
  skus: readonly Sku[],
): SkuRetailUpdate<Sku>[] {
  // SKUs that have the target already are left out, so applying a plan twice lists nothing the
  // second time. With a uniform target of 60, a red SKU at 60 is skipped and a blue one without a
  // price is listed.
  return skus.flatMap((sku) => {
    const target = mode === 'uniform_cascade' ? spuTarget : skuTargets.get(sku.businessId)
    if (target === undefined || areCatalogPricesEqual(sku.retailPrice, target)) return []
    return { sku, retailPrice: target }
  })
}

/**
 * Tells whether applying the plan would still change something, for the product or its SKUs.
 */
export function purchaseRetailWritebackPlanNeedsApply(
  plan: PurchaseRetailWritebackPlan,
  productRetail: StoredPrice,
  skus: readonly CatalogSkuRetail[],
): boolean {
  const { mode, spuTarget, skuTargets } = plan
  if (mode === 'uniform_cascade')
    return needsPurchaseRetailCascadeSync(productRetail, skus, spuTarget)
  // A target for a SKU that isn't among `skus` can't show up in the list of updates, so it is
  // looked for separately.
  const known = new Set(skus.map(({ businessId }) => businessId))
  return (
    !areCatalogPricesEqual(productRetail, spuTarget) ||
    [...skuTargets.keys()].some((skuBusinessId) => !known.has(skuBusinessId)) ||
    listPurchaseRetailSkuUpdates(plan, skus).length > 0
  )
}

/**
 * One differing price is enough, the product's or a SKU's. Without SKUs the product alone decides.
 */
export function needsPurchaseRetailCascadeSync(
  productRetail: StoredPrice,
  skus: readonly CatalogSkuRetail[],
  target: number,
): boolean {
  return [productRetail, ...skus.map(({ retailPrice }) => retailPrice)].some(
    (retail) => !areCatalogPricesEqual(retail, target),
  )
}

/** Of two lines of one SKU the dearer one counts. */
function highestTargets(
  lines: readonly RetailLine[],
  config: MarkupSetting,
): ReadonlyMap<string, number> {
  const targets = new Map<string, number>()
  for (const line of lines) {
    const { skuBusinessId, targetRetailPrice, unitPrice } = line
    // A price set by hand is taken as it is; the markup is worked out from the unit price and the
    // line's pack ratio.
    const target = isExplicitFiniteUnitPrice(targetRetailPrice)
      ? targetRetailPrice
      : resolvePurchaseRetailFillCandidate(unitPrice, config, readPackDisplayRatio(line))
    // The first line of a SKU is compared with itself; after that 50 and 60 leave 60, in whichever
    // order they come.
    targets.set(skuBusinessId, Math.max(targets.get(skuBusinessId) ?? target, target))
  }
  return targets
}
