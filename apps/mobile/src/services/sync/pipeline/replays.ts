/**
 * The server leaves out what repeats something that it knows. Such rows go here too; the server's own come with the
 * next pull.
 */

import { type RowIdsByTable, readSyncRecordField, type SyncReplay } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import { applyDbMutationPlan } from '../mutations/commit'
import { planAppendOnlyOrphanConvergence } from '../mutations/eventChain'
import { type DbMutationPlan, emptyDbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { planTerminalCancelAcceptRollback } from '../orders/terminalCancel'
import { convergeDuplicateFinancialReverseReplays } from './reverseDedup'

const log = createLogger('IdempotentReplays')

/** Answers rows that went, beside those that the server names: they can't be marked as sent. */
export async function convergeIdempotentReplays(
  database: Database,
  replays: readonly SyncReplay[],
): Promise<RowIdsByTable> {
  for (const replay of replays) {
    await runSyncMutationWrite(database, async () => {
      await applyDbMutationPlan(database, await planRemoval(database, replay))
    })
  }
  if (replays.length > 0) log.info('[DEDUP] Settled what the server left out', { replays })
  return convergeDuplicateFinancialReverseReplays(database, replays)
}

/** A settlement whose order version is missing stays unsent: the next pull counts it anew. */
async function planRemoval(database: Database, replay: SyncReplay): Promise<DbMutationPlan> {
  if (replay.reason === 'duplicate_terminal_cancel') return planCancel(database, replay)
  if (replay.reason === 'duplicate_settlement_allocation') return planDouble(database, replay)
  return emptyDbMutationPlan()
}

/** The document was cancelled on another device first. */
async function planCancel(
  database: Database,
  { table, skippedRecordId, entityKey }: SyncReplay,
): Promise<DbMutationPlan> {
  const skipped = await findOptionalById(database.get(table), skippedRecordId)
  if (!skipped) return emptyDbMutationPlan()
  const tenantId = readSyncRecordField({ ...skipped._raw }, 'tenant_id')
  const billNo = entityKey?.value ?? readSyncRecordField({ ...skipped._raw }, 'bill_no')
  return planTerminalCancelAcceptRollback(database, { table, tenantId, billNo })
}

async function planDouble(
  database: Database,
  { table, skippedRecordId, canonicalRecordId }: SyncReplay,
): Promise<DbMutationPlan> {
  if (skippedRecordId === canonicalRecordId) return emptyDbMutationPlan()
  const skipped = await findOptionalById(database.get(table), skippedRecordId)
  const doubles = skipped ? [skipped] : []
  return planAppendOnlyOrphanConvergence(
    doubles,
    `${table}:duplicate`,
    '[SettlementAllocationDedup]',
  )
}
