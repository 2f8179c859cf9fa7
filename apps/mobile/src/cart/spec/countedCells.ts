/** Which colours and sizes of a stocktake somebody has counted: there may be as many of them as the books say. */

import {
  findProductDraftSpecCellKeys,
  isMatrixSkuState,
  type SpecQuantityPlan,
} from '@corvane/shared/catalog'
import type { CartItem } from '../line'

export function noteCounted(line: CartItem, plan: SpecQuantityPlan | undefined): void {
  const keys = line.scene === 'inventoryCheck' ? keysOf(line, plan) : []
  if (keys.length > 0) line.countedCells = [...new Set([...(line.countedCells ?? []), ...keys])]
}

export function forgetCounted(line: CartItem, plan: SpecQuantityPlan): void {
  const keys = keysOf(line, plan)
  line.countedCells = line.countedCells?.filter((key) => !keys.includes(key))
}

function keysOf({ skuState }: CartItem, plan: SpecQuantityPlan | undefined): readonly string[] {
  return plan && 'cells' in plan && isMatrixSkuState(skuState)
    ? plan.cells.flatMap((cell) => findProductDraftSpecCellKeys(skuState, cell))
    : []
}
