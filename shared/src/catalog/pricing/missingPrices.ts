/** Filled colour × size cells that still need a price before their line can be written. */

import { filledCells } from '../matrix/matrixCells'
import type { SkuAllocation, SkuState } from '../matrix/skuState'
import { formatVisibleSkuSpecText } from '../matrix/specAxisText'
import { type AllocationPriceContext, resolveMatrixAllocationPiecePrice } from './cellPrices'

export type UnpricedCell = Pick<SkuAllocation, 'colorName' | 'sizeName'>

export function findMatrixAllocationsMissingPositiveUnitPrice({
  skuState,
  allocationPriceContext,
  allowZeroPrice = false,
}: {
  readonly skuState: SkuState
  readonly allocationPriceContext?: AllocationPriceContext | undefined
  readonly allowZeroPrice?: boolean | undefined
}): readonly UnpricedCell[] {
  return filledCells(skuState)
    .filter((cell) => {
      const price = resolveMatrixAllocationPiecePrice(cell, allocationPriceContext)
      return price === undefined || (price <= 0 && !allowZeroPrice)
    })
    .map(({ colorName, sizeName }) => ({ colorName, sizeName }))
}

export function formatMatrixAllocationsMissingPriceLabel(cells: readonly UnpricedCell[]): string {
  return cells.map(formatCellLabel).join('、')
}

/** What a cell is called on screen; one without a colour or size of its own is simply "规格". */
export function formatCellLabel(cell: UnpricedCell): string {
  return formatVisibleSkuSpecText(cell) || '规格'
}
