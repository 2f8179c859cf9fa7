/** How the current shop makes a retail price out of what the goods cost. */

import { calculateRetailPrice } from '@corvane/shared/catalog'
import {
  DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  DEFAULT_PURCHASE_TAIL_DIGIT,
  type PurchasePricingConfig,
  type PurchasePricingSettings,
  purchasePricingSettingsDtoSchema,
} from '@corvane/shared/records'
import { create } from 'zustand'
import { asPending } from './exchangeSetting'
import { createKeptSetting } from './keptSetting'

interface PurchasePricingState extends Readonly<PurchasePricingSettings> {
  readonly calculateSuggestedRetailPrice: (cost: number) => number
  readonly setShopContext: (shopId: string, tenantId: string) => void
  /** Whether the rule came from the server or was kept on this device: suggestions use it at once. */
  readonly applyConfigForSession: (
    tenantId: string,
    shopId: string,
    rule: PurchasePricingConfig,
  ) => void
  /** The shop's rule was edited here without reaching the server, which gets it at the next load. */
  readonly markPendingForScope: (tenantId: string, shopId: string) => void
  readonly clearPendingForScope: (tenantId: string, shopId: string) => void
}

const UNCONFIGURED: PurchasePricingSettings = {
  markupRatePercent: DEFAULT_PURCHASE_MARKUP_RATE_PERCENT,
  tailDigit: DEFAULT_PURCHASE_TAIL_DIGIT,
  configured: false,
}

export const purchasePricing = createKeptSetting({
  key: 'purchase-pricing-settings',
  schema: purchasePricingSettingsDtoSchema,
  show: (settings = UNCONFIGURED) => usePurchasePricingConfigStore.setState(settings),
})

export const usePurchasePricingConfigStore = create<PurchasePricingState>((_set, get) => ({
  ...UNCONFIGURED,
  calculateSuggestedRetailPrice: (cost) =>
    calculateRetailPrice(cost, get().markupRatePercent, get().tailDigit),
  setShopContext: (shopId, tenantId) => purchasePricing.enter(pricingScope(tenantId, shopId)),
  applyConfigForSession(tenantId, shopId, { markupRatePercent, tailDigit }) {
    const scope = pricingScope(tenantId, shopId)
    const value = { markupRatePercent, tailDigit, configured: true }
    purchasePricing.keep(scope, { isPending: false, ...purchasePricing.read(scope), value })
  },
  markPendingForScope: (tenantId, shopId) => setPending(pricingScope(tenantId, shopId), true),
  clearPendingForScope: (tenantId, shopId) => setPending(pricingScope(tenantId, shopId), false),
}))

export function pricingScope(tenantId: string, shopId: string): string {
  return `${tenantId}:${shopId}`
}

function setPending(scope: string, isPending: boolean): void {
  const kept = purchasePricing.read(scope)
  if (!kept) return
  purchasePricing.keep(scope, isPending ? asPending(kept.value) : { ...kept, isPending })
}
