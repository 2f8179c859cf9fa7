/**
 * Cuts what a device has gathered without a network, so that nobody waits long for the server meanwhile. What stands or
 * falls together stays together, and what is new travels with the first row that names it.
 */

import { OPENING_BALANCE_ADJUSTMENT } from '../../ledger/balances/openingBalance'
import type { SyncChanges, SyncRecord, SyncTableChanges } from '../protocol/protocol'
import { isLWWTable } from '../protocol/syncConfig'
import { isCanonicalNameMergeTable } from '../tables/tableSets'
import { groupDocumentUnits, standsAlone, type UnitRow } from './documentUnits'
import { ownValue } from './ownValue'
import { isMarkedDeleted, readSyncRecordField } from './recordFields'
import type { RowIdsByTable } from './rowIds'

/** In bytes, what the server takes in one push: a stocktake of 10,000 SKUs, also when their names are long. */
export const PUSH_LIMIT = 20 * 1024 * 1024
/** So few rows are never too much. */
const FEW_ROWS = 1_000

/** Everything in one push that has to travel together. */
export function listParcels(changes: SyncChanges): readonly (readonly UnitRow[])[] {
  return [...packParcels(listRows(changes))]
}

/** False when something has to travel together and is more than the server takes. */
export function canBeSent(changes: SyncChanges): boolean {
  const rows = listRows(changes)
  if (rows.length <= FEW_ROWS) return true
  for (const parcel of packParcels(rows)) {
    if (parcel.length > FEW_ROWS && countBytes(changesOf(parcel)) > PUSH_LIMIT) return false
  }
  return true
}

function countBytes(changes: SyncChanges): number {
  return new TextEncoder().encode(JSON.stringify(changes)).length
}

/** A server that was put back to a backup may lack a customer who was only changed here. */
type UnstoredIds = Readonly<Record<'heldIds' | 'missingIds', RowIdsByTable>>

/**
 * What names a row that the server has not taken and doesn't have is not sent at all: it waits until that is settled.
 * Gives back what was left out.
 */
export async function sendInParts(
  changes: SyncChanges,
  /** In one part; a single document may have more. */
  mostRows: number,
  send: (part: SyncChanges) => Promise<UnstoredIds>,
): Promise<SyncChanges> {
  const rows = listRows(changes)
  if (rows.length <= mostRows) {
    await send(changes)
    return {}
  }
  const heldNames = new Set<string>()
  const hold = (row: SentRow) => {
    for (const name of namesOf(row)) heldNames.add(name)
  }
  const waits = (row: SentRow) => namesIn(row).some((name) => heldNames.has(name))
  const left: SentRow[] = []
  let part: SentRow[] = []
  const sendPart = async () => {
    const { heldIds, missingIds } = await send(changesOf(part))
    const isMissing = ({ table, id, kind }: SentRow) =>
      ownValue(kind === 'created' ? heldIds : missingIds, table)?.includes(id)
    part.filter(isMissing).forEach(hold)
    part = []
  }
  for (const parcel of packParcels(rows)) {
    // A large document goes alone: should it be refused for its size, nothing else is.
    if (part.length > 0 && part.length + parcel.length > mostRows) await sendPart()
    if (heldNames.size > 0 && parcel.some(waits)) {
      parcel.forEach(hold)
      left.push(...parcel)
    } else part.push(...parcel)
  }
  if (part.length > 0) await sendPart()
  return changesOf(left)
}

interface SentRow extends UnitRow {
  readonly kind: 'created' | 'updated' | 'deleted'
  readonly record: SyncRecord
}

function listRows(changes: SyncChanges): readonly SentRow[] {
  return Object.entries(changes).flatMap(([table, { created, updated, deleted }]) => [
    ...deleted.map((id) => ({ table, id, kind: 'deleted' as const, record: { id } })),
    ...updated.map((record) => ({ table, id: record.id, kind: 'updated' as const, record })),
    ...created.map((record) => ({ table, id: record.id, kind: 'created' as const, record })),
  ])
}

function changesOf(rows: readonly SentRow[]): SyncChanges {
  const tables = new Map<string, SyncTableChanges>()
  for (const { table, kind, id, record } of rows) {
    const changes = tables.get(table) ?? { created: [], updated: [], deleted: [] }
    tables.set(table, changes)
    if (kind === 'deleted') changes.deleted.push(id)
    else changes[kind].push(record)
  }
  return Object.fromEntries(tables)
}

/** One by one: the server would stand still while it packs a large push. */
function* packParcels(rows: readonly SentRow[]): Generator<readonly SentRow[]> {
  const isThing = ({ table }: SentRow) => isLWWTable(table)
  const things = rows.filter(isThing)
  const byName = new Map(things.flatMap((row) => namesOf(row).map((name) => [name, row])))
  const partsOf = groupByOwner(rows)
  // Two colours may have swapped their names.
  const renamed = new Set(
    rows.filter(({ table, kind }) => kind === 'updated' && isCanonicalNameMergeTable(table)),
  )
  const units = groupDocumentUnits(rows.filter((row) => !isThing(row)))
  const unitsOfRemoved = groupByRemoved(things, units)
  const packed = new Set<SentRow>()

  /** The rows with all that they name and with which they were entered, as far as that isn't packed yet. */
  function pack(unit: readonly SentRow[]): readonly SentRow[] {
    const parcel: SentRow[] = []
    const add = (row: SentRow | undefined) => {
      if (!row || packed.has(row)) return
      packed.add(row)
      parcel.push(row)
    }
    unit.forEach(add)
    for (const row of parcel) {
      for (const name of namesIn(row)) add(byName.get(name))
      if (renamed.has(row)) renamed.forEach(add)
      if (!isThing(row)) continue
      for (const name of namesOf(row)) {
        partsOf.get(name)?.forEach(add)
        unitsOfRemoved.get(name)?.forEach(add)
      }
    }
    return parcel
  }

  // A correction names the opening entries that were there before it.
  const corrects = (unit: readonly SentRow[]) =>
    unit.some(
      ({ record }) =>
        readSyncRecordField(record, 'referenceType', 'reference_type') ===
        OPENING_BALANCE_ADJUSTMENT,
    )
  for (const unit of units) if (!corrects(unit)) yield pack(unit)
  for (const thing of things) yield pack([thing])
  for (const unit of units) if (corrects(unit)) yield pack(unit)
}

/** By the product, SKU or partner with which a row was entered. */
function groupByOwner(rows: readonly SentRow[]): ReadonlyMap<string, readonly SentRow[]> {
  const groups = new Map<string, SentRow[]>()
  for (const row of rows) {
    const owner = readOwner(row)
    const group = groups.get(owner)
    if (group) group.push(row)
    else if (owner) groups.set(owner, [row])
  }
  return groups
}

/**
 * The documents about each thing that is removed, by its names: the server keeps a product while it sees pieces of it,
 * and these may be sold or written off by any of them.
 */
function groupByRemoved(
  things: readonly SentRow[],
  units: readonly (readonly SentRow[])[],
): ReadonlyMap<string, readonly SentRow[]> {
  const removed = things.filter(({ kind, record }) => kind === 'deleted' || isMarkedDeleted(record))
  const groups = new Map<string, SentRow[]>(
    removed.flatMap((row) => namesOf(row).map((name) => [name, []])),
  )
  if (groups.size === 0) return groups
  for (const unit of units) {
    for (const name of new Set(unit.flatMap(namesIn))) groups.get(name)?.push(...unit)
  }
  return groups
}

function readOwner({ table, record }: SentRow): string {
  if (table === 'operation_logs') return readSyncRecordField(record, 'resourceId', 'resource_id')
  if (standsAlone(record)) {
    return readSyncRecordField(
      record,
      'partnerId',
      'partner_id',
      'skuBusinessId',
      'sku_business_id',
    )
  }
  return isLWWTable(table)
    ? readSyncRecordField(record, 'productBusinessId', 'product_business_id')
    : ''
}

/** Under which others refer to a row. */
function namesOf({ id, record }: SentRow): readonly string[] {
  const businessId = readSyncRecordField(record, 'businessId', 'business_id')
  return businessId ? [id, businessId] : [id]
}

function namesIn({ record }: SentRow): readonly string[] {
  return Object.values(record).filter((value) => typeof value === 'string')
}
