/**
 * Edits of a purchase draft from its cart line. Each one changes the draft, which is then written back onto
 * the line; lines of stored products are left alone, so callers may send any purchase line here.
 */

import { readPackDisplayRatio } from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import type { MediaReference } from '@corvane/shared/records'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import { buildCartItemImagePatch } from '../images'
import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { matrixAllocationFocusColorId } from '../spec/quantityState'
import {
  applyPurchaseDraftToCartItem,
  commitPurchaseDraftToCart,
  purchaseDraftFromCartItem,
} from './cartLine'
import { getPurchaseDraftCartPort, patchPurchaseCartItem } from './cartPort'
import type { PurchaseProductDraft } from './draft'
import {
  logPurchaseDraftDiff,
  logPurchaseDraftStage,
  type PurchaseDraftStage,
  snapshotDraftPriceDebug,
  snapshotPurchaseDraft,
} from './flowLog'
import type { DraftPriceField } from './matrixPricing'
import { type PurchaseDraftAction, purchaseProductDraftReducer } from './reducer'
import { withSuggestedRetail } from './suggestedRetail'

export interface CellWriteOptions {
  /** False for prices that nobody typed: the style's price may replace them, and null clears them. */
  readonly stampOverride?: boolean | undefined
}

type CostMap = Readonly<Record<string, number | null>>

/**
 * Action types that aren't listed, such as SET_META, are logged as CART_COMMIT.
 */
const STAGES: { readonly [type in PurchaseDraftAction['type']]?: PurchaseDraftStage } = {
  SET_SPU_RETAIL: 'PRICE_ROW_RETAIL',
  SET_SPU_COST: 'PRICE_ROW_COST',
  UNIFY_DEAL_COST: 'PRICE_STAMP_UNIFORM',
}

const NO_DRAFT = 'skip — no linked purchase draft blob'

/**
 * Reads the draft, reduces it and writes it back if it changed. An unknown id and a line without a
 * draft both end in a log entry.
 */
export function commitPurchaseDraftReducerOnCart(
  cartItemId: string,
  action: PurchaseDraftAction,
): void {
  const stage = STAGES[action.type] ?? 'CART_COMMIT'
  const data = { cartItemId, action }
  const before = readLinkedPurchaseDraft(cartItemId)
  if (!before) {
    logPurchaseDraftStage(stage, NO_DRAFT, data)
    return
  }
  const after = reduce(before, action)
  // Compares identity, not content: the reducer has to return the very same object when nothing
  // changed, or the line is written for no reason.
  if (after === before) return
  logPurchaseDraftDiff(stage, `commitPurchaseDraftReducerOnCart ${action.type}`, before, after)
  logPrices(stage, 'after reducer — price debug', data, before, after)
  commitPurchaseDraftToCart(cartItemId, after)
}

/**
 * Gives one value to all the named cells in a single write. Keys without a cell are logged and
 * passed over, while a value that may not be written leaves the whole draft as it was.
 */
export function commitPurchaseDraftAllocationPrices(
  cartItemId: string,
  allocationKeys: readonly string[],
  field: DraftPriceField,
  value: number | null,
  options?: CellWriteOptions,
): void {
  const stage = cellStage(field)
  const data = { cartItemId, allocationKeys, field, value }
  const before = readLinkedPurchaseDraft(cartItemId)
  if (!before) {
    logPurchaseDraftStage(stage, NO_DRAFT, data)
    return
  }
  const after = reduceDraftAllocationPrices(before, allocationKeys, field, value, options)
  if (after === before) {
    const draft = snapshotPurchaseDraft(before)
    logPurchaseDraftStage(stage, 'no-op — draft unchanged after reduce', { ...data, draft })
    return
  }
  const edit = `commitPurchaseDraftAllocationPrices ${field}=${value}`
  logPurchaseDraftDiff(stage, edit, before, after)
  logPrices(stage, 'after cell price — price debug', data, before, after)
  commitPurchaseDraftToCart(cartItemId, after)
  // The first key alone decides which colour gets the focus, so the order of the keys matters;
  // with no keys nothing is stamped.
  stampPurchaseDraftFocusColor(cartItemId, after, allocationKeys[0])
}

/** Writes the line also when no cost has changed. */
export function commitPurchaseDraftAllocationCostMap(cartItemId: string, costs: CostMap): void {
  const draft = readLinkedPurchaseDraft(cartItemId)
  if (!draft) return
  // All costs are gathered in one draft before the commit, so the line is written once and not
  // once per cell.
  const after = reduceCostMap(draft, costs)
  commitPurchaseDraftToCart(cartItemId, after)
  stampPurchaseDraftFocusColor(cartItemId, after, Object.keys(costs)[0])
}

export function commitPurchaseDraftDefaultCostPrice(cartItemId: string, cost: number | null): void {
  const draft = readLinkedPurchaseDraft(cartItemId)
  // A cost that can't be written stops here, without a log entry. The draft is read just as a
  // check; the commit below reads it again.
  if (!draft || !isWritableUnitPrice(cost)) return
  commitPurchaseDraftReducerOnCart(cartItemId, { type: 'SET_SPU_COST', value: cost })
}

/** For the mutable line of an update that the cart store is running. */
export function reducePurchaseDraftOnCartItem(line: CartItem, action: PurchaseDraftAction): void {
  if (!isPurchaseNewProductDraft(line)) return
  // Works on the line it is given and changes it in place, without going through the cart port.
  const draft = purchaseDraftFromCartItem(line)
  const reduced = reduce(draft, action)
  if (reduced !== draft) applyPurchaseDraftToCartItem(line, reduced)
}

/**
 * Applies the draft even if no cost changed, unlike the function above, and doesn't stamp a focus
 * colour.
 */
export function reducePurchaseDraftAllocationCostMapOnCartItem(
  line: CartItem,
  costs: CostMap,
): void {
  if (!isPurchaseNewProductDraft(line)) return
  applyPurchaseDraftToCartItem(line, reduceCostMap(purchaseDraftFromCartItem(line), costs))
}

export function applyPurchaseCartProductImages(
  cartItemId: string,
  references: readonly MediaReference[],
): void {
  // Only the first picture is kept. An empty list changes nothing, so pictures can't be removed
  // this way.
  const images = references.slice(0, 1)
  const line = getPurchaseDraftCartPort().getPurchaseItem(cartItemId)
  if (!line || images.length === 0) return
  // A draft keeps its pictures in its meta and gets them through the reducer; another line is
  // patched directly.
  if (isPurchaseNewProductDraft(line)) {
    commitPurchaseDraftReducerOnCart(cartItemId, { type: 'SET_META', meta: { images } })
  } else {
    patchPurchaseCartItem(cartItemId, buildCartItemImagePatch(line, images))
  }
}

function readLinkedPurchaseDraft(cartItemId: string): PurchaseProductDraft | undefined {
  const line = getPurchaseDraftCartPort().getPurchaseItem(cartItemId)
  return line && isPurchaseNewProductDraft(line) ? purchaseDraftFromCartItem(line) : undefined
}

/**
 * Returns the same draft object when the value is refused or no key has a cell, which is what the
 * caller's identity check relies on.
 */
function reduceDraftAllocationPrices(
  draft: PurchaseProductDraft,
  allocationKeys: readonly string[],
  field: DraftPriceField,
  value: number | null,
  { stampOverride = true }: CellWriteOptions = {},
): PurchaseProductDraft {
  // Does no more than log. An illegal value returns right after it, but with missing keys the
  // remaining cells are still priced.
  const refuse = (message: string, data = {}) =>
    logPurchaseDraftStage(cellStage(field), message, {
      field,
      value,
      allocationKeys,
      ...data,
      draft: snapshotPurchaseDraft(draft),
    })
  // Null passes, as it stands for no price and not for an amount; whether it clears the cell is
  // left to the reducer and the source it is given.
  if (value !== null && !isWritableUnitPrice(value)) {
    refuse('skip — illegal write')
    return draft
  }
  // A draft without pricing has no cells, so all keys count as missing and the draft comes back
  // unchanged.
  const cells = draft.pricing?.matrix.allocations ?? {}
  const missingKeys = allocationKeys.filter((key) => !cells[key])
  if (missingKeys.length > 0) {
    refuse('some allocationKeys missing in pricing.matrix', { missingKeys })
  }
  // Keys without a cell drop out here: ['黑__M', 'gone'] leads to one action. Each action works on
  // the draft that the one before it returned, so earlier cells aren't lost.
  return allocationKeys
    .flatMap((key) => cells[key] ?? [])
    .reduce(
      (reduced, { colorId, sizeId }) =>
        reduce(reduced, {
          type: 'SET_ALLOCATION_PRICE',
          colorId,
          sizeId,
          field,
          value,
          source: stampOverride ? 'user' : 'sync',
        }),
      draft,
    )
}

/**
 * Every cost is checked by itself, so one that is refused leaves its own cell alone and the others
 * still go in.
 */
function reduceCostMap(draft: PurchaseProductDraft, costs: CostMap): PurchaseProductDraft {
  return Object.entries(costs).reduce(
    (reduced, [key, cost]) => reduceDraftAllocationPrices(reduced, [key], 'costPrice', cost),
    draft,
  )
}

/**
 * The way to the reducer for all edits in this module. The action first passes through
 * withSuggestedRetail, which is how a cost of 12 at 50 percent markup also brings a retail price
 * of 18; calling the reducer directly would skip that. The settings are read anew for each action,
 * and the pack ratio comes from the draft before the edit.
 */
function reduce(draft: PurchaseProductDraft, action: PurchaseDraftAction): PurchaseProductDraft {
  const config = usePurchasePricingConfigStore.getState()
  return purchaseProductDraftReducer(
    draft,
    withSuggestedRetail(action, config, readPackDisplayRatio(draft)),
  )
}

function stampPurchaseDraftFocusColor(
  cartItemId: string,
  { pricing }: PurchaseProductDraft,
  key: string | undefined,
): void {
  const pendingFocusColorId =
    pricing && key ? matrixAllocationFocusColorId(pricing.matrix, key) : undefined
  // Without a colour to point at nothing is patched, and a focus already pending on the line
  // stays.
  if (pendingFocusColorId) patchPurchaseCartItem(cartItemId, { pendingFocusColorId })
}

function logPrices(
  stage: PurchaseDraftStage,
  message: string,
  data: Readonly<Record<string, unknown>>,
  before: PurchaseProductDraft,
  after: PurchaseProductDraft,
): void {
  logPurchaseDraftStage(stage, message, {
    ...data,
    before: snapshotDraftPriceDebug(before),
    after: snapshotDraftPriceDebug(after),
  })
}

/**
 * Any field but the retail one is logged as a cost.
 */
function cellStage(field: DraftPriceField): PurchaseDraftStage {
  return field === 'archiveRetailPrice' ? 'PRICE_CELL_RETAIL' : 'PRICE_CELL_COST'
}
