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
  const style = quotedStyleOf(line)
  const readPieces = (scene: CartScene) =>
    getCartSceneItems(scene).flatMap((other) =>
      quotedStyleOf(other) === style ? piecesOf(other) : [],
    )
  const returned = readPieces('salesExchangeReturn')
  const paid = returned.flatMap(({ unitPrice, quantity }) =>
    unitPrice === undefined ? [] : { unitPrice, quantity },
  )
  const count = countPieces(paid)
  const isExchange = paid.length === returned.length && countPieces(readPieces(line.scene)) <= count
  return isExchange && count > 0
    ? safeDivide(sumLineAmounts(paid), count, PIECE_PRICE_SCALE)
    : undefined
}

/** For goods of a known sale, before anything is typed. */
export function keepPricesPaid(line: CartItem): CartItem {
  const paid = cellsOf(line).map(({ key, entered }) => [key, entered])
  return { ...line, pricesPaid: Object.fromEntries(paid) }
}

function piecesOf(line: CartItem) {
  return cellsOf(line).map(({ key, quantity, history }) => ({
    quantity,
    unitPrice: line.pricesPaid?.[key] ?? history,
  }))
}

function cellsOf({ skuState, linePricing, quantity }: CartItem) {
  const cells = filledCells(skuState)
  return cells.length > 0 ? cells : [{ ...linePricing, key: '', quantity }]
}

function countPieces(pieces: readonly { readonly quantity: number }[]): number {
  return safeAdd(...pieces.map(({ quantity }) => quantity))
}
