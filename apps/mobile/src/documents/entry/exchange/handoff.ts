/** Takes up goods from a sale that come back, a copied exchange, or a product that was just created. */

import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import type { SalesExchangeHandoff } from '../../../handoff/payloads'
import { type FilledScenes, fillScenes } from '../prefill/fillScenes'
import { loadPrefillItemsToCart, type PrefillContext } from '../prefill/load'
import { customerBefore, readCustomer } from '../prefill/partner'
import { EXCHANGE_SCENES, exchangeForm, OUT_SCENE, RETURN_SCENE } from './form'
import { customerLocked, paneFocus } from './state'

/**
 * Both lists are loaded one after the other inside the callback of fillScenes, and only then is
 * the form changed, in a single step. If a load throws, the form keeps what it had. The labels of
 * both lists are joined, returned goods first.
 */
export function applyExchangeHandoff(
  handoff: SalesExchangeHandoff,
  context: PrefillContext,
): Promise<FilledScenes> {
  const { returnItems = [], outItems = [], mode, source, lockCustomer, isReopened } = handoff
  const options = {
    clearCart: false,
    skipUnavailableLines: true,
    collapseMultiSkuByProduct: true,
    markAsNewProduct: source === 'create',
  }
  // A reopened exchange may name its sale as well, but its lines then count as traded only, not as
  // lines taken from the sale.
  const areOfSale = handoff.originalOrder !== undefined && !isReopened
  return fillScenes(EXCHANGE_SCENES, mode, async () => {
    const returned = await loadPrefillItemsToCart(
      returnItems,
      cartActionsOf(RETURN_SCENE),
      context,
      { ...options, areOfSale, areTraded: areOfSale || isReopened },
    )
    // New goods have to be on sale, except on a reopened exchange, which already had them.
    const out = await loadPrefillItemsToCart(outItems, cartActionsOf(OUT_SCENE), context, {
      ...options,
      onSaleOnly: !isReopened,
      areTraded: isReopened,
    })
    const { customer, originalOrder, paymentMethod, remark, focusPane } = handoff
    // The customer may come from the handoff when the database has none, but only one that was
    // found can be locked.
    const found = customer && (await readCustomer(context.database, customer.id))
    const selectedCustomer = found ?? customerBefore(handoff)
    // A value that is absent is left out of the change instead of being passed as undefined. The
    // remark is compared with undefined, so an empty one still replaces the old text.
    exchangeForm.change({
      ...(selectedCustomer && { selectedCustomer }),
      ...(found && lockCustomer && { customerLock: customerLocked(found.id) }),
      ...(originalOrder && { originalOrder }),
      ...(paymentMethod && { paymentMethod }),
      ...(remark !== undefined && { remark }),
      ...(focusPane && { focus: paneFocus(focusPane) }),
    })
    return {
      skippedLabels: [...returned.skippedLabels, ...out.skippedLabels],
      refusedLabels: [...returned.refusedLabels, ...out.refusedLabels],
    }
  })
}
