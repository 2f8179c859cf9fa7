/**
 * Reads rows on their way between device and server, whose keys may be column names (snake_case)
 * or field names (camelCase).
 */

import { groupBy } from '../../records/groupBy'
import { camelToSnake } from '../../records/keyCase'

export type SyncRow = Readonly<Record<string, unknown>>

/** Fields that name the user who made the change. */
export const PRINCIPAL_FIELDS = ['userId', 'operatedBy', 'cancelledBy'] as const

/** The first of the keys that holds a text with something in it, trimmed; "" when none does. */
export function readSyncRecordField(
  record: SyncRow | null | undefined,
  ...keys: readonly string[]
): string {
  for (const key of keys) {
    const text = trimmedText(record?.[key])
    if (text !== '') return text
  }
  return ''
}

export function readSyncRecordBoolean(
  record: SyncRow | null | undefined,
  keys: readonly string[],
  fallback: boolean,
): boolean {
  const flag = keys.map((key) => record?.[key]).find((value) => typeof value === 'boolean')
  return typeof flag === 'boolean' ? flag : fallback
}

/** The stored value under a field's name, or else under its column's; null counts as no value. */
export function readRecordField(record: SyncRow, field: string): unknown {
  return record[field] ?? record[camelToSnake(field)] ?? undefined
}

/** As `readRecordField`, but a null under the field's name is an answer: somebody cleared the field. */
export function readSentRecordField(record: SyncRow | undefined, field: string): unknown {
  return record?.[field] === undefined ? record?.[camelToSnake(field)] : record[field]
}

export function trimmedRecordField(record: SyncRow, field: string): string {
  return trimmedText(readRecordField(record, field))
}

/** Rows by the value of one field; rows without it are left out. */
export function indexRecordsByTrimmedField<Row extends SyncRow>(
  records: readonly Row[],
  field: string,
): Readonly<Record<string, readonly Row[]>> {
  return groupRecords(records, (record) => trimmedRecordField(record, field))
}

export function groupRecords<Row>(
  records: readonly Row[],
  keyOf: (record: Row) => string,
): Readonly<Record<string, readonly Row[]>> {
  return Object.fromEntries([...groupBy(records, keyOf)].filter(([key]) => key !== ''))
}

export function isMarkedDeleted(record: SyncRow): boolean {
  return record.isDeleted === true || record.is_deleted === true
}

/** Created or changed on this device and not yet pushed. */
export function isUnsyncedRecord(record: SyncRow): boolean {
  return typeof record._status === 'string' && record._status !== 'synced'
}

export function trimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

/** One batch on its way between device and server: per table, the rows it brings. */
export type SyncBatch = Readonly<
  Record<
    string,
    | { readonly created?: readonly SyncRow[]; readonly updated?: readonly SyncRow[] }
    | null
    | undefined
  >
>

export function listBatchRows(
  batch: SyncBatch | null | undefined,
  table: string,
): readonly SyncRow[] {
  const changes = batch?.[table]
  return [...(changes?.created ?? []), ...(changes?.updated ?? [])].filter(Boolean)
}
