/**
 * Cuts what a device has gathered without a network, so that nobody waits long for the server meanwhile. What stands or
 * falls together stays together, and what is new travels with the first row that names it.
 */

import { groupBy } from '../../records/groupBy'
import type { SyncChanges, SyncRecord, SyncTableChanges } from '../protocol/protocol'
import { isLWWTable } from '../protocol/syncConfig'
import { isCanonicalNameMergeTable } from '../tables/tableSets'
import { takeTurns } from './documentTurns'
import { type DocumentUnit, groupDocumentUnits, type UnitRow } from './documentUnits'
import { ownValue } from './ownValue'
import { isMarkedDeleted, readSyncRecordField } from './recordFields'
import type { RowIdsByTable } from './rowIds'
import { namesIn, namesOf, wholeOf } from './rowNames'
import { isTerminalRow } from './terminalRow'

/** In bytes, what the server takes in one push: a stocktake of 10,000 SKUs, also when their names are long. */
export const PUSH_LIMIT = 20 * 1024 * 1024
/** So few rows are never too much. */
const FEW_ROWS = 1_000

/** False when something has to travel together and is more than the server takes. */
export function canBeSent(changes: SyncChanges): boolean {
  const rows = listRows(changes)
  if (rows.length <= FEW_ROWS || countBytes(changes) <= PUSH_LIMIT) return true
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
  // What a voided stocktake gives back depends on those after it: without them its device works that out anew.
  let mustPartCounts = rows.some(isVoidedCount) && rows.some(isNewCount)
  if (rows.length <= mostRows && !mustPartCounts) {
    await send(changes)
    return {}
  }
  const heldNames = new Set<string>()
  let isCountHeld = false
  const hold = (row: SentRow) => {
    for (const name of namesOf(row)) heldNames.add(name)
    isCountHeld ||= isNewCount(row)
  }
  const waits = (row: SentRow) =>
    namesIn(row).some((name) => heldNames.has(name)) || (isCountHeld && isVoidedCount(row))
  const left: SentRow[] = []
  let part: SentRow[] = []
  const sendPart = async () => {
    const { heldIds, missingIds } = await send(changesOf(part))
    for (const [table, rows] of groupBy(part, (row) => row.table)) {
      const [held, missing] = [heldIds, missingIds].map((ids) => new Set(ownValue(ids, table)))
      rows.filter(({ id, kind }) => (kind === 'created' ? held : missing)?.has(id)).forEach(hold)
    }
    part = []
  }
  for (const parcel of packParcels(rows)) {
    // A large document goes alone: should it be refused for its size, nothing else is.
    const isFirstVoid = mustPartCounts && parcel.some(isVoidedCount)
    if (isFirstVoid) mustPartCounts = false
    const isFull = part.length + parcel.length > mostRows
    if (part.length > 0 && (isFull || isFirstVoid)) await sendPart()
    const mustWait = heldNames.size > 0 && parcel.some(waits)
    if (mustWait) parcel.forEach(hold)
    // Not all at once: a call takes only so many arguments.
    for (const row of parcel) (mustWait ? left : part).push(row)
  }
  if (part.length > 0) await sendPart()
  return changesOf(left)
}

function isNewCount({ table, record }: SentRow): boolean {
  return (
    table === 'inventory_checks' &&
    readSyncRecordField(record, 'eventType', 'event_type') === 'created'
  )
}

function isVoidedCount({ table, record }: SentRow): boolean {
  return table === 'inventory_checks' && isTerminalRow(record)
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
  const units = groupDocumentUnits(rows.filter((row) => !isThing(row)))
  const byName = new Map(things.flatMap((row) => namesOf(row).map((name) => [name, row])))
  // What a row takes along is looked up once, or thousands of rows would each go through thousands of others.
  const unitsByFirst = new Map(units.map((unit) => [unit[0], unit]))
  const parts = new Map(groupBy(rows, wholeOf))
  const firstsByRemoved = groupByRemoved(things, units)
  // Two colours may have swapped their names.
  const renamed = new Set(
    rows.filter(({ table, kind }) => kind === 'updated' && isCanonicalNameMergeTable(table)),
  )
  const packed = new Set<SentRow>()

  /** The row with all that it names and with which it was entered, as far as that isn't packed yet. */
  function pack(first: SentRow): readonly SentRow[] {
    const parcel: SentRow[] = []
    const add = (row: SentRow | undefined) => {
      if (!row || packed.has(row)) return
      packed.add(row)
      parcel.push(row)
    }
    add(first)
    for (const row of parcel) {
      take(unitsByFirst, row)?.forEach(add)
      for (const name of namesIn(row)) add(byName.get(name))
      if (renamed.has(row)) {
        renamed.forEach(add)
        renamed.clear()
      }
      if (!isThing(row)) continue
      for (const name of namesOf(row)) {
        take(parts, name)?.forEach(add)
        take(firstsByRemoved, name)?.forEach(add)
      }
    }
    return parcel
  }

  const inOrder = takeTurns(units, (row) => (row.kind === 'created' ? row : undefined))
  for (const [first] of inOrder) if (!packed.has(first)) yield pack(first)
  for (const thing of things) if (!packed.has(thing)) yield pack(thing)
}

function take<Key, Value>(map: Map<Key, Value>, key: Key): Value | undefined {
  const value = map.get(key)
  map.delete(key)
  return value
}

/**
 * The first row of each document about a thing that is removed, by its names: the server keeps a product while it sees
 * pieces of it, and these may be sold or written off by any of them.
 */
function groupByRemoved(
  things: readonly SentRow[],
  units: readonly DocumentUnit<SentRow>[],
): Map<string, SentRow[]> {
  const removed = things.filter(({ kind, record }) => kind === 'deleted' || isMarkedDeleted(record))
  const groups = new Map<string, SentRow[]>(
    removed.flatMap((row) => namesOf(row).map((name) => [name, []])),
  )
  if (groups.size === 0) return groups
  for (const unit of units) {
    for (const name of unit.flatMap(namesIn)) {
      const group = groups.get(name)
      if (group && group.at(-1) !== unit[0]) group.push(unit[0])
    }
  }
  return groups
}
