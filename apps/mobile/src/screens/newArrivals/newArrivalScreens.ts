/** The screens with news of other businesses. */

import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'

interface NewArrivalRoutes {
  NewArrivalsFeed: undefined
  NewArrivalsDetail: { readonly postId: string }
  /** Without a post, a new one. */
  NewArrivalsCreate: { readonly postId?: string } | undefined
}

/**
 * Merges these routes into the shared Routes interface, so code typed against it knows their names
 * and params.
 */
declare module '../../ui/navigation/routes' {
  interface Routes extends NewArrivalRoutes {}
}

/**
 * `as const` keeps the permission a literal type instead of widening it to string.
 */
const VIEW_NEWS = { permission: 'new_arrivals.view' } as const

export const newArrivalScreens = createScreens<NewArrivalRoutes>({
  NewArrivalsFeed: {
    title: '看新款',
    component: lazyScreen(
      async () => (await import('./NewArrivalsFeedScreen')).NewArrivalsFeedScreen,
    ),
    access: VIEW_NEWS,
  },
  NewArrivalsDetail: {
    title: '新款详情',
    component: lazyScreen(
      async () => (await import('./NewArrivalsDetailScreen')).NewArrivalsDetailScreen,
    ),
    access: VIEW_NEWS,
  },
  NewArrivalsCreate: {
    // Writing and editing share this route: params with a postId of 'p1' give the editing title,
    // while undefined params or an empty postId give the publishing one.
    titleFor: (post) => (post?.postId ? '编辑新款' : '发布新款'),
    component: lazyScreen(
      async () => (await import('./NewArrivalsCreateScreen')).NewArrivalsCreateScreen,
    ),
    access: { permission: 'new_arrivals.create' },
  },
})
