/** Turns the purchase cart into an order: what is missing or doubtful is said first, and nothing is written twice. */

import type { PurchasePricingConfig, SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { type CartItem, isPurchaseNewProductDraft } from '../../../cart/line'
import { calculateCartStats } from '../../../cart/stats'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { noteCartDocument } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import type { PickedSupplier } from '../../../services/selectorResults'
import { generateBillNo } from '../../../services/sync/orders/billNumber'
import type { usePurchaseOrderActions } from '../../data/actions/useOrderActions'
import type { Committed } from '../../data/form/documentSubmit'
import {
  codeLabel,
  prepareCartItemsForSubmit,
  validateCartSubmitInvariants,
} from '../../data/submit/cartChecks'
import { alertZeroQuantityCartIssues } from '../../data/submit/zeroQuantityAlert'
import { readPurchaseDraftFromCart } from '../../write/purchaseDraft/cartLine'
import { buildUnpricedCostCellReminder } from '../../write/purchaseDraft/costReminder'
import { draftToFormSkus } from '../../write/purchaseDraft/submission'
import { validatePurchaseCartBeforeSubmit } from './beforeSubmit'
import { purchaseAmounts, purchaseCheckout } from './checkout'

export interface BoughtOrder {
  readonly id: string
  readonly billNo: string
  readonly payable: number
}

export interface PurchaseNeeds {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly createPurchaseOrder: ReturnType<typeof usePurchaseOrderActions>['createPurchaseOrder']
  readonly specAxisLabels: SpecAxisLabels
  readonly pricingConfig: PurchasePricingConfig
}

type Commit = (write: () => Promise<BoughtOrder>) => Promise<Committed<BoughtOrder>>

/** Writes the order with `commit`, unless the user has something to settle first. */
export async function submitPurchase(needs: PurchaseNeeds, commit: Commit): Promise<void> {
  const lines = getCartSceneItems('purchase')
  const checkout = purchaseCheckout.read()
  const order = readOrderToWrite(lines, checkout.selectedSupplier, needs.specAxisLabels)
  if (!order || !(await confirmFreeGoods(lines))) return
  const { supplier, items } = order
  const { database, tenantId, shopId, createPurchaseOrder, pricingConfig } = needs
  const { totalAmount } = calculateCartStats(lines, 'purchase')
  const { payable, paid } = purchaseAmounts(totalAmount, checkout)
  const { discount, paymentMethod, remark, day } = checkout
  const billNo = generateBillNo('PO')
  await commit(async () => {
    await noteCartDocument(database, billNo, 'purchase')
    const { id } = await createPurchaseOrder(
      {
        tenantId,
        shopId,
        supplierId: supplier.id,
        supplierName: supplier.name,
        items,
        discountAmount: discount,
        finalAmount: payable,
        paidAmount: paid,
        paymentMethod,
        remark: remark.trim() || undefined,
        billDate: day === null ? undefined : new Date(day),
        purchasePricingConfig: pricingConfig,
      },
      billNo,
    )
    useCartStore.getState().finishScenes('purchase')
    return { id, billNo, payable }
  })
}

/** Nothing when the user was told what is to be mended. */
function readOrderToWrite(
  lines: readonly CartItem[],
  supplier: PickedSupplier | null,
  labels: SpecAxisLabels,
): { readonly supplier: PickedSupplier; readonly items: readonly CartItem[] } | undefined {
  if (lines.length === 0) return tell('请先添加商品')
  if (!supplier) return tell('请先选择供应商')
  const cart = prepareCartItemsForSubmit(lines, 'purchase')
  if (!cart.ok) {
    alertZeroQuantityCartIssues(cart.issues)
    return undefined
  }
  const reminders = validatePurchaseCartBeforeSubmit(lines, labels)
  // A product without colours is unsettled, too: what it lacks is the more helpful word.
  const { missingAttributes, missingRetailPrice, pendingAllocation } = reminders
  const issue = [missingAttributes, missingRetailPrice, pendingAllocation].find(
    ({ hasIssues }) => hasIssues,
  )
  if (issue) return tell('商品信息未完成', issue.message)
  // The same product may come on several lines, at different prices.
  for (const line of cart.items) {
    const check = validateCartSubmitInvariants([line])
    if (!check.ok) return tell('无法进货', check.message)
  }
  return { supplier, items: cart.items }
}

function tell(title: string, message?: string): undefined {
  void showAlert({ title, ...(message && { message }) })
}

/** A new product whose cost was forgotten would look like pure profit. */
async function confirmFreeGoods(lines: readonly CartItem[]): Promise<boolean> {
  const reminders = lines.filter(isPurchaseNewProductDraft).flatMap((line) => {
    const draft = readPurchaseDraftFromCart(line)
    const rows =
      draft.specMode === 'multi' ? draftToFormSkus(draft) : [{ costPrice: draft.spuCostPrice }]
    const { hasIssues, message } = buildUnpricedCostCellReminder(rows)
    return hasIssues ? [`${codeLabel(line.productCode)} ${message}`] : []
  })
  if (reminders.length === 0) return true
  const answer = await showAlert({
    title: '新品未填写进价',
    message: reminders.join('\n\n'),
    buttons: [{ text: '返回修改', style: 'cancel' }, { text: '继续进货' }],
  })
  return answer?.text === '继续进货'
}
