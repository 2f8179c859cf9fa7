/**
 * A document was cancelled here and on another device. The server's cancellation stands; this device's goes,
 * with the stock and money that it moved, or everything would come back twice.
 */

import { isTerminalRow, type SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { createLogger } from '../../../log/logger'
import type { IntentOutcome } from '../intents/outcome'
import { applyDbMutationPlan } from '../mutations/commit'
import { isDemotedPredecessor, mergePartialIntentRollbackPartitions } from '../mutations/eventChain'
import { type DbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { planDestroyCreatedCancelSideEffects } from './cancelSideEffects'
import {
  isDocumentTerminalCancelCandidate,
  normalizeDocumentTerminalCancelConflict,
  type OrderConflictCase,
} from './facts'
import { isOrderTable } from './keys'
import { resolveConflicts } from './resolveConflicts'
import { fetchUnsyncedVersions } from './unsyncedRows'

const TAG = '[TerminalCancelAccept]'
const log = createLogger('DocumentTerminalCancel')

/** Conflicts of other kinds are passed over and not counted. */
export function resolveDocumentTerminalCancelConflicts(
  database: Database,
  conflicts: readonly SyncConflict[],
): Promise<IntentOutcome> {
  return resolveConflicts(conflicts.filter(isDocumentTerminalCancelCandidate), {
    findCase: (conflict) => normalizeDocumentTerminalCancelConflict(database, conflict),
    settle: (found) =>
      runSyncMutationWrite(database, async () => {
        const plan = await planTerminalCancelAcceptRollback(database, found)
        await applyDbMutationPlan(database, plan)
      }),
    log,
    subject: 'terminal cancel',
    failureReason: 'terminal_cancel_resolve_failed',
  })
}

export async function planTerminalCancelAcceptRollback(
  database: Database,
  { table, tenantId, billNo }: Pick<OrderConflictCase, 'table' | 'tenantId' | 'billNo'>,
): Promise<DbMutationPlan> {
  if (!isOrderTable(table)) throw new Error(`${TAG} ${table} is not an order table`)
  const bill = { tenantId, billNo }
  const { unsynced, syncedHeads } = await fetchUnsyncedVersions(database, table, bill)
  // Nothing follows a cancellation: every version that it didn't make is one before it.
  const cancelRows = unsynced.filter(({ _raw }) => isTerminalRow(_raw))
  const retired = unsynced.filter((row) => isDemotedPredecessor(row) && !cancelRows.includes(row))
  return mergeDbMutationPlans(
    mergePartialIntentRollbackPartitions(
      [...cancelRows, ...syncedHeads],
      cancelRows.length > 0 ? retired : [],
      `${table}:${billNo}`,
      TAG,
      'restoreAsHistorical',
    ),
    await planDestroyCreatedCancelSideEffects(database, {
      ...bill,
      orderTable: table,
      errorPrefix: TAG,
    }),
  )
}
