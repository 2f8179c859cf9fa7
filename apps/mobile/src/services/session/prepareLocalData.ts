/** Before a sign-in is stored: may this user have the records on this device? */

import { createLogger } from '../../log/logger'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { type SessionUser, secureStorage } from './credentials'
import { getLocalDataOwner, isSameOwner, ownerOf } from './dataOwner'
import { resetLocalSessionData, whenLocalDataIsReset } from './localReset'
import type { InSession } from './sameSession'
import type { SessionNeeds } from './sessionNeeds'
import { readUnfinishedWipe } from './unfinishedWipe'

/**
 * Every wait of the preparation goes through inSession, so a sign-in that another session has
 * overtaken throws before it can reach the reset.
 */
interface LoginForData {
  readonly user: SessionUser
  readonly reason: 'login' | 'sms_login' | 'sms_register'
  readonly inSession: InSession
}

const logger = createLogger('LocalSessionDataOwnerService')

/** Records of somebody else are wiped first. Their unsent work waits for whoever may send it. */
export async function prepareLocalDataForLogin(
  needs: SessionNeeds,
  { user, reason, inSession }: LoginForData,
): Promise<void> {
  // Comes before the owner is read: a reset still running for an earlier sign-in could otherwise
  // change the owner mark after it was looked at.
  await inSession(whenLocalDataIsReset())
  const next = ownerOf(user)
  const [stored, held] = await inSession(
    Promise.all([getLocalDataOwner(needs), secureStorage.getUser()]),
  )
  // The owner mark wins. Without one, the user still held in secure storage counts as the previous
  // owner; with neither, no change of owner is seen.
  const previous = stored ?? (held && ownerOf(held))
  const ownerChanged = previous !== undefined && !isSameOwner(previous, next)
  recordSessionDiagnostic('account.owner_checked', {
    reason,
    ownerChanged,
    storedOwnerPresent: stored !== undefined,
    previousUserId: previous?.userId,
    previousTenantId: previous?.tenantId,
    nextUserId: next.userId,
    nextTenantId: next.tenantId,
  })
  // The same owner is not enough to return here: a wipe that was begun and not finished still
  // leads to the reset.
  if (!ownerChanged && (await inSession(readUnfinishedWipe(needs))) === null) return
  logger.info('Local data owner changed, resetting local database', { reason, previous, next })
  await inSession(resetLocalSessionData(needs, `owner_changed:${reason}`))
}
