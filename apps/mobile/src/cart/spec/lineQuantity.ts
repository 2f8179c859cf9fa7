/** The quantity that a line's stepper sets. */

import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { setTagSaleQuantity } from '../policies/tagSale'
import { reducePurchaseDraftOnCartItem } from '../purchaseDraft/cartCommits'
import { resolveCartLineQuantityState } from './quantityState'

/** A line that counts its colours and sizes is left alone. */
export function setCartLineQuantity(line: CartItem, quantity: number): void {
  if (!resolveCartLineQuantityState(line).outerQuantityMutable) return
  if (isPurchaseNewProductDraft(line)) {
    reducePurchaseDraftOnCartItem(line, { type: 'SET_LINE_QUANTITY', quantity })
  } else if (line.customFields?.inventorySale) setTagSaleQuantity(line, quantity)
  else line.quantity = quantity
}
