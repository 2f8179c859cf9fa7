/** Turns the cart of goods that go back into a purchase return. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { readStock } from '../../../cart/stock/skuBatch'
import { readCartTotal } from '../../../cart/ui/stores/cartTotal'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import type { usePurchaseReturnActions } from '../../../screenData/actions/useReturnActions'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import { noteOf } from '../frame/formFields'
import { confirmAmount, confirmShortages, readLinesToWrite } from '../frame/linesToWrite'
import { purchaseReturnForm } from './form'

export interface WrittenPurchaseReturn {
  readonly id: string
  readonly billNo: string
  readonly amount: number
}

export interface PurchaseReturnNeeds {
  readonly database: Database
  readonly user: { readonly tenantId: string; readonly shopId: string; readonly userId: string }
  readonly createPurchaseReturn: ReturnType<typeof usePurchaseReturnActions>['createPurchaseReturn']
  readonly canSeeStock: boolean
  readonly specAxisLabels: SpecAxisLabels
}

/** Writes the return with `commit`, unless the user has something to settle first. */
export async function submitPurchaseReturn(
  { database, user, createPurchaseReturn, canSeeStock, specAxisLabels }: PurchaseReturnNeeds,
  commit: SubmitStage<WrittenPurchaseReturn>['commit'],
): Promise<void> {
  const form = purchaseReturnForm.read()
  const { selectedSupplier: supplier } = form
  if (!supplier) return void showAlert({ title: '请先选择供应商' })
  const lines = readLinesToWrite(['purchaseReturn'], specAxisLabels)
  if (!lines) return
  const stock = await readStock(database, user, lines.purchaseReturn)
  if (!(await confirmShortages(lines.purchaseReturn, stock, canSeeStock))) return
  const totalAmount = readCartTotal('purchaseReturn')
  if (!(await confirmAmount(totalAmount))) return
  const { tenantId, shopId, userId: operatedBy } = user
  const billNo = generateOrderBillNo('purchase_returns')
  const purchaseReturn = {
    tenantId,
    shopId,
    operatedBy,
    billNo,
    supplierId: supplier.id,
    supplierName: supplier.name,
    items: lines.purchaseReturn,
    ...noteOf(form),
  }
  await commit(async () => {
    const { id } = await writeCarts(database, { billNo }, lines, () =>
      createPurchaseReturn(purchaseReturn),
    )
    return { id, billNo, amount: totalAmount }
  })
}
