/** Takes back a correction of an opening balance that the server has refused. */

import { OPENING_BALANCE_ADJUSTMENT, OPENING_BALANCE_RESOURCE } from '@corvane/shared/ledger'
import type { RejectedMutationConflict } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import { withdrawWork } from '../discardedWork'
import { emptyDbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'

const log = createLogger('OpeningBalance')

/**
 * The warning is written after the discard has succeeded. If the discard throws, the error goes to
 * the caller and nothing is logged as taken back.
 */
export async function resolveRejectedOpeningBalanceAdjustment(
  database: Database,
  conflict: RejectedMutationConflict,
): Promise<void> {
  await discardOpeningBalanceAdjustment(database, conflict)
  const { table, recordId, code, message } = conflict
  log.warn('Opening balance correction taken back', { table, recordId, code, message })
}

/** The flow and its log entries go together, and only if the server has none of them. */
export async function discardOpeningBalanceAdjustment(
  database: Database,
  conflict: RejectedMutationConflict,
): Promise<void> {
  const id = readAdjustmentId(conflict)
  if (id === '') throw new Error('期初调整冲突缺少记录 ID')
  await runSyncMutationWrite(database, async () => {
    // The flow may be gone already, when the conflict on the other row was handled first. That is
    // no error: the checks on the flow are skipped and any log entries still there are removed.
    const flow = await findOptionalById(recordsOf(database, 'partner_ar_flows'), id)
    if (flow?.syncStatus === 'synced' || (flow && !isAdjustment(flow))) {
      throw new Error('不能撤销已接受的期初调整')
    }
    // Log entries are looked up by the flow's id and not by the conflict's recordId, so the result
    // is the same whichever row the server named.
    const logs = await recordsOf(database, 'operation_logs')
      .query(Q.where('resource_type', OPENING_BALANCE_RESOURCE), Q.where('resource_id', id))
      .fetch()
    // One unsuitable entry stops the whole discard. Tenants can be compared only while the flow is
    // there.
    const isForeign = logs.some(
      ({ syncStatus, tenantId }) => syncStatus === 'synced' || (flow && tenantId !== flow.tenantId),
    )
    if (isForeign) throw new Error('不能撤销已接受或不属于该期初调整的日志')
    // The list may be empty on a second conflict for the same correction; the call then has
    // nothing to destroy.
    const destroyRecords = flow ? [flow, ...logs] : logs
    await withdrawWork(database, { ...emptyDbMutationPlan(), destroyRecords })
  })
}

/**
 * A conflict on the flow carries the id directly. For any other table it comes from the context,
 * or else from the local record, whose key may be in camel or snake case. A log entry 'log' with
 * resourceId 'flow' gives 'flow'. If none is present the result is empty, and the caller refuses
 * it.
 */
function readAdjustmentId(conflict: RejectedMutationConflict): string {
  const { table, recordId, context, localRecord } = conflict
  if (table === 'partner_ar_flows') return recordId
  return String(
    context?.openingBalanceAdjustmentId ??
      localRecord?.resourceId ??
      localRecord?.resource_id ??
      '',
  )
}

function isAdjustment({ referenceType }: { readonly referenceType: string }): boolean {
  return referenceType === OPENING_BALANCE_ADJUSTMENT
}
