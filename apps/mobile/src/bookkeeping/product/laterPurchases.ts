/*
 * Answers from the stored purchases which prices are newer than those of a given purchase. One
 * query collects the goods bought later, from anyone and from the same supplier; the other finds
 * prices of purchases entered afterwards. Both skip the purchase itself, deleted or outdated rows
 * and lines with a price of 0.
 */
import { businessDocumentStateSql } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import type { BillKey } from '../../database/queries/versionedRows'
import { placeInTimeSql } from '../../queries/documents/placeInTime'

export interface DatedPurchase extends BillKey {
  readonly billDate: Date
  readonly supplierId: string
  /** The voided purchase in whose place it stands. */
  readonly originalOrderId?: string | null | undefined
}

interface BoughtLine {
  readonly productId: string
  readonly skuId: string | null
}

/** By business ids. */
export interface BoughtGoods {
  readonly products: ReadonlySet<string>
  readonly skus: ReadonlySet<string | null>
}

/** What was bought after a purchase: its prices are newer, whenever it was entered. A gift says nothing about the price. */
export async function readBoughtSince(
  database: Database,
  { tenantId, billNo, billDate, supplierId, originalOrderId }: DatedPurchase,
): Promise<{ readonly fromAnyone: BoughtGoods; readonly fromSupplier: BoughtGoods }> {
  const place = placeInTimeSql('purchase_orders', 'o')
  // The first part picks the earlier of the given date and the place of the replaced purchase:
  // with 200 and 100, a purchase at 150 counts as later. If there is no replaced purchase, the
  // date stands alone. CROSS JOIN makes SQLite keep the written join order, and the unary plus
  // keeps it from choosing an index on that column.
  const paid = await fetchSqlRows<BoughtLine & { readonly isFromSupplier: number }>(
    database,
    `WITH this (place) AS (
       SELECT MIN(place) FROM (SELECT ? AS place
         UNION ALL SELECT ${place} FROM purchase_orders o WHERE o.id = ?)
     )
     SELECT d.product_business_id AS productId, d.sku_business_id AS skuId,
       o.supplier_id = ? AS isFromSupplier
     FROM this CROSS JOIN purchase_orders o
       CROSS JOIN purchase_order_details d ON d.bill_no = o.bill_no
     WHERE o.tenant_id = ? AND o.is_latest = 1 AND o.is_deleted = 0 AND o.bill_no != ?
       AND o.bill_date > this.place AND ${place} > this.place AND ${businessDocumentStateSql('o')}
       AND +d.tenant_id = o.tenant_id AND +d.is_latest = 1 AND +d.is_deleted = 0
       AND d.unit_price > 0`,
    [billDate.getTime(), originalOrderId ?? '', supplierId, tenantId, billNo],
  )
  return {
    fromAnyone: goodsOf(paid),
    fromSupplier: goodsOf(paid.filter(({ isFromSupplier }) => isFromSupplier)),
  }
}

/**
 * What the goods of a purchase cost in the newest of the others, by business id. Only where that was entered after it,
 * and so has set no price: otherwise the prices before are known.
 */
export async function readLatePrices(
  database: Database,
  { tenantId, billNo }: BillKey,
): Promise<ReadonlyMap<string | null, number>> {
  // A line is late if it was created after the last line of this purchase for the same product.
  // The rows must come oldest first, because the loop below lets later ones overwrite earlier
  // ones.
  const lines = await fetchSqlRows<
    BoughtLine & { readonly price: number; readonly isLate: number }
  >(
    database,
    `SELECT d.product_business_id AS productId, d.sku_business_id AS skuId, d.unit_price AS price,
       d.created_at > own.createdAt AS isLate
     FROM (SELECT product_business_id AS productId, MAX(created_at) AS createdAt
         FROM purchase_order_details WHERE tenant_id = ? AND bill_no = ? GROUP BY 1) own
       CROSS JOIN purchase_order_details d ON d.product_business_id = own.productId
       CROSS JOIN purchase_orders o ON o.bill_no = d.bill_no
     WHERE +d.tenant_id = ? AND +d.is_latest = 1 AND +d.is_deleted = 0 AND d.unit_price > 0
       AND o.tenant_id = d.tenant_id AND o.is_latest = 1 AND o.is_deleted = 0 AND o.bill_no != ?
       AND ${businessDocumentStateSql('o')}
     ORDER BY ${placeInTimeSql('purchase_orders', 'o')}, d.created_at`,
    [tenantId, billNo, tenantId, billNo],
  )
  const newest = new Map<string | null, (typeof lines)[number]>()
  // Products and SKUs share one map, so a price can be looked up by either id.
  for (const line of lines) newest.set(line.productId, line).set(line.skuId, line)
  // Lateness is judged on the newest line alone. If 9 was entered late but the newest line, at 12,
  // was not, the id is left out; if 12 is late, it gives 12.
  return new Map([...newest].flatMap(([id, { isLate, price }]) => (isLate ? [[id, price]] : [])))
}

function goodsOf(lines: readonly BoughtLine[]): BoughtGoods {
  return {
    products: new Set(lines.map(({ productId }) => productId)),
    skus: new Set(lines.map(({ skuId }) => skuId)),
  }
}
