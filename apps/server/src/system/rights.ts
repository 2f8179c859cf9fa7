import { holdsEveryPermission, type Permission, permissionsDominate } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import { Refusal } from '../accounts/refusal'

/** What somebody may do in a shop. */
export interface ShopRights {
  readonly shopId: string
  readonly permissions: readonly string[]
}

/**
 * Nobody gives, changes or takes rights that they don't hold themselves in the same shop, where they also need
 * the permission for the change.
 */
export function refuseWiderRights(
  { permissionsByShop }: Caller,
  permission: Permission,
  rights: readonly ShopRights[],
): Refusal | undefined {
  const isWithin = rights.every(({ shopId, permissions }) => {
    const own = ownValue(permissionsByShop, shopId) ?? []
    return permissionsDominate(own, [permission, ...permissions])
  })
  if (isWithin) return undefined
  const message = '您在相关门店的权限不足，无法执行此操作'
  return new Refusal(403, 'AUTH_UNAUTHORIZED', { message })
}

/** Only the owner's role does. */
export function grantsAll({ permissions }: Pick<ShopRights, 'permissions'>): boolean {
  return holdsEveryPermission(permissions)
}
