/** How a repair reports back, whatever it repaired. */

import type { SyncConflict } from '@corvane/shared/sync'
import { assertFullIntentCoverage, buildHandledConflictKeys } from './coverage'
import type { IntentOutcome } from './outcome'
import type { ConflictIntent } from './records'

export type ActionResult =
  | { readonly kind: 'handled'; readonly conflictKeys: readonly string[] }
  | { readonly kind: 'failed'; readonly reason: string; readonly errors: readonly string[] }
  /** The intent's local rows were given up, or could not be. */
  | { readonly kind: 'cleaned'; readonly outcome: IntentOutcome }

/** What the resolvers of products and documents answer. */
export interface ResolverReport {
  readonly resolved: number
  readonly failed: number
  readonly errors: readonly string[]
  readonly handledRecordIds?: readonly string[] | undefined
  readonly handledConflictIds?: readonly string[] | undefined
}

export function handled(conflictKeys: readonly string[]): ActionResult {
  return { kind: 'handled', conflictKeys }
}

export function failed(reason: string, ...errors: readonly string[]): ActionResult {
  return { kind: 'failed', reason, errors }
}

/** `fallback` stands in for the errors of a resolver that names none. */
export function acceptResolver(
  conflicts: readonly SyncConflict[],
  report: ResolverReport,
  failure: { readonly reason: string; readonly fallback: string },
): ActionResult {
  if (report.failed > 0 || report.errors.length > 0 || report.resolved <= 0) {
    const errors = report.errors.length > 0 ? report.errors : [failure.fallback]
    return failed(failure.reason, ...errors)
  }
  const handledIds = report.handledRecordIds ?? report.handledConflictIds ?? []
  return handled(buildHandledConflictKeys(conflicts, handledIds))
}

/** An intent is handled as a whole or not at all. */
export function requireFullCoverage(
  intent: ConflictIntent,
  result: ActionResult,
  complaint: string,
): ActionResult {
  if (result.kind !== 'handled') return result
  const coverage = assertFullIntentCoverage(intent, result.conflictKeys)
  if (coverage.ok) return result
  return failed('partial_intent_resolution', `${complaint}: ${coverage.unhandledKeys.join(', ')}`)
}
