/** Turns the sales cart into an order: what is missing or doubtful is said first, and nothing is written twice. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { CartItem } from '../../../cart/line'
import { calculateCartStats } from '../../../cart/stats'
import { alertIncompleteCartLineSubmission } from '../../../cart/ui/entry/alerts'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { noteCartDocument } from '../../../cart/ui/stores/writtenCarts'
import { showAlert } from '../../../platform/alert'
import { generateBillNo } from '../../../services/sync/orders/billNumber'
import type { useSalesOrderActions } from '../../data/actions/useOrderActions'
import type { Committed } from '../../data/form/documentSubmit'
import {
  collectSalesDraftCatalogResolutionIssues,
  formatSalesDraftCatalogResolutionIssues,
  prepareCartItemsForSubmit,
  validateCartSubmitInvariants,
} from '../../data/submit/cartChecks'
import {
  createOrGetCustomerByPhone,
  resolveRequiredCustomer,
} from '../../data/submit/walkInCustomer'
import { alertZeroQuantityCartIssues } from '../../data/submit/zeroQuantityAlert'
import {
  type CartItemInventorySource,
  collectCartItemInventoryShortages,
  projectCartItemInventory,
} from '../../write/check/stockFigures'
import { checkoutAmounts, type SalesCheckout, salesCheckout } from './checkout'

export interface SoldOrder {
  readonly id: string
  readonly billNo: string
  readonly payable: number
  readonly customerPhone: string
}

export interface SaleNeeds {
  readonly database: Database
  readonly user: {
    readonly tenantId: string
    readonly shopId: string
    readonly userId: string
    readonly permissions: readonly string[]
  }
  readonly createSaleOrder: ReturnType<typeof useSalesOrderActions>['createSaleOrder']
  /** What the shop has now, by product. */
  readonly stock: ReadonlyMap<string, CartItemInventorySource>
  readonly canSeeStock: boolean
  readonly specAxisLabels: SpecAxisLabels
  /** For goods from a customer's request: false when another device has taken it over. */
  readonly secureRequest: (requestId: string, billNo: string) => Promise<boolean>
}

type Commit = (write: () => Promise<SoldOrder>) => Promise<Committed<SoldOrder>>

/** Writes the order with `commit`, unless the user has something to settle first. */
export async function submitSale(needs: SaleNeeds, commit: Commit): Promise<void> {
  const lines = getCartSceneItems('sales')
  const items = readLinesToSell(lines, needs)
  if (!items || !(await confirmShortages(lines, needs))) return
  const { database, user, createSaleOrder, secureRequest } = needs
  const checkout = salesCheckout.read()
  const { selectedCustomer, paymentMethod, remark, day } = checkout
  const { discount, payable, paid } = checkoutAmounts(
    calculateCartStats(lines, 'sales').totalAmount,
    checkout,
  )
  const customer = await resolveRequiredCustomer({
    ...user,
    selectedCustomer,
    createOrGetCustomerByPhone: createOrGetCustomerByPhone(database, user),
  })
  const billNo = generateBillNo('SO')
  if (!(await mayTakeRequest(checkout, billNo, secureRequest))) return
  await commit(async () => {
    await noteCartDocument(database, billNo, 'sales')
    const { id } = await createSaleOrder(
      {
        ...user,
        customerId: customer.id,
        customerName: customer.name,
        items,
        discountAmount: discount,
        paidAmount: paid,
        paymentMethod,
        remark: remark.trim() || undefined,
        billDate: day === null ? undefined : new Date(day),
        parkedOrderId: checkout.parkedOrderId ?? undefined,
      },
      billNo,
    )
    useCartStore.getState().finishScenes('sales')
    // Most of a shop's customers pay alike.
    salesCheckout.change({ paymentMethod })
    return { id, billNo, payable, customerPhone: customer.phone }
  })
}

/** Nothing when the user was told what is to be mended. */
function readLinesToSell(
  lines: readonly CartItem[],
  { specAxisLabels }: SaleNeeds,
): readonly CartItem[] | undefined {
  if (lines.length === 0) return tell('请先添加商品')
  const cart = prepareCartItemsForSubmit(lines, 'sales')
  if (!cart.ok) {
    alertZeroQuantityCartIssues(cart.issues)
    return undefined
  }
  if (alertIncompleteCartLineSubmission(lines, specAxisLabels)) return undefined
  const check = validateCartSubmitInvariants(cart.items)
  if (!check.ok) return tell('无法开单', check.message)
  const issues = collectSalesDraftCatalogResolutionIssues(lines)
  if (issues.length > 0) {
    return tell('新品信息需要确认', formatSalesDraftCatalogResolutionIssues(issues))
  }
  return cart.items
}

function tell(title: string, message?: string): undefined {
  void showAlert({ title, ...(message && { message }) })
}

/** Goods on the counter may well be missing in the books: the user decides. */
async function confirmShortages(
  lines: readonly CartItem[],
  { stock, canSeeStock }: SaleNeeds,
): Promise<boolean> {
  const shortages = lines.flatMap((line) => {
    const source = stock.get(line.productBusinessId)
    // A product that is created with this sale has the stock that its draft says.
    if (!source || line.isNewProductDraft || line.customFields?.inventorySale) return []
    return collectCartItemInventoryShortages(projectCartItemInventory(line, source), {
      includeInventoryQuantity: canSeeStock,
    })
  })
  if (shortages.length === 0) return true
  const more = shortages.length > SHOWN_SHORTAGES ? `\n等 ${shortages.length} 项` : ''
  const answer = await showAlert({
    title: '库存不足，仍要开单？',
    message: shortages.slice(0, SHOWN_SHORTAGES).join('\n') + more,
    buttons: [{ text: '返回修改', style: 'cancel' }, { text: '继续开单' }],
  })
  return answer?.text === '继续开单'
}

const SHOWN_SHORTAGES = 8

async function mayTakeRequest(
  { customerOrderRequestId: requestId }: SalesCheckout,
  billNo: string,
  secure: SaleNeeds['secureRequest'],
): Promise<boolean> {
  if (!requestId || (await secure(requestId, billNo))) return true
  salesCheckout.change({ customerOrderRequestId: null })
  const answer = await showAlert({
    title: '客户下单已被其他设备取走',
    message: '可能已经为这位客户开过单。仍要继续，就作为一张普通销售单开出。',
    buttons: [{ text: '暂不开单', style: 'cancel' }, { text: '作为普通单开出' }],
  })
  return answer?.text === '作为普通单开出'
}
