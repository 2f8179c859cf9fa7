/** Finds where a pulled page contradicts what this device has written and not sent yet. Only reads. */

import { camelToSnake, groupBy } from '@corvane/shared/records'
import {
  areSkusSplitApart,
  detectProductCodeIdentityPullConflict,
  detectProductSkuIdentityPullConflict,
  detectProductSkuSupplierIdentityPullConflict,
  detectSequenceConflict,
  detectUniqueConstraintConflict,
  getUniqueFieldsForTable,
  type IdentityConflict,
  listActiveIncomingProductAggregateRows,
  type SequenceConflict,
  type SyncChanges,
  type SyncConflict,
  type SyncRecord,
  UNIQUE_MERGE_TABLES,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { hasUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { isOrderTable } from '../orders/keys'
import { IS_UNSYNCED } from '../orders/unsyncedRows'

type LocalRow = Model['_raw'] & Readonly<Record<string, unknown>>
type Detect = (pulled: readonly SyncRecord[], local: readonly LocalRow[]) => readonly SyncConflict[]

/** The page's rows go by their column names. */
export async function detectPullConflicts(
  database: Database,
  changes: SyncChanges,
): Promise<readonly SyncConflict[]> {
  // With nothing unsent there is nothing to contradict, and the page needs no query for each
  // table.
  if (!(await hasUnsentChanges(database))) return []
  const conflicts = await Promise.all(
    Object.entries(changes).map(async ([table, { created, updated }]) => {
      const detect = detectorOf(table, changes)
      const pulled = [...created, ...updated]
      if (!detect || pulled.length === 0) return []
      const unsynced = await database.get(table).query(IS_UNSYNCED).fetch()
      // Tables without unique columns, for which `takesUniqueValue` is true throughout, keep all
      // their unsent rows here.
      const local = unsynced.filter(takesUniqueValue)
      // The conflicts get copies because the object layer changes `_raw` in place, and a later
      // write would otherwise alter what they report.
      return local.length === 0 ? [] : detect(pulled, local.map(copyRow))
    }),
  )
  return conflicts.flat()
}

/** What only one product, SKU or supplier price may have. */
const PRODUCT_COLUMNS: Readonly<Record<string, readonly string[]>> = {
  products: ['code'],
  product_skus: ['sku', 'color_id', 'size_id'],
  product_sku_suppliers: ['sku_business_id', 'supplier_id'],
}

/**
 * A customer whose remark was changed here may have handed on the phone number elsewhere. Only who took it here is in
 * anybody's way.
 */
function takesUniqueValue({ table, syncStatus, _raw }: Model): boolean {
  // Unique fields are named in camel case, while `_changed` lists column names, so they are
  // converted before the two are compared.
  const columns = PRODUCT_COLUMNS[table] ?? getUniqueFieldsForTable(table).map(camelToSnake)
  // A row created here brings all of its values with it, so there is no need to look at which
  // columns changed.
  if (columns.length === 0 || syncStatus === 'created') return true
  // Split into names, because a search in the text would find `sku` in `sku_business_id`. A
  // product with `name,code` takes a unique value; one with only `name` does not.
  const changed = _raw._changed.split(',')
  return columns.some((column) => changed.includes(column))
}

/**
 * Returns undefined for a table that has no rule, and its rows are then not even read. Product
 * tables get the whole page as well, since a conflict there also needs rows of other tables.
 */
function detectorOf(table: string, changes: SyncChanges): Detect | undefined {
  if (isOrderTable(table)) return (pulled, local) => detectOrderConflicts(table, pulled, local)
  if (UNIQUE_MERGE_TABLES.includes(table)) {
    return (pulled, local) => detectDuplicates(table, pulled, local)
  }
  return PRODUCT_TABLES.includes(table)
    ? (pulled, local) => detectProductPullConflicts(table, { pulled, local, changes })
    : undefined
}

/** One for each document, on the first version that two devices have written: all later ones build on it. */
function detectOrderConflicts(
  table: string,
  pulled: readonly SyncRecord[],
  local: readonly LocalRow[],
): readonly SequenceConflict[] {
  const pulledByBill = groupBy(pulled, ({ bill_no }) => String(bill_no))
  return [...groupBy(local, ({ bill_no }) => String(bill_no))].flatMap(([billNo, localRecords]) => {
    // Sorted upwards, so that the first conflict found is on the lowest sequence and the last
    // entry is the server's latest. If versions 4, 2 and 3 are pulled and both 3 and 4 conflict,
    // the one on 3 is reported, with 4 as the server's highest. A bill that the page doesn't bring
    // has no versions and yields nothing.
    const versions = [...(pulledByBill.get(billNo) ?? [])].sort(bySequence)
    const serverLatestRecord = versions.at(-1) ?? null
    const [first] = versions.flatMap(
      (incomingRecord) =>
        detectSequenceConflict({
          table,
          entityKey: { field: 'bill_no', value: billNo },
          localRecords,
          incomingRecord,
          serverMaxSequence: Number(serverLatestRecord?.sequence),
          serverLatestRecord,
        }) ?? [],
    )
    return first ?? []
  })
}

/**
 * Compares each pulled row with all local ones and reports at most one conflict for it.
 */
function detectDuplicates(
  table: string,
  pulled: readonly SyncRecord[],
  localRecords: readonly LocalRow[],
): readonly SyncConflict[] {
  const uniqueFields = getUniqueFieldsForTable(table)
  return pulled.flatMap(
    (incomingRecord) =>
      detectUniqueConstraintConflict({ table, localRecords, incomingRecord, uniqueFields }) ?? [],
  )
}

const PRODUCT_TABLES: readonly string[] = ['products', 'product_skus', 'product_sku_suppliers']

interface ProductPull {
  readonly pulled: readonly SyncRecord[]
  readonly local: readonly LocalRow[]
  readonly changes: SyncChanges
}

function detectProductPullConflicts(
  table: string,
  { pulled, local, changes }: ProductPull,
): readonly IdentityConflict[] {
  // Older versions and deleted rows still carry their codes, but they no longer claim them.
  const heads = local.filter(({ is_latest, is_deleted }) => is_latest && !is_deleted)
  return pulled.flatMap((incomingRecord) => {
    if (table === 'product_skus') {
      // Depends on the pulled row, so it is worked out anew for each one and not once for the
      // table.
      const localSkus = heads.filter((local) => !areSkusSplitApart(local, incomingRecord))
      return detectProductSkuIdentityPullConflict({ incomingRecord, localSkus }) ?? []
    }
    if (table === 'product_sku_suppliers') {
      const links = { incomingRecord, localLinks: heads }
      return detectProductSkuSupplierIdentityPullConflict(links) ?? []
    }
    const conflict = detectProductCodeIdentityPullConflict({ incomingRecord, localProducts: heads })
    if (!conflict) return []
    // Only the server's side is widened; the rest of the conflict stays as it was detected.
    return { ...conflict, serverRecord: enrichProductIncomingRecord(changes, incomingRecord) }
  })
}

/** The product that stays keeps its SKUs and supplier prices, so the merge has to know them. */
function enrichProductIncomingRecord(changes: SyncChanges, product: SyncRecord): SyncRecord {
  // Looks in the page itself and not in the database, where these rows are not stored yet. They
  // are found by the product's business id, which its versions share.
  const headsIn = (table: string) =>
    listActiveIncomingProductAggregateRows(changes, table, String(product.business_id))
  return {
    ...product,
    sku_heads: headsIn('product_skus'),
    supplier_heads: headsIn('product_suppliers'),
    sku_supplier_heads: headsIn('product_sku_suppliers'),
  }
}

function copyRow({ _raw }: Model): LocalRow {
  return { ..._raw }
}

/**
 * Column values have no known type here, so both are turned into numbers: compared as text, 10
 * would come before 9.
 */
function bySequence(a: SyncRecord, b: SyncRecord): number {
  return Number(a.sequence) - Number(b.sequence)
}
