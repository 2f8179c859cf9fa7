/** How a repair reports back, whatever it repaired. */

import type { SyncConflict } from '@corvane/shared/sync'
import type { ResolverResult } from '../orders/resolverResult'
import { assertFullIntentCoverage, buildHandledConflictKeys } from './coverage'
import type { IntentOutcome } from './outcome'
import type { ConflictIntent } from './records'

export type ActionResult =
  | { readonly kind: 'handled'; readonly conflictKeys: readonly string[] }
  | { readonly kind: 'failed'; readonly reason: string; readonly errors: readonly string[] }
  /** The intent's local rows were given up, or could not be. */
  | { readonly kind: 'cleaned'; readonly outcome: IntentOutcome }

export function handled(conflictKeys: readonly string[]): ActionResult {
  return { kind: 'handled', conflictKeys }
}

export function failed(reason: string, ...errors: readonly string[]): ActionResult {
  return { kind: 'failed', reason, errors }
}

/** `fallback` stands in for the errors of a resolver that names none. */
export function acceptResolver(
  conflicts: readonly SyncConflict[],
  report: ResolverResult,
  failure: { readonly reason: string; readonly fallback: string },
): ActionResult {
  if (report.failed > 0 || report.errors.length > 0 || report.resolved <= 0) {
    const errors = report.errors.length > 0 ? report.errors : [failure.fallback]
    return failed(failure.reason, ...errors)
  }
  return handled(buildHandledConflictKeys(conflicts, report.handledRecordIds))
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
