/** Works out the price that one command asks for: a figure, a change of the present price, a markup on cost. */

import type { ProductLinePriceOperation } from '@corvane/shared/ai'
import {
  calculateAdjustedUnitPrice,
  calculateRetailPrice,
  displayUnitPrice,
  type MarkupSetting,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'

export type PriceOperationError =
  'markup_cost_missing' | 'price_base_missing' | 'price_below_zero' | 'invalid_price'

export type PriceOperationResult =
  | { readonly ok: true; readonly piece: number }
  | { readonly ok: false; readonly error: PriceOperationError }

interface CellPricing {
  readonly price?: ProductLinePriceOperation | undefined
  readonly value?: number | undefined
}

type Price = number | undefined

/** A figure alone is the price itself. */
export function operationOfCell({
  price,
  value = Number.NaN,
}: CellPricing): ProductLinePriceOperation {
  return price ?? { kind: 'set', value }
}

/** Base, cost and result are per piece; the command speaks of the unit with the ratio. */
export function planProductLinePriceOperation(
  operation: ProductLinePriceOperation,
  basePiece: Price,
  unitRatio: number | null,
  markup?: MarkupSetting,
  markupCostPiece?: Price,
): PriceOperationResult {
  const inUnit = (piece: Price) =>
    piece === undefined ? undefined : displayUnitPrice(piece, unitRatio)
  if (operation.kind === 'markup') {
    const cost = inUnit(markupCostPiece)
    if (cost === undefined || !markup) return { ok: false, error: 'markup_cost_missing' }
    return toPiece(
      calculateRetailPrice(cost, markup.markupRatePercent, markup.tailDigit),
      unitRatio,
    )
  }
  const { kind, value } = operation
  const price = calculateAdjustedUnitPrice(inUnit(basePiece), kind, value)
  return price === undefined
    ? { ok: false, error: 'price_base_missing' }
    : toPiece(price, unitRatio)
}

function toPiece(price: number, unitRatio: number | null): PriceOperationResult {
  const piece = toPiecePrice(price, unitRatio)
  if (isWritableUnitPrice(piece)) return { ok: true, piece }
  return { ok: false, error: piece < 0 ? 'price_below_zero' : 'invalid_price' }
}
