/** What the server's answer to a push, or an error on the way, means for the run. */

import { fieldOf } from '@corvane/shared/records'
import {
  buildRejectedMutationConflict,
  getSyncErrorAction,
  isSyncConvergenceError,
  isSyncErrorRetryable,
  isSyncHardFailure,
  type RejectedMutationOperation,
  readSyncRecordField,
  type SyncChanges,
  type SyncConflict,
  type SyncErrorAction,
  type SyncErrorCode,
  type SyncErrorDetail,
  type SyncPushAnswer,
  syncErrorCodeSchema,
} from '@corvane/shared/sync'
import { uniqueBy } from '../../../database/projections/unique'
import { buildConflictKey } from '../intents/group/records'

export interface PushOutcome {
  readonly conflicts: readonly SyncConflict[]
  /** The push has failed as a whole and may work later. */
  readonly hardFailures: readonly SyncErrorDetail[]
  /** Nothing on this device can be made of them. */
  readonly unmappedRejections: readonly SyncErrorDetail[]
}

/** A refused row becomes a conflict; one that the server already describes as such counts once. */
export function normalizePushOutcome(
  { conflicts, errorDetails }: Partial<Pick<SyncPushAnswer, 'conflicts' | 'errorDetails'>>,
  sent: SyncChanges = {},
): PushOutcome {
  // There is at most one detail for each table, keyed by the table's name, which is needed to look
  // up the refused row in what was sent.
  const details = Object.entries(errorDetails ?? {})
  const judged = details.map(([table, detail]) => ({
    detail,
    conflict: toConflict(table, detail, sent),
  }))
  const isHardFailure = ({ detail }: (typeof judged)[number]) => isSyncHardFailure(detail.code)
  // The server's conflicts stand first because the first entry with a given key is kept; in the
  // other order the thinner conflict built here would replace the server's description. An error
  // counts as unmapped only when it gave no conflict and its code is no hard failure.
  return {
    conflicts: uniqueBy(
      [...(conflicts ?? []), ...judged.flatMap(({ conflict }) => conflict ?? [])],
      buildConflictKey,
    ),
    hardFailures: judged.filter(isHardFailure).map(({ detail }) => detail),
    unmappedRejections: judged
      .filter((one) => !one.conflict && !isHardFailure(one))
      .map(({ detail }) => detail),
  }
}

/**
 * Carries the details along with the message, so that classifySyncError can later read code and
 * syncErrorDetails from the caught error.
 */
export class PushFailure extends Error {
  readonly code: string | undefined
  readonly syncErrorDetails: readonly SyncErrorDetail[]

  constructor(message: string, details: readonly SyncErrorDetail[]) {
    super(message)
    this.name = 'PushFailure'
    // Stays undefined when there are no details.
    this.code = details[0]?.code
    this.syncErrorDetails = details
  }
}

/** The beginning of the message tells the user interface what to say. */
export function buildPushHardFailureError({
  hardFailures,
  unmappedRejections,
}: Omit<PushOutcome, 'conflicts'>): PushFailure {
  // Hard failures come first, so the error takes its code from one of them whenever there is one,
  // even if the message speaks of a contract violation.
  const details = [...hardFailures, ...unmappedRejections]
  const failure =
    unmappedRejections.length > 0 ? 'Server push contract violation' : 'Server push failed'
  return new PushFailure(`${failure}: ${JSON.stringify(details)}`, details)
}

export interface SyncErrorClassification {
  readonly code: SyncErrorCode | 'E_SYNC_UNKNOWN'
  readonly message: string
  readonly action: SyncErrorAction
  readonly retryable: boolean
}

/** Takes whatever was thrown. */
export function classifySyncError(error: unknown): SyncErrorClassification {
  const body = fieldOf(fieldOf(error, 'response'), 'data')
  // Wrapping and flattening accepts a list, a single detail or nothing; a missing field becomes
  // one undefined entry, which yields no code.
  const details = [fieldOf(error, 'syncErrorDetails')].flat()
  // The order is the precedence: the error's own code, then its details, then the response body.
  // An unknown code such as EPIPE is passed over and does not end the search.
  const codes = [error, ...details, body].map((source) => fieldOf(source, 'code'))
  const code = codes.find(isKnownCode) ?? 'E_SYNC_UNKNOWN'
  const own = error instanceof Error ? error.message : error
  return {
    code,
    message: String(fieldOf(body, 'message') ?? own),
    action: getSyncErrorAction(code),
    retryable: isSyncErrorRetryable(code),
  }
}

/**
 * Gives undefined unless the code is a known one that the device can converge on, the error names
 * a row, and the operation is given or can be found in what was sent.
 */
function toConflict(
  table: string,
  { code, recordId = '', operation, billNo, message, field, context }: SyncErrorDetail,
  sent: SyncChanges,
): SyncConflict | undefined {
  const id = recordId.trim()
  // The server's word on the operation goes first. Without it, an id that was never sent finds no
  // operation and so yields no conflict.
  const done = operation ?? findOperation(sent[table], id)
  if (!isKnownCode(code) || !isSyncConvergenceError(code) || id === '' || !done) return undefined
  // Deletions are sent as bare ids, so there is no record from which a business key could be read.
  const rows = { create: sent[table]?.created, update: sent[table]?.updated, delete: [] }[done]
  const row = rows?.find((one) => one.id === id)
  const names = ['bill_no', 'billNo', 'business_id', 'businessId']
  return buildRejectedMutationConflict({
    table,
    recordId: id,
    operation: done,
    code,
    message,
    entityKeyValue: billNo || readSyncRecordField(row, ...names),
    field,
    context,
    localRecord: { id },
  })
}

/**
 * Looks through created, updated and deleted in that order, so an id that stands in several lists
 * counts as the earliest of them.
 */
function findOperation(
  sent: SyncChanges[string] | undefined,
  id: string,
): RejectedMutationOperation | undefined {
  if (sent?.created.some((row) => row.id === id)) return 'create'
  if (sent?.updated.some((row) => row.id === id)) return 'update'
  return sent?.deleted.includes(id) ? 'delete' : undefined
}

/**
 * Takes any value, since codes are read from whatever was thrown, and narrows the type for the
 * calls that need a known code.
 */
function isKnownCode(code: unknown): code is SyncErrorCode {
  return syncErrorCodeSchema.safeParse(code).success
}
