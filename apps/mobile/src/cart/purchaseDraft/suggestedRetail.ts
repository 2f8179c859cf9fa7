/** The retail price that the shop's markup gives to a purchase cost. */

import {
  applySuggestedRetailAfterCost,
  calculateRetailPrice,
  type MarkupSetting,
  type MatrixPricingState,
  mapPriceInDisplayDenomination,
} from '@corvane/shared/catalog'
import type { PurchaseDraftAction } from './reducer'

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

/** Whoever changes what new goods cost changes what they sell at, unless somebody has said that. */
export function withSuggestedRetail(
  action: PurchaseDraftAction,
  config: MarkupSetting,
  displayRatio: number | undefined,
): PurchaseDraftAction {
  const isCost =
    action.type === 'SET_SPU_COST' ||
    action.type === 'UNIFY_DEAL_COST' ||
    (action.type === 'SET_ALLOCATION_PRICE' && action.field === 'costPrice')
  if (!isCost || !action.value) return action
  const suggestedRetailPrice = resolvePurchaseSuggestedRetailPrice(
    action.value,
    config,
    displayRatio,
  )
  return { ...action, suggestedRetailPrice }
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
