/** Empties the device for its next user. What the server lacks is set aside. */

import type { Database } from '@nozbe/watermelondb'
import { createMissingIndexes } from '../../database/heldIndexes'
import { normalizeError } from '../../database/normalizeError'
import { wipeDatabase } from '../../database/objectLayer/wipe'
import { ensurePlannerStats } from '../../database/plannerStats'
import { engineOf, pauseProjectionRebuilds } from '../../database/projections/engine/engine'
import { createLogger } from '../../log/logger'
import { measureSessionDiagnostic, recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { waitAtMost } from '../tasks/waitAtMost'
import { getLocalDataOwner } from './dataOwner'
import { clearSessionScopedInMemoryCaches } from './sessionCaches'
import type { SessionNeeds } from './sessionNeeds'
import { clearPostLoginSyncPending } from './syncGate'
import { endWipe } from './unfinishedWipe'
import { setAsideUnsentWork } from './workSetAside/workSetAside'

type ResetNeeds = Pick<SessionNeeds, 'sync' | 'getDatabase' | 'keyValue' | 'removeFiles'>

interface ResetStep {
  /** Left out where a failure is only logged. */
  readonly name?: string
  readonly event: string
  readonly failure: string
  readonly run: () => unknown
}

const IDLE_PATIENCE = 3_000

const logger = createLogger('LocalSessionDataResetService')
let presentReset: Promise<void> = Promise.resolve()

/** Tries every step, also after one has failed, and then fails with all that went wrong. */
export function resetLocalSessionData(needs: ResetNeeds, reason: string): Promise<void> {
  const reset = runReset(needs, reason)
  // Whoever asked for it hears of its failure.
  presentReset = reset.catch(() => {})
  return reset
}

/** Answers when no reset runs that an earlier sign-in has begun: it would empty the device under the next user. */
export function whenLocalDataIsReset(): Promise<void> {
  return presentReset
}

async function runReset(needs: ResetNeeds, reason: string): Promise<void> {
  recordSessionDiagnostic('session.reset.started', { reason })
  const startedAt = Date.now()
  const errors: string[] = []
  for (const { name, event, failure, run } of resetSteps(needs, reason)) {
    try {
      await measureSessionDiagnostic(`session.reset.${event}`, { reason }, async () => run())
    } catch (error) {
      logger.error(failure, error)
      if (name) errors.push(`${name}:${normalizeError(error).message}`)
    }
  }
  const durationMs = Date.now() - startedAt
  recordSessionDiagnostic('session.reset.finished', { reason, durationMs, errors })
  if (errors.length > 0) throw new Error(`Local session data reset failed: ${errors.join('; ')}`)
}

function resetSteps(needs: ResetNeeds, reason: string): readonly ResetStep[] {
  const { sync, getDatabase } = needs
  return [
    {
      name: 'haltSync',
      event: 'halt_sync',
      failure: 'Failed to halt sync runtime',
      run: () => {
        clearPostLoginSyncPending()
        sync.haltSync(reason)
      },
    },
    {
      name: 'wipeDatabase',
      event: 'database',
      failure: 'Failed to wipe local database',
      run: async () => {
        // A halted run may still be writing the page that it has just received. Or it waits for this very
        // reset, because the server has refused its request: hence no longer than this.
        await waitAtMost(IDLE_PATIENCE, sync.whenIdle())
        const owner = await getLocalDataOwner(needs)
        await setAsideUnsentWork(getDatabase(), owner?.userId ?? '')
        await wipeShop(getDatabase())
        await endWipe(needs)
      },
    },
    {
      name: 'clearSessionScopedInMemoryCaches',
      event: 'memory_caches',
      failure: 'Failed to clear session-scoped in-memory caches',
      run: clearSessionScopedInMemoryCaches,
    },
    {
      event: 'image_cache',
      failure: 'Failed to clear image cache',
      run: needs.removeFiles,
    },
    {
      name: 'reinitializeSync',
      event: 'reinitialize',
      failure: 'Failed to reinitialize sync runtime',
      run: sync.reinitializeSync,
    },
  ]
}

async function wipeShop(database: Database): Promise<void> {
  const resumeRebuilds = await measureSessionDiagnostic(
    'session.reset.wait_projection_locks',
    {},
    () => pauseProjectionRebuilds(database),
  )
  try {
    await wipeDatabase(database)
    // A first download that was broken off has left it without.
    await createMissingIndexes(database, logger)
    await ensurePlannerStats(database, { reason: 'wiped', log: logger })
    await engineOf(database).hints?.clearProjectionHints()
  } finally {
    resumeRebuilds()
  }
}
