/** Changes of the signed-in user. */

import isEqual from 'fast-deep-equal'
import { createLogger } from '../../log/logger'
import { createCallOrder } from '../../platform/callOrder'
import { getSessionUser, setSessionUser } from './authState'
import { type SessionUser, secureStorage } from './credentials'
import type { SessionNeeds } from './sessionNeeds'

type ChangeUser = (user: SessionUser) => SessionUser

const logger = createLogger('AuthProvider')
const inCallOrder = createCallOrder()

/**
 * Stored first: the next request already goes out with the change. One change after another, each made to
 * what the one before has left, else a profile that was asked for earlier would undo a shop switch.
 * False when the session with this token has ended.
 */
export function changeSessionUser(token: string, change: ChangeUser): Promise<boolean> {
  return inCallOrder(() => applyChange(token, change))
}

async function applyChange(token: string, change: ChangeUser): Promise<boolean> {
  const user = getSessionUser()
  if (user?.token !== token) return false
  const changed = change(user)
  // Nearly always, and every screen would be drawn anew.
  if (isEqual(changed, user)) return true
  await secureStorage.setUser(changed)
  if (getSessionUser()?.token !== token) return false
  setSessionUser(changed)
  return true
}

/** Shows a change that the server has already made, without asking it again. */
export function updateUserLocally(change: ChangeUser): void {
  const token = getSessionUser()?.token
  if (!token) return
  changeSessionUser(token, change).catch((error: unknown) =>
    logger.warn('A change of the user could not be stored', error),
  )
}

/** Roles, rights and shops as the server has them now. The user stays in the shop where they work. */
export async function refreshUserProfile({ api }: Pick<SessionNeeds, 'api'>): Promise<void> {
  const token = getSessionUser()?.token
  if (!token) return
  const profile = await api.getProfile()
  await changeSessionUser(token, (user) => {
    const keepsShop = profile.shops.some(({ id }) => id === user.shopId)
    return { ...user, ...profile, shopId: keepsShop ? user.shopId : profile.shopId }
  })
}
