/** The rows of a pulled batch that belong to one product, found without reading the batch again and again. */

import { ownValue } from '../rows/ownValue'
import {
  groupRecords,
  listBatchRows,
  readSyncRecordField,
  type SyncBatch,
  type SyncRow,
} from '../rows/recordFields'
import { PRODUCT_AGGREGATE_CHILD_TABLE_LIST } from '../tables/tableSets'

type RowsByProduct = Readonly<Record<string, readonly SyncRow[]>>

/** Lives as long as the batch; a batch is not changed once it is read. */
const indexesByBatch = new WeakMap<SyncBatch, Map<string, RowsByProduct>>()

/** A row without the flags is active: partial rows leave them out. */
export function isActiveIncomingSyncRecord(row: SyncRow): boolean {
  return (row.is_deleted ?? row.isDeleted) !== true && (row.is_latest ?? row.isLatest) !== false
}

export function listActiveIncomingProductAggregateRows(
  batch: SyncBatch | null | undefined,
  table: string,
  productBusinessId: string,
): SyncRow[] {
  const product = productBusinessId.trim()
  if (!batch || product === '') return []
  return [...(ownValue(indexTable(batch, table), product) ?? [])]
}

/** Builds the indexes ahead of the rows that need them, and says how much they hold. */
export function ensureIncomingProductAggregateIndexes(batch: SyncBatch | null | undefined): {
  readonly tables: number
  readonly rows: number
} {
  if (!batch) return { tables: 0, rows: 0 }
  const indexes = PRODUCT_AGGREGATE_CHILD_TABLE_LIST.filter((table) => batch[table]).map((table) =>
    indexTable(batch, table),
  )
  const groups = indexes.flatMap((index) => Object.values(index))
  return {
    tables: indexes.length,
    rows: groups.reduce((count, rows) => count + rows.length, 0),
  }
}

/** SKU codes that the batch brings for one product, by SKU; the last row of a SKU counts. */
export function collectIncomingSkuCodeUpdates(
  batch: SyncBatch | null | undefined,
  productBusinessId: string,
): Readonly<Record<string, string>> {
  const codes = listActiveIncomingProductAggregateRows(batch, 'product_skus', productBusinessId)
    .map((row) => [
      readSyncRecordField(row, 'businessId', 'business_id'),
      readSyncRecordField(row, 'sku'),
    ])
    .filter(([skuBusinessId, code]) => skuBusinessId !== '' && code !== '')
  return Object.fromEntries(codes)
}

function indexTable(batch: SyncBatch, table: string): RowsByProduct {
  const indexes = indexesByBatch.get(batch) ?? new Map<string, RowsByProduct>()
  const known = indexes.get(table)
  if (known) return known
  const index = groupRecords(
    listBatchRows(batch, table).filter(isActiveIncomingSyncRecord),
    (row) => readSyncRecordField(row, 'productBusinessId', 'product_business_id'),
  )
  indexesByBatch.set(batch, indexes.set(table, index))
  return index
}
