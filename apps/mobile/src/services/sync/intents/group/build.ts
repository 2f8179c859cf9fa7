/** Groups the conflicts of a pull or a push by what has to be put right together. Only reads. */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { buildOrderConflictFacts, classifyOrderIntentKind } from '../../orders/facts'
import { markMergedOrderKindPresence, mergeLocalFacts } from './facts'
import {
  buildSingleConflictIntent,
  type ConflictIntent,
  type DirtyScope,
  type IntentKind,
} from './records'
import { buildRejectedMutationIntent } from './refusals'

/** In the order in which partners, products and documents are first named. */
export async function buildPendingIntentsAsync(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<readonly ConflictIntent[]> {
  // Setting a key that a Map already has keeps its place, so conflicts of SO1, SO2 and SO1 again
  // give two intents, SO1 first.
  const intents = new Map<string, ConflictIntent>()
  for (const conflict of conflicts) {
    const intent = await buildIntent(database, conflict)
    const earlier = intents.get(intent.aggregateKey)
    intents.set(intent.aggregateKey, earlier ? mergeIntents(earlier, intent) : intent)
  }
  return [...intents.values()]
}

async function buildIntent(database: Database, conflict: SyncConflict): Promise<ConflictIntent> {
  // This has to come first: a refusal can also carry the entity type product, and the branch below
  // would leave out its code and operation.
  if (conflict.type === 'rejected_mutation') return buildRejectedMutationIntent(database, conflict)
  if (conflict.type === 'unique_constraint_merge' || conflict.entityType === 'product') {
    return buildSingleConflictIntent(conflict)
  }
  const kind = await classifyOrderIntentKind(database, conflict)
  const facts = await buildOrderConflictFacts(database, conflict)
  // Without facts all four fields are undefined. The local facts built here replace those of the
  // single intent, but the bill number is still found in dirtyScope.
  const { billNo, tenantId, isLocalCreateCollision, isAmbiguousCreateCollision } = facts ?? {}
  const localFacts = { billNo, tenantId, isLocalCreateCollision, isAmbiguousCreateCollision }
  return {
    ...buildSingleConflictIntent(conflict, kind),
    localFacts: markMergedOrderKindPresence(localFacts, kind),
    serverFacts: { isServerTerminalCancel: facts?.isServerTerminalCancel },
  }
}

/** The earlier intent keeps its place and what it knows of the server. */
function mergeIntents(earlier: ConflictIntent, next: ConflictIntent): ConflictIntent {
  // On a tie the earlier kind stays. An order joined by a terminalCancel becomes terminalCancel,
  // and a later plain order does not turn it back.
  const kind = KIND_RANKS[next.kind] > KIND_RANKS[earlier.kind] ? next.kind : earlier.kind
  return {
    ...earlier,
    kind,
    dirtyScope: scopeOfKind(earlier.dirtyScope, kind),
    localFacts: mergeLocalFacts(earlier.localFacts, next.localFacts),
    conflictKeys: [...earlier.conflictKeys, ...next.conflictKeys],
    conflicts: [...earlier.conflicts, ...next.conflicts],
  }
}

/**
 * The zeros do not compete with the documents: keys start with lww, product or orderBill, so these
 * families do not meet in one intent.
 */
const KIND_RANKS: Readonly<Record<IntentKind, number>> = {
  linkedSettlement: 3,
  terminalCancel: 2,
  order: 1,
  product: 0,
  lww: 0,
}

/**
 * Keeps the scope's kind equal to the intent's after a merge. Partner and product scopes have no
 * bill number to go with a document kind and are returned as they are.
 */
function scopeOfKind(scope: DirtyScope, kind: IntentKind): DirtyScope {
  if (scope.kind === 'lww' || scope.kind === 'product') return scope
  return kind === 'lww' || kind === 'product' ? scope : { ...scope, kind }
}
