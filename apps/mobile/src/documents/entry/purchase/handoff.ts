/** Takes work from elsewhere into the purchase: a copied order, or a product that was just created. */

import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import type { PurchaseHandoff } from '../../detail/handoff/payloads'
import { fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext, type PrefillResult } from '../prefill/load'
import { choosePurchaseSupplier, fillLineSuppliers, purchaseCheckout } from './checkout'

export function applyPurchaseHandoff(
  handoff: PurchaseHandoff,
  context: PrefillContext,
): Promise<PrefillResult> {
  const { items, mode, source, remark } = handoff
  return fillScenes(['purchase'], mode, async () => {
    const loaded = await loadPrefillItemsToCart(items, cartActionsOf('purchase'), context, {
      clearCart: false,
      skipUnavailableLines: true,
      collapseMultiSkuByProduct: true,
      markAsNewProduct: source === 'create',
    })
    if (remark !== undefined) purchaseCheckout.change({ remark })
    await takeSupplier(handoff, context)
    return loaded
  })
}

/** The supplier that the user has chosen stays. One that was deleted meanwhile is left out: the user is asked. */
async function takeSupplier(
  { supplierId }: PurchaseHandoff,
  { database }: PrefillContext,
): Promise<void> {
  const isChosen = purchaseCheckout.read().selectedSupplier !== null
  const suppliers = recordsOf(database, 'suppliers')
  const row = supplierId && !isChosen ? await findOptionalById(suppliers, supplierId) : undefined
  if (row && !row.isDeleted) choosePurchaseSupplier({ id: row.id, name: row.name })
  else fillLineSuppliers()
}
