/** Where rows name a partner or an entry of a dictionary by its id. */

import { snakeToCamel } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'

interface ReferenceColumn {
  readonly table: string
  readonly column: string
  readonly partnerType?: 'customer' | 'supplier'
}

export interface Reference {
  readonly record: Model
  /** In camelCase. */
  readonly field: string
}

const REFERENCE_COLUMNS: Readonly<Record<string, readonly ReferenceColumn[]>> = {
  customers: [
    ...columnOf('customer_id', 'sales_orders', 'sales_exchanges', 'receipts'),
    ...partnerLedgers('customer'),
  ],
  suppliers: [
    ...columnOf('supplier_id', 'purchase_orders', 'purchase_returns', 'payments'),
    ...columnOf('supplier_id', 'product_suppliers', 'product_sku_suppliers'),
    ...partnerLedgers('supplier'),
  ],
  colors: columnOf('color_id', 'product_skus'),
  sizes: columnOf('size_id', 'product_skus'),
  brands: columnOf('brand_id', 'products'),
  product_categories: [
    ...columnOf('category_id', 'products'),
    ...columnOf('parent_id', 'product_categories'),
  ],
  member_levels: columnOf('member_level_id', 'customers'),
  warehouse_locations: columnOf('parent_id', 'warehouse_locations'),
}

export async function fetchReferences(
  database: Database,
  table: string,
  id: string,
): Promise<readonly Reference[]> {
  const columns = ownValue(REFERENCE_COLUMNS, table) ?? []
  const found = await Promise.all(
    columns.map(async ({ table: source, column, partnerType }) => {
      const ofType = partnerType ? [Q.where('partner_type', partnerType)] : []
      const records = await database
        .get(source)
        .query(Q.where(column, id), ...ofType)
        .fetch()
      return records.map((record) => ({ record, field: snakeToCamel(column) }))
    }),
  )
  return found.flat()
}

function columnOf(column: string, ...tables: readonly string[]): readonly ReferenceColumn[] {
  return tables.map((table) => ({ table, column }))
}

function partnerLedgers(
  partnerType: NonNullable<ReferenceColumn['partnerType']>,
): readonly ReferenceColumn[] {
  return ['partner_ar_flows', 'partner_wallet_flows'].map((table) => ({
    table,
    column: 'partner_id',
    partnerType,
  }))
}
