/** Empties the device for its next user. */

import type { Database } from '@nozbe/watermelondb'
import { wipeDatabase } from '../../database/objectLayer/wipe'
import { engineOf, pauseProjectionRebuilds } from '../../database/projections/engine/engine'
import { createLogger } from '../../log/logger'
import { measureSessionDiagnostic, recordSessionDiagnostic } from '../../log/sessionDiagnostics'
import { waitAtMost } from './patience'
import { clearSessionScopedInMemoryCaches } from './sessionCaches'
import type { SessionNeeds } from './sessionNeeds'
import { clearPostLoginSyncPending } from './syncGate'

type ResetNeeds = Pick<SessionNeeds, 'sync' | 'getDatabase'>

interface ResetStep {
  readonly name: string
  readonly event: string
  readonly failure: string
  readonly run: () => unknown
}

const IDLE_PATIENCE = 3_000

const logger = createLogger('LocalSessionDataResetService')

/** Tries every step, also after one has failed, and then fails with all that went wrong. */
export async function resetLocalSessionData(needs: ResetNeeds, reason: string): Promise<void> {
  recordSessionDiagnostic('session.reset.started', { reason })
  const startedAt = Date.now()
  const errors: string[] = []
  for (const { name, event, failure, run } of resetSteps(needs, reason)) {
    try {
      await measureSessionDiagnostic(`session.reset.${event}`, { reason }, async () => run())
    } catch (error) {
      logger.error(failure, error)
      errors.push(`${name}:${error instanceof Error ? error.message : String(error)}`)
    }
  }
  const durationMs = Date.now() - startedAt
  recordSessionDiagnostic('session.reset.finished', { reason, durationMs, errors })
  if (errors.length > 0) throw new Error(`Local session data reset failed: ${errors.join('; ')}`)
}

function resetSteps({ sync, getDatabase }: ResetNeeds, reason: string): readonly ResetStep[] {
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
        await wipeShop(getDatabase())
      },
    },
    {
      name: 'clearSessionScopedInMemoryCaches',
      event: 'memory_caches',
      failure: 'Failed to clear session-scoped in-memory caches',
      run: clearSessionScopedInMemoryCaches,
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
    await engineOf(database).hints?.clearProjectionHints()
  } finally {
    resumeRebuilds()
  }
}
