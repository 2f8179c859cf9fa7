/** Takes up the goods that another screen sends back to their supplier. */

import { UserFacingError } from '@corvane/shared/records'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import type { PurchaseReturnHandoff } from '../../../handoff/payloads'
import { type FilledScenes, fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext } from '../prefill/load'
import { readSupplier } from '../prefill/partner'
import { purchaseReturnForm } from './form'
import { lockedSupplierIdOf, planPurchaseReturnHandoff } from './handoffPlan'

/** Goods of two suppliers can't go back on one document. */
export class SupplierTakenError extends UserFacingError {}

export async function applyPurchaseReturnHandoff(
  handoff: PurchaseReturnHandoff,
  context: PrefillContext,
): Promise<FilledScenes> {
  const { selectedSupplier: chosen } = purchaseReturnForm.read()
  const hasExistingItems = getCartSceneItems('purchaseReturn').length > 0
  const plan = planPurchaseReturnHandoff(handoff, { selectedSupplier: chosen, hasExistingItems })
  const { patch, prefillItems } = plan
  const lockedId = patch.supplierLock && lockedSupplierIdOf(patch.supplierLock)
  const isOthers = lockedId !== undefined && lockedId !== (patch.selectedSupplier ?? chosen)?.id
  if (isOthers && hasExistingItems) {
    throw new SupplierTakenError('正在填写另一家供应商的退货单，请先提交或清空后再试。')
  }
  const wished = isOthers
    ? { id: lockedId, name: handoff.supplierName ?? '' }
    : patch.selectedSupplier
  const supplier = wished && (await readSupplier(context.database, wished.id))
  return fillScenes(['purchaseReturn'], plan.clearCart ? 'replace' : 'append', async () => {
    const items = prefillItems ?? []
    const loaded = await loadPrefillItemsToCart(items, cartActionsOf('purchaseReturn'), context, {
      clearCart: false,
      skipUnavailableLines: true,
      collapseMultiSkuByProduct: true,
      areTraded: handoff.isReopened,
    })
    // After the goods: with those that they replace goes what was noted of them.
    purchaseReturnForm.change({ ...patch, ...(wished && { selectedSupplier: supplier ?? null }) })
    return loaded
  })
}
