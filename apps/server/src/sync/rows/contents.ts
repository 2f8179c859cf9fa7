/** Whether the values of a pushed row can be stored, whoever sends them. */

import {
  getSyncRecordSchema,
  SYNC_ERROR_CODES,
  type SyncErrorCode,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import { withoutEmptyFields } from './fields'

export interface ContentFault {
  readonly code: SyncErrorCode
  readonly message: string
  readonly field: string
}

export function findContentFault(
  table: SyncTableName,
  row: SyncRecord,
  /** A field whose value its column can't hold. */
  unreadable: string | undefined,
): ContentFault | undefined {
  if (unreadable) {
    return {
      code: SYNC_ERROR_CODES.FIELD_TYPE_INVALID,
      message: `${unreadable} of ${table} can't be read`,
      field: unreadable,
    }
  }
  const present = withoutEmptyFields(row)
  const issue = getSyncRecordSchema(table).safeParse(present).error?.issues[0]
  if (!issue) return undefined
  const field = String(issue.path[0] ?? '')
  return { code: codeOf(issue, Object.hasOwn(present, field)), message: issue.message, field }
}

function codeOf(issue: { readonly code?: string; readonly format?: string }, isPresent: boolean) {
  if (!isPresent) return SYNC_ERROR_CODES.REQUIRED_FIELD_MISSING
  return issue.format === 'guid'
    ? SYNC_ERROR_CODES.INVALID_UUID
    : SYNC_ERROR_CODES.FIELD_TYPE_INVALID
}
