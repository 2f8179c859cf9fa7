/** Sells what the catalogue doesn't have yet: the sale itself will create the product. */

import { isSameStoredProductCode } from '@corvane/shared/recognition'
import { readSpecProfile } from '../../../agent/tools/specAxes'
import {
  buildSalesProductDraftAddParams,
  type SalesProductIntent,
} from '../../../cart/salesDraft/spoken'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { usePurchasePricingConfigStore } from '../../../services/settings/purchasePricing'
import { buildSalesDraftVoiceCandidate } from './voiceAddition'

export type DraftedProduct =
  | { readonly ok: true; readonly productCode: string; readonly index: number }
  | { readonly ok: false; readonly error: 'stale_snapshot' | 'product_not_added' }

/** A product that is drafted on the sale already only gets more of it. Throws what is wrong with the wish. */
export function addDraftedProduct(intent: SalesProductIntent): DraftedProduct {
  const profile = readSpecProfile()
  const lines = getCartSceneItems('sales')
  const code = intent.productCode ?? intent.productName
  const index = lines.findIndex(
    (line) => line.salesNewProductDraft && isSameStoredProductCode(line.productCode, code),
  )
  const draft = lines[index]
  if (draft) {
    const candidate = buildSalesDraftVoiceCandidate(draft, intent, profile)
    const commit = { scene: 'sales', itemId: draft.id, expected: draft, candidate } as const
    return useCartStore.getState().commitLines([commit])
      ? { ok: true, productCode: draft.productCode, index }
      : { ok: false, error: 'stale_snapshot' }
  }
  const markup = usePurchasePricingConfigStore.getState()
  const params = buildSalesProductDraftAddParams(intent, undefined, profile, markup)
  const added = cartActionsOf('sales').addSalesProductDraftToCart(params)
  return added.success
    ? { ok: true, productCode: params.productCode, index: added.index }
    : { ok: false, error: 'product_not_added' }
}
