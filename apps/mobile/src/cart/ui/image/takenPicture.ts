/**
 * Where a picture taken on a cart line goes: into the draft of a new product, else to the product itself. A
 * product that has a picture keeps it, and the line shows that one.
 */

import type { MediaReference } from '@corvane/shared/records'
import {
  buildCartItemImagePatch,
  buildCartLineImageDisplayPatch,
  buildSalesDraftImagePatch,
} from '../../images'
import type { CartItem } from '../../line'
import { applyPurchaseCartProductImages } from '../../purchaseDraft/cartCommits'
import { useCartStore } from '../stores/cartStore'

export type ImageWriteOutcome =
  | { readonly kind: 'written' }
  | { readonly kind: 'already-has-image'; readonly existing: readonly MediaReference[] }
  | { readonly kind: 'failed' }

export type ProductImageWriter = (
  productBusinessId: string,
  image: MediaReference,
) => Promise<ImageWriteOutcome>

export interface CartLineImageOptions {
  readonly writeProductImage: ProductImageWriter
  /** Hears which picture the line shows in the end. */
  readonly onApplied?: ((image: MediaReference) => void) | undefined
}

let productImageWriter: ProductImageWriter = async () => ({ kind: 'failed' })

/** Called at start by who writes products. */
export function provideProductImageWriter(writer: ProductImageWriter): void {
  productImageWriter = writer
}

export const writeImageOfProduct: ProductImageWriter = (...image) => productImageWriter(...image)

export function canReceiveCartLineImage(line: CartItem): boolean {
  const { scene, isNewProductDraft, salesNewProductDraft, productBusinessId } = line
  if (scene === 'purchase' || (scene === 'sales' && salesNewProductDraft)) return true
  return isNewProductDraft !== true && productBusinessId !== ''
}

/** Fails when the product could not be written. */
export async function applyCartLineProductImage(
  line: CartItem,
  image: MediaReference,
  { writeProductImage, onApplied }: CartLineImageOptions,
): Promise<void> {
  const before = readLine(line)
  const { productBusinessId, salesNewProductDraft } = before
  const isDraft = before.isNewProductDraft === true || salesNewProductDraft !== undefined
  if (isDraft || productBusinessId === '') {
    applyToDraft(before, image)
    return
  }
  const outcome = await writeProductImage(productBusinessId, image)
  const shown = outcome.kind === 'already-has-image' ? outcome.existing[0] : image
  if (outcome.kind === 'failed' || !shown) throw new Error('product image SPU write failed')
  // The line may have changed while the picture was on its way.
  const current = readLine(line)
  const patch =
    current.scene === 'purchase'
      ? buildCartItemImagePatch(current, [shown])
      : buildCartLineImageDisplayPatch([shown])
  useCartStore.getState().updateItem(current.scene, current.id, patch)
  onApplied?.(shown)
}

function applyToDraft(line: CartItem, image: MediaReference): void {
  const { id, scene, salesNewProductDraft } = line
  if (scene === 'sales' && salesNewProductDraft) {
    const patch = buildSalesDraftImagePatch(salesNewProductDraft, [image])
    useCartStore.getState().updateItem(scene, id, patch)
  } else if (scene === 'purchase') applyPurchaseCartProductImages(id, [image])
}

/** As it is in its cart now. */
function readLine(line: CartItem): CartItem {
  return useCartStore.getState().carts[line.scene].byId[line.id] ?? line
}
