/** Commits repairs, each as one batch, inside the sync mutation write that the caller holds. */

import type { Database, Model } from '@nozbe/watermelondb'
import { requireProjectionWriteContext } from '../../../database/projections/engine/writeContext'
import { type DbMutationPlan, prepareDbMutationPlanOps, rollbackPlanHasWork } from './plan'
import { rememberRefetches } from './refetchList'
import { getActiveSyncMutationRun } from './writer'

export async function commitPreparedMutationBatch(
  database: Database,
  operations: readonly Model[],
): Promise<void> {
  const run = getActiveSyncMutationRun(database)
  const widened = run?.projectionInvalidations() ?? []
  await requireProjectionWriteContext(database).commit(operations, widened)
  run?.acknowledgeWidenHints(widened.length)
}

/** All of the plan or nothing: a row that is destroyed and created again is never missing in between. */
export async function applyDbMutationPlan(database: Database, plan: DbMutationPlan): Promise<void> {
  if (!rollbackPlanHasWork(plan)) return
  await rememberRefetches(database, plan)
  await commitPreparedMutationBatch(database, prepareDbMutationPlanOps(plan))
}
