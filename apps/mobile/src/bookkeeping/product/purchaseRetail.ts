/** Gives products without a retail price one as they are bought. */

import { deriveEditSkuPriceMode, readPackDisplayRatio } from '@corvane/shared/catalog'
import { groupBy, type PurchasePricingConfig } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { resolvePurchaseRetailFillCandidate } from '../../cart/purchaseDraft/suggestedRetail'
import type { MaterializedItem } from '../submitLine'
import { type CatalogChanges, change } from './purchasePrices'
import {
  buildPurchaseRetailWritebackPlansFromLines,
  listPurchaseRetailSkuUpdates,
  purchaseRetailWritebackPlanNeedsApply,
  type RetailLine,
  stampPurchaseWritebackLineRetailTargets,
} from './retailWriteback'
import type { StoredGoods } from './storedGoods'

export interface PricedPurchase {
  readonly items: readonly CartItem[]
  readonly lines: readonly MaterializedItem[]
  readonly pricingConfig: PurchasePricingConfig
}

/**
 * Only records what should change: the product gets the plan's highest target, and its SKUs get
 * the targets that differ from what they have. Products that aren't in `stored` are left alone,
 * even if the purchase has lines for them.
 */
export function addRetailChanges(
  stored: StoredGoods,
  purchase: PricedPurchase,
  changes: CatalogChanges,
): void {
  const { products } = stored
  const skusByProduct = groupBy(stored.skus, ({ productBusinessId }) => productBusinessId)
  const skusOf = (productBusinessId: string) => skusByProduct.get(productBusinessId) ?? []
  // The stored product prices decide which products get a plan at all, as one that has a price,
  // even 0, is passed over.
  const plans = buildPurchaseRetailWritebackPlansFromLines(
    linesWithTargets(stored, purchase),
    purchase.pricingConfig,
    new Map(products.map(({ businessId, retailPrice }) => [businessId, retailPrice])),
    new Map(
      products.map(({ businessId, costPrice: defaultCostPrice }) => {
        // The SKUs as stored count here, not the lines: a product whose SKUs are priced as mixed
        // keeps a price for each, even if this purchase would give them all the same.
        const skus = skusOf(businessId)
        return [businessId, deriveEditSkuPriceMode({ skus, defaultCostPrice })]
      }),
    ),
  )
  for (const { businessId, retailPrice } of products) {
    // There is no plan for a product that has a price, nor for one whose lines were all dropped
    // for want of a target.
    const plan = plans.get(businessId)
    const skus = skusOf(businessId)
    if (!plan || !purchaseRetailWritebackPlanNeedsApply(plan, retailPrice, skus)) continue
    change(changes.products, businessId, { retailPrice: plan.spuTarget })
    for (const { sku, retailPrice: target } of listPurchaseRetailSkuUpdates(plan, skus)) {
      change(changes.skus, sku.businessId, { retailPrice: target })
    }
  }
}

/** A retail price of 0 would stay for good: neither gifts give one, nor goods at a few 分, as a markup gives whole yuan. */
function linesWithTargets(
  { products, skus }: StoredGoods,
  { items, lines, pricingConfig }: PricedPurchase,
): readonly RetailLine[] {
  const storedProducts = new Set(products.map(({ businessId }) => businessId))
  const ownRetail = new Map(skus.map(({ businessId, retailPrice }) => [businessId, retailPrice]))
  const bought = lines.filter(({ productBusinessId }) => storedProducts.has(productBusinessId))
  return stampPurchaseWritebackLineRetailTargets(items, bought).flatMap((line) => {
    const { unitPrice, targetRetailPrice, skuBusinessId } = line
    // Tried in order: the price set in the cart, the SKU's own, then the markup on the cost. It
    // has to be `||` and not `??`, because the stamping gives 0 where the cart says nothing, and
    // that 0 must fall through.
    const target =
      targetRetailPrice ||
      ownRetail.get(skuBusinessId) ||
      resolvePurchaseRetailFillCandidate(unitPrice, pricingConfig, readPackDisplayRatio(line))
    // A line without a target is left out rather than passed on, so a product with no other line
    // stays without a price and a later purchase can still give it one.
    return target ? { ...line, targetRetailPrice: target } : []
  })
}
