/** Counted stock against book stock: quantities, their difference at cost, and where counting starts. */

import {
  allCells,
  calculateAllocatedQuantity,
  isMatrixSkuState,
  resolveActivePrice,
  resolveMatrixAllocationPiecePrice,
  type SkuBreakdown,
} from '@corvane/shared/catalog'
import { resolveTotalCostFromPiece } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import type { SearchPayload } from '../adding/payload'
import {
  firstCountOf,
  initializeInventoryCheckBreakdown,
  sumInventory,
} from '../adding/searchPayload'
import { type CartItem, deriveVisibleBreakdown, ensureCartSkuState } from '../line'
import { buildCartLineAllocationPriceContext } from '../pricing/amounts'

/** Of a line, or of one SKU of it. */
export interface InventoryCheckFigures {
  readonly bookQuantitySnapshot: number
  readonly actualQuantity: number
  /** Negative when goods are missing, like the amount. */
  readonly diffQuantity: number
  readonly diffAmount: number
}

export interface InventoryCheckSummary {
  readonly totalItems: number
  readonly totalBookQuantity: number
  readonly totalActualQuantity: number
  readonly totalDiffQuantity: number
  readonly totalDiffAmount: number
}

/** What a scene changes of a line that is being made. */
export interface NewItemOverrides {
  readonly initialQuantity?: number
  readonly initialBreakdown?: SkuBreakdown
  readonly useBreakdownAsSkuState?: boolean
  readonly forceDefaultSkuState?: boolean
  readonly shouldExpand?: boolean
}

export interface NewItemContext {
  readonly product: SearchPayload
  readonly initialBreakdown?: SkuBreakdown | undefined
}

/** What the books said when the line was made, even if they said 0. */
export function getInventoryCheckBookQuantitySnapshot(line: CartItem): number {
  if (typeof line.bookQuantitySnapshot === 'number') return line.bookQuantitySnapshot
  const breakdown = deriveVisibleBreakdown(line)
  return breakdown.length > 0 ? sumInventory(breakdown) : (line.inventory ?? 0)
}

export function getInventoryCheckActualQuantity(line: CartItem): number {
  const breakdown = deriveVisibleBreakdown(line)
  return breakdown.length > 0 ? calculateAllocatedQuantity(breakdown) : line.quantity
}

/** Negative when goods are missing. */
export function getInventoryCheckDiffAmount(line: CartItem): number {
  const skuState = ensureCartSkuState(line)
  if (!isMatrixSkuState(skuState)) {
    return resolveTotalCostFromPiece(resolveActivePrice(line.linePricing) ?? 0, diffQuantity(line))
  }
  const prices = buildCartLineAllocationPriceContext(line, 'cost')
  return safeAdd(
    ...allCells(skuState).map((cell) =>
      resolveTotalCostFromPiece(
        resolveMatrixAllocationPiecePrice(cell, prices) ?? 0,
        cell.quantity - cell.inventory,
      ),
    ),
  )
}

/** One shirt too many in red and one too few in blue is a difference, though their sum is none. */
export function hasInventoryCheckSkuLevelDiff(line: CartItem): boolean {
  const breakdown = deriveVisibleBreakdown(line)
  if (breakdown.length === 0) return diffQuantity(line) !== 0
  return breakdown.some((row) => row.sizes.some((size) => size.quantity !== size.inventory))
}

export function readInventoryCheckFigures(line: CartItem): InventoryCheckFigures {
  return {
    bookQuantitySnapshot: getInventoryCheckBookQuantitySnapshot(line),
    actualQuantity: getInventoryCheckActualQuantity(line),
    diffQuantity: diffQuantity(line),
    diffAmount: getInventoryCheckDiffAmount(line),
  }
}

export function calculateInventoryCheckSummary(
  counted: readonly InventoryCheckFigures[],
): InventoryCheckSummary {
  const sum = (quantities: readonly number[]) => quantities.reduce((total, each) => total + each, 0)
  return {
    totalItems: counted.length,
    totalBookQuantity: sum(counted.map((line) => line.bookQuantitySnapshot)),
    totalActualQuantity: sum(counted.map((line) => line.actualQuantity)),
    totalDiffQuantity: sum(counted.map((line) => line.diffQuantity)),
    totalDiffAmount: safeAdd(...counted.map((line) => line.diffAmount)),
  }
}

export function sumInventoryCheck(lines: readonly CartItem[]): InventoryCheckSummary {
  return calculateInventoryCheckSummary(lines.map(readInventoryCheckFigures))
}

/** Counting starts at the book stock, of every colour and size where the product has them. */
export function startAtBookStock({ product, initialBreakdown }: NewItemContext): NewItemOverrides {
  if (!initialBreakdown?.length) {
    return { initialQuantity: product.quantity ?? product.inventory ?? 0 }
  }
  if (product.specMode !== 'multi') {
    const initialQuantity = firstCountOf(sumInventory(initialBreakdown))
    return { initialQuantity, forceDefaultSkuState: true }
  }
  const counted = initializeInventoryCheckBreakdown(initialBreakdown)
  return {
    initialBreakdown: counted,
    useBreakdownAsSkuState: true,
    initialQuantity: calculateAllocatedQuantity(counted),
    shouldExpand: true,
  }
}

function diffQuantity(line: CartItem): number {
  return getInventoryCheckActualQuantity(line) - getInventoryCheckBookQuantitySnapshot(line)
}
