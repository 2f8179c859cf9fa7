/** Columns by which the server finds rows. Each has an index: without one a push reads whole tables. */

import { isCanonicalNameMergeTable, type SyncTableName } from '@corvane/shared/sync'

export function isLookupColumn(table: string, column: string): boolean {
  const own = isCanonicalNameMergeTable(table) ? 'name' : OWN_COLUMNS[table]
  return column === own || SHARED_COLUMNS.has(column)
}

const SHARED_COLUMNS: ReadonlySet<string> = new Set([
  'bill_no',
  'reference_no',
  'order_bill_no',
  'source_bill_no',
  'business_id',
  'product_business_id',
  'customer_id',
])

const OWN_COLUMNS: Readonly<Record<string, string>> = {
  customers: 'phone',
  suppliers: 'name',
  products: 'code',
  product_sku_suppliers: 'sku_business_id',
  stock_movements: 'sku_business_id',
  partner_ar_flows: 'partner_id',
  partner_wallet_flows: 'partner_id',
  operation_logs: 'resource_id',
  sales_exchanges: 'original_order_id',
  sales_orders: 'original_order_id',
  purchase_orders: 'original_order_id',
} satisfies Partial<Record<SyncTableName, string>>

/** No record has an id as long, and no index takes much more: what is longer is cut. */
export const LONGEST_ID = 500

/** Customers whose phone is stored as somebody typed it. Few, so they have an index of their own. */
export const TYPED_PHONE = "phone <> '' and phone !~ '^1[0-9]{10}$'"
