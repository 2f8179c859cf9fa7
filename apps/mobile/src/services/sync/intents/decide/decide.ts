/** What becomes of an intent: the first rule that fits decides. */

import {
  isDocumentEventSourcedTable,
  type RejectedMutationConflict,
  rejectedUpdateRequiresServerSnapshot,
  resolveRejectedUpdateRecoveryStrategy,
  type SyncConflict,
} from '@corvane/shared/sync'
import { isOrderEntityConflict } from '../../orders/facts'
import {
  countMergedOrderKinds,
  isRejectedMutationIntent,
  readRejectedOperation,
} from '../group/facts'
import type { ConflictIntent } from '../group/records'
import type { CleanupRung } from './rungs'

export type IntentFate =
  | 'fatalCleanup'
  | 'acceptServer'
  | 'transformAndReplay'
  | 'linkedSettlementRebase'
  | 'idempotentAccept'

export type IntentAction =
  /** The intent's local rows give way to the server's. */
  | 'cleanupFatalIntent'
  /** What the server refused to take in is removed here as well. */
  | 'discardRejectedCreate'
  /** A refused change becomes what the server sent along with its refusal. */
  | 'restoreRejectedUpdate'
  | 'rollbackRejectedProductUpdate'
  | 'restoreRejectedDelete'
  /** The partner entered twice becomes one. */
  | 'lwwMerge'
  | 'productResolve'
  /** The order goes back to the server's version; what was paid on it is counted anew against that one. */
  | 'linkedSettlementRebase'
  | 'terminalCancelAccept'
  /** Conflicts of several kinds on one document, each settled in its own way. */
  | 'compositeOrderResolution'
  /** The document is kept under a new number. */
  | 'orderRenumber'
  | 'orderAcceptServer'

export interface IntentDecision {
  readonly fate: IntentFate
  readonly action: IntentAction
  readonly reason: string
  /** Where clearing away may begin if the action doesn't settle the intent. */
  readonly earliestCleanupRung: CleanupRung
}

/** Throws for a refused update of a table that is not synchronised. */
export function decideIntent(intent: ConflictIntent): IntentDecision {
  if (intent.conflictKeys.length === 0) {
    return decision('fatalCleanup', 'cleanupFatalIntent', 'missing_conflict_keys', 'L2')
  }
  if (isRejectedMutationIntent(intent)) return decideRefusal(intent)
  if (requiresCompositeOrderResolution(intent)) {
    const reason = 'multi_kind_order_aggregate_fixed_pipeline'
    return decision('transformAndReplay', 'compositeOrderResolution', reason, 'L3')
  }
  return intent.kind === 'order' ? decideOrder(intent) : DECISIONS[intent.kind]
}

export function hasAmbiguousCreateCollision({ localFacts }: ConflictIntent): boolean {
  return localFacts.isAmbiguousCreateCollision === true
}

export function hasOrderCreateCollision({ localFacts }: ConflictIntent): boolean {
  return localFacts.isLocalCreateCollision === true
}

export function requiresCompositeOrderResolution({ localFacts }: ConflictIntent): boolean {
  return countMergedOrderKinds(localFacts) >= 2
}

/** The conflict that tells which document needs another number. */
export function findOrderRenumberConflict(intent: ConflictIntent): SyncConflict | undefined {
  return findOrderCreateCollisionConflict(intent) ?? findOrderRenumberAttemptConflict(intent)
}

export function findOrderCreateCollisionConflict(intent: ConflictIntent): SyncConflict | undefined {
  if (!hasOrderCreateCollision(intent)) return undefined
  const { conflicts } = intent
  return (
    conflicts.find(({ type }) => type === 'init_conflict') ??
    conflicts.find(({ type }) => type === 'sequence_conflict')
  )
}

export function findOrderRenumberAttemptConflict({
  conflicts,
}: ConflictIntent): SyncConflict | undefined {
  return conflicts.find((conflict) => isOrderEntityConflict(conflict, NUMBER_CLASHES))
}

const NUMBER_CLASHES: ReadonlySet<string> = new Set(['init_conflict', 'sequence_conflict'])

const DECISIONS: Readonly<Record<Exclude<ConflictIntent['kind'], 'order'>, IntentDecision>> = {
  lww: decision('transformAndReplay', 'lwwMerge', 'canonicalize_lww_duplicate', 'L3'),
  product: decision(
    'transformAndReplay',
    'productResolve',
    'canonicalize_product_or_accept_server_chain',
    'L3',
  ),
  linkedSettlement: decision(
    'linkedSettlementRebase',
    'linkedSettlementRebase',
    'linked_settlement_rollback_then_ledger_rebase_on_pulled_head',
    'L3',
  ),
  terminalCancel: decision(
    'idempotentAccept',
    'terminalCancelAccept',
    'both_sides_reached_terminal_cancel_state',
    'L3',
  ),
}

function decideOrder(intent: ConflictIntent): IntentDecision {
  if (hasAmbiguousCreateCollision(intent)) {
    const reason = 'ambiguous_local_create_collision_try_renumber'
    return decision('transformAndReplay', 'orderRenumber', reason, 'L2')
  }
  if (hasOrderCreateCollision(intent)) {
    const reason = 'preserve_offline_order_create_by_renumbering'
    return decision('transformAndReplay', 'orderRenumber', reason, 'L3')
  }
  return decision('acceptServer', 'orderAcceptServer', 'stale_order_intent_server_wins', 'L2')
}

function decideRefusal(intent: ConflictIntent): IntentDecision {
  switch (readRejectedOperation(intent)) {
    case 'delete': {
      const reason = 'rejected_delete_restore_tombstone'
      return decision('acceptServer', 'restoreRejectedDelete', reason, 'L4')
    }
    case 'create': {
      const reason = 'rejected_create_discard_local_mutation'
      return decision('fatalCleanup', 'discardRejectedCreate', reason, 'L2')
    }
    case 'update':
      return decideRefusedUpdate(intent.conflicts.find(isRefusedUpdate))
    default: {
      const reason = 'rejected_mutation_missing_operation'
      return decision('fatalCleanup', 'restoreRejectedUpdate', reason, 'L2')
    }
  }
}

function decideRefusedUpdate(first: RejectedMutationConflict | undefined): IntentDecision {
  if (first && resolveRejectedUpdateRecoveryStrategy(first)?.kind === 'productRollbackOnly') {
    const reason = 'rejected_product_update_rollback_only'
    return decision('acceptServer', 'rollbackRejectedProductUpdate', reason, 'L2')
  }
  const reason = 'rejected_update_restore_server_snapshot'
  const rung = first && canCleanOwnRows(first) ? 'L2' : 'L3'
  return decision('fatalCleanup', 'restoreRejectedUpdate', reason, rung)
}

function canCleanOwnRows(refusal: RejectedMutationConflict): boolean {
  const { entityType, entityKey, table, serverRecord } = refusal
  if (entityType === 'order' && entityKey?.value && isDocumentEventSourcedTable(table)) return true
  return rejectedUpdateRequiresServerSnapshot(refusal) && serverRecord !== undefined
}

function isRefusedUpdate(conflict: SyncConflict): conflict is RejectedMutationConflict {
  return conflict.type === 'rejected_mutation' && conflict.operation === 'update'
}

function decision(
  fate: IntentFate,
  action: IntentAction,
  reason: string,
  earliestCleanupRung: CleanupRung,
): IntentDecision {
  return { fate, action, reason, earliestCleanupRung }
}
