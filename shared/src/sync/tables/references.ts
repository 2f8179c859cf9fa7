import type { SyncTableName } from './manifest'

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

/** Rows of a table that lie within each other name theirs by this column. */
export const PARENT_COLUMN = 'parent_id'

/** Ledgers name partners by their id and kind. */
export const PARTNERS = [
  ['customers', 'customer'],
  ['suppliers', 'supplier'],
] as const
