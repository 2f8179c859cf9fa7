/** Takes a new product from the product form into the purchase: onto the line it was opened from, or a new one. */

import { isSameStoredProductCode } from '@corvane/shared/recognition'
import { commitPurchaseDraftToCart } from '../../../cart/purchaseDraft/cartLine'
import {
  logPurchaseDraftStage,
  snapshotAddCartParams,
  snapshotCartItem,
  snapshotHandoff,
  snapshotPurchaseDraft,
} from '../../../cart/purchaseDraft/flowLog'
import {
  type PurchaseDraftAddParams,
  type PurchaseDraftHandoffData,
  purchaseDraftFromHandoffData,
  purchaseDraftToAddCartParams,
} from '../../../cart/purchaseDraft/handoff'
import type { CartActions } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { normalizeError } from '../../../database/normalizeError'
import { useProductDraftHandoffStore } from '../../../handoff/stores'
import type { ShowAlert } from '../../../platform/alertQueue'

export interface PurchaseDraftReceiver extends Pick<CartActions, 'addNewProductDraftToCart'> {
  /** With the place of the new line in the list. */
  readonly onAdded?: ((index: number) => void) | undefined
  readonly alertFn: ShowAlert
}

/** What can't be taken up waits for the next time. */
export function consumeOutboundDraft(receiver: PurchaseDraftReceiver): void {
  const { peek, ack } = useProductDraftHandoffStore.getState()
  const handoff = peek()
  if (!handoff) {
    skip('no outbound draft in handoff store')
    return
  }
  const data = { handoff: snapshotHandoff(handoff) }
  logPurchaseDraftStage('HANDOFF_PUSH', 'consume outbound draft from ProductForm', data)
  try {
    const isTaken = handoff.cartItemId
      ? commitToLine(handoff, handoff.cartItemId)
      : addLine(handoff, receiver)
    if (isTaken) ack()
  } catch (error) {
    const errorMessage = normalizeError(error).message
    skip('consume failed — draft kept for retry', { ...data, errorMessage })
  }
}

function handoffToAddCartParams(handoff: PurchaseDraftHandoffData): PurchaseDraftAddParams {
  const draft = purchaseDraftFromHandoffData(handoff)
  const params = purchaseDraftToAddCartParams(draft)
  logPurchaseDraftStage('HANDOFF_TO_PARAMS', 'handoff → addNewProductDraftToCart params', {
    handoff: snapshotHandoff(handoff),
    params: snapshotAddCartParams(params),
    draft: snapshotPurchaseDraft(draft),
  })
  return params
}

/** Also true when the line has been deleted meanwhile: there is nothing left to edit. */
function commitToLine(handoff: PurchaseDraftHandoffData, cartItemId: string): boolean {
  const draft = purchaseDraftFromHandoffData(handoff)
  logPurchaseDraftStage('HANDOFF_CONSUME_UPDATE', 'commit existing cart draft', { cartItemId })
  commitPurchaseDraftToCart(cartItemId, draft)
  return true
}

function addLine(
  handoff: PurchaseDraftHandoffData,
  { addNewProductDraftToCart, onAdded, alertFn }: PurchaseDraftReceiver,
): boolean {
  const { productCode } = handoff
  const lines = getCartSceneItems('purchase')
  if (lines.some((line) => isSameStoredProductCode(line.productCode, productCode))) {
    skip('duplicate product code in cart', { productCode })
    void alertFn({ title: '提示', message: '该款号已在进货列表中' })
    return false
  }
  const params = handoffToAddCartParams(handoff)
  logPurchaseDraftStage('HANDOFF_CONSUME_ADD', 'add new draft to cart', { productCode })
  const added = addNewProductDraftToCart(params)
  if (added.outcome === 'rejected') {
    skip('addNewProductDraftToCart returned false', { productCode })
    return false
  }
  const { itemId, index } = added
  const line = getCartSceneItems('purchase').find(({ id }) => id === itemId)
  const cartItem = line ? snapshotCartItem(line) : null
  logPurchaseDraftStage('HANDOFF_CONSUME_ADD', 'cart after add', { itemId, index, cartItem })
  onAdded?.(index)
  return true
}

function skip(message: string, data: Readonly<Record<string, unknown>> = {}): void {
  logPurchaseDraftStage('HANDOFF_CONSUME_SKIP', message, data)
}
