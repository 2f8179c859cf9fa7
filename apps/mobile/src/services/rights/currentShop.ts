import type { SessionUser } from '../session/credentials'

export type ShopUser = Pick<SessionUser, 'isSuperAdmin' | 'shopId' | 'shops'>

const EVERYTHING: readonly string[] = ['*']
const NOTHING: readonly string[] = []

/** The keys of the user's role in the shop that they are in. */
export function getCurrentShopPermissions(user: ShopUser | undefined): readonly string[] {
  if (user?.isSuperAdmin) return EVERYTHING
  return getCurrentRole(user)?.permissions ?? NOTHING
}

export function getCurrentRole(user: ShopUser | undefined) {
  return user?.shops.find(({ id }) => id === user.shopId)?.role
}
