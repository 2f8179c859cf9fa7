/**
 * A voided stocktake gives its difference back, unless the same goods were counted since: what there is the newer count
 * says. What is left of the voided one so goes back with the newer, should that be voided too.
 */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from '../../../database/models'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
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

interface Count {
  readonly billNo: string
  readonly countedAt: number
  /** Pieces that it has brought into the books, less what went back when it was voided. */
  readonly difference: number
  readonly isVoided: boolean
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
  const [shopId = ''] = [...movements, ...lines].map((row) => row.shopId)
  const skus = [...movements, ...lines].map(({ skuBusinessId }) => skuBusinessId)
  const found = await readCounts(database, { tenantId, shopId }, skus)
  return new Map(
    [...found.values()].flatMap(({ counts, moved }) => {
      const pieces = takeBack(counts, billNo)
      const movement = moved.find(({ referenceNo }) => referenceNo === billNo) ?? moved.at(-1)
      return pieces === undefined || !movement ? [] : [[movement, pieces] as const]
    }),
  )
}

/** Of these products, the SKUs that a stocktake in force has corrected. */
export async function readCorrectedSkus(
  database: Database,
  { tenantId, shopId }: ShopKey,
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
  const voided = await readVoided(database, tenantId, lines)
  const inForce = lines.filter(({ billNo }) => !voided.has(billNo))
  return new Set(inForce.map(({ skuBusinessId }) => skuBusinessId))
}

async function readVoided(
  database: Database,
  tenantId: string,
  rows: readonly { readonly billNo: string }[],
): Promise<ReadonlySet<string>> {
  const billNos = rows.map(({ billNo }) => billNo)
  const isVoided = Q.where('status', 'cancelled')
  const ofBills = [tenantId, 'bill_no', billNos, isVoided] as const
  const headers = await fetchLiveVersions(database, 'inventory_checks', ...ofBills)
  return new Set(headers.map(({ billNo }) => billNo))
}

interface ShopKey {
  readonly tenantId: string
  readonly shopId: string
}

interface CountsOfSku {
  readonly counts: readonly Count[]
  readonly moved: readonly StockMovement[]
}

async function readCounts(
  database: Database,
  { tenantId, shopId }: ShopKey,
  skus: readonly string[],
): Promise<ReadonlyMap<string, CountsOfSku>> {
  const ofSkus = [tenantId, 'sku_business_id', skus] as const
  const isInShop = Q.where('shop_id', shopId)
  const [movements, lines] = await Promise.all([
    fetchByTenantAndFieldChunks(database, 'stock_movements', ...ofSkus, [
      isInShop,
      Q.where('reference_type', Q.oneOf(['inventory_check', 'inventory_check_cancellation'])),
      Q.where('is_deleted', false),
    ]),
    fetchLiveVersions(database, 'inventory_check_details', ...ofSkus, isInShop),
  ])
  const rows = [
    ...movements.map((row) => ({ row, billNo: row.referenceNo ?? '', difference: row.quantity })),
    // Of a count that agreed with the books there is nothing else.
    ...lines.map((row) => ({ row, billNo: row.billNo, difference: 0 })),
  ]
  const voided = await readVoided(database, tenantId, rows)
  const movementsOf = groupBy(movements, ({ skuBusinessId }) => skuBusinessId)
  const rowsOf = groupBy(rows, ({ row }) => row.skuBusinessId)
  return new Map(
    [...rowsOf].map(([sku, ofSku]) => {
      const counts = [...groupBy(ofSku, ({ billNo }) => billNo)].map(([billNo, ofBill]) => ({
        billNo,
        countedAt: Math.min(...ofBill.map(({ row }) => row.createdAt.getTime())),
        difference: safeAdd(...ofBill.map(({ difference }) => difference)),
        isVoided: voided.has(billNo),
      }))
      return [sku, { counts, moved: movementsOf.get(sku) ?? [] }]
    }),
  )
}

function takeBack(counts: readonly Count[], billNo: string): number | undefined {
  const own = counts.find((count) => count.billNo === billNo)
  const inForce = counts.filter((count) => !count.isVoided && count !== own)
  const lastCounted = Math.max(0, ...inForce.map(({ countedAt }) => countedAt))
  if (!own || lastCounted > own.countedAt) return undefined
  const since = counts.filter(({ countedAt }) => countedAt > lastCounted)
  return safeSubtract(0, safeAdd(...since.map(({ difference }) => difference)))
}
