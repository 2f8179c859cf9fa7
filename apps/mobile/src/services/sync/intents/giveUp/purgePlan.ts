/** Takes local changes back: what the server never had goes, what it has becomes its version again. */

import type { Database, Model } from '@nozbe/watermelondb'
import { uniqueBy } from '../../../../database/projections/unique'
import { type DbMutationPlan, mergeDbMutationPlans, planTakingBack } from '../../mutations/plan'
import {
  collectFinanceKeyedSideEffectsForRecords,
  collectLinkedOrderAggregates,
  unsyncedRecordsOf,
} from '../../orders/aggregate'
import {
  collectOrderAggregateKeysFromRecords,
  type OrderAggregateKey,
  orderKeysToMap,
} from '../../orders/keys'
import { planServerWinsRollback } from '../../orders/rollback'
import { fetchUnsyncedRecords } from '../../orders/unsyncedRows'

/**
 * Never half a document: with one of its rows go all others, and the documents that a receipt or payment ties
 * to it. `documents` are taken back as well.
 */
export async function buildPurgeMutationPlan(
  database: Database,
  records: readonly Model[],
  documents: readonly OrderAggregateKey[] = [],
): Promise<DbMutationPlan> {
  const effects = await collectFinanceKeyedSideEffectsForRecords(database, records)
  const rows = uniqueRecords([...records, ...effects])
  const keys = orderKeysToMap([...documents, ...collectOrderAggregateKeysFromRecords(rows)])
  const aggregates = await collectLinkedOrderAggregates(database, keys)
  const covered = new Set(aggregates.flatMap(unsyncedRecordsOf))
  return mergeDbMutationPlans(
    ...aggregates.map(planServerWinsRollback),
    planTakingBack(rows.filter((row) => !covered.has(row))),
  )
}

/**
 * A product with its SKUs, supplier prices, pack and opening stock, as far as the server doesn't have them. The id may
 * be that of any of them.
 */
export async function fetchUnsyncedProductRows(
  database: Database,
  businessId: string,
  tenantId = '',
): Promise<readonly Model[]> {
  const sources = [
    ['products', 'business_id'],
    ...['product_skus', 'product_suppliers', 'product_sku_suppliers'].flatMap((table) => [
      [table, 'business_id'],
      [table, 'product_business_id'],
    ]),
    ['product_unit_conversions', 'product_business_id'],
    ['stock_movements', 'reference_no'],
  ] as const
  const rows = await Promise.all(
    sources.map(([table, column]) =>
      fetchUnsyncedRecords(database, table, column, businessId, tenantId),
    ),
  )
  return uniqueRecords(rows.flat())
}

export function uniqueRecords(records: readonly Model[]): readonly Model[] {
  return uniqueBy(records, ({ table, id }) => `${table}:${id}`)
}
