/** Which documents were refused because their user may not write them, and what else goes with them or stays. */

import { FINANCIAL_REVERSE_HEADER_TABLES } from '@corvane/shared/ledger'
import {
  isDeleteInducedInventoryZeroingWrite,
  isDocumentEventSourcedHeaderTable,
  isLWWTable,
  listParcels,
  readDocumentNumbers,
  SYNC_ERROR_CODES,
  type SyncChanges,
  type UnitRow,
} from '@corvane/shared/sync'

/** The user lacks the right, or works in another shop. */
export const IS_FOR_OTHERS: ReadonlySet<string> = new Set([
  SYNC_ERROR_CODES.PERMISSION_DENIED,
  SYNC_ERROR_CODES.SHOP_MISMATCH,
])

export interface ForbiddenRows {
  readonly leaving: readonly UnitRow[]
  /** What they stand on and other documents do, too: it stays as well. */
  readonly shared: readonly UnitRow[]
}

export function findForbiddenRows(
  changes: SyncChanges,
  readCode: (row: UnitRow) => string | undefined,
): ForbiddenRows {
  const parcels = listParcels(changes)
  const basesOf = createBases(parcels.flat())
  // The refusal of a customer's new phone says nothing about what they have bought.
  const codeOf = (row: UnitRow) => (isChangedThing(row) ? undefined : readCode(row))
  const isForbidden = (parcel: readonly UnitRow[]) => {
    const rows = [...parcel, ...basesOf(parcel)]
    const codes = rows.flatMap((row) => codeOf(row) ?? [])
    // Nobody has counted a deleted product: its stocktake goes with the deletion.
    const entered = rows.filter(
      ({ table, record }) => !isDeleteInducedInventoryZeroingWrite(table, record),
    )
    const isWork = entered.some(
      (row) => isDocument(row) || codeOf(row) === SYNC_ERROR_CODES.SHOP_MISMATCH,
    )
    return isWork && codes.length > 0 && codes.every((code) => IS_FOR_OTHERS.has(code))
  }
  const forbidden = new Set(parcels.filter(isForbidden))
  const needed = new Set(parcels.filter((parcel) => !forbidden.has(parcel)).flatMap(basesOf))
  // A new colour is in the parcel of the first document that names it, and the next one may be allowed.
  const leaving = [...forbidden].flatMap((parcel) =>
    parcel.some((row) => needed.has(row)) ? parcel.filter(isOfDocument) : parcel,
  )
  const areLeaving = new Set(leaving)
  return { leaving, shared: basesOf(leaving).filter((row) => !areLeaving.has(row)) }
}

/** Answers the new things that rows name, and those that these name in turn. */
function createBases(rows: readonly UnitRow[]) {
  const things = new Map<unknown, UnitRow>()
  for (const row of rows) {
    if (!isLWWTable(row.table) || isChangedThing(row)) continue
    things.set(row.id, row)
    if (row.record.business_id) things.set(row.record.business_id, row)
  }
  return (start: readonly UnitRow[]): readonly UnitRow[] => {
    const bases = new Set<UnitRow>()
    const add = ({ record }: UnitRow) => {
      for (const value of Object.values(record)) {
        const thing = things.get(value)
        if (thing) bases.add(thing)
      }
    }
    start.forEach(add)
    // It grows while it is gone through.
    for (const thing of bases) add(thing)
    return [...bases]
  }
}

function isChangedThing({ table, record }: UnitRow): boolean {
  return isLWWTable(table) && record._status === 'updated'
}

function isOfDocument({ table, record }: UnitRow): boolean {
  return readDocumentNumbers(table, record).length > 0
}

/** Customers and products alone are entered again sooner than the owner comes. */
function isDocument({ table }: UnitRow): boolean {
  return FINANCIAL_REVERSE_HEADER_TABLES.has(table) || isDocumentEventSourcedHeaderTable(table)
}
