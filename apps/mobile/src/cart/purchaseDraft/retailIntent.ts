/** The retail prices that a purchase line is meant to set: of the line, of one of its cells. */

import {
  findMatrixAllocationByNames,
  type MarkupSetting,
  type PackFields,
  readPackDisplayRatio,
  resolveActivePrice,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import { readExplicitPrice, UNPRICED, type UnitPrice, unitPriceFrom } from '@corvane/shared/money'
import { type CartItem, ensureCartSkuState } from '../line'
import {
  type CartItemPriceShapeSource,
  resolveEffectiveSkuPriceShapeFromCart,
} from '../pricing/shape'
import { draftUniformPrices } from './draft'
import { resolveDraftArchiveCellRetailPrice } from './submission'
import { resolvePurchaseRetailFillCandidate } from './suggestedRetail'

export type PurchaseCartRetailDisplay =
  | { readonly showRetailEditor: false }
  | { readonly showRetailEditor: true; readonly retailIntent: UnitPrice }

/** A purchase decides the retail price of new products only. */
export function resolvePurchaseRetailIntent({
  isNewProductDraft,
  purchaseNewProductDraft: draft,
}: CartItem): UnitPrice {
  if (isNewProductDraft !== true || !draft) return UNPRICED
  return unitPriceFrom(
    draft.specMode === 'single' ? draft.spuRetailPrice : draftUniformPrices(draft).archiveRetail,
  )
}

export function resolvePurchaseCartRetailDisplay(line: CartItem): PurchaseCartRetailDisplay {
  return line.isNewProductDraft === true
    ? { showRetailEditor: true, retailIntent: resolvePurchaseRetailIntent(line) }
    : { showRetailEditor: false }
}

export function resolvePurchaseRetailScope(
  source: CartItemPriceShapeSource,
): 'row' | 'perAllocation' {
  return resolveEffectiveSkuPriceShapeFromCart(source) === 'mixed' ? 'perAllocation' : 'row'
}

/** Its own retail price, else what the shop's markup makes of its cost. */
export function resolvePurchaseAllocationRetailTarget(
  cell: SkuAllocation,
  pack: PackFields,
  config: MarkupSetting,
): number | undefined {
  const own = readExplicitPrice(cell.archiveRetailPrice)
  const cost = resolveActivePrice(cell)
  if (own !== undefined || cost === null) return own
  return resolvePurchaseRetailFillCandidate(cost, config, readPackDisplayRatio(pack))
}

/** 0 where the line says nothing about the retail price. */
export function resolvePurchaseMaterializedLineRetailPrice({
  cartItem,
  colorName,
  sizeName,
}: {
  readonly cartItem: CartItem
  readonly colorName: string
  readonly sizeName: string
}): number {
  if (cartItem.isNewProductDraft === true) {
    return resolveDraftArchiveCellRetailPrice(cartItem, colorName, sizeName)
  }
  const cell = findMatrixAllocationByNames(ensureCartSkuState(cartItem), colorName, sizeName)
  return cell?.archiveRetailPrice ?? 0
}
