/** Switches a purchase draft between pieces and packs. Only what is shown changes: it holds pieces. */

import { isValidPackRatio } from '@corvane/shared/catalog'
import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { applyPurchaseDraftToCartItem, purchaseDraftFromCartItem } from './cartLine'
import type { PurchaseProductDraft } from './draft'

export interface FormPackSwitch extends Pick<PurchaseProductDraft, 'packRatio' | 'packUnitName'> {
  readonly toIsPackPrice: boolean
}

/** Goods without a pack stay in pieces. */
export function setPurchaseDraftPackDisplay(
  draft: PurchaseProductDraft,
  toPack: boolean,
): PurchaseProductDraft {
  const isPackPrice = toPack && isValidPackRatio(draft.packRatio)
  const isSame = draft.isPackPrice === isPackPrice && draft.productIsPackPrice === isPackPrice
  return isSame ? draft : { ...draft, isPackPrice, productIsPackPrice: isPackPrice }
}

export function applyPurchaseDraftFormPackSwitch(
  draft: PurchaseProductDraft,
  { packRatio, packUnitName, toIsPackPrice }: FormPackSwitch,
): PurchaseProductDraft {
  return setPurchaseDraftPackDisplay({ ...draft, packRatio, packUnitName }, toIsPackPrice)
}

/** For the mutable line of an update that the cart store is running. */
export function applyPurchaseDraftPackViewUnitSwitch(line: CartItem, toPack: boolean): void {
  if (!isPurchaseNewProductDraft(line) || !line.purchaseNewProductDraft) return
  const draft = purchaseDraftFromCartItem(line)
  applyPurchaseDraftToCartItem(line, setPurchaseDraftPackDisplay(draft, toPack))
}
