/** The screens of purchases and of goods sent back. What they are opened to work on comes by a handoff. */

import type { UnsettledPurchaseOrder } from '../../handoff/unsettledOrder'
import { PURCHASE_RETURN_PERMISSIONS } from '../../services/rights/writePermissions'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import type { PlainRouteName } from '../../ui/navigation/routes'
import { createScreens } from '../../ui/navigation/screens'

/**
 * Parameters for each route, with undefined for a screen that is opened without any. The detail
 * screens take only an identifier: an order by orderId, a return by its billNo.
 */
interface PurchaseRoutes {
  Purchase: undefined
  PurchaseOrderDetail: { readonly orderId: string }
  PurchaseReturnDetail: { readonly billNo: string }
  PurchaseReturnCreate: undefined
  /**
   * The caller names itself in returnTo and passes the orders already selected, so the selector
   * can start from them.
   */
  PurchaseOrderSelect: {
    readonly returnTo: PlainRouteName
    readonly supplierId: string
    readonly selectedOrders: readonly UnsettledPurchaseOrder[]
  }
  PurchaseOcrConfirm: undefined
}

/**
 * Merges these routes into the app-wide Routes interface by declaration merging. A route added to
 * PurchaseRoutes becomes known to the shared navigation types without an edit there.
 */
declare module '../../ui/navigation/routes' {
  interface Routes extends PurchaseRoutes {}
}

const VIEW = { permission: 'goods.purchase.view' } as const
/**
 * Either permission is enough, so someone who may only view purchases can open the entry route as
 * well. The OCR confirmation below asks for the create permission alone.
 */
const ENTER = { anyPermission: ['goods.purchase.create', 'goods.purchase.view'] } as const

/**
 * Each component sits behind a dynamic import inside a loader function, so its module isn't pulled
 * in when this table is evaluated. A renamed screen export must be renamed in its loader, too.
 */
export const purchaseScreens = createScreens<PurchaseRoutes>({
  Purchase: {
    component: lazyScreen(async () => (await import('./purchase/PurchaseScreen')).PurchaseScreen),
    title: '进货',
    access: ENTER,
    pastDocuments: 'purchase',
  },
  PurchaseOrderDetail: {
    title: '进货单详情',
    access: VIEW,
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).PurchaseOrderDetailScreen,
    ),
  },
  PurchaseReturnDetail: {
    title: '采购退货详情',
    access: VIEW,
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).PurchaseReturnDetailScreen,
    ),
  },
  PurchaseReturnCreate: {
    component: lazyScreen(() =>
      import('./purchaseReturn/PurchaseReturnCreateScreen').then(
        (code) => code.PurchaseReturnCreateScreen,
      ),
    ),
    title: '采购退货',
    access: { anyPermission: PURCHASE_RETURN_PERMISSIONS },
    pastDocuments: 'purchaseReturn',
  },
  PurchaseOrderSelect: {
    component: lazyScreen(
      async () => (await import('../detail/settle/selectorScreens')).PurchaseOrderSelectScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
  PurchaseOcrConfirm: {
    component: lazyScreen(
      async () =>
        (await import('../../ocr/confirm/PurchaseOcrConfirmScreen')).PurchaseOcrConfirmScreen,
    ),
    title: '核对进货单',
    access: { permission: 'goods.purchase.create' },
    options: { animation: 'slide_from_right' },
  },
})
