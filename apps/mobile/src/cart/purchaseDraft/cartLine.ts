/**
 * A purchase draft and its cart line. The draft that the line carries is the truth and the line's own fields
 * are derived from it, but for the pack fields, which the cart may switch.
 */

import {
  applyCartLinePricingPatch,
  type CartLinePricingPatch,
  calculateSkuStateQuantity,
  createSingleSkuState,
  type SkuState,
  setEnteredUnitPrice,
} from '@corvane/shared/catalog'
import { readExplicitPrice } from '@corvane/shared/money'
import {
  applyPurchaseOcrDisplayCodeToFields,
  type IdentifierField,
} from '@corvane/shared/recognition'
import type { CartItem } from '../line'
import { getPurchaseDraftCartPort } from './cartPort'
import { draftPersistsRowUnitPrice, pricingToSparseSkuState } from './display'
import {
  type DraftProductMeta,
  draftUniformPrices,
  type PurchaseProductDraft,
  wholePieces,
} from './draft'
import {
  logPurchaseDraftStage,
  snapshotCartItem,
  snapshotCartPatch,
  snapshotPurchaseDraft,
} from './flowLog'

/**
 * Narrow on `ok` before using either side. The two codes separate a line that is no draft line
 * from a draft line whose draft is absent.
 */
export type PurchaseDraftSource =
  | { readonly ok: true; readonly draft: PurchaseProductDraft }
  | {
      readonly ok: false
      readonly code: 'not_draft' | 'missing_draft'
      readonly message: string
    }

/**
 * What the line decides over its stored draft. The line has no `productIsPackPrice`; it is derived
 * from the line's `isPackPrice`.
 */
type PackFields = Pick<
  PurchaseProductDraft,
  'isPackPrice' | 'packRatio' | 'packUnitName' | 'productIsPackPrice'
>

/** What a draft writes onto its line. */
export interface CartWritePatch {
  readonly productCode: string
  readonly specMode: PurchaseProductDraft['specMode']
  /** Missing while a product with colours and sizes has none. */
  readonly skuState?: SkuState | undefined
  /**
   * False for a single-spec product, whatever the draft says, as there are no cells to unfold.
   */
  readonly isExpanded: boolean
  /**
   * Undefined when nothing was filled in. The key is still present in the patch, so writing it
   * clears older values on the line.
   */
  readonly draftProductMeta?: DraftProductMeta | undefined
  /**
   * The whole draft but for `cartItemId`, which is set anew from the line on reading.
   */
  readonly purchaseNewProductDraft: PurchaseProductDraft
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
  /** Missing when the cells cost differently: the line then keeps what it had. */
  readonly linePricing?: CartLinePricingPatch | undefined
}

/**
 * Reports failure as a value instead of throwing. The flag is tested first, so a line that is not
 * marked as a draft gives 'not_draft' even if it carries one.
 */
export function readPurchaseDraftSource(line: CartItem): PurchaseDraftSource {
  if (line.isNewProductDraft !== true) {
    const message = 'readPurchaseDraftFromCart: expected new product draft cart item'
    return { ok: false, code: 'not_draft', message }
  }
  if (!line.purchaseNewProductDraft) {
    const message = 'readPurchaseDraftFromCart: missing purchaseNewProductDraft blob'
    return { ok: false, code: 'missing_draft', message }
  }
  const draft = clonePurchaseDraftBlob(line.purchaseNewProductDraft, line.id)
  // The pack fields of the line must be spread last: the cart can switch the pack view without
  // touching the stored draft, which then holds an old setting.
  return { ok: true, draft: { ...draft, ...packFieldsFromCartItem(line) } }
}

/**
 * The throwing form of `readPurchaseDraftSource`, for callers that cannot go on without a draft. A
 * failed read throws before anything is logged.
 */
export function readPurchaseDraftFromCart(line: CartItem): PurchaseProductDraft {
  const source = readPurchaseDraftSource(line)
  if (!source.ok) throw new Error(source.message)
  logPurchaseDraftStage('CART_READ', 'read draft from cart blob', {
    cartItem: snapshotCartItem(line),
    draft: snapshotPurchaseDraft(source.draft),
  })
  return source.draft
}

/**
 * The supplier of the line comes first, then the argument, then the draft's own. Only null and
 * undefined fall through, so an `isExpanded` of false on the line is kept.
 */
export function purchaseDraftFromCartItem(
  line: CartItem,
  supplierId?: string,
): PurchaseProductDraft {
  const draft = readPurchaseDraftFromCart(line)
  return {
    ...draft,
    supplierId: line.supplierId ?? supplierId ?? draft.supplierId,
    isExpanded: line.isExpanded ?? draft.isExpanded,
  }
}

/** Drafts come back from storage, where older ones may lack fields. */
export function clonePurchaseDraftBlob(
  stored: PurchaseProductDraft,
  cartItemId?: string,
): PurchaseProductDraft {
  // The copy is shallow: `pricing` and `meta` remain the stored objects and must not be changed in
  // place. The defaults have to follow the spread to take effect. A missing `lineQuantity` becomes
  // NaN and then 0, and 4.8 becomes 4.
  return {
    ...stored,
    cartItemId,
    isPackPrice: stored.isPackPrice ?? false,
    packRatio: stored.packRatio ?? null,
    packUnitName: stored.packUnitName ?? null,
    productIsPackPrice: stored.productIsPackPrice ?? false,
    lineQuantity: wholePieces(Number(stored.lineQuantity)),
    pricing: stored.pricing ?? null,
    pricingStash: stored.pricingStash ?? null,
  }
}

export function packFieldsFromCartItem(
  line: Pick<CartItem, 'isPackPrice' | 'packRatio' | 'packUnitName'>,
): PackFields {
  return {
    isPackPrice: line.isPackPrice ?? false,
    packRatio: line.packRatio ?? null,
    packUnitName: line.packUnitName ?? null,
    productIsPackPrice: line.isPackPrice ?? false,
  }
}

/**
 * Derives every field of the line from the draft and changes neither. `linePricing` is spread in
 * conditionally so that the key is absent, not null, when cells cost differently; a patch of nulls
 * would instead wipe the line's price.
 */
export function toCartWritePatch(draft: PurchaseProductDraft): CartWritePatch {
  const persistsRowUnitPrice = draftPersistsRowUnitPrice(draft)
  const patch: CartWritePatch = {
    productCode: draft.productCode,
    specMode: draft.specMode,
    skuState: skuStateOf(draft),
    isExpanded: draft.specMode === 'multi' && draft.isExpanded,
    draftProductMeta: buildDraftProductMeta(draft.meta),
    purchaseNewProductDraft: toPurchaseNewProductDraftPayload(draft),
    isPackPrice: draft.isPackPrice,
    packRatio: draft.packRatio,
    packUnitName: draft.packUnitName,
    ...(persistsRowUnitPrice && { linePricing: rowPricing(draft) }),
  }
  logPurchaseDraftStage('CART_PROJECT', 'toCartWritePatch', {
    draft: snapshotPurchaseDraft(draft),
    patch: snapshotCartPatch(patch),
    persistsRowUnitPrice,
  })
  return patch
}

export function toPurchaseNewProductDraftPayload(
  draft: PurchaseProductDraft,
): PurchaseProductDraft {
  const { cartItemId: _line, ...payload } = draft
  return payload
}

/**
 * The uniform cost that the cells follow, or the style's cost when there is none. Null stands for
 * no price, and `rowPricing` relies on that to clear the line.
 */
export function resolveDraftDealQuotedPrice(draft: PurchaseProductDraft): number | null {
  return readExplicitPrice(draftUniformPrices(draft).cost) ?? null
}

/**
 * A multi-spec product counts its cells and ignores `lineQuantity`, which may still hold pieces
 * from its time as a single one. Without cells yet it counts 0.
 */
export function resolveDraftBaseQuantity(draft: PurchaseProductDraft): number {
  if (draft.specMode === 'single') return wholePieces(draft.lineQuantity)
  return draft.pricing ? calculateSkuStateQuantity(draft.pricing.matrix) : 0
}

/**
 * Changes the line it is given and does not go through the cart port. For a line held by the cart
 * use `commitPurchaseDraftToCart`.
 */
export function applyPurchaseDraftToCartItem(line: CartItem, draft: PurchaseProductDraft): void {
  applyDraftWritePatchToCartItem(line, draft, toCartWritePatch(draft))
}

/**
 * Throws if no cart is registered, but quietly does nothing to the cart when the line has gone.
 * That case is still logged, with `before` as null, because the entry is written ahead of the
 * check.
 */
export function commitPurchaseDraftToCart(cartItemId: string, draft: PurchaseProductDraft): void {
  const patch = toCartWritePatch(draft)
  const port = getPurchaseDraftCartPort()
  const line = port.getPurchaseItem(cartItemId)
  logPurchaseDraftStage('CART_COMMIT', 'commit draft to cart', {
    cartItemId,
    before: line ? snapshotCartItem(line) : null,
    draft: snapshotPurchaseDraft({ ...draft, cartItemId }),
    patch: snapshotCartPatch(patch),
  })
  if (!line) return
  // The write below assigns to the fields of its argument, so it gets a copy; the line in the cart
  // is replaced only through the port.
  const committed = { ...line }
  applyDraftWritePatchToCartItem(committed, draft, patch)
  const after = snapshotCartItem(committed)
  logPurchaseDraftStage('CART_COMMIT', 'cart item after commit', { cartItemId, after })
  port.commitPurchaseItem(cartItemId, committed)
}

export function buildQuickAddIdentifierFields(productCode: string): IdentifierField[] {
  return [{ name: '款号', value: productCode }]
}

/**
 * `linePricing` and `skuState` are taken out of the patch because they can't simply be assigned:
 * the first is a change to be merged, and a missing second means that the line keeps its cells.
 */
function applyDraftWritePatchToCartItem(
  line: CartItem,
  draft: PurchaseProductDraft,
  { linePricing, skuState = line.skuState, ...fields }: CartWritePatch,
): void {
  // Keys that are present but undefined are copied as well, which is how an emptied
  // `draftProductMeta` leaves the line.
  Object.assign(line, fields)
  line.skuState = skuState
  line.quantity = resolveDraftBaseQuantity(draft)
  line.customFields = undefined
  // Spreads the code over the fields that the line already has: 'A__B' on 款号 and 名称 gives A and B.
  // A line without fields first gets a lone 款号 to fill.
  line.identifierFields = applyPurchaseOcrDisplayCodeToFields(
    fields.productCode,
    line.identifierFields ?? buildQuickAddIdentifierFields(''),
  )
  if (linePricing) line.linePricing = applyCartLinePricingPatch(line.linePricing, linePricing)
}

function skuStateOf({ specMode, pricing }: PurchaseProductDraft): SkuState | undefined {
  // A single-spec product drops its cells here, while undefined below makes the line keep the ones
  // it has.
  if (specMode === 'single') return createSingleSkuState()
  return pricing ? pricingToSparseSkuState(pricing) : undefined
}

/** Without a cost of its own the line has no price left from another time. */
function rowPricing(draft: PurchaseProductDraft): CartLinePricingPatch {
  // All three prices are nulled, not just the entered one, since a remaining catalogue or history
  // price would still be on the line. A known price starts from undefined, so nothing earlier is
  // mixed in.
  const price = resolveDraftDealQuotedPrice(draft)
  return price === null
    ? { entered: null, catalog: null, history: null }
    : setEnteredUnitPrice(undefined, price)
}

/**
 * Blank texts, an empty image list and an empty category are left out, and texts are trimmed: a
 * barcode of ' 69 ' is kept as '69'. If nothing remains the result is undefined, not an empty
 * object.
 */
function buildDraftProductMeta(meta: DraftProductMeta): DraftProductMeta | undefined {
  const barcode = meta.barcode?.trim()
  const description = meta.description?.trim()
  const filled: DraftProductMeta = {
    ...(barcode && { barcode }),
    ...(description && { description }),
    ...(meta.images?.length && { images: meta.images }),
    ...(meta.categoryId && { categoryId: meta.categoryId }),
  }
  return Object.keys(filled).length > 0 ? filled : undefined
}
