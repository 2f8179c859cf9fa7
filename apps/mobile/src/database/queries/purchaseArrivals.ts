import { type Database, Q } from '@nozbe/watermelondb'
import type { PurchaseOrderDetail } from '../models'
import { fetchByTenantAndFieldChunks, type ListedValues } from './chunks'
import { readEffectiveRowsByField } from './effectiveRows'

export interface PurchaseArrivals {
  /** The line with which each SKU was last bought, by SKU business id. */
  readonly latestBySku: Readonly<Record<string, PurchaseOrderDetail>>
  /** By bill number, cancelled purchases left out. */
  readonly billDates: Readonly<Record<string, Date>>
}

export async function readLatestPurchaseArrivals(
  database: Database,
  tenantId: string,
  skuBusinessIds: ListedValues,
): Promise<PurchaseArrivals> {
  const lines = await fetchByTenantAndFieldChunks(
    database,
    'purchase_order_details',
    tenantId,
    'sku_business_id',
    skuBusinessIds,
    [Q.where('is_deleted', false)],
  )
  const orders = await readEffectiveRowsByField(database, {
    table: 'purchase_orders',
    tenantId,
    field: 'bill_no',
    values: lines.map((line) => line.billNo),
  })
  const billDates = new Map(orders.map((order) => [order.billNo, order.billDate]))
  const arrived = lines.filter((line) => billDates.has(line.billNo))
  return { latestBySku: newestBySku(arrived), billDates: Object.fromEntries(billDates) }
}

function newestBySku(
  lines: readonly PurchaseOrderDetail[],
): Readonly<Record<string, PurchaseOrderDetail>> {
  const newest = new Map<string, PurchaseOrderDetail>()
  for (const line of lines) {
    const { skuBusinessId } = line
    if (!skuBusinessId) continue
    const known = newest.get(skuBusinessId)
    if (!known || line.createdAt > known.createdAt) newest.set(skuBusinessId, line)
  }
  return Object.fromEntries(newest)
}
