/** The screens that find documents. */

import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens, FROM_BELOW } from '../../ui/navigation/screens'
import type { DocumentTab } from './categories'

/**
 * The parameters of each screen by its name. The centre can be opened without any, the filters
 * need to be told their list.
 */
interface DocumentCentreRoutes {
  DocumentCenter: { readonly initialTab?: DocumentTab } | undefined
  /** `listKey`: the list whose filters these are. */
  OrderFilter: { readonly listKey: DocumentTab }
}

/**
 * Merges these routes into the Routes of the whole app, so that their names and parameters are
 * checked wherever they are used. It leaves nothing behind at run time.
 */
declare module '../../ui/navigation/routes' {
  interface Routes extends DocumentCentreRoutes {}
}

/**
 * The centre opens with any one of its permissions. A category with a new permission needs it here
 * too, or whoever holds only that one can't get in.
 */
export const documentCentreScreens = createScreens<DocumentCentreRoutes>({
  DocumentCenter: {
    title: '单据中心',
    component: lazyScreen(
      async () => (await import('./DocumentCenterScreen')).DocumentCenterScreen,
    ),
    access: {
      anyPermission: [
        'sales.view',
        'sales.return',
        'sales.final_payment',
        'sales.expense',
        'goods.purchase.view',
        'goods.inventory_check.view',
        'goods.inventory_transfer.view',
        'reports.account.view',
      ],
    },
  },
  OrderFilter: {
    title: '筛选',
    component: lazyScreen(async () => (await import('./OrderFilterScreen')).OrderFilterScreen),
    options: FROM_BELOW,
  },
})
