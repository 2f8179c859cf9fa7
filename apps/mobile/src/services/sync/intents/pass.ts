/**
 * Settles the conflicts of a pull or a push, from narrow to wide: each with its own repair, then by giving up
 * the local rows concerned, and for a conflict that comes up again, the documents tied to them. It never gives
 * up everything.
 */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { runSyncMutationRun } from '../mutations/writer'
import { repairAccountably, repairFor } from './accountable'
import { decideIntent } from './decide/decide'
import { allowsCleanupAtRung, allowsIntentCleanup } from './decide/rungs'
import { applyScopedServerWinsForIntents, BLOCKING_SCOPED_SERVER_WINS } from './giveUp/cleanup'
import {
  type ConflictPhase,
  nextStepAfter,
  type PurgeAudit,
  runScopedPurgeConvergence,
} from './giveUp/purge'
import { resolveConflictPurgeScope } from './giveUp/purgeScope'
import { buildPendingIntentsAsync } from './group/build'
import { buildConflictKey, type ConflictIntent } from './group/records'
import type { IntentOutcome } from './outcome'
import { executeIntentAction } from './repair/execute'
import { buildResolveResult, type ResolveResult } from './resolveResult'

export interface ConflictPass {
  readonly conflicts: readonly SyncConflict[]
  /** For a pull, before the page is stored; for a push, after the accepted rows are marked as synced. */
  readonly phase: ConflictPhase
  /** Keys of the conflicts that earlier passes have left open, in this run or the one before. */
  readonly openBefore: ReadonlySet<string>
}

/** Not to be called in a write: the repairs open their own. */
export function settleConflicts(database: Database, pass: ConflictPass): Promise<ResolveResult> {
  return runSyncMutationRun(database, async () => {
    const intents = await buildPendingIntentsAsync(database, pass.conflicts)
    const executed = await executeAll(database, intents)
    const cleanable = openIntents(intents, executed).filter((intent) =>
      allowsIntentCleanup(decideIntent(intent)),
    )
    const variant = BLOCKING_SCOPED_SERVER_WINS
    const cleaned = await applyScopedServerWinsForIntents(database, cleanable, variant)
    const outcomes = [...executed, ...cleaned]
    const purge = await purgeReturning(database, openIntents(intents, outcomes), pass)
    return report(pass, outcomes, purge)
  })
}

async function executeAll(
  database: Database,
  intents: readonly ConflictIntent[],
): Promise<readonly IntentOutcome[]> {
  const outcomes: IntentOutcome[] = []
  for (const intent of intents) {
    const repair = () => executeIntentAction(database, intent)
    const { action } = decideIntent(intent)
    outcomes.push(await repairAccountably(database, intent, action, repair))
  }
  return outcomes
}

function openIntents(
  intents: readonly ConflictIntent[],
  outcomes: readonly IntentOutcome[],
): readonly ConflictIntent[] {
  const handled = new Set(outcomes.flatMap(({ handledConflictKeys }) => handledConflictKeys))
  return intents.filter(({ conflictKeys }) => !conflictKeys.every((key) => handled.has(key)))
}

interface Purge {
  readonly settledKeys: readonly string[]
  readonly audit?: PurgeAudit
}

/** A conflict left open for the first time may settle itself with the next pull. */
async function purgeReturning(
  database: Database,
  open: readonly ConflictIntent[],
  { phase, openBefore }: ConflictPass,
): Promise<Purge> {
  const returning = open.filter(
    (intent) =>
      intent.conflictKeys.some((key) => openBefore.has(key)) &&
      allowsCleanupAtRung(decideIntent(intent), 'L3'),
  )
  if (returning.length === 0) return { settledKeys: [] }
  const conflicts = returning.flatMap((intent) => intent.conflicts)
  const records = await resolveConflictPurgeScope(database, returning, conflicts)
  const reason = 'conflict_open_again'
  const { purgeResult, globalPurge } = await repairFor(database, conflicts, () =>
    runScopedPurgeConvergence(database, { phase, reason, records }),
  )
  const keys = returning.flatMap(({ conflictKeys }) => conflictKeys)
  return { settledKeys: purgeResult.purgeFailed ? [] : keys, audit: globalPurge }
}

function report(
  { conflicts, phase }: ConflictPass,
  outcomes: readonly IntentOutcome[],
  { settledKeys, audit }: Purge,
): ResolveResult {
  const handledKeys = outcomes.flatMap(({ handledConflictKeys }) => handledConflictKeys)
  const handled = new Set([...handledKeys, ...settledKeys])
  const reason = settledKeys.length > 0 ? 'scopedCleanup' : 'conflictsSettled'
  return buildResolveResult({
    conflicts,
    outcomes,
    errors: outcomes.flatMap(({ errors }) => errors),
    handledConflictKeys: [...handled],
    remainingConflicts: conflicts.filter((conflict) => !handled.has(buildConflictKey(conflict))),
    nextStep: handled.size > 0 ? nextStepAfter(phase, reason) : { kind: 'done' },
    globalPurge: audit,
  })
}
