/**
 * Money was counted towards a document here, while another device changed it. Only the document goes back to
 * the server's version; the settlements stay, and are counted anew once that version is here.
 */

import { getDetailTablesForHeader, type SyncConflict } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { createLogger } from '../../../log/logger'
import { describeWithdrawal } from '../describeWithdrawal'
import { rememberDiscardedWork } from '../discardedWork'
import type { IntentOutcome } from '../intents/outcome'
import { applyDbMutationPlan } from '../mutations/commit'
import {
  groupRowsByChainKey,
  mergePartialIntentRollbackPartitions,
  partitionPartialIntentRows,
  planServerWinsDiscardRows,
} from '../mutations/eventChain'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { planDestroyCreatedCancelSideEffects } from './cancelSideEffects'
import { readLocalEventType } from './conflictRows'
import { detectLinkedSettlementConflictCase, type OrderConflictCase } from './facts'
import { readColumn } from './keys'
import { resolveConflicts } from './resolveConflicts'
import { fetchActiveUnsyncedLedgerRows } from './unsyncedLedger'
import { fetchUnsyncedVersions } from './unsyncedRows'

const TAG = '[LinkedSettlementRollback]'
const log = createLogger('LinkedSettlement')

/**
 * Detection runs outside the write; the plan is then built from rows read inside it, so it doesn't
 * rest on what `findCase` saw earlier.
 */
export function resolveLinkedSettlementConflicts(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<IntentOutcome> {
  return resolveConflicts(conflicts, {
    findCase: (conflict) => detectLinkedSettlementConflictCase(database, conflict),
    settle: (found) =>
      runSyncMutationWrite(database, async () => {
        const plan = await planLinkedSettlementRollback(database, found)
        await applyDbMutationPlan(database, plan)
      }),
    log,
    subject: 'linked settlement',
    failureReason: 'linked_settlement_resolve_failed',
  })
}

/**
 * Enough to find all versions of the document, so the record named by the conflict isn't needed
 * here.
 */
type SettledOrder = Pick<OrderConflictCase, 'table' | 'tenantId' | 'billNo'>

async function planLinkedSettlementRollback(
  database: Database,
  order: SettledOrder,
): Promise<DbMutationPlan> {
  const { table, tenantId, billNo } = order
  // The settlements are read only to learn which versions they account for; they aren't handed to
  // the discard.
  const [{ unsynced, syncedHeads }, settlements] = await Promise.all([
    fetchUnsyncedVersions(database, table, order),
    fetchActiveUnsyncedLedgerRows(database, { tenantId, orderTable: table, orderBillNo: billNo }),
  ])
  // Without unsent versions there is nothing to take back, and the write changes nothing.
  if (unsynced.length === 0) return emptyDbMutationPlan()
  // Synced heads go in along with the unsent versions, as the document has to fall back on one of
  // them.
  const header = planServerWinsDiscardRows([...unsynced, ...syncedHeads], `${table}:${billNo}`, TAG)
  // Not by its sequence: a voiding may have taken the place of a payment that was taken back before.
  const settled = new Set(settlements.map(({ orderEventId }) => orderEventId))
  // Asks whether each new version came from a settlement that is still unsent. With a payment as
  // event A and a voiding as event B, the settlements name only A: the payment alone gives true,
  // both together give false. Versions that aren't new don't count, so if there are no new ones
  // the answer is true as well.
  const isOnlySettled = unsynced
    .filter(({ syncStatus }) => syncStatus === 'created')
    .every((version) => settled.has(readColumn(version, 'event_id')))
  if (isOnlySettled) return header
  // Noted before the caller applies the plan, while the rows to be withdrawn are still in place. A
  // rollback of payments alone has returned above and leaves no note.
  await rememberDiscardedWork(database, await describeWithdrawal(database, header))
  // The three parts are merged into one plan, so that the header, the side effects of a voiding
  // and the lines are applied together.
  return mergeDbMutationPlans(
    header,
    await planDestroyCreatedCancelSideEffects(database, {
      orderTable: table,
      tenantId,
      billNo,
      errorPrefix: TAG,
    }),
    await planLineRollback(database, order),
  )
}

/** Each changed line gets its version before the change back. */
async function planLineRollback(database: Database, order: SettledOrder): Promise<DbMutationPlan> {
  const plans = getDetailTablesForHeader(order.table).map(async ({ detailTable }) => {
    // Lines carry the tenant and bill number of their document, so the same order finds them in
    // each detail table.
    const { unsynced, syncedHeads } = await fetchUnsyncedVersions(database, detailTable, order)
    // Each line has its own chain of versions; mixed together, a change of one line could be taken
    // for the successor of another.
    const lines = groupRowsByChainKey([...unsynced, ...syncedHeads], 'line_business_id')
    const label = `${order.table}:${detailTable}`
    return [...lines.values()].map((versions) => {
      const { rejectedTailRows, demotedPredecessorRows } = partitionPartialIntentRows(
        versions,
        isLineChange,
      )
      return mergePartialIntentRollbackPartitions(
        rejectedTailRows,
        demotedPredecessorRows,
        label,
        TAG,
      )
    })
  })
  // Each table gives a list of plans, one for each line, hence the flattening before the merge.
  return mergeDbMutationPlans(...(await Promise.all(plans)).flat())
}

/**
 * A line first written with the document has the event "created" and isn't a change, even if
 * unsent. A "modified" line that is already synced isn't one to take back either.
 */
function isLineChange(line: Model): boolean {
  const eventType = readLocalEventType(line._raw)
  return line.syncStatus === 'created' && (eventType === 'modified' || eventType === 'cancelled')
}
