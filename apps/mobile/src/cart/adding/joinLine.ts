/**
 * Says how a product joins the line that its cart already has, so that no piece and no yuan of either is
 * lost: a plain merge takes neither cells nor prices.
 */

import {
  allCells,
  calculateSkuStateQuantity,
  filledCells,
  isMatrixSkuState,
  type MatrixSkuState,
  PIECE_PRICE_SCALE,
  parseSkuRefinementHint,
  resolveActivePrice,
  type SkuAllocation,
  type SkuHint,
} from '@corvane/shared/catalog'
import { safeDivide } from '@corvane/shared/money'
import type { CartItem } from '../line'
import { resolveCartLineUnitPrice } from '../pricing/amounts'
import { findAllocationByAttributeNames } from '../pricing/skuLookup'
import type { CartAddPayload, PlannedMatrixCommand } from './payload'

export interface JoinedLine {
  readonly line: CartItem
  readonly hint: SkuHint | undefined
  /** Rows of a document come at their own prices, and their amounts must add up. */
  readonly isCopied: boolean
}

interface PricedPieces {
  readonly price: number | null | undefined
  readonly pieces: number
}

export function joinLine(payload: CartAddPayload, joined: JoinedLine): CartAddPayload {
  const { line, hint, isCopied } = joined
  const { skuState, specMode, quantity = 0, linePricing } = payload
  if (isMatrixSkuState(skuState) && calculateSkuStateQuantity(skuState) > 0) {
    return { ...payload, plannedMatrix: planCells(skuState, joined), targetItemId: line.id }
  }
  const price = linePricing?.entered
  if (price === undefined || quantity <= 0) return payload
  const present = hint
    ? piecesOfCell(findNamedCell(line, hint))
    : { price: resolveCartLineUnitPrice(line), pieces: line.quantity }
  const entered = isCopied ? blendPrices(present, { price, pieces: quantity }) : price
  const priced = {
    ...payload,
    spokenUnitPrice: entered,
    linePricing: { ...linePricing, entered },
  }
  const takesQuantity = !hint && specMode === 'single' && Number.isInteger(quantity)
  return takesQuantity ? { ...priced, quantityMode: 'increment', targetItemId: line.id } : priced
}

/** The cells that hold pieces, as a plan that the line's own cells can take. */
function planCells(matrix: MatrixSkuState, { line, isCopied }: JoinedLine): PlannedMatrixCommand {
  const present = new Map(allCells(line.skuState).map((cell) => [cell.key, cell]))
  const cells = filledCells(matrix).map((cell) => {
    const { entered, quantity: pieces } = cell
    if (!isCopied || entered === undefined) return cell
    const before = piecesOfCell(present.get(cell.key))
    return { ...cell, entered: blendPrices(before, { price: entered, pieces }) }
  })
  return {
    quantityMode: 'increment',
    totalQuantity: calculateSkuStateQuantity(matrix),
    skuState: { ...matrix, allocations: Object.fromEntries(cells.map((cell) => [cell.key, cell])) },
    explicitPriceKeys: cells.filter((cell) => cell.entered !== undefined).map((cell) => cell.key),
  }
}

/** Goods that aren't split are kept apart by price instead, on lines of their own. */
function findNamedCell(line: CartItem, hint: SkuHint): SkuAllocation | undefined {
  if (!line.skuState || parseSkuRefinementHint(hint).kind !== 'tag_ocr_complete') return undefined
  return findAllocationByAttributeNames(line.skuState, hint.colorName, hint.sizeName)
}

function piecesOfCell(cell: SkuAllocation | undefined): PricedPieces {
  return { price: cell && resolveActivePrice(cell), pieces: cell?.quantity ?? 0 }
}

/** 3 at 10 and 2 at 12 are 5 at 10.8. */
function blendPrices(
  present: PricedPieces,
  added: PricedPieces & { readonly price: number },
): number {
  const { price, pieces } = present
  if (typeof price !== 'number' || pieces <= 0) return added.price
  const amount = price * pieces + added.price * added.pieces
  return safeDivide(amount, pieces + added.pieces, PIECE_PRICE_SCALE)
}
