/** Where a user begins: what their role in the current shop is there for. */

import { hasAnyPermission } from '@corvane/shared/records'
import {
  getCurrentRole,
  getCurrentShopPermissions,
  type ShopUser,
} from '../../services/rights/currentShop'
import type { PlainRouteName } from '../../ui/navigation/routes'

interface EntryRights {
  readonly isSuperAdmin?: boolean | undefined
  readonly permissions: readonly string[]
}

export function resolveEntryRoute({
  isSuperAdmin = false,
  permissions,
}: EntryRights): PlainRouteName {
  if (isSuperAdmin || permissions.some(isForHome)) return 'Home'
  if (hasAnyPermission(permissions, ['goods.inventory_check.create'])) return 'InventoryCheckCreate'
  if (hasAnyPermission(permissions, ['goods.purchase.create', 'goods.purchase.view'])) {
    return 'Purchase'
  }
  return hasAnyPermission(permissions, ['sales.view', 'sales.create']) ? 'Sales' : 'Home'
}

/** Changes with the shop, the role and its rights: the screens that were open belong to the old ones. */
export function mainStackKey(user: ShopUser | undefined): string {
  const rights = [...getCurrentShopPermissions(user)].sort().join('|')
  return `nav-${user?.shopId ?? ''}-${getCurrentRole(user)?.id ?? ''}-${rights}`
}

function isForHome(permission: string): boolean {
  return permission === '*' || /^(reports|settings)\./.test(permission)
}
