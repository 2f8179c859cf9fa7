/** What became of an intent, for the rest of the run and for the log. Every repair answers with it. */

import type { SyncConflict } from '@corvane/shared/sync'
import { assertFullIntentCoverage, buildHandledConflictKeys } from './coverage'
import type { IntentDecision } from './decide/decide'
import type { ConflictIntent, DirtyScope } from './group/records'

export type CleanupStatus =
  | 'none'
  | 'fatalCleanupApplied'
  | 'fatalCleanupFailed'
  | 'blockingCleanupApplied'
  | 'blockingCleanupFailed'

/** The intent is named when its repair is over. */
export type AuditEntry = { readonly aggregateKey?: string } & (
  | IntentDecision
  | { readonly failureReason: string; readonly recoverable: true; readonly blocking: false }
  | {
      readonly cleanupStatus: CleanupStatus
      readonly dirtyScope?: DirtyScope
      readonly deletedRecordIds?: readonly string[]
    }
)

export interface IntentOutcome {
  readonly status: 'handled' | 'retryableFailure' | 'cleanupApplied' | 'cleanupFailed'
  /** Empty after a failure. */
  readonly handledConflictKeys: readonly string[]
  readonly errors: readonly string[]
  readonly audit: readonly AuditEntry[]
  readonly cleanupStatus: CleanupStatus
  readonly resolutionPass?: 'intentCleanup'
}

export function emptyOutcome(): IntentOutcome {
  return {
    status: 'handled',
    handledConflictKeys: [],
    errors: [],
    audit: [],
    cleanupStatus: 'none',
  }
}

export function handled(handledConflictKeys: readonly string[]): IntentOutcome {
  return { ...emptyOutcome(), handledConflictKeys }
}

export function failed(failureReason: string, ...errors: readonly string[]): IntentOutcome {
  const failure = { failureReason, recoverable: true, blocking: false } as const
  return { ...emptyOutcome(), status: 'retryableFailure', errors, audit: [failure] }
}

interface Repairs {
  /** Of the rows that were put right. */
  readonly recordIds: readonly string[]
  readonly errors: readonly string[]
  readonly failureReason: string
  /** Stands in for the errors when nothing was put right. */
  readonly complaint: string
}

/** Of conflicts that were settled one after another: they count when none has failed. */
export function concludeRepairs(
  conflicts: readonly SyncConflict[],
  { recordIds, errors, failureReason, complaint }: Repairs,
): IntentOutcome {
  if (errors.length > 0) return failed(failureReason, ...errors)
  if (recordIds.length === 0) return failed(failureReason, complaint)
  return handled(buildHandledConflictKeys(conflicts, recordIds))
}

/** An intent is handled as a whole or not at all. */
export function requireFullCoverage(
  intent: ConflictIntent,
  outcome: IntentOutcome,
  complaint: string,
): IntentOutcome {
  if (outcome.status !== 'handled') return outcome
  const coverage = assertFullIntentCoverage(intent, outcome.handledConflictKeys)
  if (coverage.ok) return outcome
  return failed('partial_intent_resolution', `${complaint}: ${coverage.unhandledKeys.join(', ')}`)
}
