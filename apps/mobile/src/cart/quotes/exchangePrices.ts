/** What another colour or size costs whoever brings back goods, and on a document that is written anew. */

import { allCells, filledCells } from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { type CartItem, ensureCartSkuState } from '../line'
import type { PaidPieces } from '../pricing/partnerQuotes'
import { buildSkuBusinessIdByAllocationKeyWithFallback } from '../pricing/skuLookup'
import type { CartScene } from '../scenes'
import { getCartSceneItems, useCartStore } from '../ui/stores/cartStore'
import { quotedStyleOf } from './quotes'

/** Who takes no more pieces of a product than come back pays what was paid for those, whatever they bring now. */
export function listExchanged(line: CartItem): readonly PaidPieces[] {
  if (line.scene === 'sales' || line.scene === 'purchase') return listWritten(line)
  if (line.scene !== 'salesExchangeOut') return []
  const readAlike = (scene: CartScene) =>
    getCartSceneItems(scene).filter((other) => quotedStyleOf(other) === quotedStyleOf(line))
  const paid = readAlike('salesExchangeReturn').flatMap(listPaid)
  return countPieces(readAlike(line.scene)) <= countPieces(paid) ? paid : []
}

/** For goods of a known document, before anything is typed. */
export function keepPricesPaid(scene: CartScene): void {
  const lines = getCartSceneItems(scene).map((line) => {
    const paid = cellsOf(line).map(({ key, entered }) => [key, entered])
    return { ...line, pricesPaid: Object.fromEntries(paid) }
  })
  useCartStore.getState().takeLines(scene, lines)
}

/** Black instead of white costs what white did, or what has been typed for it since. */
function listWritten({ skuState, skus = [], pricesPaid }: CartItem): readonly PaidPieces[] {
  if (!pricesPaid) return []
  const idByKey = skuState ? buildSkuBusinessIdByAllocationKeyWithFallback(skuState, skus) : {}
  const typed = new Map(allCells(skuState).map(({ key, entered }) => [key, entered]))
  return Object.entries(pricesPaid).flatMap(([key, written]) => {
    const unitPrice = typed.get(key) ?? written
    return unitPrice ? { skuBusinessId: idByKey[key], unitPrice, quantity: 1 } : []
  })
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
