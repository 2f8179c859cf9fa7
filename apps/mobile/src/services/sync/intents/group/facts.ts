/** What several conflicts of one intent know together. */

import type { RejectedMutationOperation } from '@corvane/shared/sync'
import type { ConflictIntent, IntentKind, LocalFacts } from './records'

type Facts = Pick<ConflictIntent, 'localFacts'>

/** Set in a document's facts for every way in which one of its conflicts is settled. */
export const MERGED_ORDER_KIND_FACT_KEYS = [
  'mergedLinkedSettlementKind',
  'mergedTerminalCancelKind',
  'mergedOrderKind',
] as const

type MergedKindFlag = (typeof MERGED_ORDER_KIND_FACT_KEYS)[number]

/**
 * Partners and products have no flag, so their facts pass through markMergedOrderKindPresence
 * unchanged.
 */
const KIND_FLAGS: Readonly<Partial<Record<IntentKind, MergedKindFlag>>> = {
  linkedSettlement: 'mergedLinkedSettlementKind',
  terminalCancel: 'mergedTerminalCancelKind',
  order: 'mergedOrderKind',
}

/**
 * Has to happen before intents are merged: merging keeps only the highest kind, and the flags are
 * what still tells of the others.
 */
export function markMergedOrderKindPresence(facts: LocalFacts, kind: IntentKind): LocalFacts {
  const flag = KIND_FLAGS[kind]
  return flag ? { ...facts, [flag]: true } : facts
}

/**
 * Counts different kinds, not conflicts: three conflicts settled as order give 1, an order and a
 * terminalCancel give 2, a partner gives 0.
 */
export function countMergedOrderKinds(facts: LocalFacts): number {
  return MERGED_ORDER_KIND_FACT_KEYS.filter((flag) => facts[flag]).length
}

/** What only one conflict can know, such as the id of a partner's row, is left out. */
export function mergeLocalFacts(first: LocalFacts, next: LocalFacts): LocalFacts {
  // An empty string or false gives way to the next value: an empty bill number and SO1 give SO1,
  // while of two bill numbers the first stands. A new field that should outlast a merge has to be
  // added here too, or it is lost when a second conflict joins.
  return {
    billNo: first.billNo || next.billNo,
    tenantId: first.tenantId || next.tenantId,
    isLocalCreateCollision: first.isLocalCreateCollision || next.isLocalCreateCollision,
    isAmbiguousCreateCollision: first.isAmbiguousCreateCollision || next.isAmbiguousCreateCollision,
    isRejectedMutation: first.isRejectedMutation || next.isRejectedMutation,
    rejectedOperation: first.rejectedOperation || next.rejectedOperation,
    rejectionCode: first.rejectionCode || next.rejectionCode,
    mergedLinkedSettlementKind: first.mergedLinkedSettlementKind || next.mergedLinkedSettlementKind,
    mergedTerminalCancelKind: first.mergedTerminalCancelKind || next.mergedTerminalCancelKind,
    mergedOrderKind: first.mergedOrderKind || next.mergedOrderKind,
  }
}

export function isRejectedMutationIntent({ localFacts }: Facts): boolean {
  return localFacts.isRejectedMutation === true
}

/**
 * Undefined if none of the intent's conflicts was refused; of several refusals the first one's
 * operation stands.
 */
export function readRejectedOperation({
  localFacts,
}: Facts): RejectedMutationOperation | undefined {
  return localFacts.rejectedOperation
}
