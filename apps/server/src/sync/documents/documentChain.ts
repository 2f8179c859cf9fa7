/** A document is a chain of versions: a new one is taken only if it continues the latest that is stored. */

import { hasAnyPermission } from '@corvane/shared/records'
import {
  findPaymentAllocationFrozenFieldChange,
  getTerminalEventPermission,
  isPaymentAllocationHeaderTable,
  isTerminalRow,
  requiresPaymentAllocationFieldScope,
  SYNC_ERROR_CODES,
  type SyncConflict,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Fault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { Write } from '../rows/storedRows'
import { rejectRow } from '../verdicts'

/**
 * There is at least one version, so `versions[0]` can be read without a check.
 */
export interface DocumentChain {
  readonly table: SyncTableName
  readonly billNo: string
  /** The versions that the push adds, in their order. */
  readonly versions: readonly [PushedRow, ...PushedRow[]]
}

export type ChainVerdict =
  | { readonly kind: 'continued'; readonly writes: readonly Write[] }
  | { readonly kind: 'refused'; readonly conflict: SyncConflict }
  /** Two devices have cancelled the document. */
  | {
      readonly kind: 'cancelledTwice'
      readonly version: PushedRow
      readonly head: SyncRecord
      readonly conflict: SyncConflict
    }

/**
 * Goes through the versions in order and stops at the first that can't follow the one before it.
 * The writes are built only after the last has passed, so one bad version keeps the whole chain
 * out.
 */
export function judgeChain(
  { table, versions }: DocumentChain,
  stored: readonly SyncRecord[],
  permissions: readonly string[],
): ChainVerdict {
  const storedHead = findHead(stored)
  for (const { version, head } of pairWithHeads(versions, stored)) {
    // Has to come before `continues`, which refuses whatever follows a terminal head. `findHead`
    // gives the same object here and in `pairWithHeads`, so the identity test is true only for the
    // stored head: a push that ends its own new version twice is refused instead.
    if (head && isTerminalRow(head) && isTerminalRow(version.next) && head === storedHead) {
      return { kind: 'cancelledTwice', version, head, conflict: describeBreak(version, head) }
    }
    if (!continues(version.next, head)) {
      // Names the stored head even if the break is between two pushed versions, as neither of
      // those is stored.
      return { kind: 'refused', conflict: describeBreak(version, storedHead) }
    }
    const fault = head && findForbiddenChange(table, version.next, head, permissions)
    if (fault) return { kind: 'refused', conflict: rejectRow(version, fault) }
  }
  return { kind: 'continued', writes: writeChain(table, versions, stored) }
}

/** Each version with the one that it has to continue. */
export function pairWithHeads(
  versions: DocumentChain['versions'],
  stored: readonly SyncRecord[],
): readonly { readonly version: PushedRow; readonly head: SyncRecord | undefined }[] {
  // With S stored and v2 and v3 pushed, the heads are S, v2, v3: v2 has to follow S, and v3 has to
  // follow v2. The last head is left over.
  const heads = [findHead(stored), ...versions.map(({ next }) => next)]
  return versions.map((version, place) => ({ version, head: heads[place] }))
}

/**
 * The highest sequence among those marked as latest, or the highest of all if none is marked;
 * undefined for an empty list. It sorts a copy because `sort` would reorder the caller's array.
 */
function findHead(versions: readonly SyncRecord[]): SyncRecord | undefined {
  const inOrder = [...versions].sort((a, b) => Number(b.sequence) - Number(a.sequence))
  return inOrder.find(({ isLatest }) => isLatest === true) ?? inOrder[0]
}

/**
 * After a head with sequence 3, the next version needs sequence 4 and the `eventId` of that head
 * as its `prevEventId`. Without a head only a `created` version can start the chain.
 */
export function continues(version: SyncRecord, head: SyncRecord | undefined): boolean {
  if (!head) return version.eventType === 'created'
  return (
    !isTerminalRow(head) &&
    version.eventType !== 'created' &&
    version.prevEventId === head.eventId &&
    Number(version.sequence) === Number(head.sequence) + 1
  )
}

function describeBreak(
  { table, id, next }: PushedRow,
  serverHead: SyncRecord | undefined,
): SyncConflict {
  const entity = {
    table,
    entityType: 'order',
    entityKey: { field: 'bill_no', value: String(next.billNo) },
    recordId: id,
  } as const
  // The head may be missing here too: when a push creates the same new document twice, the second
  // breaks the chain while nothing is stored.
  if (next.eventType === 'created') {
    return { type: 'init_conflict', ...entity, serverHead: serverHead ?? null }
  }
  if (!serverHead) return { type: 'orphan_conflict', ...entity, serverHead: null }
  return {
    type: 'causality_conflict',
    ...entity,
    localPrevEventId: String(next.prevEventId ?? ''),
    serverHeadEventId: String(serverHead.eventId),
    serverHead,
  }
}

/** A document stays in its shop, and whoever may only take payments changes nothing else of it. */
function findForbiddenChange(
  table: SyncTableName,
  incoming: SyncRecord,
  head: SyncRecord,
  permissions: readonly string[],
): Fault | undefined {
  // Holds whatever the permissions are, while the check of the fields below is only for those who
  // are limited to payments.
  if (incoming.shopId !== head.shopId) {
    const message = `Shop mismatch in ${table}`
    return { code: SYNC_ERROR_CODES.SHOP_MISMATCH, message, field: 'shopId' }
  }
  const isScoped = requiresPaymentAllocationFieldScope({ table, record: incoming, permissions })
  if (!isScoped || !isPaymentAllocationHeaderTable(table)) return undefined
  const field = findPaymentAllocationFrozenFieldChange({ table, incoming, head })
  const message = `A payment can't change ${field} of ${table}`
  return field ? { code: SYNC_ERROR_CODES.PERMISSION_DENIED, message, field } : undefined
}

export function mayVoid(table: string, permissions: readonly string[]): boolean {
  // There may be no such permission, one or several; `flat` makes one list of them.
  const needed = [getTerminalEventPermission(table, 'cancelled') ?? []].flat()
  return hasAnyPermission(permissions, needed)
}

/** Which version is the latest is for the server to say: devices may have pushed in any order. */
function writeChain(
  table: SyncTableName,
  versions: DocumentChain['versions'],
  stored: readonly SyncRecord[],
): readonly Write[] {
  const last = versions.at(-1)
  const head = findHead(stored)
  // Whoever changes or voids a sale has not made it.
  const createdBy = head ? head.createdBy : versions[0].next.operatedBy
  // With v1 stored as latest and v2 and v3 pushed, v1 and v2 are written as not latest and v3 as
  // latest. `isLatest` and `createdBy` come after the spread, so they replace what the device
  // sent.
  return [
    ...stored
      .filter(({ isLatest }) => isLatest === true)
      .map((row) => ({ table, row: { ...row, isLatest: false } })),
    ...versions.map((version) => ({
      table,
      row: { ...version.next, createdBy, isLatest: version === last },
    })),
  ]
}
