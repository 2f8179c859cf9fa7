/** Before a sign-in is stored: may this user have the records on this device? */

import { hasUnsentChanges } from '../../database/objectLayer/unsentChanges'
import { createLogger } from '../../log/logger'
import { recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { type SessionUser, secureStorage } from './credentials'
import { getLocalDataOwner, isSameOwner, ownerOf } from './dataOwner'
import { resetLocalSessionData } from './localReset'
import type { InSession } from './sameSession'
import type { SessionNeeds } from './sessionNeeds'

interface LoginForData {
  readonly user: SessionUser
  readonly reason: 'login' | 'sms_login' | 'sms_register'
  readonly inSession: InSession
}

const KEEP_MESSAGE = '已取消登录。请用原来的账号登录，等数据同步完成后再切换账号。'

const logger = createLogger('LocalSessionDataOwnerService')

/** Records of somebody else are wiped first; those that the server doesn't have, only if the user agrees. */
export async function prepareLocalDataForLogin(
  needs: SessionNeeds,
  { user, reason, inSession }: LoginForData,
): Promise<void> {
  const next = ownerOf(user)
  const [stored, held] = await inSession(
    Promise.all([getLocalDataOwner(needs), secureStorage.getUser()]),
  )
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
  if (!ownerChanged) return
  if (await inSession(hasUnsentChanges(needs.getDatabase()))) {
    const mayDelete = await inSession(askToDeleteUnsentWork(needs))
    if (!mayDelete) throw new Error(KEEP_MESSAGE)
  }
  logger.info('Local data owner changed, resetting local database', { reason, previous, next })
  await inSession(resetLocalSessionData(needs, `owner_changed:${reason}`))
}

async function askToDeleteUnsentWork({
  showAlert,
}: Pick<SessionNeeds, 'showAlert'>): Promise<boolean> {
  const answer = await showAlert({
    title: '本机有未同步的数据',
    message: '其他账号在这台设备上录入的数据还没有上传。继续登录会永久删除这些数据。',
    buttons: [
      { text: '取消登录', style: 'cancel' },
      { text: '删除并登录', style: 'destructive' },
    ],
  })
  return answer?.style === 'destructive'
}
