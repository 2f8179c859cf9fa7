/** Repairs of documents that were changed, cancelled or paid here and elsewhere. */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { readConflictDocument } from '../../orders/conflictRows'
import { resolveLinkedSettlementConflicts } from '../../orders/linkedSettlement'
import {
  normalizeOrderRenumberCase,
  partitionOrderConflictsByResolver,
} from '../../orders/partition'
import { renumberUnsyncedOrderAggregate } from '../../orders/renumber'
import { resolveDocumentTerminalCancelConflicts } from '../../orders/terminalCancel'
import { findOrderRenumberConflict } from '../decide/decide'
import { rollBackWithoutDraft } from '../giveUp/rollBack'
import { buildConflictKey, type ConflictIntent } from '../group/records'
import { failed, handled, type IntentOutcome, requireFullCoverage } from '../outcome'

/**
 * Cancellations first, then payments, then what is left of this device's changes. A change of a document that
 * was cancelled elsewhere is among the last: the cancellation stands.
 */
export async function settleDocument(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  // One intent may mix cancellations, payments and plain changes, so its conflicts are sorted by
  // the resolver that can settle them.
  const { ok, partition } = await partitionOrderConflictsByResolver(database, intent.conflicts)
  if (!ok) {
    const error = 'composite order resolution could not partition conflicts'
    return failed('composite_partition_incomplete', error)
  }
  // The order of this list is the order in which the steps run.
  const steps: readonly DocumentStep[] = [
    { conflicts: partition.terminalCancel, settle: resolveDocumentTerminalCancelConflicts },
    { conflicts: partition.linkedSettlement, settle: resolveLinkedSettlementConflicts },
    { conflicts: partition.order, settle: discardOrders },
  ]
  const handledKeys: string[] = []
  for (const { conflicts, settle } of steps.filter((step) => step.conflicts.length > 0)) {
    const outcome = await settle(database, conflicts)
    // The keys of earlier steps are dropped here. If the cancellations succeed and a payment
    // fails, the payment's outcome is returned alone and the intent isn't reported as handled.
    if (outcome.status !== 'handled') return outcome
    handledKeys.push(...outcome.handledConflictKeys)
  }
  const complaint = 'composite order resolution left unhandled conflicts'
  // Conflicts that no step has answered for turn the success into a failure. With keys a, b and c
  // and only a and b handled, the error ends in ": c".
  return requireFullCoverage(intent, handled(handledKeys), complaint)
}

/** Two documents have one number; this device's keeps its goods and its money under another. */
export async function renumberOrder(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  const conflict = findOrderRenumberConflict(intent)
  // Without a renumber conflict nothing is read, and both cases end in the same failure below.
  const order = conflict && (await normalizeOrderRenumberCase(database, conflict))
  if (!order) {
    const error = 'order renumber conflict could not be normalized'
    return failed('order_renumber_normalize_failed', error)
  }
  const { table, billNo, tenantId } = order
  await renumberUnsyncedOrderAggregate(database, { orderTable: table, oldBillNo: billNo, tenantId })
  // The order is renumbered once for the whole intent, so all its keys are reported.
  return handled(intent.conflictKeys)
}

interface DocumentStep {
  readonly conflicts: readonly SyncConflict[]
  readonly settle: (
    database: Database,
    conflicts: readonly SyncConflict[],
  ) => Promise<IntentOutcome>
}

/**
 * Goes through the conflicts one by one and stops at the first whose document can't be read.
 * Documents rolled back before that stay so, but none of their keys are reported.
 */
async function discardOrders(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<IntentOutcome> {
  for (const conflict of conflicts) {
    const document = await readConflictDocument(database, conflict)
    if (!document) {
      const error = 'order server-wins conflict could not be normalized'
      return failed('order_accept_server_normalize_failed', error)
    }
    const { table, tenantId, billNo } = document
    // The document is named by its number, not by the conflict's record id.
    await rollBackWithoutDraft(database, {
      table,
      entityType: 'order',
      entityKey: { field: 'bill_no', value: billNo },
      tenantId,
      reason: 'order_server_wins_auto_resolve',
    })
  }
  // Built the same way as the keys of the intent, or the coverage check in settleDocument would
  // miss them.
  return handled(conflicts.map(buildConflictKey))
}
