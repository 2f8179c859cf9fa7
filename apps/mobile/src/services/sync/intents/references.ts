/** Where rows name a partner or an entry of a dictionary by its id. */

import { snakeToCamel } from '@corvane/shared/records'
import { ownValue, SYNCED_TABLES } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'

interface ReferenceColumn {
  readonly table: string
  readonly column: string
  readonly partnerType?: 'customer' | 'supplier' | undefined
}

export interface Reference {
  readonly record: Model
  /** In camelCase. */
  readonly field: string
}

const REFERENCE_COLUMNS: Readonly<Record<string, readonly ReferenceColumn[]>> = {
  customers: [...everywhere('customer_id'), ...everywhere('partner_id', 'customer')],
  suppliers: [...everywhere('supplier_id'), ...everywhere('partner_id', 'supplier')],
  colors: everywhere('color_id'),
  sizes: everywhere('size_id'),
  brands: everywhere('brand_id'),
  product_categories: [
    ...everywhere('category_id'),
    { table: 'product_categories', column: 'parent_id' },
  ],
  member_levels: everywhere('member_level_id'),
  warehouse_locations: [{ table: 'warehouse_locations', column: 'parent_id' }],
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

/** In every shared table that has the column: a row that is left out would name somebody who is gone. */
function everywhere(
  column: string,
  partnerType?: ReferenceColumn['partnerType'],
): readonly ReferenceColumn[] {
  return Object.entries(SYNCED_TABLES)
    .filter(([, columns]) => column in columns)
    .map(([table]) => ({ table, column, partnerType }))
}
