/** The screens of reports. */

import { lazyScreen } from '../ui/navigation/lazyScreen'
import { createScreens } from '../ui/navigation/screens'

/**
 * Each key is a screen's name and each value is what must be handed over when opening it;
 * undefined stands for a screen that takes nothing.
 */
interface ReportRoutes {
  UnifiedReport: undefined
  /** The documents of one clerk. The dates are ISO texts. */
  ReportStaffOrders: {
    readonly staffId: string
    readonly staffName: string
    readonly startDate: string
    readonly endDate: string
  }
  TopsellerSlowSeller: undefined
}

/**
 * Declaration merging adds these names to the app's shared Routes. The body is empty because
 * everything comes through extends, and it has to stay an interface, since a type alias can't
 * merge.
 */
declare module '../ui/navigation/routes' {
  interface Routes extends ReportRoutes {}
}

/**
 * ReportRoutes is the type argument here, so names are changed in both places. Each component is a
 * function that imports its module, so no screen is imported statically.
 */
export const reportScreens = createScreens<ReportRoutes>({
  UnifiedReport: {
    component: lazyScreen(
      async () => (await import('./dashboard/UnifiedReportScreen')).UnifiedReportScreen,
    ),
    title: '经营看板',
    access: {
      anyPermission: ['reports.sales.view', 'reports.account.view', 'reports.product.view'],
    },
    denied: {
      title: '报表权限不足',
      message: '您没有查看任何报表的权限，请联系管理员开通对应的 reports.*.view 权限。',
    },
  },
  ReportStaffOrders: {
    component: lazyScreen(
      async () => (await import('./ReportStaffOrdersScreen')).ReportStaffOrdersScreen,
    ),
    title: '店员单据',
    access: { permission: 'reports.sales.view' },
    denied: { title: '销售报表权限不足' },
  },
  TopsellerSlowSeller: {
    component: lazyScreen(
      async () => (await import('./TopsellerSlowSellerScreen')).TopsellerSlowSellerScreen,
    ),
    title: '畅销滞销分析',
    access: { permission: 'reports.product.view' },
    denied: { title: '无权查看畅销滞销' },
  },
})
