/**
 * A voided stocktake gives its difference back, unless the goods were counted since. When a pull brings such a count, it
 * was compared with books that knew nothing of a void that was not sent yet.
 */

import { type Database, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import { listOutdated, readStockCounts } from '../../../database/queries/stockCounts'
import { latest } from '../../../database/queries/versionedRows'
import { applyDbMutationPlan } from '../mutations/commit'
import { emptyDbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'

/** After a pull and before the push: what such a void has given back is taken out of it. */
export async function keepCountsSinceUnsentVoids(database: Database): Promise<void> {
  const unsent = [Q.where('status', 'cancelled'), Q.where('_status', 'created')]
  const voids = await latest(database, 'inventory_checks', ...unsent).fetch()
  const [first] = voids
  if (!first) return
  const { tenantId } = first
  const billNos = voids.map(({ billNo }) => billNo)
  await runSyncMutationWrite(database, async () => {
    const returned = await fetchByTenantAndFieldChunks(
      database,
      'stock_movements',
      tenantId,
      'reference_no',
      billNos,
      [
        Q.where('reference_type', 'inventory_check_cancellation'),
        Q.where('_status', 'created'),
        Q.where('is_deleted', false),
      ],
    )
    // What was counted here since has seen the void.
    const isSent = Q.where('_status', 'synced')
    const skus = returned.map(({ skuBusinessId }) => skuBusinessId)
    const countsOf = await readStockCounts(database, tenantId, skus, isSent)
    const destroyRecords = returned.filter((row) => {
      const voided = row.referenceNo ?? ''
      return listOutdated(countsOf(row), voided).has(voided)
    })
    await applyDbMutationPlan(database, { ...emptyDbMutationPlan(), destroyRecords })
  })
}
