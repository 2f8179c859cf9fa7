/** Lets the server's version of a product, SKU or supplier price take the place of this device's. */

import type { Database, Model } from '@nozbe/watermelondb'
import { fetchUnsyncedProductRows } from '../intents/giveUp/purgePlan'
import {
  type DbMutationPlan,
  mergeDbMutationPlans,
  planTakingBack,
  rewrittenRecords,
} from '../mutations/plan'
import type { ConflictRow } from '../orders/conflictRows'
import { fetchUnsyncedRecords } from '../orders/unsyncedRows'
import { planProductRestoreUpsert } from './upsert'

interface LocalMember {
  /** "products" stands for the product with all that belongs to it. */
  readonly table: string
  readonly businessId: string
}

interface MergedMember extends LocalMember {
  /** The one that stays, under another business id. */
  readonly serverRecord: ConflictRow
  /** What follows from one business id to the other. */
  readonly rewiring: DbMutationPlan
}

interface ChangedMember extends LocalMember {
  /** Null: the server has none, and all that is here is taken back. */
  readonly serverRecord: ConflictRow | null
}

/**
 * To be planned and applied in one write, as one batch: with half of it, unsent sales would name a product that
 * is gone.
 */
export async function planProductMerge(
  database: Database,
  { serverRecord, rewiring, ...member }: MergedMember,
): Promise<DbMutationPlan> {
  // A merge is no quarrel about the product that stays: what was changed of it here is yet to be sent.
  const upsert = await planProductRestoreUpsert(database, member.table, serverRecord, 'kept')
  const changes = mergeDbMutationPlans(rewiring, upsert)
  const rows = await fetchUnsyncedMember(database, member)
  return mergeDbMutationPlans(planTakingBack(without(rows, changes)), changes)
}

/** Another device was faster. New SKUs stay: nobody has changed those, and unsent sales may name them. */
export async function planProductServerHead(
  database: Database,
  { serverRecord, ...member }: ChangedMember,
): Promise<DbMutationPlan> {
  const rows = await fetchUnsyncedMember(database, member)
  if (!serverRecord) return planTakingBack(rows)
  const upsert = await planProductRestoreUpsert(database, member.table, serverRecord, 'replaced')
  const edited = rows.filter(({ syncStatus }) => syncStatus === 'updated')
  return mergeDbMutationPlans(planTakingBack(without(edited, upsert)), upsert)
}

function fetchUnsyncedMember(
  database: Database,
  { table, businessId }: LocalMember,
): Promise<readonly Model[]> {
  return table === 'products'
    ? fetchUnsyncedProductRows(database, businessId)
    : fetchUnsyncedRecords(database, table, 'business_id', businessId)
}

/** Rows that the plan changes live on. */
function without(rows: readonly Model[], plan: DbMutationPlan): readonly Model[] {
  const kept = rewrittenRecords(plan)
  return rows.filter((row) => !kept.has(row))
}
