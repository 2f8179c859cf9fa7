/** Turns the purchase cart into an order: what is missing or doubtful is said first, and nothing is written twice. */

import type { PurchasePricingConfig, SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { type CartItem, codeLabel, isPurchaseNewProductDraft } from '../../../cart/line'
import { commitPurchaseDraftReducerOnCart } from '../../../cart/purchaseDraft/cartCommits'
import { readPurchaseDraftFromCart } from '../../../cart/purchaseDraft/cartLine'
import { buildUnpricedCostCellReminder } from '../../../cart/purchaseDraft/costReminder'
import { draftToFormSkus } from '../../../cart/purchaseDraft/submission'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { readCartTotal } from '../../../cart/ui/stores/cartTotal'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import type { usePurchaseOrderActions } from '../../../screenData/actions/useOrderActions'
import type { SubmitStage } from '../../../screenData/form/documentSubmit'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import { noteOf } from '../frame/formFields'
import { confirmAmount, isPaidWithinTotal, readLinesToWrite } from '../frame/linesToWrite'
import { validatePurchaseCartBeforeSubmit } from './beforeSubmit'
import { purchaseAmounts, purchaseCheckout } from './checkout'

export interface BoughtOrder {
  readonly id: string
  readonly billNo: string
  readonly payable: number
}

export interface PurchaseNeeds {
  readonly database: Database
  readonly shop: { readonly tenantId: string; readonly shopId: string }
  /** Of the supplier's account, as the screen shows it. */
  readonly balance: number | undefined
  readonly createPurchaseOrder: ReturnType<typeof usePurchaseOrderActions>['createPurchaseOrder']
  readonly specAxisLabels: SpecAxisLabels
  readonly pricingConfig: PurchasePricingConfig
}

/** Writes the order with `commit`, unless the user has something to settle first. */
export async function submitPurchase(
  { database, shop, balance, createPurchaseOrder, specAxisLabels, pricingConfig }: PurchaseNeeds,
  commit: SubmitStage<BoughtOrder>['commit'],
): Promise<void> {
  const checkout = purchaseCheckout.read()
  const { selectedSupplier: supplier, discount, paymentMethod } = checkout
  if (!supplier) return void showAlert({ title: '请先选择供应商' })
  const begun = getCartSceneItems('purchase')
  const { missingAttributes, missingRetailPrice } = validatePurchaseCartBeforeSubmit(
    begun,
    specAxisLabels,
  )
  const issue = [missingAttributes, missingRetailPrice].find(({ hasIssues }) => hasIssues)
  if (issue) return void showAlert({ title: '新品信息未完成', message: issue.message })
  if (!readLinesToWrite(['purchase'], specAxisLabels)) return
  if (!(await settleMissingCosts(begun))) return
  // Once more, with the costs that were settled.
  const lines = readLinesToWrite(['purchase'], specAxisLabels)
  if (!lines) return
  const totalAmount = readCartTotal('purchase')
  const { payable, paid } = purchaseAmounts(totalAmount, checkout, balance)
  if (!isPaidWithinTotal('purchase', { paid, payable })) return
  if (!(await confirmAmount(payable))) return
  const billNo = generateOrderBillNo('purchase_orders')
  const order = {
    ...shop,
    supplierId: supplier.id,
    supplierName: supplier.name,
    items: lines.purchase,
    discountAmount: discount,
    // There is none with a discount beyond the total, which is refused by itself.
    finalAmount: discount > totalAmount ? undefined : payable,
    paidAmount: paid,
    paymentMethod,
    ...noteOf(checkout),
    purchasePricingConfig: pricingConfig,
    originalOrderId: checkout.originalOrderId ?? undefined,
  }
  await commit(async () => {
    const { id } = await writeCarts(database, { billNo }, lines, () =>
      createPurchaseOrder(order, billNo),
    )
    return { id, billNo, payable }
  })
}

/** A new product whose cost was forgotten would look like pure profit. Once the user says so, it did cost nothing. */
async function settleMissingCosts(lines: readonly CartItem[]): Promise<boolean> {
  const unpriced = lines.filter(isPurchaseNewProductDraft).flatMap((line) => {
    const draft = readPurchaseDraftFromCart(line)
    const rows =
      draft.specMode === 'multi' ? draftToFormSkus(draft) : [{ costPrice: draft.spuCostPrice }]
    const { hasIssues, message } = buildUnpricedCostCellReminder(rows)
    return hasIssues ? [{ itemId: line.id, text: `${codeLabel(line.productCode)} ${message}` }] : []
  })
  if (unpriced.length === 0) return true
  const answer = await showAlert({
    title: '新品未填写进价',
    message: unpriced.map(({ text }) => text).join('\n\n'),
    buttons: [{ text: '返回修改', style: 'cancel' }, { text: '继续进货' }],
  })
  if (answer?.text !== '继续进货') return false
  for (const { itemId } of unpriced) {
    commitPurchaseDraftReducerOnCart(itemId, { type: 'SET_SPU_COST', value: 0 })
  }
  return true
}
