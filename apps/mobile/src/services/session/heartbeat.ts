/** Asks the server, while the application runs, what has changed for the signed-in user. */

import { createLogger } from '../../log/logger'
import { applyTenantFeatureFlags } from '../features/tenantFeatureFlags'
import { authEvents } from './authEvents'
import { getSessionUser } from './authState'
import { getAuthSessionGeneration } from './generation'
import { inSession, SessionMovedOn } from './sameSession'
import { refusalOf } from './serverRefusal'
import type { SessionNeeds } from './sessionNeeds'
import { refreshUserProfile } from './sessionUser'

type HeartbeatNeeds = Pick<SessionNeeds, 'api'>

const logger = createLogger('SessionHeartbeat')

/**
 * One for each stay in the application: its first answer always refreshes the profile. Never fails. A refusal
 * that ends the session was dealt with by the request itself.
 */
export function createHeartbeat(needs: HeartbeatNeeds): () => Promise<void> {
  let known: string | undefined

  async function check(): Promise<void> {
    const status = await inSession(getAuthSessionGeneration())(needs.api.checkSessionStatus())
    authEvents.emit('invitationsChanged', status.pendingInvitationsCount)
    applyTenantFeatureFlags(status.tenantFeatureFlags)
    if (!status.userLastModified) return
    const fingerprint = `${status.userLastModified}|${status.permissionsRevision ?? ''}`
    // A refusal may have had the profile read in between, and the rights be back as they were.
    if (fingerprint + readRights() === known) return
    logger.info('Permissions may have changed, refreshing profile', { fingerprint })
    await refreshUserProfile(needs)
    // Only now: a profile that could not be read is asked for again at the next beat.
    known = fingerprint + readRights()
  }

  return () => check().catch(logFailure)
}

function readRights(): string {
  return JSON.stringify(getSessionUser()?.shops.map(({ id, role }) => [id, role.permissions]))
}

function logFailure(error: unknown): void {
  if (error instanceof SessionMovedOn) return
  if (refusalOf(error)?.status === 401) logger.warn('Heartbeat refused', error)
  else logger.debug('Heartbeat check failed (network?)', error)
}
