/** The screens that look over all features: documents, filters, the assistant, news of other businesses. */

import { lazyScreen } from '../ui/navigation/lazyScreen'
import { createScreens } from '../ui/navigation/screens'
import type { DocumentTab } from './documentCentre/categories'

/**
 * Parameters by route name. A type with `| undefined` lets a screen be opened without any; the two
 * filters and 'NewArrivalsDetail' demand theirs.
 */
interface MiscRoutes {
  /**
   * Both the parameters and the tab within them may be left out.
   */
  DocumentCenter: { readonly initialTab?: DocumentTab } | undefined
  AiChat: undefined
  /** `listKey`: the list whose filters these are. */
  OrderFilter: { readonly listKey: DocumentTab }
  /**
   * Narrower than the key of 'OrderFilter': only these two ledgers have this filter.
   */
  PartnerLedgerFilter: { readonly listKey: 'customer' | 'supplier' }
  NewArrivalsFeed: undefined
  NewArrivalsDetail: { readonly postId: string }
  /** Without a post, a new one. */
  NewArrivalsCreate: { readonly postId?: string } | undefined
}

/**
 * Adds the names to the shared `Routes`, against which targets elsewhere are typed, such as
 * ['AiChat'] on the home. Renaming a route here means changing those targets too.
 */
declare module '../ui/navigation/routes' {
  interface Routes extends MiscRoutes {}
}

/**
 * Shared by the feed and the detail of a post, so both ask for the same key; writing a post asks
 * for another.
 */
const VIEW_NEWS = { permission: 'new_arrivals.view' }
/** No modals: on iOS they would lie above the dialogs that these screens open. */
const FROM_BELOW = { animation: 'slide_from_bottom' } as const

/**
 * Each component stands behind a dynamic import, so registering the routes loads none of the
 * screens. The import of `DocumentTab` is for types only and leaves nothing at run time; a plain
 * import of a screen would load it along with this table.
 */
export const miscScreens = createScreens<MiscRoutes>({
  DocumentCenter: {
    title: '单据中心',
    component: lazyScreen(
      async () => (await import('./documentCentre/DocumentCenterScreen')).DocumentCenterScreen,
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
  AiChat: {
    title: '经营分析',
    component: lazyScreen(async () => (await import('../assistant/AiChatScreen')).AiChatScreen),
    access: { permission: 'assistant.use' },
  },
  OrderFilter: {
    title: '筛选',
    component: lazyScreen(
      async () => (await import('./documentCentre/OrderFilterScreen')).OrderFilterScreen,
    ),
    options: FROM_BELOW,
  },
  PartnerLedgerFilter: {
    title: '对账筛选',
    component: lazyScreen(
      async () =>
        (await import('../partners/detail/PartnerLedgerFilterScreen')).PartnerLedgerFilterScreen,
    ),
    options: FROM_BELOW,
  },
  NewArrivalsFeed: {
    title: '看新款',
    component: lazyScreen(
      async () => (await import('./newArrivals/NewArrivalsFeedScreen')).NewArrivalsFeedScreen,
    ),
    access: VIEW_NEWS,
  },
  NewArrivalsDetail: {
    title: '新款详情',
    component: lazyScreen(
      async () => (await import('./newArrivals/NewArrivalsDetailScreen')).NewArrivalsDetailScreen,
    ),
    access: VIEW_NEWS,
  },
  NewArrivalsCreate: {
    // One screen serves both tasks, so the title follows the parameters: { postId: '7' } gives
    // '编辑新款', while no parameters, no `postId` or an empty one give '发布新款'.
    titleFor: (post) => (post?.postId ? '编辑新款' : '发布新款'),
    component: lazyScreen(
      async () => (await import('./newArrivals/NewArrivalsCreateScreen')).NewArrivalsCreateScreen,
    ),
    access: { permission: 'new_arrivals.create' },
  },
})
