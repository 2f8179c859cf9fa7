/** What a write policy is asked and what it answers. */

import { camelToSnake } from '../../records/keyCase'
import { type SyncRow, trimmedText } from '../recordFields'

export type SyncWriteOperation = 'create' | 'update' | 'delete'

export interface SyncWriteRequest {
  readonly table: string
  /** "create" when absent. */
  readonly operation?: SyncWriteOperation | undefined
  readonly record?: SyncRow | undefined
}

export type SyncWriteDenyReason =
  'push_denied' | 'unknown_table' | 'no_policy' | 'sales_draft_immutable'

export type SyncWriteDecision =
  | {
      readonly allowed: true
      /** One of them is enough. */
      readonly requiredPermissions: readonly string[]
      /** Names the kind of write in messages and logs. */
      readonly businessAction: string
    }
  | {
      readonly allowed: false
      readonly requiredPermissions: readonly []
      readonly denyReason: SyncWriteDenyReason
    }

export type SyncWritePolicy = (request: SyncWriteRequest) => SyncWriteDecision

/** The action of a write that has a permission of its own is that permission. */
export function allow(
  businessAction: string,
  ...requiredPermissions: readonly string[]
): SyncWriteDecision {
  return {
    allowed: true,
    requiredPermissions: requiredPermissions.length > 0 ? requiredPermissions : [businessAction],
    businessAction,
  }
}

export function deny(denyReason: SyncWriteDenyReason): SyncWriteDecision {
  return { allowed: false, requiredPermissions: [], denyReason }
}

/** A field under its own name counts even when it is null; only then is the column's name looked at. */
export function readWriteField(record: SyncRow | undefined, field: string): unknown {
  if (!record) return undefined
  return record[Object.hasOwn(record, field) ? field : camelToSnake(field)]
}

export function readWriteText(record: SyncRow | undefined, field: string): string {
  return trimmedText(readWriteField(record, field))
}

export function marksDeleted(record: SyncRow | undefined): boolean {
  return readWriteField(record, 'isDeleted') === true
}
