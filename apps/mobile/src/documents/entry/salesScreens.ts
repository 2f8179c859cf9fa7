/** The screens of sales, returns and exchanges. What they are opened to work on comes by a handoff. */

import type { UnsettledSalesOrder } from '../../handoff/unsettledOrder'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import type { PlainRouteName } from '../../ui/navigation/routes'
import { createScreens } from '../../ui/navigation/screens'

interface CustomerSettlement {
  readonly returnTo: PlainRouteName
  readonly customerId: string
}

interface SalesRoutes {
  Sales: undefined
  SalesOrderDetail: { readonly orderId: string }
  SalesExchangeDetail: { readonly billNo: string }
  SalesReturnExchange: undefined
  SalesOrderSelect: CustomerSettlement & { readonly selectedOrders: readonly UnsettledSalesOrder[] }
  ReceivableDocumentSelect: CustomerSettlement & {
    /** Without a type it is a sales order. */
    readonly selectedDocuments: readonly (UnsettledSalesOrder & {
      readonly documentType?: string
    })[]
  }
}

declare module '../../ui/navigation/routes' {
  interface Routes extends SalesRoutes {}
}

const RETURN = { permission: 'sales.return' } as const

export const salesScreens = createScreens<SalesRoutes>({
  Sales: {
    component: lazyScreen(() => import('./sales/SalesScreen').then((code) => code.SalesScreen)),
    title: '销售',
    access: { anyPermission: ['sales.create', 'sales.view'] },
  },
  SalesOrderDetail: {
    title: '销售单详情',
    access: { permission: 'sales.view' },
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).SalesOrderDetailScreen,
    ),
  },
  SalesExchangeDetail: {
    title: '销售退换货详情',
    access: RETURN,
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).SalesExchangeDetailScreen,
    ),
  },
  SalesReturnExchange: {
    component: lazyScreen(() =>
      import('./exchange/SalesReturnExchangeScreen').then((code) => code.SalesReturnExchangeScreen),
    ),
    title: '销售退换货',
    access: RETURN,
    pastDocuments: 'salesReturn',
  },
  SalesOrderSelect: {
    component: lazyScreen(
      async () => (await import('../detail/settle/selectorScreens')).SalesOrderSelectScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
  ReceivableDocumentSelect: {
    component: lazyScreen(
      async () => (await import('../detail/settle/selectorScreens')).ReceivableDocumentSelectScreen,
    ),
    options: { animation: 'slide_from_right' },
  },
})
