/** The ways out of a session. The records stay on the device for the same user; see `dataOwner`. */

import { hasUnsentChanges } from '../../database/objectLayer/unsentChanges'
import { createLogger } from '../../log/logger'
import { resetTenantFeatureFlags } from '../features/tenantFeatureFlags'
import { queryClient } from '../network/queryClient'
import { waitAtMost } from '../tasks/waitAtMost'
import { getSessionUser, setSessionUser, useAuthStore, whileLoading } from './authState'
import { clearLocalDataOwner } from './dataOwner'
import { runEveryStep } from './everyStep'
import { invalidateAuthSession } from './invalidate'
import { resetLocalSessionData } from './localReset'
import { clearSessionScopedInMemoryCaches } from './sessionCaches'
import type { SessionNeeds } from './sessionNeeds'
import { clearPostLoginSyncPending } from './syncGate'
import { beginWipe, readUnfinishedWipe } from './unfinishedWipe'
import { bindAllUserScopedStores } from './userScopedStores'

export interface LogoutOptions {
  /** `forced`: the server has ended the session. `access_revoked`: the account is gone, and its data here. */
  readonly mode?: 'user' | 'forced' | 'access_revoked'
}

const SEND_PATIENCE = 15_000
const NOTIFY_PATIENCE = 5_000

const logger = createLogger('useAuthActions')

/** Never fails: whatever goes wrong, the application shows that nobody is signed in. */
export function logout(needs: SessionNeeds, { mode = 'user' }: LogoutOptions = {}): Promise<void> {
  return whileLoading(async () => {
    logger.info('Logging out', { mode })
    try {
      if (mode === 'user') await leave(needs)
      else if (mode === 'forced') await endAuthSession(needs, 'forced_logout')
      else await resetSessionRuntime(needs)
    } catch (error) {
      logger.error('Logout error', error)
    }
  })
}

/** Fails with the server's error; the user stays signed in then. */
export function deleteAccount(needs: SessionNeeds): Promise<void> {
  return whileLoading(async () => {
    logger.info('Deleting current account')
    try {
      await needs.api.deleteAccount()
      await endAuthSession(needs, 'account_deleted')
    } catch (error) {
      logger.error('Account deletion error', error)
      throw error
    }
  })
}

/**
 * The server has disabled or deleted the account: of its business nothing may be read here any more. Until that is
 * done nobody can sell on this device or sign in, or their work would go with the rest.
 */
export async function wipeRevokedAccess(needs: SessionNeeds, reason: string): Promise<void> {
  useAuthStore.setState({ isBootstrapping: true })
  try {
    await runEveryStep([
      () => beginWipe(needs, reason),
      () => endAuthSession(needs, reason),
      async () => {
        await resetLocalSessionData(needs, reason)
        // Not before the data is gone: without an owner, the next user would be taken for theirs.
        await clearLocalDataOwner(needs)
      },
    ])
  } finally {
    useAuthStore.setState({ isBootstrapping: false })
  }
}

/** At the start of the application: true when it had died in the middle of a wipe. */
export async function finishInterruptedWipe(needs: SessionNeeds): Promise<boolean> {
  const reason = await readUnfinishedWipe(needs)
  if (reason === null) return false
  logger.warn('Finishing an interrupted security wipe', { reason })
  await wipeRevokedAccess(needs, reason)
  return true
}

async function leave(needs: SessionNeeds): Promise<void> {
  const token = getSessionUser()?.token
  await sendUnsentWork(needs)
  await waitAtMost(NOTIFY_PATIENCE, needs.api.logout()).catch((error: unknown) =>
    logger.warn('Server-side logout notify failed, continuing local cleanup', error),
  )
  // Meanwhile the session may have ended by itself, and the next user have signed in.
  if (getSessionUser()?.token === token) await endAuthSession(needs, 'logout')
}

/** What stays behind waits until somebody of the business signs in here again. */
async function sendUnsentWork({ sync, getDatabase }: SessionNeeds): Promise<void> {
  try {
    if (!(await hasUnsentChanges(getDatabase()))) return
    await waitAtMost(SEND_PATIENCE, sync.requestSync('post_write'))
  } catch (error) {
    logger.warn('Signing out with work that the server lacks', error)
  }
}

function endAuthSession(needs: SessionNeeds, reason: string): Promise<void> {
  return runEveryStep([() => invalidateAuthSession(reason), () => resetSessionRuntime(needs)])
}

function resetSessionRuntime({ sync }: SessionNeeds): Promise<void> {
  return runEveryStep([
    () => setSessionUser(undefined),
    () => bindAllUserScopedStores(undefined),
    () => queryClient.clear(),
    clearSessionScopedInMemoryCaches,
    resetTenantFeatureFlags,
    clearPostLoginSyncPending,
    sync.reinitializeSync,
  ])
}
