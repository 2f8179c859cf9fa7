/**
 * One complete synchronisation: takes in what others have written, counts anew what that has changed, sends what was
 * written here, and repeats this as long as the server's answer changes something.
 */

import { SYNC_MAX_RETRIES, type SyncPullReason } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../database/normalizeError'
import { createProjectionService } from '../../database/projections/engine/service'
import type { SyncApiClient, SyncSession } from './apiClient'
import { readRefetchList } from './mutations/refetchList'
import { runSyncMutationRun } from './mutations/writer'
import { drainLegacyConflictDrafts } from './pipeline/legacyDrafts'
import { pullChanges } from './pipeline/pull'
import { recountUnsentVoids } from './pipeline/recountedVoids'
import { sendChanges } from './pipeline/send'
import { discardPendingInventoryChecksWithSnapshotDrift } from './pipeline/staleChecks'
import { reportRun } from './runReport'
import { rebaseOrphanSettlementLedgerRows } from './settlement/rebase'
import { createGuard, type SyncRun } from './syncRun'

export interface SyncOptions extends SyncSession {
  readonly reason: SyncPullReason
  /** Signs what is written in the course of repairs. */
  readonly userId: string
  /** For the run log. */
  readonly tenantId?: string | undefined
  /** Hears during a first pull how many rows are here by now. */
  readonly onRowsStored?: ((rows: number) => void) | undefined
  /** The device has what others have written, and stock and balances follow from it. Sending comes after. */
  readonly onPulled?: (() => void) | undefined
}

export class SyncManager {
  readonly #database: Database
  readonly #api: SyncApiClient
  readonly #openConflicts = new Set<string>()

  constructor(database: Database, api: SyncApiClient) {
    this.#database = database
    this.#api = api
  }

  /** One at a time. Fails with what kept the device from being in agreement with the server. */
  sync(options: SyncOptions): Promise<void> {
    const { reason, userId, tenantId = '', onRowsStored, onPulled, ...session } = options
    const guard = createGuard(this.#database, session.signal)
    return reportRun({ reason, tenantId, shopId: session.shopId }, (counts) => {
      const run: SyncRun = {
        database: this.#database,
        api: this.#api,
        reason,
        session,
        userId,
        guard,
        onRowsStored,
        onPulled,
        openConflicts: this.#openConflicts,
        counts,
      }
      return runSyncMutationRun(this.#database, () => synchronize(run, userId), guard)
    })
  }
}

async function synchronize(run: SyncRun, userId: string): Promise<void> {
  const { database } = run
  await drainLegacyConflictDrafts(database)
  const leftOver = await repeatRounds(run, userId)
  await rebuildProjections(database)
  if (leftOver) throw leftOver
}

async function rebuildProjections(database: Database): Promise<void> {
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    await createProjectionService(database, kind).rebuildPendingTenants()
  }
}

/** Answers what could not be settled. */
async function repeatRounds(run: SyncRun, userId: string): Promise<Error | undefined> {
  for (let round = 0; ; round++) {
    const { leftOver, isServerAhead } = await runRound(run, userId)
    const hasMore = isServerAhead || Object.keys(await readRefetchList(run.database)).length > 0
    if (!hasMore || round === SYNC_MAX_RETRIES) return leftOver
  }
}

interface Round {
  readonly leftOver: Error | undefined
  /** The server has not seen what became of its answer, or knows something that this device doesn't. */
  readonly isServerAhead: boolean
}

async function runRound(run: SyncRun, userId: string): Promise<Round> {
  const { database } = run
  await pullChanges(run)
  await rebuildProjections(database)
  run.onPulled?.()
  const rebaseFailure = await attemptRebase(database, userId)
  await settleStocktakes(database)
  const { openConflicts, isServerAhead } = await sendChanges(run)
  return { leftOver: rebaseFailure ?? openConflicts, isServerAhead }
}

/** A stocktake that missed a sale must not be sent, so a failure here ends the run. */
async function settleStocktakes(database: Database): Promise<void> {
  let discarded: readonly unknown[]
  do {
    await recountUnsentVoids(database)
    discarded = await discardPendingInventoryChecksWithSnapshotDrift(database)
    // Goods of a voided one may have been left to one that is gone now.
  } while (discarded.length > 0)
}

/** Money that could not be counted anew waits; everything else is sent all the same. */
async function attemptRebase(database: Database, userId: string): Promise<Error | undefined> {
  try {
    await rebaseOrphanSettlementLedgerRows(database, userId)
    return undefined
  } catch (error) {
    return new Error(`Post-pull phase failed: ${normalizeError(error).message}`, { cause: error })
  }
}
