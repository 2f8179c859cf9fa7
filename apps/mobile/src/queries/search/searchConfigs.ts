/** What of each kind of record a text search looks at, and in which order it lists them. */

import type { TableName } from '../../database/schema/tables'

export interface SearchConfig {
  /**
   * Typed as a table of the schema, so a misspelt table doesn't compile. The column names below
   * are plain strings and get no such check.
   */
  readonly tableName: TableName
  /** The table keeps older versions of its rows. */
  readonly latestOnly: boolean
  readonly textFields: readonly string[]
  readonly pinyinFallbackField?: string | undefined
  /**
   * One column only: for rows that are equal in it, such as two tags with the same sort_order,
   * nothing here says which comes first.
   */
  readonly defaultSort: { readonly field: string; readonly order: 'asc' | 'desc' }
  /** Further columns that a list shows. */
  readonly observedFields?: readonly string[] | undefined
}

/**
 * Taken from the keys of the constant, so a new entry there widens this type by itself.
 */
export type SearchEntity = keyof typeof SEARCH_CONFIGS

/**
 * "satisfies" checks each entry and still keeps its literal types; a plain Record annotation would
 * turn SearchEntity into any string. An entry without a pinyin column has no such key in its type,
 * so code that treats all entries alike has to read them as SearchConfig.
 */
export const SEARCH_CONFIGS = {
  products: {
    tableName: 'products',
    latestOnly: true,
    textFields: ['code'],
    pinyinFallbackField: 'pinyin',
    defaultSort: { field: 'last_modified', order: 'desc' },
  },
  product_skus: {
    tableName: 'product_skus',
    latestOnly: true,
    textFields: ['sku', 'barcode'],
    defaultSort: { field: 'sku', order: 'asc' },
  },
  product_suppliers: {
    tableName: 'product_suppliers',
    latestOnly: true,
    textFields: ['supplier_product_code'],
    defaultSort: { field: 'last_modified', order: 'desc' },
  },
  customers: {
    tableName: 'customers',
    latestOnly: false,
    textFields: ['name', 'mobile', 'phone'],
    pinyinFallbackField: 'pinyin',
    defaultSort: { field: 'created_at', order: 'desc' },
    observedFields: ['tags'],
  },
  suppliers: {
    tableName: 'suppliers',
    latestOnly: false,
    textFields: ['name', 'phone'],
    pinyinFallbackField: 'pinyin',
    defaultSort: { field: 'last_modified', order: 'desc' },
    observedFields: ['contact', 'mobile'],
  },
  customer_tags: {
    tableName: 'customer_tags',
    latestOnly: false,
    textFields: ['name'],
    defaultSort: { field: 'sort_order', order: 'asc' },
    observedFields: ['color'],
  },
} as const satisfies Readonly<Record<string, SearchConfig>>
