/** The way from a purchase draft to its line in the purchase cart. The cart store registers itself here. */

import type { CartItem } from '../line'

export interface PurchaseDraftCartPort {
  getPurchaseItem(cartItemId: string): CartItem | undefined
  /** Puts the line in the place of the one with that id; a line that has gone is not brought back. */
  commitPurchaseItem(cartItemId: string, cartItem: CartItem): void
  /** Lays single fields over the line. */
  patchPurchaseItem(cartItemId: string, patch: Partial<CartItem>): void
}

let port: PurchaseDraftCartPort | undefined

export function registerPurchaseDraftCart(cart: PurchaseDraftCartPort | undefined): void {
  port = cart
}

export function getPurchaseDraftCartPort(): PurchaseDraftCartPort {
  if (!port) throw new Error('No purchase cart is registered for purchase drafts')
  return port
}

export function patchPurchaseCartItem(cartItemId: string, patch: Partial<CartItem>): void {
  getPurchaseDraftCartPort().patchPurchaseItem(cartItemId, patch)
}
