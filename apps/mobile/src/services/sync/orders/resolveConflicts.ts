/** Settles documents one after another: where one fails, the others are still put right. */

import type { SyncConflict } from '@corvane/shared/sync'
import { normalizeError } from '../../../database/normalizeError'
import type { Logger } from '../../../log/logger'
import { readRecordId } from '../intents/group/records'
import { concludeRepairs, type IntentOutcome } from '../intents/outcome'
import type { OrderConflictCase } from './facts'

interface ConflictResolver {
  /** What the conflict is about, or null when it isn't what it seemed. */
  readonly findCase: (conflict: SyncConflict) => Promise<OrderConflictCase | null>
  readonly settle: (found: OrderConflictCase) => Promise<void>
  readonly log: Logger
  /** For people who read the log. */
  readonly subject: string
  readonly failureReason: string
}

export async function resolveConflicts(
  conflicts: readonly SyncConflict[],
  { findCase, settle, log, subject, failureReason }: ConflictResolver,
): Promise<IntentOutcome> {
  // All are looked up first: settling one may remove the row by which another is known.
  const searches = await Promise.allSettled(conflicts.map(findCase))
  const errors: string[] = []
  const recordIds: string[] = []
  for (const search of searches) {
    try {
      if (search.status === 'rejected') throw search.reason
      if (!search.value) {
        errors.push(`${subject} conflict could not be normalized`)
        continue
      }
      await settle(search.value)
      recordIds.push(search.value.recordId, readRecordId(search.value.rawConflict))
    } catch (error) {
      const { message } = normalizeError(error)
      errors.push(message)
      log.error(`[AUTO-RESOLVE] Document ${subject} auto-resolve failed`, { message })
    }
  }
  const complaint = `${subject} resolver did not handle conflict`
  return concludeRepairs(conflicts, { recordIds, errors, failureReason, complaint })
}
