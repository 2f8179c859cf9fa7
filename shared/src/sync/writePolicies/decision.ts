/** What a write policy is asked and what it answers. */

import type { Permission } from '../../records/people/permissions'
import { readSentRecordField, type SyncRow, trimmedText } from '../rows/recordFields'

export type SyncWriteOperation = 'create' | 'update' | 'delete'

export interface SyncWriteRequest {
  readonly table: string
  /** "create" when absent. */
  readonly operation?: SyncWriteOperation | undefined
  readonly record?: SyncRow | undefined
  /** The fields that an update changes; all that the record has unless given. */
  readonly changes?: readonly string[] | undefined
}

export type SyncWriteDenyReason =
  'push_denied' | 'unknown_table' | 'no_policy' | 'sales_draft_immutable'

export type SyncWriteDecision =
  | {
      readonly allowed: true
      /** One of them is enough. */
      readonly requiredPermissions: readonly Permission[]
      /** Names the kind of write in messages and logs. */
      readonly businessAction: string
    }
  | {
      readonly allowed: false
      readonly requiredPermissions: readonly []
      readonly denyReason: SyncWriteDenyReason
    }

export type SyncWritePolicy = (request: SyncWriteRequest) => SyncWriteDecision

export function allow(
  businessAction: string,
  ...requiredPermissions: readonly Permission[]
): SyncWriteDecision {
  return { allowed: true, requiredPermissions, businessAction }
}

/** For a write that has a permission of its own. */
export function allowBy(permission: Permission): SyncWriteDecision {
  return allow(permission, permission)
}

export function deny(denyReason: SyncWriteDenyReason): SyncWriteDecision {
  return { allowed: false, requiredPermissions: [], denyReason }
}

export function readWriteText(record: SyncRow | undefined, field: string): string {
  return trimmedText(readSentRecordField(record, field))
}

export function marksDeleted(record: SyncRow | undefined): boolean {
  return readSentRecordField(record, 'isDeleted') === true
}
