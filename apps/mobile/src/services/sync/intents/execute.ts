/** Carries out what was decided for an intent, and reports what came of it. */

import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../../database/normalizeError'
import { resolveProductConflicts } from '../products/resolveProducts'
import {
  type ActionResult,
  acceptResolver,
  failed,
  handled,
  requireFullCoverage,
} from './actionResult'
import { decideIntent, type IntentAction, type IntentDecision } from './decide'
import { renumberOrder, settleDocument } from './documentActions'
import { handleMergeConflicts } from './mergeDuplicates'
import { emptyOutcome, type IntentOutcome } from './outcome'
import type { ConflictIntent } from './records'
import {
  cleanUpIntent,
  discardRejectedCreate,
  restoreRejectedDelete,
  restoreRejectedUpdate,
  rollBackRejectedProductUpdate,
} from './refusalActions'

/** Failures of the repair are part of the outcome. What it stored before it failed stays. */
export async function executeIntentAction(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  // Stands outside `attempt` on purpose or not, with one effect: a throw while deciding reaches
  // the caller and does not become an outcome.
  const decision = decideIntent(intent)
  const result = await attempt(() => ACTIONS[decision.action](database, intent))
  // A cleanup brings its own finished outcome, with its own audit, so the decision is added only
  // to the other results.
  return result.kind === 'cleaned' ? result.outcome : toOutcome(intent, decision, result)
}

type Action = (database: Database, intent: ConflictIntent) => Promise<ActionResult>

/**
 * The `Record` over `IntentAction` makes a new action without a handler a type error. Handlers get
 * the intent but not the decision, so `settleDocument`, which serves four actions, has to tell
 * them apart from the intent itself.
 */
const ACTIONS: Readonly<Record<IntentAction, Action>> = {
  cleanupFatalIntent: cleanUpIntent,
  discardRejectedCreate,
  restoreRejectedUpdate,
  rollbackRejectedProductUpdate: rollBackRejectedProductUpdate,
  restoreRejectedDelete,
  lwwMerge: mergeDuplicates,
  productResolve: resolveProduct,
  linkedSettlementRebase: settleDocument,
  terminalCancelAccept: settleDocument,
  compositeOrderResolution: settleDocument,
  orderAcceptServer: settleDocument,
  orderRenumber: renumberOrder,
}

async function attempt(action: () => Promise<ActionResult>): Promise<ActionResult> {
  try {
    // The `await` matters: a promise returned without it would reject after the `try` has been
    // left, and the failure would escape the outcome.
    return await action()
  } catch (error) {
    return failed('action_threw', normalizeError(error).message)
  }
}

function toOutcome(
  { aggregateKey }: ConflictIntent,
  decision: IntentDecision,
  result: Exclude<ActionResult, { kind: 'cleaned' }>,
): IntentOutcome {
  const decided = { aggregateKey, ...decision }
  if (result.kind === 'handled') {
    // The keys are those the action reports, which is how an action says what it has settled.
    return { ...emptyOutcome(), handledConflictKeys: result.conflictKeys, audit: [decided] }
  }
  const { reason: failureReason, errors } = result
  const failure = { aggregateKey, failureReason, recoverable: true, blocking: false } as const
  // The audit keeps the order of events: first what was decided, then why it failed. The failure
  // is marked as recoverable and not blocking, whatever the action was.
  return { ...emptyOutcome(), status: 'retryableFailure', errors, audit: [decided, failure] }
}

async function mergeDuplicates(
  database: Database,
  { conflicts, conflictKeys }: ConflictIntent,
): Promise<ActionResult> {
  // Returning the conflict or an empty list filters and narrows the type in one step, so the merge
  // gets its own kind of conflict without a cast.
  const duplicates = conflicts.flatMap((conflict) =>
    conflict.type === 'unique_constraint_merge' ? conflict : [],
  )
  const { errors } = await handleMergeConflicts(database, duplicates)
  // One error fails the intent as a whole: if two of three merges work, the result is still
  // `failed`, and the work of those two is not undone here.
  return errors.length === 0 ? handled(conflictKeys) : failed('lww_merge_failed', ...errors)
}

async function resolveProduct(database: Database, intent: ConflictIntent): Promise<ActionResult> {
  // Used twice: as the text for a resolver that gives no error of its own, and as the start of the
  // coverage message, "product resolver did not handle conflict: unhandled".
  const fallback = 'product resolver did not handle conflict'
  const report = await resolveProductConflicts(database, intent.conflicts)
  const failure = { reason: 'product_resolve_failed', fallback }
  const result = acceptResolver(intent.conflicts, report, failure)
  // The resolver's result is held against the whole intent, because a product intent can carry
  // several conflicts and the resolver may settle only some.
  return requireFullCoverage(intent, result, `${fallback}: unhandled`)
}
