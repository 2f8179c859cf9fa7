import { cleanAttributeName } from '@corvane/shared/catalog'
import { camelToSnake } from '@corvane/shared/records'
import { comparableText } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { readColumn } from '../../orders/keys'

/** The phone, name or code that two rows had in common. */
export interface SharedValue {
  readonly conflictField?: string | undefined
  readonly conflictValue?: unknown
}

/** The user has corrected it since. The row is sent again, as it is now. */
export function hasGivenUpValue(
  local: Model,
  { conflictField, conflictValue }: SharedValue,
): boolean {
  if (!conflictField || typeof conflictValue !== 'string') return false
  const value = readColumn(local, camelToSnake(conflictField))
  const comparable = (text: string) => comparableText(conflictField, cleanAttributeName(text))
  return comparable(value) !== comparable(conflictValue)
}
