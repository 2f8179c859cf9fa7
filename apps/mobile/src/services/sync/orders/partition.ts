/** Sorts a document's conflicts by the way in which they are settled. */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import {
  type ConflictDocument,
  readConflictDocument,
  readLocalEventType,
  readLocalSequence,
} from './conflictRows'
import { findSpecialOrderKind, isOrderEntityConflict } from './facts'

/**
 * Each conflict lands in exactly one of these lists, and each list keeps the order in which the
 * conflicts came in.
 */
export interface OrderConflictPartition {
  readonly linkedSettlement: readonly SyncConflict[]
  readonly terminalCancel: readonly SyncConflict[]
  readonly order: readonly SyncConflict[]
  readonly unclassified: readonly SyncConflict[]
}

/**
 * The partition comes along even when ok is false, so a caller can still settle what was sorted
 * and tell which conflicts were not.
 */
export type OrderConflictPartitionResult =
  | { readonly ok: true; readonly partition: OrderConflictPartition }
  | {
      readonly ok: false
      readonly partition: OrderConflictPartition
      readonly reason: 'unclassified_conflicts'
    }

/**
 * An empty list answers ok with four empty lists. A lookup that rejects makes the whole call
 * reject, without a partial partition.
 */
export async function partitionOrderConflictsByResolver(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<OrderConflictPartitionResult> {
  const buckets: (keyof OrderConflictPartition)[] = []
  // Awaited one by one, so that buckets[index] belongs to conflicts[index]; the filter below
  // relies on that match.
  for (const conflict of conflicts) buckets.push(await findResolver(database, conflict))
  const conflictsFor = (bucket: keyof OrderConflictPartition) =>
    conflicts.filter((_, index) => buckets[index] === bucket)
  const partition = {
    linkedSettlement: conflictsFor('linkedSettlement'),
    terminalCancel: conflictsFor('terminalCancel'),
    order: conflictsFor('order'),
    unclassified: conflictsFor('unclassified'),
  }
  return partition.unclassified.length === 0
    ? { ok: true, partition }
    : { ok: false, partition, reason: 'unclassified_conflicts' }
}

/** Whether taking back this device's version of the document settles the conflict. */
export function isOrderDiscardCandidate(conflict: SyncConflict): boolean {
  // The set stands further down as a const. That works because it is read when the function is
  // called, after the module has loaded.
  return isOrderEntityConflict(conflict, ORDER_DISCARD_CONFLICT_TYPES)
}

const ORDER_DISCARD_CONFLICT_TYPES: ReadonlySet<string> = new Set([
  'sequence_conflict',
  'causality_conflict',
  'orphan_conflict',
  'identity_conflict',
  'rejected_mutation',
])

/** Nothing when it isn't a new document that clashes: a change of a known one can't go on under another number. */
export async function normalizeOrderRenumberCase(
  database: Database,
  conflict: SyncConflict,
): Promise<ConflictDocument | undefined> {
  const document = await readConflictDocument(database, conflict)
  // Without a local row there is nothing to renumber, whatever the type of the conflict.
  const local = document?.record?._raw
  if (!local) return undefined
  // Both must hold: a sequence_conflict on a local 'created' row with sequence 2 answers
  // undefined. The other conflict types skip this test and get their document back.
  const isCreation = readLocalEventType(local) === 'created' && readLocalSequence(local) === 1
  return conflict.type === 'sequence_conflict' && !isCreation ? undefined : document
}

async function findResolver(
  database: Database,
  conflict: SyncConflict,
): Promise<keyof OrderConflictPartition> {
  const kind = await findSpecialOrderKind(database, conflict)
  // The special kind goes first: a sequence_conflict for which one is found goes to that list and
  // not to 'order', though its type is in the set above.
  return kind ?? (isOrderDiscardCandidate(conflict) ? 'order' : 'unclassified')
}
