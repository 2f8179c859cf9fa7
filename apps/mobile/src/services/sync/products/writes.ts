/** Lets the server's version of a product, SKU or supplier price take the place of this device's. */

import type { Database, Model } from '@nozbe/watermelondb'
import { fetchUnsyncedProductRows } from '../intents/purgePlan'
import { applyDbMutationPlanWithConflictRecording } from '../mutations/commit'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import { fetchUnsyncedRecords } from '../orders/aggregate'
import type { ConflictRow } from '../orders/conflictRows'
import { planProductHeadServerWins, type RepairPhase } from './heads'
import { planProductRestoreUpsert } from './upsert'

interface LocalMember {
  /** "products" stands for the product with all that belongs to it. */
  readonly table: string
  readonly businessId: string
  readonly phase: RepairPhase
}

export interface ServerHeadWrite extends LocalMember {
  /** Null: the server has none, and the local changes are only taken back. */
  readonly serverRecord: ConflictRow | null
  /** For a merge: what follows from one business id to the other. */
  readonly rewiring?: DbMutationPlan | undefined
}

/**
 * To be called in a sync mutation write. All is planned from the same state and stored in one batch: with half
 * of it, unsent sales would name a product that is gone.
 */
export async function syncProductServerHead(
  database: Database,
  { serverRecord, rewiring, ...member }: ServerHeadWrite,
): Promise<void> {
  // A merge is no quarrel about the product that stays: what was changed of it here is yet to be sent.
  const unsentEdits = rewiring ? 'kept' : 'replaced'
  const upsert = serverRecord
    ? await planProductRestoreUpsert(database, member.table, serverRecord, unsentEdits)
    : emptyDbMutationPlan()
  const changes = mergeDbMutationPlans(rewiring ?? emptyDbMutationPlan(), upsert)
  const rollback = await planProductAggregateRollback(database, member, updatedRecords(changes))
  await applyDbMutationPlanWithConflictRecording(database, mergeDbMutationPlans(rollback, changes))
}

/** Takes back what the server doesn't have, but for the rows that live on. */
async function planProductAggregateRollback(
  database: Database,
  { table, businessId, phase }: LocalMember,
  keptRows: ReadonlySet<Model>,
): Promise<DbMutationPlan> {
  const rows =
    table === 'products'
      ? await fetchUnsyncedProductRows(database, businessId)
      : await fetchUnsyncedRecords(database, table, 'business_id', businessId)
  const withdrawn = rows.filter((row) => !keptRows.has(row))
  return planProductHeadServerWins(withdrawn, phase, table)
}

function updatedRecords(plan: DbMutationPlan): ReadonlySet<Model> {
  const updates = [...(plan.fieldUpdates ?? []), ...(plan.invisibleFieldUpdates ?? [])]
  return new Set(updates.map(({ record }) => record))
}
