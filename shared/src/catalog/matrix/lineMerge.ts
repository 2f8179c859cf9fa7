/** Two lines of one product become one only when that changes the price of no piece. */

import {
  type AllocationPriceContext,
  resolveMatrixAllocationPiecePrice,
} from '../pricing/cellPrices'
import { filledCells } from './matrixCells'
import type { SkuAllocation, SkuState } from './skuState'

/** The price of every filled cell as text, by cell key. */
export type PriceSignature = Readonly<Record<string, string>>

export interface MergeCandidate {
  readonly skuState?: SkuState | undefined
  readonly allocationPriceContext?: AllocationPriceContext | undefined
}

/** Pieces add up; each price is the first cell's, or the second's where the first has none. */
export function mergeSkuMatrixAllocations(
  first: SkuAllocation,
  second: SkuAllocation,
): SkuAllocation {
  return {
    ...first,
    quantity: first.quantity + second.quantity,
    entered: first.entered ?? second.entered,
    history: first.history ?? second.history,
    catalog: first.catalog ?? second.catalog,
    archiveRetailPrice: first.archiveRetailPrice ?? second.archiveRetailPrice,
  }
}

export function buildCartMatrixAllocationPriceSignature(
  skuState: SkuState | undefined,
  context?: AllocationPriceContext,
): PriceSignature | null {
  const prices = filledCells(skuState).flatMap((cell) => {
    const price = resolveMatrixAllocationPiecePrice(cell, context)
    return price === undefined ? [] : [[cell.key, String(price)] as const]
  })
  return prices.length > 0 ? Object.fromEntries(prices) : null
}

/** Only cells that both lines fill can disagree. */
export function areCartMatrixAllocationPricesMergeCompatible(
  existing: MergeCandidate,
  incoming: MergeCandidate,
  {
    existingContext = existing.allocationPriceContext,
    incomingContext = incoming.allocationPriceContext,
  }: {
    readonly existingContext?: AllocationPriceContext | undefined
    readonly incomingContext?: AllocationPriceContext | undefined
  } = {},
): boolean {
  const existingPrices = buildCartMatrixAllocationPriceSignature(existing.skuState, existingContext)
  const incomingPrices = buildCartMatrixAllocationPriceSignature(incoming.skuState, incomingContext)
  if (!existingPrices || !incomingPrices) return true
  return Object.entries(existingPrices).every(
    ([key, price]) => (incomingPrices[key] ?? price) === price,
  )
}
