/** What another colour or size costs whoever brings back goods, and on a document that is written anew. */

import { allCells, filledCells } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { type CartItem, ensureCartSkuState } from '../line'
import type { AgreedPrice, PaidPieces } from '../pricing/partnerQuotes'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from '../pricing/skuLookup'
import type { CartScene } from '../scenes'
import { getCartSceneItems } from '../ui/stores/cartStore'
import { quotedStyleOf } from './quotes'

/** Who takes no more pieces of a product than come back pays what was paid for those, whatever they bring now. */
export function listExchanged(line: CartItem): readonly PaidPieces[] {
  if (line.scene !== 'salesExchangeOut') return []
  const readAlike = (scene: CartScene) =>
    getCartSceneItems(scene).filter((other) => quotedStyleOf(other) === quotedStyleOf(line))
  const paid = readAlike('salesExchangeReturn').flatMap(listPaid)
  return countPieces(readAlike(line.scene)) <= countPieces(paid) ? paid : []
}

/** For goods of a known sale, before anything is typed. */
export function keepPricesPaid(line: CartItem): CartItem {
  const paid = cellsOf(line).map(({ key, entered }) => [key, entered])
  return { ...line, pricesPaid: Object.fromEntries(paid) }
}

/** Gifts say nothing of the others. Goods that come back bring what was paid for each. */
export function listAgreed({
  wasTraded,
  scene,
  skuState,
  skus = [],
}: CartItem): readonly AgreedPrice[] {
  const isAgreed = wasTraded && scene !== 'salesExchangeReturn' && scene !== 'purchaseReturn'
  if (!isAgreed || !skuState) return []
  const idByKey = buildSkuBusinessIdByAllocationKeyWithFallback(skuState, skus)
  return allCells(skuState).flatMap(({ key, sizeId, entered: unitPrice }) =>
    unitPrice ? { skuBusinessId: idByKey[key], sizeId, unitPrice } : [],
  )
}

function listPaid(line: CartItem): readonly PaidPieces[] {
  return cellsOf(line).flatMap(({ key, skuBusinessId, quantity, history }) => {
    const unitPrice = line.pricesPaid?.[key] ?? history
    return unitPrice === undefined ? [] : { skuBusinessId, unitPrice, quantity }
  })
}

function cellsOf(line: CartItem) {
  const { skus = [], skuBusinessId, linePricing, quantity } = line
  const skuState = ensureCartSkuState(line)
  const idByKey = buildSkuBusinessIdByAllocationKeyWithFallback(skuState, skus)
  const cells = filledCells(skuState).map((cell) => ({ ...cell, skuBusinessId: idByKey[cell.key] }))
  return cells.length > 0 ? cells : [{ ...linePricing, key: '', skuBusinessId, quantity }]
}

function countPieces(pieces: readonly { readonly quantity: number }[]): number {
  return safeAdd(...pieces.map(({ quantity }) => quantity))
}
