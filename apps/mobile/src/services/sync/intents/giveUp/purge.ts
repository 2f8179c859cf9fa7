/**
 * Gives up local changes for the server's state: those behind a conflict that nothing else settles, or all of
 * them, when the user says so.
 */

import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { normalizeError } from '../../../../database/normalizeError'
import { pushedTables } from '../../../../database/objectLayer/unsentChanges'
import { createLogger } from '../../../../log/logger'
import { withdrawWork } from '../../discardedWork'
import { applyDbMutationPlan } from '../../mutations/commit'
import { emptyDbMutationPlan, mergeDbMutationPlans } from '../../mutations/plan'
import { runSyncMutationWrite } from '../../mutations/writer'
import { LINKED_SETTLEMENT_INTENT_DRAFT_TYPE } from '../../orders/facts'
import { IS_UNSYNCED } from '../../orders/unsyncedRows'
import { takeBackDeletions } from '../repair/restoreRejected'
import { buildPurgeMutationPlan } from './purgePlan'

export type PurgeScope =
  | { readonly kind: 'global' }
  /** With the documents and products' effects that hang on them. */
  | { readonly kind: 'records'; readonly records: readonly Model[] }

export interface PurgeResult {
  readonly purgedRecords: number
  readonly clearedDrafts: number
  readonly purgeFailed?: true
  readonly purgeError?: string
}

export interface PurgeAudit extends PurgeResult {
  readonly reason: string
  readonly scope: 'scoped'
}

export type ConflictPhase = 'pull' | 'push'

type RetryReason = 'scopedCleanup' | 'conflictsSettled'
export type ResolveNextStep =
  | { readonly kind: 'done' }
  /** Pull and push once more: the server has not seen what became of the conflicts. */
  | { readonly kind: 'retryFullSync'; readonly reason: RetryReason }

export interface PurgeConvergence {
  readonly purgeResult: PurgeResult
  readonly nextStep: ResolveNextStep
  readonly globalPurge: PurgeAudit
}

const log = createLogger('PurgeAllUnsyncedLocalChanges')
const convergenceLog = createLogger('ConflictConvergence')

/** Never fails: a purge that did not work is reported, and the run goes on. */
export async function runScopedPurgeConvergence(
  database: Database,
  purge: {
    readonly phase: ConflictPhase
    readonly reason: string
    readonly records: readonly Model[]
  },
): Promise<PurgeConvergence> {
  const { phase, reason, records } = purge
  const purgeResult = await attemptPurge(database, records, reason)
  const globalPurge: PurgeAudit = { reason, scope: 'scoped', ...purgeResult }
  const outcome = purgeResult.purgeFailed ? 'failed; continuing sync retry' : 'applied'
  convergenceLog.warn(`[CONFLICT] Scoped purge convergence ${outcome}`, { phase, ...globalPurge })
  return { purgeResult, nextStep: nextStepAfter(phase, 'scopedCleanup'), globalPurge }
}

/** Conflicts of a pull are settled before its page is stored, and the run goes on from there. */
export function nextStepAfter(phase: ConflictPhase, reason: RetryReason): ResolveNextStep {
  return phase === 'pull' ? { kind: 'done' } : { kind: 'retryFullSync', reason }
}

/** Only after the user has agreed to lose everything that was not sent. */
export function purgeAllUnsyncedLocalChanges(
  database: Database,
  reason: string,
): Promise<PurgeResult> {
  return purgeUnsyncedLocalChanges(database, { scope: { kind: 'global' }, reason })
}

export async function purgeUnsyncedLocalChanges(
  database: Database,
  { scope, reason }: { readonly scope: PurgeScope; readonly reason: string },
): Promise<PurgeResult> {
  const result = await runSyncMutationWrite(database, async () => {
    const isGlobal = scope.kind === 'global'
    const records = isGlobal ? await fetchPendingSyncRecordsForPurge(database) : scope.records
    const drafts = isGlobal ? await fetchConflictDrafts(database) : []
    const plan = mergeDbMutationPlans(await buildPurgeMutationPlan(database, records), {
      ...emptyDbMutationPlan(),
      destroyRecords: drafts,
    })
    if (isGlobal) await takeBackAllDeletions(database)
    // Whoever gives up everything was asked; the loss of a few documents would go unnoticed.
    if (isGlobal) await applyDbMutationPlan(database, plan)
    else await withdrawWork(database, plan)
    return { purgedRecords: records.length, clearedDrafts: drafts.length }
  })
  log.warn('[CONFLICT] Purged unsynced local changes', { ...result, reason, scope: scope.kind })
  return result
}

/** Rows that never leave the device, such as chats with the assistant, are not among them. */
export async function fetchPendingSyncRecordsForPurge(
  database: Database,
): Promise<readonly Model[]> {
  const records = await Promise.all(
    pushedTables(database).map((table) => database.get(table).query(IS_UNSYNCED).fetch()),
  )
  return records.flat()
}

async function attemptPurge(
  database: Database,
  records: readonly Model[],
  reason: string,
): Promise<PurgeResult> {
  try {
    return await purgeUnsyncedLocalChanges(database, {
      scope: { kind: 'records', records },
      reason,
    })
  } catch (error) {
    const purgeError = normalizeError(error).message
    return { purgedRecords: 0, clearedDrafts: 0, purgeFailed: true, purgeError }
  }
}

/** Earlier versions kept what the server had refused. */
function fetchConflictDrafts(database: Database): Promise<readonly Model[]> {
  const isPending = Q.where('conflict_status', 'pending')
  const isRetired = Q.where('type', LINKED_SETTLEMENT_INTENT_DRAFT_TYPE)
  return database.get('drafts').query(Q.or(isPending, isRetired)).fetch()
}

async function takeBackAllDeletions(database: Database): Promise<void> {
  for (const table of pushedTables(database)) {
    const ids = await database.adapter.getDeletedRecords(table)
    if (ids.length > 0) await takeBackDeletions(database, table, ids)
  }
}
