/** Makes the server's version of a product, SKU or supplier price the one on this device. */

import { keysToSnakePlain, snakeToCamel } from '@corvane/shared/records'
import { readSyncRecordField } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import type { StorableValue } from '../mutations/rawFields'
import type { ConflictRow } from '../orders/conflictRows'
import { readIncomingHeadKey, resolveLocalProductHead } from './heads'
import type { ProductAggregateBinding } from './productBindings'

/** The rows of a product's SKUs and supplier prices, as the server sent them. */
export type ServerHeads = Readonly<Record<ProductAggregateBinding['table'], readonly ConflictRow[]>>

/** What becomes of rows that were changed here and not sent yet. */
export type UnsentEdits = 'replaced' | 'kept'

/** A product may bring along the heads of its SKUs and supplier prices, which are written with it. */
export async function planProductRestoreUpsert(
  database: Database,
  table: string,
  serverRecord: ConflictRow,
  unsentEdits: UnsentEdits = 'replaced',
): Promise<DbMutationPlan> {
  // Heads of parts are looked for on products alone. For a SKU or a supplier price the list stays
  // empty and the record is the one row to plan.
  const parts = table === 'products' ? Object.entries(readServerHeads(serverRecord)) : []
  const rows = [
    [table, serverRecord] as const,
    ...parts.flatMap(([partTable, heads]) => heads.map((head) => [partTable, head] as const)),
  ]
  // Planning only reads, so the rows can be planned side by side. Nothing is stored until the
  // caller applies the merged plan, and one row without an id makes the whole plan fail.
  const plans = await Promise.all(
    rows.map(([ofTable, row]) => planRow(database, ofTable, row, unsentEdits)),
  )
  return mergeDbMutationPlans(...plans)
}

/**
 * Accepts both spellings of the field names. A list that is missing or null becomes an empty one,
 * so a product that came without its parts changes none of them.
 */
export function readServerHeads(product: ConflictRow): ServerHeads {
  return {
    product_skus: readRows(product.skuHeads ?? product.sku_heads),
    product_suppliers: readRows(product.supplierHeads ?? product.supplier_heads),
    product_sku_suppliers: readRows(product.skuSupplierHeads ?? product.sku_supplier_heads),
  }
}

function readRows(list: unknown): readonly ConflictRow[] {
  return Array.isArray(list) ? list : []
}

/**
 * Ends in one of three ways: an empty plan for an edit that is to be kept, an overwrite of the row
 * that is here, or a new row made from the server's.
 */
async function planRow(
  database: Database,
  table: string,
  serverRecord: ConflictRow,
  unsentEdits: UnsentEdits,
): Promise<DbMutationPlan> {
  const id = readSyncRecordField(serverRecord, 'id')
  if (id === '') throw new Error(`[ProductConflict] Missing server record id for ${table}`)
  const known = await findKnownRow(database, table, serverRecord, id)
  // "kept" protects only rows with the status "updated". A local row that was created here and
  // never sent is overwritten even so.
  if (known?.syncStatus === 'updated' && unsentEdits === 'kept') return emptyDbMutationPlan()
  const collection = database.get(table)
  const columns = knownColumns(serverRecord, collection.schema.columns)
  if (known) return planOverwrite(known, columns)
  // The last three fields come after the server's columns, so nothing in the record can replace
  // them. The status "synced" with no changed columns keeps WatermelonDB from taking the new row
  // for unsent work.
  const raw = { ...Object.fromEntries(columns), id, _status: 'synced', _changed: '' }
  return { ...emptyDbMutationPlan(), restoreRaws: [{ collection, raw }] }
}

/** By its business id first: under another row id, a second head would be refused. */
async function findKnownRow(
  database: Database,
  table: string,
  serverRecord: ConflictRow,
  id: string,
): Promise<Model | undefined> {
  // A record without a usable key is looked up by its row id alone, as is one whose key finds
  // nothing here.
  const key = readIncomingHeadKey(serverRecord)
  const head = key && (await resolveLocalProductHead(database, table, key))
  return head ?? findOptionalById(database.get(table), id)
}

type ColumnValue = readonly [column: string, value: StorableValue]

/**
 * Drops what the local schema does not have, and values that a column cannot hold. A product's
 * list of SKU heads falls away here, as a list is not storable, while null stays and empties its
 * column.
 */
function knownColumns(row: ConflictRow, schema: object): readonly ColumnValue[] {
  return Object.entries(keysToSnakePlain(row)).flatMap(([column, value]) =>
    Object.hasOwn(schema, column) && isStorable(value) ? [[column, value] as const] : [],
  )
}

function isStorable(value: unknown): value is StorableValue {
  return value === null || ['string', 'number', 'boolean'].includes(typeof value)
}

/**
 * When a row is overwritten these keep the local values. A row that is new here takes them from
 * the server instead, if they were sent.
 */
const KEPT_COLUMNS: ReadonlySet<string> = new Set(['created_at', 'last_modified'])

/**
 * The row keeps its own row id, even if it was found by business id and the server uses another:
 * in WatermelonDB "id" is not among the schema's columns, so it does not get into the assignments.
 */
function planOverwrite(record: Model, columns: readonly ColumnValue[]): DbMutationPlan {
  const changes = columns.filter(([column]) => !KEPT_COLUMNS.has(column))
  const assignments = Object.fromEntries(
    changes.map(([column, value]) => [snakeToCamel(column), value]),
  )
  return {
    ...emptyDbMutationPlan(),
    fieldUpdates: [{ record, assignments }],
    syncStatusRestores: [{ record }],
  }
}
