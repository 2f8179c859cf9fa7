/** Which documents were refused because their user may not write them, and what else goes with them or stays. */

import { FINANCIAL_REVERSE_HEADER_TABLES } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  type DocumentUnit,
  groupDocumentUnits,
  isDeleteInducedInventoryZeroingWrite,
  isDocumentEventSourcedHeaderTable,
  isLWWTable,
  namesIn,
  namesOf,
  SYNC_ERROR_CODES,
  type SyncChanges,
  type UnitRow,
  wholeOf,
} from '@corvane/shared/sync'

/** The user lacks the right, or works in another shop. */
export const IS_FOR_OTHERS: ReadonlySet<string> = new Set([
  SYNC_ERROR_CODES.PERMISSION_DENIED,
  SYNC_ERROR_CODES.SHOP_MISMATCH,
])

export interface ForbiddenRows {
  readonly leaving: readonly UnitRow[]
  /** What they stand on and others do, too: it stays as well. */
  readonly shared: readonly UnitRow[]
}

type Unit = DocumentUnit<UnitRow>

/** Each document is judged for itself: a sale stays, whatever was refused of the goods that it is about. */
export function findForbiddenRows(
  changes: SyncChanges,
  readCode: (row: UnitRow) => string | undefined,
): ForbiddenRows {
  const units = groupDocumentUnits(listRows(changes))
  // The refusal of a customer's new phone says nothing about what they have bought.
  const codeOf = (row: UnitRow) => (isChangedThing(row) ? undefined : readCode(row))
  const isWork = (unit: Unit) =>
    !unit.some(isZeroing) &&
    unit.some((row) => isDocument(row) || codeOf(row) === SYNC_ERROR_CODES.SHOP_MISMATCH)

  const findNamed = indexUnits(units, (unit) => unit.flatMap(namesOf))
  const groundsOf = (unit: Unit) => findNamed(unit.flatMap(namesIn))
  const isForbidden = (unit: Unit) => {
    const codes = [...follow([unit], groundsOf)].flat().flatMap((row) => codeOf(row) ?? [])
    return isWork(unit) && codes.length > 0 && codes.every((code) => IS_FOR_OTHERS.has(code))
  }
  const forbidden = new Set(units.filter(isForbidden))

  // Nobody has counted a deleted product: its stocktake goes with the deletion.
  const findParts = indexUnits(units, (unit) =>
    unit.some(isZeroing) ? unit.flatMap(namesIn) : unit.flatMap((row) => wholeOf(row) ?? []),
  )
  const withThings = (start: Iterable<Unit>) =>
    follow(start, (unit) => [...groundsOf(unit), ...findParts(unit.flatMap(namesOf))])
  const tied = withThings(forbidden)
  const others = units.filter((unit) => !forbidden.has(unit) && (isWork(unit) || !tied.has(unit)))
  const needed = withThings(others)
  const isLeaving = (unit: Unit) => forbidden.has(unit) || !needed.has(unit)
  return {
    leaving: [...tied].filter(isLeaving).flat(),
    shared: [...tied].filter((unit) => !isLeaving(unit)).flatMap((unit) => unit.filter(isNewThing)),
  }
}

function listRows(changes: SyncChanges): readonly UnitRow[] {
  return Object.entries(changes).flatMap(([table, { created, updated }]) =>
    [...created, ...updated].map((record) => ({ table, id: record.id, record })),
  )
}

/** Answers the units that go by any of some names. */
function indexUnits(units: readonly Unit[], listNames: (unit: Unit) => readonly string[]) {
  const named = units.flatMap((unit) => listNames(unit).map((name) => ({ name, unit })))
  const index = groupBy(named, ({ name }) => name)
  return (names: readonly string[]) =>
    names.flatMap((name) => index.get(name) ?? []).map(({ unit }) => unit)
}

function follow(start: Iterable<Unit>, next: (unit: Unit) => readonly Unit[]): ReadonlySet<Unit> {
  const found = new Set(start)
  // It grows while it is gone through.
  for (const unit of found) for (const other of next(unit)) found.add(other)
  return found
}

function isChangedThing({ table, record }: UnitRow): boolean {
  return isLWWTable(table) && record._status === 'updated'
}

function isNewThing(row: UnitRow): boolean {
  return isLWWTable(row.table) && !isChangedThing(row)
}

function isZeroing({ table, record }: UnitRow): boolean {
  return isDeleteInducedInventoryZeroingWrite(table, record)
}

/** Customers and products alone are entered again sooner than the owner comes. */
function isDocument({ table }: UnitRow): boolean {
  return FINANCIAL_REVERSE_HEADER_TABLES.has(table) || isDocumentEventSourcedHeaderTable(table)
}
