/** Settles documents one after another: where one fails, the others are still put right. */

import type { SyncConflict } from '@corvane/shared/sync'
import { normalizeError } from '../../../database/normalizeError'
import type { Logger } from '../../../log/logger'
import { readRecordId } from '../intents/records'
import type { OrderConflictCase } from './facts'

export interface ResolverResult {
  readonly resolved: number
  readonly failed: number
  readonly errors: readonly string[]
  /** The local rows, and those that the conflicts name. */
  readonly handledRecordIds: readonly string[]
}

interface ConflictResolver {
  /** What the conflict is about, or null when it isn't what it seemed. */
  readonly findCase: (conflict: SyncConflict) => Promise<OrderConflictCase | null>
  readonly settle: (found: OrderConflictCase) => Promise<void>
  readonly log: Logger
  /** For people who read the log. */
  readonly subject: string
}

export async function resolveConflicts(
  conflicts: readonly SyncConflict[],
  { findCase, settle, log, subject }: ConflictResolver,
): Promise<ResolverResult> {
  // All are looked up first: settling one may remove the row by which another is known.
  const searches = await Promise.allSettled(conflicts.map(findCase))
  const errors: string[] = []
  const settled: OrderConflictCase[] = []
  for (const search of searches) {
    try {
      if (search.status === 'rejected') throw search.reason
      if (!search.value) {
        errors.push(`${subject} conflict could not be normalized`)
        continue
      }
      await settle(search.value)
      settled.push(search.value)
    } catch (error) {
      const { message } = normalizeError(error)
      errors.push(message)
      log.error(`[AUTO-RESOLVE] Document ${subject} auto-resolve failed`, { message })
    }
  }
  const ids = settled.flatMap(({ recordId, rawConflict }) => [recordId, readRecordId(rawConflict)])
  return {
    resolved: settled.length,
    failed: errors.length,
    errors,
    handledRecordIds: [...new Set(ids)].filter((id) => id !== ''),
  }
}
