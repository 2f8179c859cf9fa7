/**
 * A voided stocktake gives its difference back, unless the same goods were counted since: what there is the newer count
 * says. What is left of the voided one so goes back with the newer, should that be voided too.
 */

import { safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from '../../../database/models'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import { type BillKey, fetchLiveVersions } from '../../../database/queries/versionedRows'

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
  return movements.filter((movement) => !back.has(movement)).map((one) => one.skuBusinessId)
}

interface Count {
  readonly billNo: string
  readonly countedAt: number
  /** Pieces that it has brought into the books, less what went back when it was voided. */
  readonly difference: number
  readonly isVoided: boolean
}

/** The pieces that come back with each movement of a stocktake. Those of goods that were counted since are missing. */
export async function readPiecesBack(
  database: Database,
  check: BillKey,
  movements: readonly StockMovement[],
): Promise<ReadonlyMap<StockMovement, number>> {
  const { tenantId, billNo } = check
  const skus = movements.map(({ skuBusinessId }) => skuBusinessId)
  const rows = await fetchByTenantAndFieldChunks(
    database,
    'stock_movements',
    tenantId,
    'sku_business_id',
    skus,
    [
      Q.where('shop_id', movements[0]?.shopId ?? ''),
      Q.where('reference_type', Q.oneOf(['inventory_check', 'inventory_check_cancellation'])),
      Q.where('is_deleted', false),
    ],
  )
  const billNos = rows.map(({ referenceNo }) => referenceNo)
  const headers = await fetchLiveVersions(
    database,
    'inventory_checks',
    tenantId,
    'bill_no',
    billNos,
    Q.where('status', 'cancelled'),
  )
  const voided = new Set(headers.map((header) => header.billNo))
  const countsOf = groupBy(rows, ({ skuBusinessId }) => skuBusinessId)
  return new Map(
    movements.flatMap((movement) => {
      const counts = listCounts(countsOf.get(movement.skuBusinessId) ?? [], voided)
      const pieces = takeBack(counts, billNo)
      return pieces === undefined ? [] : [[movement, pieces] as const]
    }),
  )
}

function listCounts(
  movements: readonly StockMovement[],
  voided: ReadonlySet<string>,
): readonly Count[] {
  return [...groupBy(movements, ({ referenceNo }) => referenceNo ?? '')].map(([billNo, rows]) => ({
    billNo,
    countedAt: Math.min(...rows.map(({ createdAt }) => createdAt.getTime())),
    difference: safeAdd(...rows.map(({ quantity }) => quantity)),
    isVoided: voided.has(billNo),
  }))
}

function takeBack(counts: readonly Count[], billNo: string): number | undefined {
  const own = counts.find((count) => count.billNo === billNo)
  const inForce = counts.filter((count) => !count.isVoided && count !== own)
  const lastCounted = Math.max(0, ...inForce.map(({ countedAt }) => countedAt))
  if (!own || lastCounted > own.countedAt) return undefined
  const since = counts.filter(({ countedAt }) => countedAt > lastCounted)
  return safeSubtract(0, safeAdd(...since.map(({ difference }) => difference)))
}
