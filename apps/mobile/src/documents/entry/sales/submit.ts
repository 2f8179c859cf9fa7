/** Turns the sales cart into an order: what is missing or doubtful is said first, and nothing is written twice. */

import { type SpecAxisLabels, ValidationError } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import isEqual from 'fast-deep-equal'
import { findOfflineSalesInvalidSkuLines } from '../../../bookkeeping/offlineSalesChecks'
import { describeSku } from '../../../cart/describeSku'
import type { CartItem } from '../../../cart/line'
import { findParkedOrder } from '../../../cart/salesDraft/parkedOrder'
import { calculateCartStats } from '../../../cart/stats'
import type { CartItemInventorySource } from '../../../cart/stock/stockFigures'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import type { useSalesOrderActions } from '../../../screenData/actions/useOrderActions'
import type { Committed } from '../../../screenData/form/documentSubmit'
import { OFFLINE_NEW_SKU_ERROR } from '../../../services/offline/offlinePolicy'
import type { Clerk } from '../../../services/rights/useClerk'
import { generateOrderBillNo } from '../../../services/sync/orders/billNumber'
import type { SettledMoney } from '../frame/describeSettled'
import { noteOf } from '../frame/formFields'
import {
  confirmAmount,
  confirmShortages,
  isPaidWithinTotal,
  readLinesToWrite,
} from '../frame/linesToWrite'
import {
  collectSalesDraftCatalogResolutionIssues,
  formatSalesDraftCatalogResolutionIssues,
} from '../submit/cartChecks'
import { createOrGetCustomerByPhone, resolveRequiredCustomer } from '../submit/walkInCustomer'
import { checkoutAmounts, type SalesCheckout, salesCheckout } from './checkout'
import { GONE_PARKED_ORDER } from './parkedOrders'

export interface WrittenSale extends SettledMoney {
  readonly billNo: string
}

export interface SaleNeeds {
  readonly database: Database
  readonly user: Clerk
  /** Of the customer's account, as the screen shows it. */
  readonly balance: number | undefined
  readonly createSaleOrder: ReturnType<typeof useSalesOrderActions>['createSaleOrder']
  /** What the shop has now, by product. */
  readonly stock: ReadonlyMap<string, CartItemInventorySource>
  readonly canSeeStock: boolean
  readonly specAxisLabels: SpecAxisLabels
  /** For goods from a customer's request: false when another device has taken it over. */
  readonly secureRequest: (requestId: string, billNo: string) => Promise<boolean>
}

type Commit = (write: () => Promise<WrittenSale>) => Promise<Committed<WrittenSale>>

/** Writes the order with `commit`, unless the user has something to settle first. */
export async function submitSale(needs: SaleNeeds, commit: Commit): Promise<void> {
  const ready = readLinesToWrite(['sales'], needs.specAxisLabels)
  if (!ready) return
  const lines = getCartSceneItems('sales')
  const issues = collectSalesDraftCatalogResolutionIssues(lines)
  if (issues.length > 0) {
    const message = formatSalesDraftCatalogResolutionIssues(issues)
    return void showAlert({ title: '新品信息需要确认', message })
  }
  const { database, user, balance, createSaleOrder, secureRequest, stock, canSeeStock } = needs
  if (await tellWhatNeedsNetwork(database, user.tenantId, lines)) return
  if (!(await confirmShortages(lines.filter(isInTheBooks), stock, canSeeStock))) return
  const checkout = salesCheckout.read()
  const { selectedCustomer, paymentMethod } = checkout
  const { payable, paid } = checkoutAmounts(
    calculateCartStats(lines, 'sales').totalAmount,
    checkout,
    balance,
  )
  if (!isPaidWithinTotal('sales', { paid, payable })) return
  if (!(await confirmAmount(payable))) return
  const customer = await resolveRequiredCustomer({
    ...user,
    selectedCustomer,
    createOrGetCustomerByPhone: createOrGetCustomerByPhone(database, user),
  })
  const billNo = generateOrderBillNo('sales_orders')
  if (!(await mayTakeParkedOrder(checkout, database))) return
  if (!(await mayTakeRequest(checkout, billNo, secureRequest))) return
  const { tenantId, shopId } = user
  assertUnchanged(checkout)
  const order = {
    tenantId,
    shopId,
    customerId: customer.id,
    customerName: customer.name,
    items: ready.sales,
    discountAmount: checkout.discount,
    paidAmount: paid,
    paymentMethod,
    ...noteOf(checkout),
    parkedOrderId: salesCheckout.read().parkedOrderId ?? undefined,
    originalOrderId: checkout.originalOrderId ?? undefined,
  }
  await commit(async () => {
    await writeCarts(database, { billNo }, ready, () => createSaleOrder(order, billNo))
    return { billNo, payable, paid, paymentMethod, balance, customerName: customer.name }
  })
}

/** The server may take its time over a request, and the user goes on: what is typed then is no part of this sale. */
function assertUnchanged(checkout: SalesCheckout): void {
  const now = salesCheckout.read()
  // These may have been given up on the way here.
  const { parkedOrderId, customerOrderRequestId } = now
  if (isEqual(now, { ...checkout, parkedOrderId, customerOrderRequestId })) return
  throw new ValidationError('结账内容刚刚有改动，请核对后再提交')
}

/** A colour that was added while there was a network can't be sold once there is none. */
async function tellWhatNeedsNetwork(
  database: Database,
  tenantId: string,
  lines: readonly CartItem[],
): Promise<boolean> {
  const cells = await findOfflineSalesInvalidSkuLines(database, tenantId, lines)
  if (cells.length === 0) return false
  const message = [...cells.map(describeSku), OFFLINE_NEW_SKU_ERROR].join('\n')
  void showAlert({ title: '以下规格需联网后销售', message })
  return true
}

/** Not so a product that comes into being with this sale, nor goods that are sold by their tag alone. */
function isInTheBooks({ isNewProductDraft, customFields }: CartItem): boolean {
  return !isNewProductDraft && !customFields?.inventorySale
}

async function mayTakeParkedOrder(
  { parkedOrderId }: SalesCheckout,
  database: Database,
): Promise<boolean> {
  if (!parkedOrderId || (await findParkedOrder(database, parkedOrderId))) return true
  return goOnAsOrdinarySale(GONE_PARKED_ORDER, { parkedOrderId: null })
}

async function mayTakeRequest(
  { customerOrderRequestId: requestId }: SalesCheckout,
  billNo: string,
  secure: SaleNeeds['secureRequest'],
): Promise<boolean> {
  if (!requestId || (await secure(requestId, billNo))) return true
  return goOnAsOrdinarySale('客户下单已被其他设备取走', { customerOrderRequestId: null })
}

/** Whoever would rather not is asked again at the next attempt. */
async function goOnAsOrdinarySale(title: string, change: Partial<SalesCheckout>): Promise<boolean> {
  const answer = await showAlert({
    title,
    message: '可能已经为这位客户开过单。仍要继续，就作为一张普通销售单开出。',
    buttons: [{ text: '暂不开单', style: 'cancel' }, { text: '作为普通单开出' }],
  })
  if (answer?.text !== '作为普通单开出') return false
  salesCheckout.change(change)
  return true
}
