/** One line of a cart: a style, the colours and sizes of it that are traded, and their prices. */

import {
  buildVisibleSkuBreakdown,
  type CartLinePricing,
  type CatalogSku,
  createSingleSkuState,
  type MatrixSkuState,
  type SkuBreakdown,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import type { StoredPrice } from '@corvane/shared/money'
import type { IdentifierField, SkuAttributeRow } from '@corvane/shared/recognition'
import type { MediaReference } from '@corvane/shared/records'
import type { DraftProductMeta, PurchaseProductDraft } from './purchaseDraft/draft'
import type { SalesNewProductDraft } from './salesDraft/record'
import type { CartScene } from './scenes'

/**
 * Quantities are in pieces and prices in yuan a piece, also on a line that is shown in packs. Commands set
 * the fields of the line that they are given and replace the records in them: copies of lines are shallow,
 * and old lines are kept for comparison.
 */
export interface CartItem {
  readonly id: string
  readonly scene: CartScene
  productBusinessId: string
  productCode: string
  /** The SKU of a line that isn't split by colour and size. */
  skuBusinessId?: string | undefined
  /** The SKUs that the catalogue has of the product. */
  skus?: readonly CartSku[] | undefined
  /** Catalogue prices for SKUs without one of their own. */
  costPrice?: StoredPrice
  retailPrice?: StoredPrice
  imageUrl?: string | undefined
  imageMediaRef?: MediaReference | undefined

  specMode: SpecMode
  skuState?: SkuState | undefined
  /** The sum of the cells wherever these are counted. */
  quantity: number
  specEditStash?: SpecEditStash | undefined
  isExpanded?: boolean | undefined
  /** The colour that the line's editor is to open next; the editor then clears it. */
  pendingFocusColorId?: string | null | undefined

  linePricing?: CartLinePricing | undefined
  /** What the user said, typed or copied when the product was added. */
  spokenUnitPrice?: number | undefined
  unitPrice?: number | undefined
  isPackPrice?: boolean | undefined
  packRatio?: number | null | undefined
  packUnitName?: string | null | undefined
  productIsPackPrice?: boolean | undefined

  /** Book stock when the line was made; on a sales draft the opening stock of the new product. */
  inventory?: number | undefined
  bookQuantitySnapshot?: number | undefined
  /** Who may not see the books must not read them off the counts at which a stocktake starts. */
  countsFromZero?: boolean | undefined
  /** Cells of a stocktake that were counted, even if there are as many as the books say. */
  countedCells?: readonly string[] | undefined
  supplierId?: string | undefined
  supplierName?: string | undefined
  /** "spoken" when its colour and size came from speech. */
  hintMatchPolicy?: string | undefined
  /** How it was last added to: "search", "tag_ocr", "inventory_tag_ocr" or a word of the caller. */
  source?: string | undefined
  badges?: readonly CartLineBadge[] | undefined
  customFields?: CartLineFlags | undefined
  identifierFields?: readonly IdentifierField[] | undefined

  isNewProductDraft?: boolean | undefined
  purchaseNewProductDraft?: PurchaseProductDraft | undefined
  salesNewProductDraft?: SalesNewProductDraft | undefined
  draftProductMeta?: DraftProductMeta | undefined
  salesDraftVoiceContext?: SalesDraftVoiceContext | undefined
  /** It was created while this document was entered. */
  isNewProduct?: boolean | undefined
  /** An earlier document had these goods, which this one takes back or replaces: they may have been removed since. */
  wasTraded?: boolean | undefined
  /** It comes back from a sale: its last price is what was paid there. */
  isOfSale?: boolean | undefined
}

export interface CartSku extends CatalogSku, SkuAttributeRow {
  readonly supplierPrice?: StoredPrice
  readonly inventory?: number | undefined
}

/** What the line held in its other spec mode, so that switching back restores it. */
export interface SpecEditStash {
  readonly matrix?: MatrixSkuState | undefined
  readonly singleQuantity?: number | undefined
}

export interface CartLineBadge {
  readonly type: string
  readonly label?: string | undefined
}

export interface CartLineFlags {
  /** Sold from stock by what its hang tag says, without a product of its own. */
  readonly inventorySale?: boolean | undefined
  readonly displaySku?: string | undefined
  /** A product without colours and sizes of which this line counts them all the same. */
  readonly skuQuantityModeLocked?: boolean | undefined
  /** A recognised slip has brought different prices. */
  readonly ocrSessionStickyMixed?: boolean | undefined
  readonly inventoryCheckResolved?: boolean | undefined
}

interface SalesDraftVoiceContext {
  /** The cell that speech added to last. */
  readonly lastMentionedSkuKey?: string | undefined
  /** Why the new product can't be created yet, in words for the user. */
  readonly catalogResolutionIssue?: string | undefined
}

/** How a line is shown or was captured, beside what is traded. */
export const CART_ITEM_METADATA_FIELDS = [
  'isExpanded',
  'pendingFocusColorId',
  'draftProductMeta',
  'salesDraftVoiceContext',
  'imageUrl',
  'imageMediaRef',
] as const satisfies readonly (keyof CartItem)[]

export function ensureCartSkuState({
  skuState,
  skuBusinessId,
}: Pick<CartItem, 'skuState' | 'skuBusinessId'>): SkuState {
  return skuState ?? createSingleSkuState(skuBusinessId)
}

/** Empty for a line without cells. */
export function deriveVisibleBreakdown(line: CartItem): SkuBreakdown {
  return buildVisibleSkuBreakdown(ensureCartSkuState(line))
}

type LineKind = Pick<CartItem, 'scene' | 'isNewProductDraft' | 'specMode'>

export function isInventoryCheckCartItem({ scene }: Pick<LineKind, 'scene'>): boolean {
  return scene === 'inventoryCheck'
}

export function isPurchaseCartItem({ scene }: Pick<LineKind, 'scene'>): boolean {
  return scene === 'purchase' || scene === 'purchaseReturn'
}

/** Its truth is its draft: every change goes through the draft and back onto the line. */
export function isPurchaseNewProductDraft({
  scene,
  isNewProductDraft,
}: Pick<LineKind, 'scene' | 'isNewProductDraft'>): boolean {
  return scene === 'purchase' && isNewProductDraft === true
}

export function isPurchaseSingleNewProductDraft(line: LineKind): boolean {
  return isPurchaseNewProductDraft(line) && line.specMode === 'single'
}

/** What a message calls the line. */
export function codeLabel(productCode: string): string {
  return productCode ? `[${productCode}]` : '（无款号）'
}
