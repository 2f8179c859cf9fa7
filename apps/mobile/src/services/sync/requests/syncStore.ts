/** Where the whole application asks for synchronisation and watches it. */

import type { SyncPullReason } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { getLastPulledAt } from '@nozbe/watermelondb/sync/impl'
import { defer, type Subscription, switchMap } from 'rxjs'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { restartedByWipe } from '../../../database/objectLayer/wipe'
import { createLogger } from '../../../log/logger'
import { fetchIsDeviceOffline } from '../../network/reachability'
import { getCachedIsDeviceOffline } from '../../offline/offlineFlag'
import { secureStorage } from '../../session/credentials'
import { clearPostLoginSyncPending } from '../../session/syncGate'
import { observeIsPullUnfinished } from '../pipeline/unfinishedPull'
import {
  createSyncScheduler,
  INITIAL_SYNC_STATE,
  type ScheduledRun,
  type SyncState,
} from './scheduler'
import { SYNC_THROTTLE_MS } from './throttle'

export interface SessionSyncRun extends ScheduledRun {
  /** Every request of the run goes out with this token or not at all. */
  readonly sessionToken: string
  readonly onRowsStored: (rows: number) => void
  /** From now on the device has the shop's records, whatever becomes of its own work. */
  readonly onPulled: () => void
}

export interface SyncEngine {
  readonly database: Database
  /** One complete synchronisation. Fails with what kept it from being complete. */
  readonly synchronize: (run: SessionSyncRun) => Promise<unknown>
}

interface SyncStore extends SyncState {
  /** Whether this device holds the records of the business, as far as they were pulled once. */
  readonly hasEverSynced: boolean
  /** Later documents are still to come: balances and stock are those of an earlier moment. */
  readonly isPullUnfinished: boolean
  /** How many records a first download has brought by now; 0 at any other time. */
  readonly downloadedRows: number
  readonly requestSync: (reason: SyncPullReason) => Promise<void>
  readonly haltSync: (reason: string) => void
  readonly reinitializeSync: () => void
}

const logger = createLogger('SyncStore')
let engine: SyncEngine | undefined
let following: Subscription | undefined

const scheduler = createSyncScheduler({
  now: () => performance.now(),
  throttleMs: SYNC_THROTTLE_MS,
  run: synchronizeSession,
  onChange: (state) => useSyncStore.setState(state),
})

export const useSyncStore = create<SyncStore>(() => ({
  ...INITIAL_SYNC_STATE,
  hasEverSynced: false,
  isPullUnfinished: false,
  downloadedRows: 0,
  requestSync: scheduler.requestSync,
  haltSync: (reason) => {
    logger.info('Synchronisation halted', { reason })
    scheduler.haltSync()
  },
  reinitializeSync: scheduler.reinitializeSync,
}))

/** Answers when no run touches the database any more. */
export const whenIdle = scheduler.whenIdle

/** Once for each opened database, before anything asks for a synchronisation. */
export function provideSyncEngine(provided: SyncEngine): void {
  engine = provided
  following?.unsubscribe()
  following = restartedByWipe(
    provided.database,
    defer(() => {
      useSyncStore.setState({ hasEverSynced: false })
      return readHasEverSynced(provided.database)
    }).pipe(switchMap(() => observeIsPullUnfinished(provided.database))),
  ).subscribe({
    next: (isPullUnfinished) => useSyncStore.setState({ isPullUnfinished }),
    error: (error) => logger.error('The time of the last pull could not be read', error),
  })
}

export function useSyncStatus() {
  return useSyncStore(
    useShallow(({ runtimeStatus, lastError, hasEverSynced, isPullUnfinished }) => ({
      isSyncing: runtimeStatus === 'running',
      lastError,
      hasEverSynced,
      isPullUnfinished,
    })),
  )
}

/** Redraws only when it changes, and not at every sync. */
export function useIsPullUnfinished(): boolean {
  return useSyncStore((sync) => sync.isPullUnfinished)
}

export function useSyncActions(): Pick<SyncStore, 'requestSync'> {
  return useSyncStore(useShallow(({ requestSync }) => ({ requestSync })))
}

async function synchronizeSession({ reason, signal }: ScheduledRun): Promise<void> {
  const sessionToken = await secureStorage.getToken()
  if (!sessionToken) throw new Error('未登录，请先登录')
  if (await isOffline()) throw new Error('设备离线')
  if (!engine) throw new Error('provideSyncEngine must run first')
  if (signal.aborted) return
  const onRowsStored = (downloadedRows: number) => useSyncStore.setState({ downloadedRows })
  const onPulled = () => {
    if (signal.aborted) return
    useSyncStore.setState({ hasEverSynced: true })
    clearPostLoginSyncPending()
  }
  try {
    await engine.synchronize({ reason, signal, sessionToken, onRowsStored, onPulled })
  } finally {
    useSyncStore.setState({ downloadedRows: 0 })
    // Also after a failure: the pull may have ended before the push was refused.
    if (!signal.aborted) await readHasEverSynced(engine.database)
  }
}

/** The cached answer may be older than the return of the network. */
async function isOffline(): Promise<boolean> {
  return getCachedIsDeviceOffline() && (await fetchIsDeviceOffline())
}

/** The object layer keeps the time of the last pull in the database itself, so a wipe takes it along. */
async function readHasEverSynced(database: Database): Promise<void> {
  useSyncStore.setState({ hasEverSynced: (await getLastPulledAt(database)) !== null })
}
