/** One row for each product, SKU and supplier price, where a pull without indexes has left several. */

import { groupBy, snakeToCamel } from '@corvane/shared/records'
import { PRODUCT_AGGREGATE_TABLE_LIST } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import { applyDbMutationPlan } from '../mutations/commit'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
  type RecordAssignments,
} from '../mutations/plan'
import { pickProductHeadWinner, productHeadGroupKeyOf } from '../products/heads'
import { ownColumnsOf } from './ownColumns'

/** Not stopped by the end of the run that it belongs to: the indexes must come back. */
export function dedupeProductHeads(database: Database): Promise<void> {
  return writeWithProjections(database, 'one row for each product', async () => {
    // Tables are read and planned side by side, and nothing is written until all plans are there.
    const plans = PRODUCT_AGGREGATE_TABLE_LIST.map(async (table) =>
      planLocalProductHeadDedupe(await fetchDoubledHeads(database, table)),
    )
    const plan = mergeDbMutationPlans(...(await Promise.all(plans)))
    await applyDbMutationPlan(database, plan)
  })
}

/** Rows of one table. */
export function planLocalProductHeadDedupe(rows: readonly Model[]): DbMutationPlan {
  // Callers may pass rows that have no double: a group of one yields no plan and is left as it is.
  const groups = [...groupBy(rows, productHeadGroupKeyOf).values()]
  return mergeDbMutationPlans(...groups.filter((group) => group.length > 1).map(planGroup))
}

function planGroup(rows: readonly Model[]): DbMutationPlan {
  // A deletion that the server knows of ends the whole group, unsent edits included. One made only
  // here doesn't count, since its row isn't synced.
  const isGone = rows.some((row) => row.syncStatus === 'synced' && row._getRaw('is_deleted'))
  if (isGone) return { ...emptyDbMutationPlan(), destroyRecords: rows }
  const winner = pickProductHeadWinner(rows)
  const losers = rows.filter((row) => row !== winner)
  // A synced loser holds nothing unsent and is dropped without handing anything over.
  const edits = losers.filter(({ syncStatus }) => syncStatus !== 'synced')
  return {
    ...emptyDbMutationPlan(),
    destroyRecords: losers,
    fieldUpdates: edits.map((loser) => handOver(loser, winner)),
  }
}

/**
 * Assignments go by property name, so the column retail_price is handed over as retailPrice. Only
 * the loser's own columns are passed on; the winner keeps its values in the others.
 */
function handOver(loser: Model, record: Model): RecordAssignments {
  const columns = Object.entries(ownColumnsOf(loser))
  const assignments = Object.fromEntries(
    columns.map(([column, value]) => [snakeToCamel(column), value]),
  )
  return { record, assignments }
}

function fetchDoubledHeads(database: Database, table: string): Promise<readonly Model[]> {
  // This condition serves both the search for doubles and the final selection, so a row that
  // wasn't counted isn't fetched either. Raw SQL gets no automatic filter for rows deleted on this
  // device, hence the one on _status. A null business_id fails the comparison and drops out like
  // an empty one.
  const heads = `from "${table}" where "is_latest" = 1 and "business_id" != '' and "_status" != 'deleted'`
  // The numbers stand for the two selected columns. The same business_id in two tenants forms two
  // groups and is no double.
  const doubled = `select "tenant_id", "business_id" ${heads} group by 1, 2 having count(*) > 1`
  const sql = `select * ${heads} and ("tenant_id", "business_id") in (${doubled})`
  return database.get(table).query(Q.unsafeSqlQuery(sql)).fetch()
}
