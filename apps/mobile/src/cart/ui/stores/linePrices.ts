/** What a price that somebody typed does to a line and its cells. */

import {
  applyEnteredUnitPriceToAllocation,
  isMatrixSkuState,
  mapCells,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import { ValidationError } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import { createLogger } from '../../../log/logger'
import type { CartItem } from '../../line'
import { recalcCartLinePricing } from '../../pricing/cells'
import { applyLineDealPriceWrite, removeDealPrice } from '../../salesDraft/dealPrice'
import { applySalesDraftRetailEdits } from '../../salesDraft/lineEdits'

export interface AllocationPrices {
  readonly field: 'entered' | 'archiveRetailPrice'
  /** By cell, for a piece. */
  readonly pricesByAllocationKey: Readonly<Record<string, number>>
  readonly pendingFocusColorId?: string | null | undefined
}

const log = createLogger('CartStore')

/** Null takes the typed price away, in the cells too. A new product always has a price of its own. */
export function writeLineDealPrice(line: CartItem, piecePrice: number | null): void {
  if (piecePrice !== null) applyLineDealPriceWrite(line, piecePrice)
  else if (line.isNewProductDraft !== true) removeDealPrice(line)
}

export function writeAllocationPrices(line: CartItem, prices: AllocationPrices): void {
  const { field, pricesByAllocationKey, pendingFocusColorId } = prices
  const { skuState } = line
  if (!isMatrixSkuState(skuState)) return
  if (line.salesNewProductDraft && field === 'entered') {
    if (!priceSalesDraft(line, pricesByAllocationKey)) return
  } else {
    line.skuState = mapCells(skuState, (cell, key) =>
      priceCell(cell, field, ownValue(pricesByAllocationKey, key)),
    )
    recalcCartLinePricing(line)
  }
  line.pendingFocusColorId = pendingFocusColorId
}

function priceCell(
  cell: SkuAllocation,
  field: AllocationPrices['field'],
  price: number | undefined,
): SkuAllocation {
  if (price === undefined) return cell
  return field === 'entered'
    ? applyEnteredUnitPriceToAllocation(cell, price)
    : { ...cell, archiveRetailPrice: price }
}

/** Its price of the sale and its retail price move together. */
function priceSalesDraft(line: CartItem, byAllocationKey: Readonly<Record<string, number>>) {
  try {
    applySalesDraftRetailEdits(line, { byAllocationKey })
    return true
  } catch (error) {
    if (!(error instanceof ValidationError)) throw error
    log.warn('改价被拒绝', { itemId: line.id, reason: error.message })
    return false
  }
}
