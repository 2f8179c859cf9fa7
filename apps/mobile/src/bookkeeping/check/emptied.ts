import type { Database } from '@nozbe/watermelondb'
import {
  type BillKey,
  fetchLiveVersions,
  listLatestDetailsByBillNo,
} from '../../database/queries/versionedRows'

/** A stocktake that found nothing of goods that are removed by now, as removing them writes one: no list has them. */
export async function hasEmptiedRemoved(database: Database, check: BillKey): Promise<boolean> {
  const lines = await listLatestDetailsByBillNo(database, 'inventory_check_details', check)
  if (lines.length === 0 || lines.some(({ actualQuantity }) => actualQuantity !== 0)) return false
  const skus = lines.map(({ skuBusinessId }) => skuBusinessId)
  const { tenantId } = check
  const there = await fetchLiveVersions(database, 'product_skus', tenantId, 'business_id', skus)
  return there.length === 0
}
