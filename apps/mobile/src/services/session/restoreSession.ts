import { createLogger } from '../../log/logger'
import { setSessionUser, useAuthStore } from './authState'
import { type SessionUser, secureStorage } from './credentials'
import {
  getLocalDataOwner,
  isSameOwner,
  type LocalDataOwner,
  ownerOf,
  setLocalDataOwner,
} from './dataOwner'
import type { SessionNeeds } from './sessionNeeds'

type RestoreNeeds = Pick<SessionNeeds, 'keyValue'>

const logger = createLogger('AuthProvider')

/** At the start of the application: the user who was signed in still is, without a network too. */
export async function restoreSession(needs: RestoreNeeds): Promise<void> {
  try {
    const [user, owner] = [await secureStorage.restoreUser(), await getLocalDataOwner(needs)]
    if (user && (await ownsLocalData(needs, user, owner))) setSessionUser(user)
  } catch (error) {
    logger.error('The stored session could not be restored', error)
  } finally {
    useAuthStore.setState({ isBootstrapping: false })
  }
}

/** The application may have died during a sign-in, between storing the credentials and marking the owner. */
async function ownsLocalData(
  needs: RestoreNeeds,
  user: SessionUser,
  owner: LocalDataOwner | undefined,
): Promise<boolean> {
  if (owner && !isSameOwner(owner, ownerOf(user))) {
    logger.warn('The stored session is not of the user whose data is here')
    await secureStorage.clearAll()
    return false
  }
  if (!owner) await setLocalDataOwner(needs, ownerOf(user))
  return true
}
