/** Writes columns of a record from inside its prepared update. */

import { camelToSnake, keysToSnakePlain } from '@corvane/shared/records'
import type { Model } from '@nozbe/watermelondb'

export type StorableValue = string | number | boolean | Date | null | undefined

/** The change counts as the user's and will be pushed. */
export function writeModelRawField(record: Model, field: string, value: StorableValue): void {
  record._setRaw(camelToSnake(field), stored(value))
}

/** The server must not hear of the change. */
export function writeModelRawFieldInvisibly(
  record: Model,
  field: string,
  value: StorableValue,
): void {
  record._dangerouslySetRawWithoutMarkingColumnChange(camelToSnake(field), stored(value))
}

/** Takes over what the server sent, but for the row's identity and its state of synchronisation. */
export function applyServerRecordToRaw(
  record: Model,
  serverRecord: Readonly<Record<string, unknown>>,
): void {
  const { columns } = record.collection.schema
  for (const [column, value] of Object.entries(keysToSnakePlain(serverRecord))) {
    if (Object.hasOwn(columns, column)) record._setRaw(column, stored(value))
  }
}

function stored(value: unknown): string | number | boolean | null {
  if (value instanceof Date) return value.getTime()
  const isStorable =
    typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean'
  return isStorable ? value : null
}
