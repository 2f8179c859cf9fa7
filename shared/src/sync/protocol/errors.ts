/** What can go wrong with one record in synchronisation, and what the device does about it. */

import { z } from 'zod'
import { ownValue } from '../rows/ownValue'

/**
 * The values go over the wire, the keys are just for use in code. `as const` keeps each value a
 * literal, from which the type and the schema below are derived. A new entry doesn't compile until
 * `ERROR_RULES` has a rule for it.
 */
export const SYNC_ERROR_CODES = {
  NETWORK_TIMEOUT: 'E_SYNC_NETWORK_TIMEOUT',
  SERVICE_UNAVAILABLE: 'E_SYNC_SERVICE_UNAVAILABLE',
  CONFLICT: 'E_SYNC_CONFLICT',
  FK_VIOLATION: 'E_SYNC_FK_VIOLATION',
  UNIQUE_VIOLATION: 'E_SYNC_UNIQUE_VIOLATION',
  REQUIRED_FIELD_MISSING: 'E_SYNC_REQUIRED_FIELD_MISSING',
  FIELD_TYPE_INVALID: 'E_SYNC_FIELD_TYPE_INVALID',
  INVALID_UUID: 'E_SYNC_INVALID_UUID',
  UNKNOWN_FIELD: 'E_SYNC_UNKNOWN_FIELD',
  TENANT_MISMATCH: 'E_SYNC_TENANT_MISMATCH',
  SHOP_MISMATCH: 'E_SYNC_SHOP_MISMATCH',
  PERMISSION_DENIED: 'E_SYNC_PERMISSION_DENIED',
  SEQUENCE_CONFLICT: 'E_SYNC_SEQUENCE_CONFLICT',
  CAUSALITY_CONFLICT: 'E_SYNC_CAUSALITY_CONFLICT',
  APPEND_ONLY_UPDATE: 'E_SYNC_APPEND_ONLY_UPDATE',
  APPEND_ONLY_DELETE: 'E_SYNC_APPEND_ONLY_DELETE',
  DOCUMENT_HARD_DELETE: 'E_SYNC_DOCUMENT_HARD_DELETE',
  OPENING_BALANCE_STALE: 'E_SYNC_OPENING_BALANCE_STALE',
  OPENING_BALANCE_INVALID: 'E_SYNC_OPENING_BALANCE_INVALID',
  UNKNOWN_TABLE: 'E_SYNC_UNKNOWN_TABLE',
  UNSUPPORTED_SCHEMA_TABLE: 'E_SYNC_UNSUPPORTED_SCHEMA_TABLE',
  INVALID_PULL_CURSOR: 'E_SYNC_INVALID_PULL_CURSOR',
  INTERNAL_ERROR: 'E_SYNC_INTERNAL_ERROR',
} as const
export type SyncErrorCode = (typeof SYNC_ERROR_CODES)[keyof typeof SYNC_ERROR_CODES]

/**
 * Says what kind of trouble it is, and is what the summary counts. It doesn't settle the action:
 * business errors may converge or wait for a person.
 */
export type SyncErrorCategory = 'recoverable' | 'data' | 'business' | 'system'
/** converge: the device gives its change up and takes the server's state. */
export type SyncErrorAction = 'retry' | 'converge' | 'manual_intervention'

interface ErrorRule {
  readonly category: SyncErrorCategory
  readonly action: SyncErrorAction
}

/**
 * The one rule that is recoverable and the one that retries; `isSyncErrorRetryable` and
 * `isSyncHardFailure` agree because of that.
 */
const RETRY: ErrorRule = { category: 'recoverable', action: 'retry' }
const BAD_DATA: ErrorRule = { category: 'data', action: 'converge' }
const REFUSED: ErrorRule = { category: 'business', action: 'converge' }
/**
 * Same category as `REFUSED`, but the device neither repeats the change nor gives it up by itself.
 */
const DISPUTED: ErrorRule = { category: 'business', action: 'manual_intervention' }
/**
 * Also the answer for codes without a rule, so a change here reaches unknown codes too.
 */
const BROKEN: ErrorRule = { category: 'system', action: 'manual_intervention' }

/**
 * The key type demands a rule for each code. A plain `E_SYNC_CONFLICT` is retried, while sequence
 * and causality conflicts are left to a person.
 */
const ERROR_RULES: Readonly<Record<SyncErrorCode, ErrorRule>> = {
  E_SYNC_NETWORK_TIMEOUT: RETRY,
  E_SYNC_SERVICE_UNAVAILABLE: RETRY,
  E_SYNC_CONFLICT: RETRY,
  E_SYNC_FK_VIOLATION: BAD_DATA,
  E_SYNC_UNIQUE_VIOLATION: BAD_DATA,
  E_SYNC_REQUIRED_FIELD_MISSING: BAD_DATA,
  E_SYNC_FIELD_TYPE_INVALID: BAD_DATA,
  E_SYNC_INVALID_UUID: BAD_DATA,
  E_SYNC_UNKNOWN_FIELD: BAD_DATA,
  E_SYNC_TENANT_MISMATCH: REFUSED,
  E_SYNC_SHOP_MISMATCH: REFUSED,
  E_SYNC_PERMISSION_DENIED: REFUSED,
  E_SYNC_SEQUENCE_CONFLICT: DISPUTED,
  E_SYNC_CAUSALITY_CONFLICT: DISPUTED,
  E_SYNC_APPEND_ONLY_UPDATE: DISPUTED,
  E_SYNC_APPEND_ONLY_DELETE: DISPUTED,
  E_SYNC_DOCUMENT_HARD_DELETE: DISPUTED,
  E_SYNC_OPENING_BALANCE_STALE: REFUSED,
  E_SYNC_OPENING_BALANCE_INVALID: REFUSED,
  E_SYNC_UNKNOWN_TABLE: BROKEN,
  E_SYNC_UNSUPPORTED_SCHEMA_TABLE: BROKEN,
  E_SYNC_INVALID_PULL_CURSOR: BROKEN,
  E_SYNC_INTERNAL_ERROR: BROKEN,
}

/** Refusals of a right, a place or a balance: business errors that converge all the same. */
export const PUSH_GUARD_CONVERGENCE_CODES = [
  SYNC_ERROR_CODES.PERMISSION_DENIED,
  SYNC_ERROR_CODES.TENANT_MISMATCH,
  SYNC_ERROR_CODES.SHOP_MISMATCH,
  SYNC_ERROR_CODES.OPENING_BALANCE_STALE,
  SYNC_ERROR_CODES.OPENING_BALANCE_INVALID,
] as const satisfies readonly SyncErrorCode[]

/**
 * Accepts the values, not the keys: `E_SYNC_CONFLICT` passes, `CONFLICT` doesn't.
 */
export const syncErrorCodeSchema = z.enum(SYNC_ERROR_CODES)

/**
 * Takes any string, since a code off the wire may be unknown here; such a code counts as `system`
 * and doesn't throw.
 */
export function getSyncErrorCategory(code: string): SyncErrorCategory {
  return ruleOf(code).category
}

export function getSyncErrorAction(code: string): SyncErrorAction {
  return ruleOf(code).action
}

export function isSyncErrorRetryable(code: string): boolean {
  // Asks the category, not the action. A recoverable rule with another action would count as
  // retryable here, yet not as a hard failure.
  return ruleOf(code).category === 'recoverable'
}

export function isSyncConvergenceError(code: string): boolean {
  return ruleOf(code).action === 'converge'
}

/** Fails the whole push, which is then tried again. */
export function isSyncHardFailure(code: string): boolean {
  return ruleOf(code).action === 'retry'
}

/** What a check says about one record. */
export interface SyncRecordError {
  readonly code: SyncErrorCode
  readonly table: string
  readonly recordId: string
  readonly message: string
  /**
   * `undefined` is spelled out in the optional fields so that a caller can pass on a value it may
   * not have, even under exact optional types.
   */
  readonly billNo?: string | undefined
  readonly field?: string | undefined
  readonly context?: Readonly<Record<string, unknown>> | undefined
  readonly operation?: string | undefined
}

/** The same on the wire, where codes of newer servers may be unknown here. */
export const syncErrorDetailSchema = z.object({
  code: z.string(),
  message: z.string(),
  retryable: z.boolean(),
  recordId: z.string().optional(),
  operation: z.enum(['create', 'update', 'delete']).optional(),
  billNo: z.string().optional(),
  field: z.string().optional(),
  context: z.record(z.string(), z.unknown()).optional(),
})
/**
 * Readonly at the top level only; the entries of `context` can still be written.
 */
export type SyncErrorDetail = Readonly<z.infer<typeof syncErrorDetailSchema>>

export function createSyncRecordError(
  code: SyncErrorCode,
  table: string,
  recordId: string,
  message: string,
  extra: Partial<SyncRecordError> = {},
): SyncRecordError {
  // `extra` comes last, so a `message` or `table` in it replaces the argument of that name.
  return { code, table, recordId, message, ...extra }
}

/**
 * Works out `retryable` from the code at this point, so a receiver that doesn't know the code can
 * still tell whether to try again.
 */
export function toSyncErrorDetail(error: SyncRecordError): SyncErrorDetail {
  return {
    code: error.code,
    message: error.message,
    retryable: isSyncErrorRetryable(error.code),
    recordId: error.recordId,
    billNo: error.billNo,
    field: error.field,
    context: error.context,
  }
}

export interface SyncErrorSummary<Failure> {
  readonly hasErrors: boolean
  readonly errors: readonly Failure[]
  readonly errorCounts: Readonly<Record<string, number>>
  /**
   * A category without errors is absent, not 0, so readers need a default.
   */
  readonly categoryCounts: Readonly<Partial<Record<SyncErrorCategory, number>>>
}

/**
 * Generic over the error type, so record errors and wire details both fit and keep their own type
 * in `errors`, which is the given array and not a copy. An unknown code is counted under its own
 * name in `errorCounts` but as `system` in `categoryCounts`; either set of counts adds up to the
 * number of errors.
 */
export function summarizeSyncErrors<Failure extends { readonly code: string }>(
  errors: readonly Failure[],
): SyncErrorSummary<Failure> {
  return {
    hasErrors: errors.length > 0,
    errors,
    errorCounts: countEach(errors.map((error) => error.code)),
    categoryCounts: countEach(errors.map((error) => getSyncErrorCategory(error.code))),
  }
}

/**
 * The single way from a code to its rule for the functions above. Only own keys count, so an
 * inherited name such as `constructor` ends at `BROKEN` too.
 */
function ruleOf(code: string): ErrorRule {
  return ownValue(ERROR_RULES, code) ?? BROKEN
}

function countEach(names: readonly string[]): Record<string, number> {
  // A map starts each name at nothing, even one that a plain object would inherit. For a, b, a it
  // goes 1, 1, 2 and gives a: 2, b: 1; an empty list gives an empty object.
  const counts = new Map<string, number>()
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1)
  return Object.fromEntries(counts)
}
