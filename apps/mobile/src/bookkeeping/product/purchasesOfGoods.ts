import { businessDocumentStateSql } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import type { BillKey } from '../../database/queries/versionedRows'
import { placeInTimeSql } from '../../queries/documents/placeInTime'

export interface DatedPurchase extends BillKey {
  readonly billDate: Date
  /** The voided purchase in whose place it stands. */
  readonly originalOrderId?: string | null | undefined
}

/** Goods on a purchase. */
export interface Bought {
  readonly purchaseId: string
  readonly supplierId: string
  readonly price: number
  /** By how much its price is newer than that of the purchase in question, whenever it was entered. */
  readonly newer: number
  readonly enteredAt: number
  /** 0 while it stands. */
  readonly voidedAt: number
  /** It is the purchase in question. SQLite has 0 and 1 for no and yes. */
  readonly isVoidedNow: number
}

/** By the business ids of products and SKUs, in the order in which their prices count. */
export type Purchases = ReadonlyMap<string, readonly Bought[]>

/** Of the same goods. A gift says nothing about the price. */
export async function readPurchases(
  database: Database,
  { tenantId, billNo, billDate, originalOrderId }: DatedPurchase,
  lines: readonly { readonly productBusinessId: string }[],
): Promise<Purchases> {
  const productIds = JSON.stringify(lines.map(({ productBusinessId }) => productBusinessId))
  const bought = await fetchSqlRows<
    Bought & { readonly productId: string; readonly skuId: string | null }
  >(
    database,
    // A purchase looks for its place once, not for each line: with 200 styles that took 6 s.
    `WITH this (bill_no, tenant_id, bill_date, original_order_id, created_at) AS (SELECT ?, ?, ?, ?, ?),
     line AS MATERIALIZED (
       SELECT bill_no, order_id AS purchaseId, product_business_id AS productId,
         sku_business_id AS skuId, unit_price AS price, created_at AS enteredAt
       FROM purchase_order_details
       WHERE product_business_id IN (SELECT value FROM json_each(?)) AND +tenant_id = ?
         AND +is_latest = 1 AND +is_deleted = 0 AND unit_price > 0
     ),
     purchase AS MATERIALIZED (
       SELECT o.bill_no, o.supplier_id AS supplierId, o.bill_no = this.bill_no AS isVoidedNow,
         ${placeInTimeSql('purchase_orders', 'o')} - ${placeInTimeSql('purchase_orders', 'this')} AS newer,
         CASE WHEN o.bill_no = this.bill_no THEN this.created_at
           WHEN NOT (${businessDocumentStateSql('o')}) THEN COALESCE(o.cancelled_at, o.created_at) ELSE 0
         END AS voidedAt
       FROM this CROSS JOIN purchase_orders o
       WHERE o.bill_no IN (SELECT bill_no FROM line) AND +o.tenant_id = this.tenant_id
         AND +o.is_latest = 1 AND +o.is_deleted = 0
     )
     SELECT * FROM line JOIN purchase USING (bill_no) ORDER BY newer, enteredAt`,
    [billNo, tenantId, billDate.getTime(), originalOrderId ?? '', Date.now(), productIds, tenantId],
  )
  const ofProducts = new Map(bought.map((one) => [one.purchaseId + one.productId, one]))
  return new Map([
    ...groupBy([...ofProducts.values()], ({ productId }) => productId),
    ...groupBy(bought, ({ skuId }) => skuId ?? ''),
  ])
}

export function isStanding({ voidedAt }: Bought): boolean {
  return voidedAt === 0
}

/** The price that counts, if that purchase was entered later than the other one. */
export function paidSince(
  purchases: readonly Bought[] = [],
  { enteredAt }: Bought,
): number | undefined {
  const last = purchases.filter(isStanding).at(-1)
  return last && last.enteredAt > enteredAt ? last.price : undefined
}

/** Since the purchase in question, if no other one is named. */
export function isBoughtSince(
  purchases: readonly Bought[] = [],
  { newer }: Pick<Bought, 'newer'> = { newer: 0 },
): boolean {
  return purchases.some((one) => isStanding(one) && one.newer > newer)
}
