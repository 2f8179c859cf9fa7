/** What another colour or size costs whoever brings back goods. */

import { filledCells, PIECE_PRICE_SCALE } from '@corvane/shared/catalog'
import { safeAdd, safeDivide, sumLineAmounts } from '@corvane/shared/money'
import type { CartItem } from '../line'
import type { CartScene } from '../scenes'
import { getCartSceneItems } from '../ui/stores/cartStore'
import { quotedStyleOf } from './quotes'

/** Who takes no more pieces of a product than come back pays what was paid for those, whatever they bring now. */
export function readExchangePrice(line: CartItem): number | undefined {
  if (line.scene !== 'salesExchangeOut') return undefined
  const readAlike = (scene: CartScene) =>
    getCartSceneItems(scene).filter((other) => quotedStyleOf(other) === quotedStyleOf(line))
  const paid = readAlike('salesExchangeReturn').flatMap(listPaid)
  const count = countPieces(paid)
  const isExchange = count > 0 && countPieces(readAlike(line.scene)) <= count
  return isExchange ? safeDivide(sumLineAmounts(paid), count, PIECE_PRICE_SCALE) : undefined
}

/** For goods of a known sale, before anything is typed. */
export function keepPricesPaid(line: CartItem): CartItem {
  const paid = cellsOf(line).map(({ key, entered }) => [key, entered])
  return { ...line, pricesPaid: Object.fromEntries(paid) }
}

function listPaid(line: CartItem) {
  return cellsOf(line).flatMap(({ key, quantity, history }) => {
    const unitPrice = line.pricesPaid?.[key] ?? history
    return unitPrice === undefined ? [] : { unitPrice, quantity }
  })
}

function cellsOf({ skuState, linePricing, quantity }: CartItem) {
  const cells = filledCells(skuState)
  return cells.length > 0 ? cells : [{ ...linePricing, key: '', quantity }]
}

function countPieces(pieces: readonly { readonly quantity: number }[]): number {
  return safeAdd(...pieces.map(({ quantity }) => quantity))
}
