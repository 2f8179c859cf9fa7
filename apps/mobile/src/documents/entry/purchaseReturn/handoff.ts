/** Takes up the goods that another screen sends back to their supplier. */

import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { PurchaseReturnHandoff } from '../../detail/handoff/payloads'
import { fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext, type PrefillResult } from '../prefill/load'
import { purchaseReturnForm } from './form'
import { lockedSupplierIdOf, planPurchaseReturnHandoff } from './handoffPlan'

const NOTHING: PrefillResult = { skippedLabels: [], refusedLabels: [] }

/** Goods of two suppliers can't go back on one document. */
export class SupplierTakenError extends Error {}

export async function applyPurchaseReturnHandoff(
  handoff: PurchaseReturnHandoff,
  context: PrefillContext,
): Promise<PrefillResult> {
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
  const selectedSupplier = wished && (await readSupplier(wished.id, context))
  return fillScenes(['purchaseReturn'], plan.clearCart ? 'replace' : 'append', async () => {
    purchaseReturnForm.change({ ...patch, ...(wished && { selectedSupplier }) })
    if (!prefillItems) return NOTHING
    return loadPrefillItemsToCart(prefillItems, cartActionsOf('purchaseReturn'), context, {
      clearCart: false,
      skipUnavailableLines: true,
      collapseMultiSkuByProduct: true,
    })
  })
}

/** One that was deleted meanwhile is left out: the user is asked. */
async function readSupplier(id: string, { database }: PrefillContext) {
  const row = await findOptionalById(recordsOf(database, 'suppliers'), id)
  return row && !row.isDeleted ? { id, name: row.name } : null
}
