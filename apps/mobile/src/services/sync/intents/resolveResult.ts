/** What a conflict pass reports to the run. */

import type { SyncConflict } from '@corvane/shared/sync'
import { uniqueStrings } from '../../../database/projections/unique'
import type { PurgeAudit, ResolveNextStep } from './giveUp/purge'
import { buildConflictKey } from './group/records'
import type { IntentOutcome } from './outcome'

export interface ResolveResult {
  readonly resolved: number
  readonly failed: number
  readonly errors: readonly string[]
  readonly handledConflictKeys: readonly string[]
  readonly remainingConflicts: readonly SyncConflict[]
  readonly nextStep: ResolveNextStep
  readonly outcomes: readonly IntentOutcome[]
  readonly dataLoss: {
    readonly intentCleanupCount: number
    readonly globalPurge?: PurgeAudit | undefined
  }
}

/**
 * Counts are derived from the lists, so they can't disagree with them: of 5 conflicts with 2
 * remaining, 3 are resolved. The failed count is the number of error messages, not of conflicts,
 * so the two needn't add up to 5.
 */
export function buildResolveResult(
  pass: Pick<
    ResolveResult,
    'errors' | 'handledConflictKeys' | 'nextStep' | 'outcomes' | 'remainingConflicts'
  > & {
    readonly conflicts: readonly SyncConflict[]
    readonly globalPurge?: PurgeAudit | undefined
  },
): ResolveResult {
  // Taken out of the pass so that the rest can be spread into the result without the full list of
  // conflicts.
  const { conflicts, globalPurge, ...result } = pass
  return {
    ...result,
    resolved: conflicts.length - result.remainingConflicts.length,
    failed: result.errors.length,
    dataLoss: {
      intentCleanupCount: result.outcomes.filter(({ status }) => status === 'cleanupApplied')
        .length,
      globalPurge,
    },
  }
}

/** What keeps the device from synchronising; nothing when no conflict is left. */
export function buildBlockingErrors(
  errors: readonly string[],
  moreErrors: readonly string[],
  remaining: readonly SyncConflict[],
): readonly string[] {
  // Errors alone don't block: once no conflict remains, those collected on the way are dropped
  // too.
  if (remaining.length === 0) return []
  // Each remaining conflict adds an entry of its own, so the device is blocked even if no error
  // was reported.
  const unresolved = remaining.map((conflict) => `unresolved:${buildConflictKey(conflict)}`)
  return uniqueStrings([...errors, ...moreErrors, ...unresolved])
}
