/** Carries out what was decided for an intent, and reports what came of it. */

import type { Database } from '@nozbe/watermelondb'
import { normalizeError } from '../../../../database/normalizeError'
import { resolveProductConflicts } from '../../products/resolveProducts'
import { decideIntent, type IntentAction } from '../decide/decide'
import type { ConflictIntent } from '../group/records'
import { failed, handled, type IntentOutcome, requireFullCoverage } from '../outcome'
import { renumberOrder, settleDocument } from './documentActions'
import { handleMergeConflicts } from './mergeDuplicates'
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
  const { aggregateKey } = intent
  const decision = decideIntent(intent)
  const outcome = await attempt(() => ACTIONS[decision.action](database, intent))
  // An outcome of the cleanup is passed on with its own audit, without the decision and the key
  // added below.
  if (outcome.resolutionPass) return outcome
  // The decision comes first, then what followed from it. An entry that brings its own
  // aggregateKey keeps it, because it is spread last.
  const audit = [decision, ...outcome.audit].map((entry) => ({ aggregateKey, ...entry }))
  return { ...outcome, audit }
}

type Action = (database: Database, intent: ConflictIntent) => Promise<IntentOutcome>

/**
 * The type demands an entry for each action, so a new one doesn't compile without its repair. Four
 * share settleDocument, which sorts the conflicts itself.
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

async function attempt(action: () => Promise<IntentOutcome>): Promise<IntentOutcome> {
  try {
    // The await is needed: without it a rejected promise would leave the function past the catch.
    return await action()
  } catch (error) {
    return failed('action_threw', normalizeError(error).message)
  }
}

async function mergeDuplicates(
  database: Database,
  { conflicts, conflictKeys }: ConflictIntent,
): Promise<IntentOutcome> {
  // Picks the merge conflicts and narrows their type in one go.
  const duplicates = conflicts.flatMap((conflict) =>
    conflict.type === 'unique_constraint_merge' ? conflict : [],
  )
  const { errors } = await handleMergeConflicts(database, duplicates)
  // One error fails the whole intent, even if other duplicates were merged.
  return errors.length === 0 ? handled(conflictKeys) : failed('lww_merge_failed', ...errors)
}

async function resolveProduct(database: Database, intent: ConflictIntent): Promise<IntentOutcome> {
  const outcome = await resolveProductConflicts(database, intent.conflicts)
  const complaint = 'product resolver did not handle conflict: unhandled'
  // A failure passes through unchanged; a success that leaves a key out becomes a failure.
  return requireFullCoverage(intent, outcome, complaint)
}
