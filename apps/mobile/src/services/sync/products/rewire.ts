/** When a merge gives a product or SKU another business id, the rows that name it follow. */

import { snakeToCamel } from '@corvane/shared/records'
import { DOCUMENT_EVENT_SOURCED_DETAIL_TABLES, isLWWTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
  type RecordAssignments,
} from '../mutations/plan'
import { readColumn } from '../orders/keys'
import { IS_UNSYNCED } from '../orders/unsyncedRows'

/** From the business id that goes to the one that stays. */
export type ReplacedIds = ReadonlyMap<string, string>

export interface MergedBusinessIds {
  readonly products: ReplacedIds
  readonly skus: ReplacedIds
}

/** A place that holds a business id. Stock balances are none: they are computed anew from the movements. */
export interface RewireTarget {
  readonly table: string
  readonly fkColumn: string
}

const DOCUMENT_LINES = [...DOCUMENT_EVENT_SOURCED_DETAIL_TABLES]

export const SKU_BUSINESS_ID_REWIRE_TARGETS: readonly RewireTarget[] = targetsOf(
  'sku_business_id',
  'stock_movements',
  ...DOCUMENT_LINES,
  'product_sku_suppliers',
)

/** A product's own parts are not among them: some go with it, others are carried over. */
export const PRODUCT_BUSINESS_ID_REWIRE_TARGETS: readonly RewireTarget[] = [
  ...targetsOf('product_business_id', ...DOCUMENT_LINES, 'product_unit_conversions'),
  // Opening stock names the product that it was entered with.
  ...targetsOf('reference_no', 'stock_movements'),
]

/**
 * Rows that the server has name only ids that it knows, so they stay as they are. Of the others only the
 * reference changes: a line still shows the code, colour and size with which it was entered.
 */
export async function planRewire(
  database: Database,
  targets: readonly RewireTarget[],
  ids: ReplacedIds,
): Promise<DbMutationPlan> {
  const plans = await Promise.all(targets.map((target) => planTarget(database, target, ids)))
  return mergeDbMutationPlans(...plans)
}

async function planTarget(
  database: Database,
  { table, fkColumn }: RewireTarget,
  ids: ReplacedIds,
): Promise<DbMutationPlan> {
  const rows = await fetchInFieldChunks(database, table, fkColumn, [...ids.keys()], [IS_UNSYNCED])
  const updates = rows.map(
    (record): RecordAssignments => ({
      record,
      assignments: { [snakeToCamel(fkColumn)]: ids.get(readColumn(record, fkColumn)) },
    }),
  )
  // Documents and ledgers are never rewritten on the server; new rows travel whole in any case.
  const list = isLWWTable(table) ? 'fieldUpdates' : 'invisibleFieldUpdates'
  return { ...emptyDbMutationPlan(), [list]: updates }
}

function targetsOf(fkColumn: string, ...tables: readonly string[]): readonly RewireTarget[] {
  return tables.map((table) => ({ table, fkColumn }))
}
