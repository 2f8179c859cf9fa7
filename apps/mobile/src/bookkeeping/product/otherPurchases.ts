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

/** Where goods were bought last, beside the purchase. SQLite has 0 and 1 for no and yes. */
interface OtherPurchase {
  readonly price: number
  /** Its price is newer, whenever it was entered. */
  readonly isSince: number
  /** When it was entered there was a newer price, so it has set none. */
  readonly isEnteredLater: number
}

/** By the business ids of products and SKUs. */
export type OtherPurchases = ReadonlyMap<string, OtherPurchase>

/** Of the same goods. A gift says nothing about the price. */
export async function readOtherPurchases(
  database: Database,
  { tenantId, billNo, billDate, supplierId, originalOrderId }: DatedPurchase,
  lines: readonly { readonly productBusinessId: string }[],
): Promise<{ readonly fromAnyone: OtherPurchases; readonly fromSupplier: OtherPurchases }> {
  const place = placeInTimeSql('purchase_orders', 'o')
  const productIds = JSON.stringify(lines.map(({ productBusinessId }) => productBusinessId))
  const oldestFirst = await fetchSqlRows<
    OtherPurchase & {
      readonly productId: string
      readonly skuId: string | null
      readonly isFromSupplier: number
    }
  >(
    database,
    `WITH purchase (bill_no, tenant_id, bill_date, original_order_id, created_at) AS (SELECT ?, ?, ?, ?, ?),
     this (place, enteredAt) AS (
       SELECT ${placeInTimeSql('purchase_orders', 'purchase')},
         (SELECT MAX(created_at) FROM purchase_order_details d
          WHERE d.bill_no = purchase.bill_no AND +d.tenant_id = purchase.tenant_id)
       FROM purchase
     )
     SELECT d.product_business_id AS productId, d.sku_business_id AS skuId, d.unit_price AS price,
       o.supplier_id = ? AS isFromSupplier, ${place} > this.place AS isSince,
       d.created_at > this.enteredAt AS isEnteredLater
     FROM this CROSS JOIN purchase_order_details d CROSS JOIN purchase_orders o ON o.bill_no = d.bill_no
     WHERE d.product_business_id IN (SELECT value FROM json_each(?)) AND d.bill_no != ?
       AND +d.tenant_id = ? AND +d.is_latest = 1 AND +d.is_deleted = 0 AND d.unit_price > 0
       AND o.tenant_id = d.tenant_id AND o.is_latest = 1 AND o.is_deleted = 0
       AND ${businessDocumentStateSql('o')}
     ORDER BY ${place}, d.created_at`,
    [
      billNo,
      tenantId,
      billDate.getTime(),
      originalOrderId ?? '',
      Date.now(),
      supplierId,
      productIds,
      billNo,
      tenantId,
    ],
  )
  const newestOf = (purchases: typeof oldestFirst) =>
    new Map(purchases.flatMap((one) => [[one.productId, one] as const, [one.skuId ?? '', one]]))
  return {
    fromAnyone: newestOf(oldestFirst),
    fromSupplier: newestOf(oldestFirst.filter(({ isFromSupplier }) => isFromSupplier)),
  }
}
