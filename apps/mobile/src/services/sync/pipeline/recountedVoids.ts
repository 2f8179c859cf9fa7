/**
 * A voided stocktake gives its difference back, unless the goods were counted since. When a pull brings such a count, it
 * was compared with books that knew nothing of a void that was not sent yet.
 */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { StockMovement } from '../../../database/models'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import { fetchLiveVersions, latest } from '../../../database/queries/versionedRows'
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
    const destroyRecords = await findRecounted(database, tenantId, returned)
    await applyDbMutationPlan(database, { ...emptyDbMutationPlan(), destroyRecords })
  })
}

async function findRecounted(
  database: Database,
  tenantId: string,
  returned: readonly StockMovement[],
): Promise<readonly StockMovement[]> {
  const skus = returned.map(({ skuBusinessId }) => skuBusinessId)
  const lines = await fetchLiveVersions(
    database,
    'inventory_check_details',
    tenantId,
    'sku_business_id',
    skus,
  )
  const checks = await fetchLiveVersions(
    database,
    'inventory_checks',
    tenantId,
    'bill_no',
    lines.map(({ billNo }) => billNo),
    Q.where('status', Q.notEq('cancelled')),
    // What was counted here since has seen the void.
    Q.where('_status', 'synced'),
  )
  const inForce = new Set(checks.map(({ billNo }) => billNo))
  const linesOf = groupBy(lines, ({ shopId, skuBusinessId }) => `${shopId} ${skuBusinessId}`)
  return returned.filter(({ shopId, skuBusinessId, referenceNo }) => {
    const counts = linesOf.get(`${shopId} ${skuBusinessId}`) ?? []
    const voided = counts.find(({ billNo }) => billNo === referenceNo)
    return counts.some(
      ({ billNo, createdAt }) => voided && createdAt > voided.createdAt && inForce.has(billNo),
    )
  })
}
