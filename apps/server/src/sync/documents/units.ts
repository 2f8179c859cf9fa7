/** The documents of a push, each with all that stands or falls together with it. */

import {
  groupDocumentUnits,
  isDocumentEventSourcedHeaderTable,
  isTerminalRow,
  readDocumentNumbers,
} from '@corvane/shared/sync'
import type { PushedRow } from '../rows/pushedRows'

export type Unit = readonly PushedRow[]

export function groupUnits(rows: readonly PushedRow[]): readonly Unit[] {
  const units = groupDocumentUnits(
    rows.map((row) => ({ table: row.table, id: row.id, record: row.next, row })),
  )
  return units.map((unit) => unit.map(({ row }) => row))
}

export function numbersOf({ table, next }: PushedRow): readonly string[] {
  return readDocumentNumbers(table, next)
}

/** The numbers of documents that end with the unit. */
export function listVoided(unit: Unit): ReadonlySet<unknown> {
  const voids = unit.filter(
    ({ table, stored, next }) =>
      isDocumentEventSourcedHeaderTable(table) && !stored && isTerminalRow(next),
  )
  return new Set(voids.map(({ next }) => next.billNo))
}
