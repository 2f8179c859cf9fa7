/** Decides which request leads to a synchronisation. One runs at a time, and each belongs to one session. */

import type { SyncPullReason } from '@corvane/shared/sync'
import { normalizeError } from '../../../database/normalizeError'

export interface ScheduledRun {
  readonly reason: SyncPullReason
  /** Aborted when the session ends: from then on the run must neither send nor write anything. */
  readonly signal: AbortSignal
}

export interface SyncState {
  readonly runtimeStatus: 'idle' | 'running' | 'halted'
  readonly queuedRequestCount: number
  /** Why the last run failed; gone as soon as the next one begins. */
  readonly lastError: string | undefined
  /** Grows with every run that succeeds. */
  readonly syncCount: number
}

export interface SyncScheduler {
  /**
   * Answers when the request is settled, and fails with the error of its run. A request that needs no run of
   * its own, because one has just begun or none may begin, is settled at once.
   */
  readonly requestSync: (reason: SyncPullReason) => Promise<void>
  /** Ends the present run; no other begins before `reinitializeSync`. */
  readonly haltSync: () => void
  /** Begins anew, for another session or after a halt. What the device has pulled stays pulled. */
  readonly reinitializeSync: () => void
  /** Answers when no run is at work any more, not even one that was told to end. */
  readonly whenIdle: () => Promise<void>
}

interface SchedulerNeeds {
  /** In milliseconds; must not jump when the user sets the clock. */
  readonly now: () => number
  readonly throttleMs: Readonly<Record<SyncPullReason, number>>
  readonly run: (run: ScheduledRun) => Promise<unknown>
  readonly onChange: (state: SyncState) => void
}

/** The one further run that all requests made during a run share. */
interface NextRun {
  readonly reason: SyncPullReason
  readonly outcome: Promise<void>
  readonly settle: (outcome?: Promise<void>) => void
}

export const INITIAL_SYNC_STATE: SyncState = {
  runtimeStatus: 'idle',
  queuedRequestCount: 0,
  lastError: undefined,
  syncCount: 0,
}

const NEVER = Number.NEGATIVE_INFINITY

export function createSyncScheduler(needs: SchedulerNeeds): SyncScheduler {
  const { now, throttleMs, run, onChange } = needs
  let state = INITIAL_SYNC_STATE
  let startedAt = NEVER
  let present: AbortController | undefined
  let presentEnd: Promise<void> = Promise.resolve()
  let next: NextRun | undefined

  function change(changes: Partial<SyncState>): void {
    state = { ...state, ...changes }
    onChange(state)
  }

  async function requestSync(reason: SyncPullReason): Promise<void> {
    if (state.runtimeStatus === 'halted' || now() - startedAt < throttleMs[reason]) return
    if (!present) return start(reason)
    // The present run may have read its changes before this request was made.
    next ??= createNextRun(reason)
    const { outcome } = next
    change({ queuedRequestCount: state.queuedRequestCount + 1 })
    return outcome
  }

  function start(reason: SyncPullReason): Promise<void> {
    present = new AbortController()
    const outcome = perform({ reason, signal: present.signal })
    // Whoever asked for the run hears of its failure.
    presentEnd = outcome.catch(() => {})
    return outcome
  }

  async function perform({ reason, signal }: ScheduledRun): Promise<void> {
    startedAt = now()
    change({ runtimeStatus: 'running', queuedRequestCount: 0, lastError: undefined })
    try {
      await run({ reason, signal })
      if (!signal.aborted) change({ runtimeStatus: 'idle', syncCount: state.syncCount + 1 })
    } catch (error) {
      if (signal.aborted) return
      // Nothing was synchronised, so the next request is not one too many.
      startedAt = NEVER
      const lastError = normalizeError(error).message
      change({ runtimeStatus: 'idle', lastError })
      throw error
    } finally {
      present = undefined
      const following = next
      next = undefined
      following?.settle(start(following.reason))
    }
  }

  function endSession(changes: Partial<SyncState>): void {
    present?.abort()
    next?.settle()
    next = undefined
    startedAt = NEVER
    change({ ...changes, queuedRequestCount: 0 })
  }

  return {
    requestSync,
    haltSync: () => endSession({ runtimeStatus: 'halted' }),
    reinitializeSync: () => endSession({ runtimeStatus: 'idle', lastError: undefined }),
    whenIdle: async () => {
      while (present) await presentEnd
    },
  }
}

function createNextRun(reason: SyncPullReason): NextRun {
  let settle: NextRun['settle'] = () => {}
  const outcome = new Promise<void>((resolve) => {
    settle = resolve
  })
  return { reason, outcome, settle }
}
