/** Sends the goods of the cart to another shop. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { readStock } from '../../../cart/stock/skuBatch'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import type { useInventoryActions } from '../../../screenData/actions/useInventoryActions'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import { noteOf } from '../frame/formFields'
import { confirmShortages, readLinesToWrite } from '../frame/linesToWrite'
import { inventoryTransferForm } from './forms'

export interface WrittenTransfer {
  readonly billNo: string
  readonly quantity: number
}

export interface TransferNeeds {
  readonly database: Database
  readonly user: { readonly tenantId: string; readonly shopId: string; readonly userId: string }
  readonly createInventoryTransfer: ReturnType<
    typeof useInventoryActions
  >['createInventoryTransfer']
  readonly canSeeStock: boolean
  readonly specAxisLabels: SpecAxisLabels
  readonly targetShopId: string | undefined
}

/** Writes the transfer with `commit`, unless the user has something to settle first. */
export async function submitInventoryTransfer(
  needs: TransferNeeds,
  commit: SubmitStage<WrittenTransfer>['commit'],
): Promise<void> {
  const { database, user, createInventoryTransfer, targetShopId } = needs
  if (!targetShopId) return void showAlert({ title: '请先选择调入门店' })
  const lines = readLinesToWrite(['inventoryTransfer'], needs.specAxisLabels)
  if (!lines) return
  const items = lines.inventoryTransfer
  const stock = await readStock(database, user, items)
  if (!(await confirmShortages(items, stock, needs.canSeeStock))) return
  const { tenantId, shopId, userId: operatedBy } = user
  const billNo = generateOrderBillNo('inventory_transfers')
  const transfer = {
    ...noteOf(inventoryTransferForm.read()),
    tenantId,
    shopId,
    operatedBy,
    billNo,
    targetShopId,
    items,
  }
  await commit(async () => {
    await writeCarts(database, { billNo }, lines, () => createInventoryTransfer(transfer))
    return { billNo, quantity: items.reduce((sum, line) => sum + line.quantity, 0) }
  })
}
