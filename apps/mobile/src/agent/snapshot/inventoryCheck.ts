/** What the stocktake shows the agent and lets it do. Prices never appear in it. */

import { restoreBookQuantitiesParamsSchema } from '@corvane/shared/ai'
import { allCells, isMatrixSkuState } from '@corvane/shared/catalog'
import type { CartItem } from '../../cart/line'
import {
  getInventoryCheckActualQuantity,
  getInventoryCheckBookQuantitySnapshot,
} from '../../cart/policies/inventoryCheck'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { applyScopedCartChange } from '../tools/scopedCart'
import type { SnapshotBundle } from './bundle'
import { buildListSnapshot, type ListScreenPorts } from './lists'
import type { ToolRegistry } from './toolRegistry'

/**
 * Builds the stocktake's snapshot from the shared list snapshot, adding the counts as context and
 * one tool that puts book quantities back. Both depend on `canViewInventory`: without it the
 * context is empty and the tool refuses. The lines are read from the cart scene while the snapshot
 * is built, whereas the tool changes that scene when it is called.
 */
const SCENE = 'inventoryCheck'

export function buildInventoryCheckSnapshot(ports: ListScreenPorts): SnapshotBundle {
  const { canViewInventory } = ports
  return buildListSnapshot(ports, {
    screenId: SCENE,
    collections: [SCENE],
    active: SCENE,
    prices: 'none',
    remarkLabel: '盘点备注',
    quantitiesAreStock: true,
    context: canViewInventory ? { counts: getCartSceneItems(SCENE).map(describeCount) } : {},
    registerTools: (registry) => registerRestoreTool(registry, canViewInventory),
  })
}

/**
 * The tool is registered even without the permission, and then answers with an error of its own.
 */
function registerRestoreTool(registry: ToolRegistry, canViewInventory: boolean): void {
  registry.registerTool('restoreInventoryCheckBookQuantities', (baseParams, execution) => {
    if (!canViewInventory) return { ok: false, error: 'inventory_permission_required' }
    const params = restoreBookQuantitiesParamsSchema.safeParse(baseParams)
    // Only an explicit false from `canCommit` stops the change; a call without an execution goes
    // through. Bad params and a stale call share one error.
    if (!params.success || execution?.canCommit() === false) {
      return { ok: false, error: 'invalid_or_stale_restore' }
    }
    return applyScopedCartChange(SCENE, { kind: 'restoreBook', params: params.data })
  })
}

/**
 * A line without a matrix has no `cells` at all, as spreading a falsy value adds nothing. In the
 * same way `isCounted` is either true or absent, never false.
 */
function describeCount(line: CartItem) {
  const { id: lineRef, skuState, countedCells = [] } = line
  return {
    lineRef,
    actualQuantity: getInventoryCheckActualQuantity(line),
    bookQuantity: getInventoryCheckBookQuantitySnapshot(line),
    ...(skuState &&
      isMatrixSkuState(skuState) && {
        cells: allCells(skuState).map(({ key, colorName, sizeName, quantity, inventory }) => ({
          axis1Value: colorName,
          axis2Value: sizeName,
          actualQuantity: quantity,
          bookQuantity: inventory,
          ...(countedCells.includes(key) && { isCounted: true }),
        })),
      }),
  }
}
