/** The stores that keep something for one user, such as the filters of a list. */

import { createLogger } from '../../log/logger'

/** Hears who is signed in now; undefined: nobody. Whatever it keeps for somebody else goes. */
export type UserBinder = (userId: string | undefined) => void

const logger = createLogger('userScopedStores')
const binders = new Set<UserBinder>()

export function registerUserScopedStore(binder: UserBinder): void {
  binders.add(binder)
}

export function bindAllUserScopedStores(userId: string | undefined): void {
  for (const bind of binders) {
    try {
      bind(userId)
    } catch (error) {
      logger.warn('A user-scoped store could not be bound', error)
    }
  }
}
