/** The retail price that the shop's markup gives to a purchase cost. */

import {
  applySuggestedRetailAfterCost,
  calculateRetailPrice,
  type MarkupSetting,
  type MatrixPricingState,
  mapPriceInDisplayDenomination,
} from '@corvane/shared/catalog'

/** Markup and last digit act on the price that is seen: per pack where the goods are shown per pack. */
export function resolvePurchaseSuggestedRetailPrice(
  pieceCost: number,
  { markupRatePercent, tailDigit }: MarkupSetting,
  displayRatio: number | null | undefined,
): number {
  return mapPriceInDisplayDenomination(pieceCost, displayRatio, (cost) =>
    calculateRetailPrice(cost, markupRatePercent, tailDigit),
  )
}

export const resolvePurchaseRetailFillCandidate = resolvePurchaseSuggestedRetailPrice

/** For cells that have just been given a cost; one whose retail price was set by hand keeps it. */
export function applyPurchaseSuggestedRetailAfterCost(
  pricing: MatrixPricingState,
  allocationKeys: readonly string[],
  cost: number | null,
  config: MarkupSetting,
  displayRatio: number | null | undefined,
): MatrixPricingState {
  const retail =
    cost === null || cost <= 0
      ? null
      : resolvePurchaseSuggestedRetailPrice(cost, config, displayRatio)
  return applySuggestedRetailAfterCost(pricing, allocationKeys, retail)
}
