/** Gives up the local rows of one intent for the server's, where its ordinary repair can't settle it. */

import { isOpeningFigure } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { normalizeError } from '../../../../database/normalizeError'
import { findOptionalById } from '../../../../database/queries/versionedRows'
import { withdrawWork } from '../../discardedWork'
import { runSyncMutationWrite } from '../../mutations/writer'
import { fetchUnsyncedRecords } from '../../orders/unsyncedRows'
import { repairAccountably } from '../accountable'
import type { ConflictIntent, DirtyScope } from '../group/records'
import type { CleanupStatus, IntentOutcome } from '../outcome'
import { buildPurgeMutationPlan } from './purgePlan'
import { rollBackWithoutDraft } from './rollBack'

/**
 * A variant changes the names under which a cleanup is recorded, not which rows are given up;
 * those follow from the intent's `dirtyScope` alone.
 */
export interface CleanupVariant {
  readonly rollbackReason: string
  readonly cleanupStatusApplied: CleanupStatus
  readonly cleanupStatusFailed: CleanupStatus
}

/** The intent can't be settled in any other way. */
export const FATAL_SCOPED_SERVER_WINS: CleanupVariant = {
  rollbackReason: 'fatal_conflict_cleanup',
  cleanupStatusApplied: 'fatalCleanupApplied',
  cleanupStatusFailed: 'fatalCleanupFailed',
}

/** Its repair did not work, and it keeps the device from synchronising. */
export const BLOCKING_SCOPED_SERVER_WINS: CleanupVariant = {
  rollbackReason: 'blocking_conflict_cleanup',
  cleanupStatusApplied: 'blockingCleanupApplied',
  cleanupStatusFailed: 'blockingCleanupFailed',
}

/** Never throws. */
export async function applyScopedServerWins(
  database: Database,
  intent: ConflictIntent,
  variant: CleanupVariant,
): Promise<IntentOutcome> {
  const { aggregateKey, dirtyScope } = intent
  try {
    // Has to finish before the outcome is built, as that one reports all the intent's conflicts as
    // handled.
    await giveUpLocalRows(database, dirtyScope, variant.rollbackReason)
    const cleanupStatus = variant.cleanupStatusApplied
    return {
      status: 'cleanupApplied',
      handledConflictKeys: intent.conflictKeys,
      errors: [],
      audit: [{ aggregateKey, dirtyScope, cleanupStatus }],
      cleanupStatus,
      resolutionPass: 'intentCleanup',
    }
  } catch (error) {
    const cleanupStatus = variant.cleanupStatusFailed
    // No conflict counts as handled here, so the intent stays open for whoever called. The audit
    // names the aggregate but leaves out the scope, since nothing says how far the cleanup got.
    return {
      status: 'cleanupFailed',
      handledConflictKeys: [],
      errors: [normalizeError(error).message],
      audit: [{ aggregateKey, cleanupStatus }],
      cleanupStatus,
      resolutionPass: 'intentCleanup',
    }
  }
}

/**
 * Gives one outcome for each intent, in the order of the intents. A cleanup that fails comes back
 * as an outcome too, so the ones after it still get their turn.
 */
export async function applyScopedServerWinsForIntents(
  database: Database,
  intents: readonly ConflictIntent[],
  variant: CleanupVariant,
): Promise<readonly IntentOutcome[]> {
  const outcomes: IntentOutcome[] = []
  for (const intent of intents) {
    // Handed over as a function and not yet started, so that `repairAccountably` can do its own
    // work around the repair. Awaiting each one lets the next intent see what the one before has
    // removed.
    const repair = () => applyScopedServerWins(database, intent, variant)
    outcomes.push(await repairAccountably(database, intent, variant.rollbackReason, repair))
  }
  return outcomes
}

async function giveUpLocalRows(
  database: Database,
  scope: DirtyScope,
  reason: string,
): Promise<void> {
  const { kind, table } = scope
  // These rows have no document or business key to go by, only their local id, and the reason
  // isn't passed on for them. Leaving early also narrows the scope to the kinds that have a
  // `tenantId`.
  if (kind === 'lww') return giveUpRow(database, table, scope.localId)
  const { tenantId } = scope
  // Whatever is neither `lww` nor `product` is treated as a document and found by its `billNo`; a
  // product is found by its business id.
  await rollBackWithoutDraft(
    database,
    kind === 'product'
      ? {
          table,
          entityType: 'product',
          entityKey: { field: 'business_id', value: scope.localBusinessId },
          tenantId,
          reason,
        }
      : {
          table,
          entityType: 'order',
          entityKey: { field: 'bill_no', value: scope.billNo },
          tenantId,
          reason,
        },
  )
}

/** A row that is gone went with its document, for another of the conflicts. */
function giveUpRow(database: Database, table: string, id: string): Promise<void> {
  // Looking up, planning and withdrawing share one write, so that the plan is carried out on the
  // rows it was made from.
  return runSyncMutationWrite(database, async () => {
    const record = await findOptionalById(database.get(table), id)
    // A missing row gives an empty list and not an error, and the intent still counts as cleaned
    // up.
    const rows = record ? [record, ...(await fetchFirstDebt(database, record))] : []
    await withdrawWork(database, await buildPurgeMutationPlan(database, rows))
  })
}

/** What a new customer or supplier was entered with: the balances would keep it, though nobody owes it. */
async function fetchFirstDebt(database: Database, partner: Model): Promise<readonly Model[]> {
  // A partner the server already has keeps its flows, even if it was edited here: only its own row
  // is taken back. For one created here, with an opening figure and two other unsent flows, this
  // returns just the opening figure.
  if (partner.syncStatus !== 'created') return []
  const flows = await fetchUnsyncedRecords(database, 'partner_ar_flows', 'partner_id', partner.id)
  return flows.filter(({ table, _raw }) => isOpeningFigure(table, _raw))
}
