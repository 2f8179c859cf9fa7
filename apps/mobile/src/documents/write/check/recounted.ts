/**
 * A voided stocktake gives its difference back, unless the same goods were counted since: what there is the newer count
 * says. What is left of the voided one so goes back with the newer, should that be voided too.
 */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from '../../../database/models'
import { fetchByTenantAndFieldChunks, type ListedValues } from '../../../database/queries/chunks'
import { listOutdated, readInForce, readStockCounts } from '../../../database/queries/stockCounts'
import {
  type BillKey,
  fetchLiveVersions,
  listLatestDetailsByBillNo,
} from '../../../database/queries/versionedRows'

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
  const back = await readPiecesBack(database, check, movements)
  const goingBack = new Set([...back.keys()].map(({ skuBusinessId }) => skuBusinessId))
  return movements.map((one) => one.skuBusinessId).filter((sku) => !goingBack.has(sku))
}

/**
 * The pieces that come back with each movement of a stocktake. Those of goods that were counted since are missing. Where
 * it agreed with the books it may take back what an earlier one, voided since, has moved.
 */
export async function readPiecesBack(
  database: Database,
  check: BillKey,
  movements: readonly StockMovement[],
): Promise<ReadonlyMap<StockMovement, number>> {
  const { tenantId, billNo } = check
  const lines = await listLatestDetailsByBillNo(database, 'inventory_check_details', check)
  const goods = new Map([...movements, ...lines].map((row) => [row.skuBusinessId, row]))
  const skus = [...goods.keys()]
  const countsOf = await readStockCounts(database, tenantId, skus)
  const movementsOf = await readMovements(database, tenantId, skus)
  return new Map(
    [...goods.values()].flatMap((row) => {
      const outdated = listOutdated(countsOf(row), billNo)
      const moved = (movementsOf.get(row.skuBusinessId) ?? []).filter(
        ({ shopId }) => shopId === row.shopId,
      )
      const movement = moved.find(({ referenceNo }) => referenceNo === billNo) ?? moved.at(-1)
      if (!movement || outdated.has(billNo)) return []
      const since = moved.filter(({ referenceNo }) => !outdated.has(referenceNo ?? ''))
      return [[movement, safeSubtract(0, safeAdd(...since.map(({ quantity }) => quantity)))]]
    }),
  )
}

/** What stocktakes have moved, and given back when they were voided. */
async function readMovements(
  database: Database,
  tenantId: string,
  skus: ListedValues,
): Promise<ReadonlyMap<string, readonly StockMovement[]>> {
  const ofSkus = [tenantId, 'sku_business_id', skus] as const
  const movements = await fetchByTenantAndFieldChunks(database, 'stock_movements', ...ofSkus, [
    Q.where('reference_type', Q.oneOf(['inventory_check', 'inventory_check_cancellation'])),
    Q.where('is_deleted', false),
  ])
  return groupBy(movements, ({ skuBusinessId }) => skuBusinessId)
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
