/** A purchase draft on its way between the purchase cart and the product form, as plain data. */

import {
  type CartLinePricing,
  type MatrixSkuState,
  type SpecMode,
  setEnteredUnitPrice,
} from '@corvane/shared/catalog'
import { isExplicitFiniteUnitPrice } from '@corvane/shared/money'
import type { IdentifierField } from '@corvane/shared/recognition'
import {
  buildQuickAddIdentifierFields,
  type CartWritePatch,
  clonePurchaseDraftBlob,
  resolveDraftBaseQuantity,
  toCartWritePatch,
  toPurchaseNewProductDraftPayload,
} from './cartLine'
import { pricingToSparseSkuState } from './display'
import type { DraftProductMeta, PurchaseProductDraft } from './draft'

/**
 * Repeats some fields of the draft at the top level, where a receiver can read or change them
 * without opening the draft inside. The way back needs that inner draft and can't do without it.
 */
export interface PurchaseDraftHandoffData extends DraftProductMeta {
  readonly productBusinessId: string
  /** Missing while the draft has no line. */
  readonly cartItemId?: string | undefined
  readonly productCode: string
  readonly specMode: SpecMode
  readonly supplierId?: string | null | undefined
  readonly purchaseNewProductDraft?: PurchaseProductDraft | undefined
  readonly skuState?: MatrixSkuState | undefined
}

/** What the cart needs to make a line of the draft. */
export interface PurchaseDraftAddParams
  extends Omit<CartWritePatch, 'specMode' | 'linePricing'>,
    Pick<PurchaseProductDraft, 'productBusinessId' | 'supplierId' | 'productIsPackPrice'> {
  /**
   * The quantity is always in base pieces, even when the draft shows packs.
   */
  readonly quantityDenomination: 'base'
  readonly quantity: number
  readonly initialSpecMode: SpecMode
  /** Missing when the cells cost differently. */
  readonly unitPrice?: number | undefined
  readonly linePricing?: CartLinePricing | undefined
  readonly identifierFields: readonly IdentifierField[]
}

/**
 * Mode and line pricing are taken out of the patch, because here the mode goes by another name and
 * the pricing is passed only when there is one price for the line.
 */
export function purchaseDraftToAddCartParams(draft: PurchaseProductDraft): PurchaseDraftAddParams {
  const { specMode, linePricing, ...fields } = toCartWritePatch(draft)
  const price = linePricing?.entered
  // Unit price and line pricing appear together or not at all. The pricing is built afresh from
  // the entered price, so nothing else that the draft's line pricing holds travels with it.
  return {
    ...fields,
    productBusinessId: draft.productBusinessId,
    supplierId: draft.supplierId,
    productIsPackPrice: draft.productIsPackPrice,
    quantityDenomination: 'base',
    quantity: resolveDraftBaseQuantity(draft),
    initialSpecMode: specMode,
    identifierFields: buildQuickAddIdentifierFields(draft.productCode),
    ...(isExplicitFiniteUnitPrice(price) && {
      unitPrice: price,
      linePricing: setEnteredUnitPrice(undefined, price),
    }),
  }
}

/**
 * The cells are added only for a product with colours and sizes that has current pricing;
 * otherwise the key is absent, not undefined. Stashed pricing doesn't count here.
 */
export function purchaseDraftToHandoffData(draft: PurchaseProductDraft): PurchaseDraftHandoffData {
  const { productBusinessId, cartItemId, productCode, specMode, supplierId, pricing } = draft
  const { categoryId, barcode, description, images } = draft.meta
  return {
    productBusinessId,
    cartItemId,
    productCode,
    specMode,
    supplierId,
    categoryId,
    barcode,
    description,
    images,
    purchaseNewProductDraft: toPurchaseNewProductDraftPayload(draft),
    ...(specMode === 'multi' && pricing && { skuState: pricingToSparseSkuState(pricing) }),
  }
}

/** What the handoff names itself wins over the draft in it. */
export function purchaseDraftFromHandoffData(
  handoff: PurchaseDraftHandoffData,
): PurchaseProductDraft {
  const { purchaseNewProductDraft: stored, cartItemId } = handoff
  // The top-level fields carry no prices or quantities for a single product, so a draft can't be
  // rebuilt from them; stopping here avoids handing on an empty one.
  if (!stored) {
    throw new Error('purchaseDraftFromHandoffData: missing purchaseNewProductDraft blob')
  }
  // Works on a clone, with the line's id from the handoff passed along, so the id in use is the
  // one of the line being opened.
  const draft = clonePurchaseDraftBlob(stored, cartItemId)
  const { meta } = draft
  // Null and undefined both fall back to the draft, so a supplier of null doesn't remove the one
  // stored. An empty string does win, which lets a blanked barcode or description through. Product
  // code and mode come from the stored draft.
  return {
    ...draft,
    supplierId: handoff.supplierId ?? draft.supplierId,
    meta: {
      ...meta,
      categoryId: handoff.categoryId ?? meta.categoryId,
      barcode: handoff.barcode ?? meta.barcode,
      description: handoff.description ?? meta.description,
      images: handoff.images ?? meta.images,
    },
  }
}
