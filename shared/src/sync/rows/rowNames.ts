/** Which row names which. A name is a table and a key: rows of two tables may have the same id. */

import { snakeToCamel } from '../../records/keyCase'
import { PARENT_COLUMN, REFERENCES } from '../tables/references'
import { standsAlone } from './documentUnits'
import { ownValue } from './ownValue'
import { readSyncRecordField, type SyncRow } from './recordFields'

interface NamedRow {
  readonly table: string
  readonly record: SyncRow
}

/** Under which others refer to a row. */
export function namesOf({ table, record }: NamedRow): readonly string[] {
  const keys = [record.id, record.business_id ?? record.businessId]
  return keys.flatMap((key) => (key ? `${table}/${key}` : []))
}

/** The rows that it refers to. */
export function namesIn({ table, record }: NamedRow): readonly string[] {
  return COLUMNS.flatMap((column) => nameBy(column, table, record) ?? [])
}

/** The partner, product or SKU that a row is entered together with. */
export function wholeOf({ table, record }: NamedRow): string | undefined {
  const column = ownValue(WHOLE_COLUMNS, table)
  const isOfDocument = OPENING_TABLES.has(table) && !standsAlone(record)
  return column && !isOfDocument ? nameBy(column, table, record) : undefined
}

const WHOLE_COLUMNS: Readonly<Record<string, string>> = {
  product_skus: 'product_business_id',
  product_suppliers: 'product_business_id',
  product_unit_conversions: 'product_business_id',
  product_sku_suppliers: 'sku_business_id',
  stock_movements: 'sku_business_id',
  partner_ar_flows: 'partner_id',
  operation_logs: 'resource_id',
}
const OPENING_TABLES: ReadonlySet<string> = new Set(['stock_movements', 'partner_ar_flows'])

function nameBy(column: string, table: string, record: SyncRow): string | undefined {
  const key = record[column] ?? record[FIELDS.get(column) ?? '']
  return key ? `${NAMED_TABLES[column]?.(table, record)}/${key}` : undefined
}

/** Where the row is that a column names. */
const NAMED_TABLES: Readonly<Record<string, (table: string, record: SyncRow) => string>> = {
  ...Object.fromEntries(REFERENCES.map(([column, named]) => [column, () => named])),
  [PARENT_COLUMN]: (table) => table,
  original_order_id: (table) => ownValue(RETURNED, table) ?? table,
  partner_id: (_, record) => `${readSyncRecordField(record, 'partner_type', 'partnerType')}s`,
  resource_id: (_, record) => `${readSyncRecordField(record, 'resource_type', 'resourceType')}s`,
}
const RETURNED = { sales_exchanges: 'sales_orders', purchase_returns: 'purchase_orders' }
const COLUMNS = Object.keys(NAMED_TABLES)
const FIELDS = new Map(COLUMNS.map((column) => [column, snakeToCamel(column)]))
