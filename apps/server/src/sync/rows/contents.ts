/** Whether the values of a pushed row can be stored, whoever sends them. */

import { isWritableUnitPrice } from '@corvane/shared/money'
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

/** Nobody writes as much. Devices would run out of memory with a few such rows. */
const LONGEST_TEXT = 10_000
/** They name all lines of a document. */
const LISTS: ReadonlySet<string> = new Set(['payloadJson', 'changes'])
const PRICES: ReadonlySet<string> = new Set(['costPrice', 'retailPrice', 'supplierPrice'])

/** What no device lets anybody enter. Whoever has it already may go on with it. */
export function findUnusualValue(
  row: SyncRecord,
  changes: readonly string[],
  isKnown: (field: string) => boolean = () => false,
): ContentFault | undefined {
  const field = changes.find((name) => isUnusual(name, row[name]) && !isKnown(name))
  if (!field) return undefined
  const message = `${field} can't be ${String(row[field]).slice(0, 20)}`
  return { code: SYNC_ERROR_CODES.FIELD_TYPE_INVALID, message, field }
}

function isUnusual(field: string, value: unknown): boolean {
  if (typeof value === 'string') return value.length > LONGEST_TEXT && !LISTS.has(field)
  return typeof value === 'number' && PRICES.has(field) && !isWritableUnitPrice(value)
}

function codeOf(issue: { readonly code?: string; readonly format?: string }, isPresent: boolean) {
  if (!isPresent) return SYNC_ERROR_CODES.REQUIRED_FIELD_MISSING
  return issue.format === 'guid'
    ? SYNC_ERROR_CODES.INVALID_UUID
    : SYNC_ERROR_CODES.FIELD_TYPE_INVALID
}
