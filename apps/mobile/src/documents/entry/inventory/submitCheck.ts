/** Turns what was counted into a stocktake, against the books of this moment. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import type { useInventoryActions } from '../../data/actions/useInventoryActions'
import type { SubmitStage } from '../../data/form/documentSubmit'
import { readStock } from '../../data/products/skuBatch'
import {
  reconcileInventoryCheckSnapshotDrift,
  reconcileInventoryCheckZeroDiffBeforeSubmit,
} from '../../write/check/beforeSubmit'
import {
  applyInventoryCheckSnapshotRebase,
  resolveInventoryCheckDraft,
} from '../../write/check/draft'
import { noteOf } from '../frame/formFields'
import { readLinesToWrite } from '../frame/linesToWrite'
import { inventoryCheckForm } from './forms'

export interface WrittenCheck {
  readonly billNo: string
  readonly diffQuantity: number
}

export interface CheckNeeds {
  readonly database: Database
  readonly user: { readonly tenantId: string; readonly shopId: string; readonly userId: string }
  readonly createInventoryCheck: ReturnType<typeof useInventoryActions>['createInventoryCheck']
  readonly specAxisLabels: SpecAxisLabels
  /** Whether the user was sent back to count once already; kept until the stocktake is written. */
  readonly recount: { current: boolean }
}

/** Writes the stocktake with `commit`, unless the user has something to settle first. */
export async function submitInventoryCheck(
  { database, user, createInventoryCheck, specAxisLabels, recount }: CheckNeeds,
  commit: SubmitStage<WrittenCheck>['commit'],
): Promise<void> {
  if (!readLinesToWrite(['inventoryCheck'], specAxisLabels)) return
  const lines = getCartSceneItems('inventoryCheck')
  const inventorySources = await readStock(database, user, lines)
  const moved = await reconcileInventoryCheckSnapshotDrift({
    getItems: () => getCartSceneItems('inventoryCheck'),
    resolution: resolveInventoryCheckDraft(lines, inventorySources),
    recountWarned: recount.current,
    applyRebase(drifted) {
      const { carts, commitLines } = useCartStore.getState()
      const rebased = applyInventoryCheckSnapshotRebase(
        drifted,
        (itemId) => carts.inventoryCheck.byId[itemId],
        (productId) => inventorySources.get(productId),
      )
      commitLines(
        Object.entries(rebased).map(([itemId, candidate]) => {
          return { scene: 'inventoryCheck', itemId, candidate }
        }),
      )
    },
    inventorySources,
  })
  recount.current = moved.recountWarned
  if (!moved.shouldContinue) return
  const counted = await reconcileInventoryCheckZeroDiffBeforeSubmit({ ...moved, inventorySources })
  if (!counted.shouldContinue) return
  const { tenantId, shopId, userId: operatedBy } = user
  const billNo = generateOrderBillNo('inventory_checks')
  const check = {
    ...noteOf(inventoryCheckForm.read()),
    tenantId,
    shopId,
    operatedBy,
    billNo,
    items: counted.items,
  }
  await commit(async () => {
    await writeCarts(database, { billNo }, { inventoryCheck: moved.items }, () =>
      createInventoryCheck(check),
    )
    return { billNo, diffQuantity: counted.resolution.summary.totalDiffQuantity }
  })
}
