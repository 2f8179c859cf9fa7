/**
 * Writing the next version of a document also retires its head, which may be somebody else's row:
 * the cashier who takes a final payment didn't write the order.
 */

import { keysToSnakePlain } from '../../records/keyCase'
import { readRecordField, type SyncRow, trimmedRecordField } from '../rows/recordFields'
import { paymentAllocationFieldsEquivalent } from './paymentAllocation'

export interface HeadRetirementEvidence {
  /** The head as the server holds it. */
  readonly storedRow: SyncRow
  /** The rows of the same table and push that were accepted. */
  readonly acceptedRecords: readonly SyncRow[]
}

/**
 * True when the row changes nothing but its latest flag and its successor comes with it. Such a row
 * needs no right of its own; store its latest flag and nothing else of it.
 */
export function retiresHead(
  record: SyncRow,
  { storedRow, acceptedRecords }: HeadRetirementEvidence,
): boolean {
  if (readRecordField(record, 'isLatest') !== false) return false
  return (
    changesOnlyLatestFlag(record, storedRow) &&
    acceptedRecords.some((next) => follows(next, storedRow))
  )
}

/** The server sets the time of change itself. */
const FREE_COLUMNS: ReadonlySet<string> = new Set(['is_latest', 'last_modified'])

function changesOnlyLatestFlag(record: SyncRow, storedRow: SyncRow): boolean {
  const stored = keysToSnakePlain(storedRow)
  return Object.entries(keysToSnakePlain(record)).every(
    ([column, value]) =>
      FREE_COLUMNS.has(column) ||
      !Object.hasOwn(stored, column) ||
      paymentAllocationFieldsEquivalent(value, stored[column]),
  )
}

function follows(next: SyncRow, head: SyncRow): boolean {
  return (
    isSameText(next, 'prevEventId', head, 'eventId') && isSameText(next, 'billNo', head, 'billNo')
  )
}

function isSameText(a: SyncRow, fieldOfA: string, b: SyncRow, fieldOfB: string): boolean {
  const text = trimmedRecordField(a, fieldOfA)
  return text !== '' && text === trimmedRecordField(b, fieldOfB)
}
