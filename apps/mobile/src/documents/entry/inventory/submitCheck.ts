/** Turns what was counted into a stocktake, against the books of this moment. */

import { allCells } from '@corvane/shared/catalog'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import {
  reconcileInventoryCheckSnapshotDrift,
  reconcileInventoryCheckZeroDiffBeforeSubmit,
} from '../../../bookkeeping/check/beforeSubmit'
import { readCorrectedSkus } from '../../../bookkeeping/check/recounted'
import { type CartItem, ensureCartSkuState } from '../../../cart/line'
import {
  applyInventoryCheckSnapshotRebase,
  getDriftedInventoryCheckLines,
  type InventoryCheckDraftLine,
  keepUnlessMoved,
  resolveInventoryCheckDraft,
} from '../../../cart/stock/checkDraft'
import { readStock } from '../../../cart/stock/skuBatch'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import type { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { listShown } from '../../../ui/alerts/listShown'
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
  readonly canSeeStock: boolean
}

/** What was only forgotten, or whose number was deleted, would be lost to the books. */
async function confirmNothingFound(items: readonly CartItem[]): Promise<boolean> {
  const missing = items.flatMap((item) => {
    const cells = allCells(ensureCartSkuState(item))
    const counts = cells.length > 0 ? cells : [{ ...item, colorName: '', sizeName: '' }]
    return counts
      .filter(({ quantity, inventory = 0 }) => quantity === 0 && inventory > 0)
      .map(({ colorName, sizeName }) => [item.productCode, colorName, sizeName].join(' ').trim())
  })
  if (missing.length === 0) return true
  return askIfSure({
    title: '以下商品没有点到货',
    message: `${listShown(missing)}\n提交后它们的库存为 0。`,
    answer: '按 0 件提交',
    refusal: '继续清点',
  })
}

/** Writes the stocktake with `commit`, unless the user has something to settle first. */
export async function submitInventoryCheck(
  { database, user, createInventoryCheck, specAxisLabels, recount, canSeeStock }: CheckNeeds,
  commit: SubmitStage<WrittenCheck>['commit'],
): Promise<void> {
  if (!readLinesToWrite(['inventoryCheck'], specAxisLabels)) return
  const lines = getCartSceneItems('inventoryCheck')
  const inventorySources = await readStock(database, user, lines)
  const rebase = (
    drifted: readonly InventoryCheckDraftLine[],
    keepCount?: typeof keepUnlessMoved,
  ) => {
    const { carts, commitLines } = useCartStore.getState()
    const rebased = applyInventoryCheckSnapshotRebase(
      drifted,
      (itemId) => carts.inventoryCheck.byId[itemId],
      (productId) => inventorySources.get(productId),
      keepCount,
    )
    commitLines(
      Object.entries(rebased).map(([itemId, candidate]) => {
        return { scene: 'inventoryCheck', itemId, candidate }
      }),
    )
  }
  const moved = await reconcileInventoryCheckSnapshotDrift({
    getItems: () => getCartSceneItems('inventoryCheck'),
    resolution: resolveInventoryCheckDraft(lines, inventorySources),
    recountWarned: recount.current,
    applyRebase: (drifted) => rebase(drifted),
    inventorySources,
    canSeeStock,
  })
  recount.current = moved.recountWarned
  if (!moved.shouldContinue) {
    // Counted against the old books, they would be asked about again.
    return rebase(getDriftedInventoryCheckLines(moved.resolution), keepUnlessMoved)
  }
  const correctedSkus = await readCorrectedSkus(database, user, lines)
  const counted = await reconcileInventoryCheckZeroDiffBeforeSubmit({
    ...moved,
    inventorySources,
    correctedSkus,
  })
  if (!counted.shouldContinue) return
  if (!(await confirmNothingFound(counted.items))) return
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
