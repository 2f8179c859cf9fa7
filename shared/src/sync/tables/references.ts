import type { SyncTableName } from './manifest'
import { SYNCED_TABLES } from './syncedTables'

/** Which columns name a row of which table, in whatever table they stand, and by which of its keys. */
export const REFERENCES = [
  ['customer_id', 'customers', 'id'],
  ['supplier_id', 'suppliers', 'id'],
  ['product_business_id', 'products', 'business_id'],
  ['sku_business_id', 'product_skus', 'business_id'],
  ['category_id', 'product_categories', 'id'],
  ['brand_id', 'brands', 'id'],
  ['color_id', 'colors', 'id'],
  ['size_id', 'sizes', 'id'],
  ['member_level_id', 'member_levels', 'id'],
  ['shop_id', 'shops', 'id'],
  ['source_shop_id', 'shops', 'id'],
  ['target_shop_id', 'shops', 'id'],
] as const satisfies readonly (readonly [string, SyncTableName, 'id' | 'business_id'])[]

/** Ledgers name partners by their id and kind. */
export const PARTNERS = [
  ['customers', 'customer'],
  ['suppliers', 'supplier'],
] as const

/** What a return takes back lies in another table; other documents take the place of one of their own. */
const RETURNED: Readonly<Record<string, string>> = {
  sales_exchanges: 'sales_orders',
  purchase_returns: 'purchase_orders',
}

/** All columns by which rows name others: where they stand, and in which table the row is that they name. */
export const NAMING_COLUMNS = Object.entries(SYNCED_TABLES).flatMap(([table, columns]) => {
  const namings = [
    ...REFERENCES.map(([column, named]) => ({ column, named, partnerType: undefined })),
    ...PARTNERS.map(([named, partnerType]) => ({ column: 'partner_id', named, partnerType })),
    { column: 'parent_id', named: table, partnerType: undefined },
    { column: 'original_order_id', named: RETURNED[table] ?? table, partnerType: undefined },
  ]
  return namings.filter(({ column }) => column in columns).map((naming) => ({ table, ...naming }))
})
