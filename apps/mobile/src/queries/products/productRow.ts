import type { Database } from '@nozbe/watermelondb'
import type { Product } from '../../database/models'
import type { FieldsOf } from '../../database/queries/fields'

/** Every read of a product search is for one tenant. */
export interface ProductSearchContext {
  readonly database: Database
  readonly tenantId: string
}

/** What searches read of a product. */
export const PRODUCT_ROW_FIELDS = [
  'id',
  'businessId',
  'code',
  'barcode',
  'pinyin',
  'status',
  'categoryId',
  'retailPrice',
  'costPrice',
  'specMode',
  'images',
  'isPackPrice',
  'createdAt',
] as const satisfies readonly (keyof Product)[]

export type ProductRow = FieldsOf<Product, (typeof PRODUCT_ROW_FIELDS)[number]>
