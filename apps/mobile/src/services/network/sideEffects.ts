/** Carries out what a refusal of the server means for the session on this device. */

import type { AppVersionPolicy } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'
import { authEvents } from '../session/authEvents'
import { secureStorage } from '../session/credentials'
import { invalidateAuthSession } from '../session/invalidate'
import type { SessionSideEffect } from './apiError'

/** Both make requests themselves, so they are handed in when the application starts. */
export interface SideEffectHandlers {
  /** Removes what the session left on this device, its credentials first. */
  readonly securityWipe: (reason: string) => Promise<void>
  readonly forceUpgrade: (policy: AppVersionPolicy | undefined) => Promise<void>
}

const logger = createLogger('SessionSideEffects')
let handlers: SideEffectHandlers | undefined
let wiping: Promise<void> | undefined

export function provideSideEffectHandlers(provided: SideEffectHandlers): void {
  handlers = provided
}

/**
 * `sentToken` is the token that the refused request carried. A late answer to one user's request must not
 * end the session, or delete the sales, of the next user.
 */
export async function applySessionSideEffects(
  sideEffect: SessionSideEffect,
  sentToken: string | undefined,
): Promise<void> {
  if (sideEffect.kind === 'none') return
  if (sideEffect.kind === 'force_upgrade') return provided().forceUpgrade(sideEffect.policy)
  if (!sentToken || sentToken !== (await secureStorage.getToken())) {
    logger.info('Ignored a refusal of a session that has ended', { kind: sideEffect.kind })
    return
  }
  if (sideEffect.kind === 'invalidate_session') {
    return invalidateAuthSession(sideEffect.reason, { emitEvent: sideEffect.emitEvent })
  }
  // Several requests are refused at once; a second wipe could end after the next sign-in.
  wiping ??= wipe(sideEffect.reason).finally(() => {
    wiping = undefined
  })
  return wiping
}

async function wipe(reason: string): Promise<void> {
  try {
    await provided().securityWipe(reason)
  } finally {
    authEvents.emit('accessRevoked')
  }
}

function provided(): SideEffectHandlers {
  if (!handlers) throw new Error('provideSideEffectHandlers must run first')
  return handlers
}
