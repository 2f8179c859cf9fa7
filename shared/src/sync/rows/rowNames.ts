/** Which row names which. A name is a table and a key: rows of two tables may have the same id. */

import { groupBy } from '../../records/groupBy'
import { snakeToCamel } from '../../records/keyCase'
import { NAMING_COLUMNS } from '../tables/references'
import { standsAlone } from './documentUnits'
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
  if (table === 'operation_logs') {
    const type = readSyncRecordField(record, 'resource_type', 'resourceType')
    return [`${type}s/${readSyncRecordField(record, 'resource_id', 'resourceId')}`]
  }
  const kind = record.partner_type ?? record.partnerType
  return (COLUMNS.get(table) ?? []).flatMap(({ column, field, named, partnerType }) => {
    const key = record[column] ?? record[field]
    return key && (!partnerType || partnerType === kind) ? `${named}/${key}` : []
  })
}

const COLUMNS = groupBy(
  NAMING_COLUMNS.map((naming) => ({ ...naming, field: snakeToCamel(naming.column) })),
  ({ table }) => table,
)

/** The partner, product or SKU that a row is entered together with. */
export function wholeOf(row: NamedRow): string | undefined {
  const whole = WHOLES[row.table]
  const isOfDocument = /movements|flows/.test(row.table) && !standsAlone(row.record)
  return whole && !isOfDocument ? namesIn(row).find((name) => whole.test(name)) : undefined
}

const WHOLES: Readonly<Record<string, RegExp>> = {
  product_skus: /^products\//,
  product_suppliers: /^products\//,
  product_unit_conversions: /^products\//,
  product_sku_suppliers: /^product_skus\//,
  stock_movements: /^product_skus\//,
  partner_ar_flows: /^(customers|suppliers)\//,
  operation_logs: /./,
}
