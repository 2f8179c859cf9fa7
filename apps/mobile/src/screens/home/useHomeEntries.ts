/*
 * Gathers the targets that the home offers and sorts them into large actions, quick actions, menu
 * rows and the assistant. Fixed tables pass through up to two sieves: permission keys where the
 * entries carry them, then whether the route can be reached. The menu is formed into rows only
 * after both, so that no empty row is left.
 */
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { usePermissionCheck } from '../../services/rights/rights'
import { useIsReachable } from '../../ui/navigation/reachableRoutes'
import type { RouteTarget } from '../../ui/navigation/routes'
import { filterByPermission, type PermissionEntry } from '../../ui/permissions/filterByPermission'
import { Colors } from '../../ui/tokens'
import { formMoreMenuRows, MORE_MENU_DEFINITIONS } from './moreMenu'

interface HomeEntry {
  readonly title: string
  readonly icon: string
  readonly target: RouteTarget
}

export interface QuickAction extends HomeEntry {
  readonly color: string
}

/**
 * The two colours run from the start to the end of the gradient.
 */
interface LargeAction extends HomeEntry, PermissionEntry {
  readonly gradientColors: readonly [string, string]
}

/** What the home leads to: only screens that are there and that the user may use. */
export function useHomeEntries() {
  const { checkPermission } = usePermissionCheck()
  const isReachable = useIsReachable()
  const hasAssistant = useTenantFeatureFlag('aiAssistantEnabled')
  // Shared by the three tables of this file; menu entries have no `title`, so they call
  // `isReachable` themselves.
  const canOpen = ({ target }: HomeEntry) => isReachable(target)
  // Row 2 of the menu holds only 'reports' and the assistant. As the assistant is dropped here, a
  // user without 'reports.sales.view' gets no such row at all.
  const menu = filterByPermission(MORE_MENU_DEFINITIONS, checkPermission).filter(
    // The assistant has its place in the row above.
    ({ requiresBusinessAnalysis, target }) => !requiresBusinessAnalysis && isReachable(target),
  )
  // The lists may be empty, while `assistant` is `undefined` unless the feature flag is on and its
  // route can be reached.
  return {
    largeActions: filterByPermission(LARGE_ACTIONS, checkPermission).filter(canOpen),
    quickActions: QUICK_ACTIONS.filter(canOpen),
    menuRows: formMoreMenuRows(menu),
    assistant: hasAssistant && canOpen(ASSISTANT) ? ASSISTANT : undefined,
  }
}

const LARGE_ACTIONS: readonly LargeAction[] = [
  {
    target: ['Sales'],
    title: '销售',
    icon: 'Sales',
    gradientColors: Colors.gradients.sales,
    permission: 'sales.create',
  },
  {
    target: ['Purchase'],
    title: '进货',
    icon: 'Purchase',
    gradientColors: Colors.gradients.purchase,
    permission: 'goods.purchase.create',
  },
]

/**
 * These entries carry no permission key, so reachability alone decides whether they appear.
 */
const QUICK_ACTIONS: readonly QuickAction[] = [
  { target: ['ProductList'], title: '商品', icon: 'Products', color: Colors.primary.main },
  { target: ['Customers'], title: '客户', icon: 'Customers', color: Colors.warning.main },
  { target: ['Suppliers'], title: '供应商', icon: 'Suppliers', color: Colors.secondary.dark },
]

/**
 * Leads to the same route as the menu's 'business-analysis' entry, which gives way to this one.
 */
const ASSISTANT: QuickAction = {
  target: ['AiChat'],
  title: '经营分析',
  icon: 'BusinessAnalysis',
  color: Colors.tertiary.main,
}
