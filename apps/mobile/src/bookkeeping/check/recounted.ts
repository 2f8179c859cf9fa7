/**
 * A voided stocktake gives its difference back, unless the same goods were counted since: what there is the newer count
 * says. What is left of the voided one so goes back with the newer, should that be voided too.
 */

import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { readPiecesBack } from '../../database/queries/stockBack'
import { readInForce } from '../../database/queries/stockCounts'
import { type BillKey, fetchLiveVersions } from '../../database/queries/versionedRows'

/** Goods of a stocktake that were counted again since. */
export async function readRecountedSkus(
  database: Database,
  check: BillKey,
): Promise<readonly string[]> {
  const movements = await recordsOf(database, 'stock_movements')
    .query(
      Q.where('tenant_id', check.tenantId),
      Q.where('reference_no', check.billNo),
      Q.where('reference_type', 'inventory_check'),
      Q.where('is_deleted', false),
    )
    .fetch()
  const back = await readPiecesBack(database, check)
  const goingBack = new Set([...back.keys()].map(({ skuBusinessId }) => skuBusinessId))
  return movements.map((one) => one.skuBusinessId).filter((sku) => !goingBack.has(sku))
}

/** Of these products, the SKUs that a stocktake in force has corrected. */
export async function readCorrectedSkus(
  database: Database,
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
  products: readonly { readonly productBusinessId?: string | undefined }[],
): Promise<ReadonlySet<string>> {
  const lines = await fetchLiveVersions(
    database,
    'inventory_check_details',
    tenantId,
    'product_business_id',
    products.map(({ productBusinessId }) => productBusinessId),
    Q.where('shop_id', shopId),
  )
  const inForce = await readInForce(database, tenantId, lines)
  const corrected = lines.filter(({ billNo }) => inForce.has(billNo))
  return new Set(corrected.map(({ skuBusinessId }) => skuBusinessId))
}
