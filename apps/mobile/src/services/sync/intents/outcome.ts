/** What became of an intent, for the rest of the run and for the log. */

import type { IntentDecision } from './decide'
import type { DirtyScope } from './records'

export type CleanupStatus =
  | 'none'
  | 'fatalCleanupApplied'
  | 'fatalCleanupFailed'
  | 'blockingCleanupApplied'
  | 'blockingCleanupFailed'

export type AuditEntry = { readonly aggregateKey: string } & (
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
