/** What the steps of one synchronisation share. */

import type { SyncConflict, SyncPullReason } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { ensureSameDatabase } from '@nozbe/watermelondb/sync/impl/helpers'
import type { SyncApiClient, SyncSession } from './apiClient'
import type { ConflictPhase } from './intents/giveUp/purge'
import { buildConflictKey } from './intents/group/records'
import { settleConflicts } from './intents/pass'
import { buildBlockingErrors, type ResolveResult } from './intents/resolveResult'
import type { SyncCounts } from './runReport'

export interface SyncRun {
  readonly database: Database
  readonly api: SyncApiClient
  readonly reason: SyncPullReason
  readonly session: SyncSession
  readonly userId: string
  /** Throws when the run must neither send nor write any more. */
  readonly guard: () => void
  /** How many rows of the first pull are here by now. */
  readonly onRowsStored?: ((rows: number) => void) | undefined
  readonly onPulled?: (() => void) | undefined
  /** Keys of the conflicts that could not be settled, in this run or the one before. */
  readonly openConflicts: Set<string>
  readonly counts: SyncCounts
}

export function createGuard(database: Database, signal: AbortSignal): () => void {
  const resetCount = database._resetCount
  return () => {
    if (signal.aborted) throw new Error('[Sync] The session has ended')
    ensureSameDatabase(database, resetCount)
  }
}

/** The words are known to what tells the user of a failure. */
export class OpenConflictsError extends Error {
  constructor(reasons: readonly string[]) {
    super(`Sync failed: conflict ${reasons.join('; ')}. Server transaction rolled back`)
    this.name = 'OpenConflictsError'
  }
}

/** Answers why conflicts are left; nothing when all are settled. */
export async function settleInRun(
  { database, openConflicts, counts }: SyncRun,
  phase: ConflictPhase,
  conflicts: readonly SyncConflict[],
): Promise<OpenConflictsError | undefined> {
  if (conflicts.length === 0) return undefined
  const openBefore = new Set(openConflicts)
  const result: ResolveResult = await settleConflicts(database, { conflicts, phase, openBefore })
  for (const key of result.handledConflictKeys) openConflicts.delete(key)
  for (const conflict of result.remainingConflicts) openConflicts.add(buildConflictKey(conflict))
  counts.conflictCount += conflicts.length
  counts.errorCount += result.remainingConflicts.length
  const reasons = buildBlockingErrors(result.errors, [], result.remainingConflicts)
  return reasons.length > 0 ? new OpenConflictsError(reasons) : undefined
}
