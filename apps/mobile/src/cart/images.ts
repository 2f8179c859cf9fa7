/** Which picture a cart line shows, and how a picked one gets onto it. A line has one picture at most. */

import { getMediaImageUrl, type MediaReference } from '@corvane/shared/records'
import type { CartItem } from './line'
import type { SalesNewProductDraft } from './salesDraft/record'

export type CartItemImageFields = Pick<CartItem, 'imageUrl' | 'imageMediaRef' | 'draftProductMeta'>
type ShownImage = Pick<CartItem, 'imageUrl' | 'imageMediaRef'>
type PickedImages = readonly MediaReference[]

export function toCartItemImageFields(line: CartItemImageFields): CartItemImageFields {
  const { imageUrl, imageMediaRef, draftProductMeta } = line
  return { imageUrl, imageMediaRef, draftProductMeta }
}

/** A picture picked on a purchase line, which the purchase writes to the product. */
export function hasCartItemImageOverride({ draftProductMeta }: CartItemImageFields): boolean {
  return Boolean(draftProductMeta?.images?.[0])
}

export function resolveCartItemImage(fields: CartItemImageFields): ShownImage {
  const { imageUrl, imageMediaRef, draftProductMeta } = fields
  if (hasCartItemImageOverride(fields)) {
    return buildCartLineImageDisplayPatch(draftProductMeta?.images ?? [])
  }
  return imageMediaRef || imageUrl ? { imageUrl, imageMediaRef } : {}
}

/** A product keeps its picture; only a new one may get another. */
export function canTapLineImageForPick({
  canPick,
  isNewProductDraft,
  hasLineImage,
}: {
  readonly canPick: boolean
  readonly isNewProductDraft: boolean
  readonly hasLineImage: boolean
}): boolean {
  return canPick && (isNewProductDraft || !hasLineImage)
}

/** Without a picture the line keeps what it shows. */
export function buildCartLineImageDisplayPatch([image]: PickedImages): ShownImage {
  return image ? { imageUrl: getMediaImageUrl(image), imageMediaRef: image } : {}
}

export function buildCartItemImagePatch(
  { draftProductMeta }: Pick<CartItem, 'draftProductMeta'>,
  images: PickedImages,
): CartItemImageFields {
  const { images: _replaced, ...meta } = draftProductMeta ?? {}
  const [image] = images
  return {
    draftProductMeta: image ? { ...meta, images: [image] } : meta,
    ...buildCartLineImageDisplayPatch(images),
  }
}

export function buildSalesDraftImagePatch(
  draft: SalesNewProductDraft,
  images: PickedImages,
): ShownImage & { readonly salesNewProductDraft: SalesNewProductDraft } {
  return {
    salesNewProductDraft: { ...draft, images: images.slice(0, 1) },
    ...buildCartLineImageDisplayPatch(images),
  }
}
