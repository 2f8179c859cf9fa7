/*
 * Sends the first password to the server and then marks the signed-in user as active.
 */
import { USER_STATUS } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import { createAuthAbortController, releaseAuthAbortController } from './authRequests'
import { getSessionUser, whileLoading } from './authState'
import { isRequestCancelled, refusalOf } from './serverRefusal'
import type { SessionNeeds } from './sessionNeeds'
import { changeSessionUser } from './sessionUser'

const logger = createLogger('useAuthActions')

/** For who registered by SMS. The application opens once the password is set. */
export function setInitialPassword({ api }: SessionNeeds, password: string): Promise<void> {
  // Read before the request, because somebody else may be signed in by the time the answer comes.
  const token = getSessionUser()?.token
  const request = createAuthAbortController()
  return whileLoading(async () => {
    try {
      await api.setInitialPassword(password, request.signal)
      if (!token) return
      await changeSessionUser(token, (user) => ({ ...user, status: USER_STATUS.ACTIVE }))
    } catch (error) {
      // A cancelled request resolves like a successful one, so the caller sees no error for a
      // session that has ended.
      if (isRequestCancelled(error, request.signal)) return
      logger.error('Failed to set initial password', error)
      throw new Error(refusalOf(error)?.message ?? '设置密码失败')
    } finally {
      // Without this, finished requests would pile up in the set of active ones.
      releaseAuthAbortController(request)
    }
  })
}
