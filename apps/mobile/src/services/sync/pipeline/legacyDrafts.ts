/** Settles what earlier versions of the application kept for the user to decide about: the server's version stands. */

import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type Draft, recordsOf } from '../../../database/models'
import { createLogger } from '../../../log/logger'
import { buildPurgeMutationPlan } from '../intents/giveUp/purgePlan'
import { applyDbMutationPlan } from '../mutations/commit'
import { emptyDbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { LINKED_SETTLEMENT_INTENT_DRAFT_TYPE } from '../orders/facts'
import { fetchUnsyncedRecords } from '../orders/unsyncedRows'

const log = createLogger('LegacyConflictDraftDrain')

/**
 * A draft takes back the rows that it names, and no other unsent work. One that can't be settled must not keep
 * the device from synchronising: it stays for the next time.
 */
export async function drainLegacyConflictDrafts(database: Database): Promise<void> {
  for (const draft of await fetchConflictDrafts(database)) {
    const { type, conflictTable, billNo } = draft
    try {
      const takenBack = await settleDraft(database, draft)
      log.warn('Settled a legacy conflict draft', { type, conflictTable, billNo, takenBack })
    } catch (error) {
      log.error('Failed to settle a legacy conflict draft', { type, conflictTable, billNo, error })
    }
  }
}

function fetchConflictDrafts(database: Database): Promise<readonly Draft[]> {
  const isRetired = Q.where('type', LINKED_SETTLEMENT_INTENT_DRAFT_TYPE)
  const isPending = Q.where('conflict_status', 'pending')
  return recordsOf(database, 'drafts').query(Q.or(isRetired, isPending)).fetch()
}

function settleDraft(database: Database, draft: Draft): Promise<number> {
  return runSyncMutationWrite(database, async () => {
    const rows = await fetchNamedRows(database, draft)
    const plan = mergeDbMutationPlans(await buildPurgeMutationPlan(database, rows), {
      ...emptyDbMutationPlan(),
      destroyRecords: [draft],
    })
    await applyDbMutationPlan(database, plan)
    return rows.length
  })
}

/** Money that was counted towards an order is counted anew after every pull, whatever such a draft says. */
async function fetchNamedRows(database: Database, draft: Draft): Promise<readonly Model[]> {
  const { type, conflictTable, headerRecordId, billNo } = draft
  const isSettlement = [type, conflictTable].includes(LINKED_SETTLEMENT_INTENT_DRAFT_TYPE)
  if (isSettlement || !conflictTable) return []
  if (headerRecordId) return fetchUnsyncedRecords(database, conflictTable, 'id', headerRecordId)
  return billNo ? fetchUnsyncedRecords(database, conflictTable, 'bill_no', billNo) : []
}
