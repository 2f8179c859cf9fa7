/** Pieces that a movement brings into a shop or takes out of it, and what they cost: below 0 when they leave. */

import type { StockMovementType } from '../enums'
import { resolveProportionalCost } from './lineCost'
import { resolveStockQuantity, reverseStockMovementType } from './stock'

export interface MovedGoods {
  readonly type: StockMovementType
  readonly quantity: number
  readonly totalCost: number | null
}

/** The type says whether they come or go, the signs that are given nothing. */
export function movedGoods(
  type: StockMovementType,
  pieces: number,
  cost: number | null = null,
): MovedGoods {
  const quantity = resolveStockQuantity(type, pieces)
  const size = cost && Math.abs(cost)
  return { type, quantity, totalCost: size && quantity < 0 ? 0 - size : size }
}

/** Moves so many pieces of the same goods, below 0 out of the shop, for what each cost then. */
export function moveAgain(
  moved: Omit<MovedGoods, 'type'> & { readonly type: string },
  pieces: number,
): MovedGoods {
  const { quantity, totalCost } = moved
  const reversed = reverseStockMovementType(moved.type)
  const isBack = quantity < 0 !== pieces < 0
  const cost =
    totalCost && resolveProportionalCost(Math.abs(totalCost), Math.abs(quantity), Math.abs(pieces))
  return movedGoods(isBack ? reversed : reverseStockMovementType(reversed), pieces, cost)
}
