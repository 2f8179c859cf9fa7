/** What this device and the server know about a document in conflict, before anything is decided. Only reads. */

import {
  isSettlementAllocationOrderTable,
  isTerminalRow,
  normalizeDocumentHeaderTable,
  readSyncRecordField,
  type SyncConflict,
} from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import type { BillKey } from '../../../database/queries/versionedRows'
import type { OrderIntentKind } from '../intents/group/records'
import {
  type ConflictRow,
  isTerminalCancelServerHead,
  loadOrderConflictLocalRecord,
  readBillNoFromConflict,
  readConflictServerHead,
  readEntityKey,
  readLocalEventType,
  readLocalSequence,
  readLocalSnapshot,
  readTenantIdFromConflict,
  resolveLocalConflictRecordId,
} from './conflictRows'
import { isOrderTable } from './keys'
import { countActiveUnsyncedLedgerRows } from './unsyncedLedger'

/** The device and the server have gone on from different versions of a document. */
const VERSION_CONFLICT_TYPES: ReadonlySet<string> = new Set([
  'sequence_conflict',
  'causality_conflict',
  'orphan_conflict',
])

/** Drafts of this type are left over from earlier versions; nothing reads them any more. */
export const LINKED_SETTLEMENT_INTENT_DRAFT_TYPE = 'linked_settlement_intent'

export interface OrderConflictCase {
  /** The header's. */
  readonly table: string
  readonly recordId: string
  readonly billNo: string
  readonly tenantId: string
  readonly rawConflict: SyncConflict
}

export interface OrderConflictFacts {
  readonly localRecordId: string
  readonly tenantId: string
  readonly billNo: string
  readonly localSequence: number
  readonly localEventType: string
  readonly localStatus: string
  readonly serverHead: ConflictRow | null
  readonly isServerTerminalCancel: boolean
  /** A document created on this device clashes with one of the server. */
  readonly isLocalCreateCollision: boolean
  /** Perhaps so: the local row doesn't say how it came about. */
  readonly isAmbiguousCreateCollision: boolean
}

export async function classifyOrderIntentKind(
  database: Database,
  conflict: SyncConflict,
): Promise<OrderIntentKind> {
  const kind = await findSpecialOrderKind(database, conflict)
  if (kind) return kind
  const facts = await buildOrderConflictFacts(database, conflict)
  return classifyOrderIntentKindFromFacts(conflict, facts)
}

/** Documents that need more than one side's version given up. */
export async function findSpecialOrderKind(
  database: Database,
  conflict: SyncConflict,
): Promise<Exclude<OrderIntentKind, 'order'> | undefined> {
  if (await normalizeDocumentTerminalCancelConflict(database, conflict)) return 'terminalCancel'
  if (await detectLinkedSettlementConflictCase(database, conflict)) return 'linkedSettlement'
  return undefined
}

/**
 * Whatever was added to a document that the server has cancelled, the cancellation stands. It says nothing about a
 * document of this device that merely has the same number.
 */
export function classifyOrderIntentKindFromFacts(
  { type }: SyncConflict,
  facts: OrderConflictFacts | null,
): OrderIntentKind {
  const isAboutVersions = type === 'sequence_conflict' || type === 'causality_conflict'
  const isCancelled = facts?.isServerTerminalCancel && !facts.isLocalCreateCollision
  return isAboutVersions && isCancelled ? 'terminalCancel' : 'order'
}

export async function buildOrderConflictFacts(
  database: Database,
  conflict: SyncConflict,
): Promise<OrderConflictFacts | null> {
  if (!isOrderEntityConflict(conflict)) return null
  const table = normalizeDocumentHeaderTable(conflict.table)
  const localRecordId = resolveLocalConflictRecordId(conflict)
  const record = await loadOrderConflictLocalRecord(database, table, localRecordId)
  const local = record?._raw ?? readLocalSnapshot(conflict)
  const localSequence = readLocalSequence(local)
  const localEventType = readLocalEventType(local)
  const localStatus = readSyncRecordField(local, '_status')
  const serverHead = readConflictServerHead(conflict)
  const isFirstVersion = conflict.type === 'sequence_conflict' && localSequence === 1
  const isUnsynced = localStatus !== '' && localStatus !== 'synced'
  return {
    localRecordId,
    tenantId: readTenantIdFromConflict(local, conflict),
    billNo: readBillNoFromConflict(readEntityKey(conflict), local),
    localSequence,
    localEventType,
    localStatus,
    serverHead,
    isServerTerminalCancel: isTerminalCancelServerHead(serverHead),
    isLocalCreateCollision:
      conflict.type === 'init_conflict' ||
      (isFirstVersion && localEventType === 'created' && isUnsynced),
    isAmbiguousCreateCollision:
      isFirstVersion && localEventType === '' && localStatus === 'created',
  }
}

/** Whether a conflict, of these types or of any, is about a document or its lines. */
export function isOrderEntityConflict(
  conflict: SyncConflict,
  types?: ReadonlySet<string>,
): boolean {
  if (types && !types.has(conflict.type)) return false
  const isOfOrder = 'entityType' in conflict && conflict.entityType === 'order'
  return isOfOrder && isOrderTable(normalizeDocumentHeaderTable(conflict.table))
}

export function isDocumentTerminalCancelCandidate(conflict: SyncConflict): boolean {
  return isOrderEntityConflict(conflict, VERSION_CONFLICT_TYPES)
}

/** Answers when the document was cancelled here as well as on the server. */
export async function normalizeDocumentTerminalCancelConflict(
  database: Database,
  conflict: SyncConflict,
): Promise<OrderConflictCase | null> {
  if (!isDocumentTerminalCancelCandidate(conflict)) return null
  const recordId = resolveLocalConflictRecordId(conflict)
  const record = await loadOrderConflictLocalRecord(database, conflict.table, recordId)
  if (!record || !isTerminalRow(record._raw)) return null
  const table = normalizeDocumentHeaderTable(conflict.table)
  const tenantId = readTenantIdFromConflict(record._raw, conflict)
  const billNo = readBillNoFromConflict(readEntityKey(conflict), record._raw)
  if (tenantId === '' || billNo === '') return null
  const isCancelledOnServer =
    isTerminalRow(readConflictServerHead(conflict)) ||
    (await hasSyncedCancel(database, table, { tenantId, billNo }))
  return isCancelledOnServer ? { table, recordId, billNo, tenantId, rawConflict: conflict } : null
}

/** Answers when the server knows the document, but not all the money that this device has counted towards it. */
export async function detectLinkedSettlementConflictCase(
  database: Database,
  conflict: SyncConflict,
): Promise<OrderConflictCase | null> {
  const { table } = conflict
  // Headers only: lines are settled with them.
  if (!isSettlementAllocationOrderTable(table)) return null
  if (!isOrderEntityConflict(conflict, VERSION_CONFLICT_TYPES)) return null
  const recordId = resolveLocalConflictRecordId(conflict)
  const record = await loadOrderConflictLocalRecord(database, table, recordId)
  const tenantId = readSyncRecordField(record?._raw, 'tenant_id')
  const billNo = readBillNoFromConflict(readEntityKey(conflict), record?._raw)
  if (tenantId === '' || billNo === '') return null
  const [unsentSettlements, unsentCreations] = await Promise.all([
    countActiveUnsyncedLedgerRows(database, { tenantId, orderTable: table, orderBillNo: billNo }),
    database
      .get(table)
      .query(
        ...ofBill({ tenantId, billNo }),
        Q.where('event_type', 'created'),
        Q.where('_status', 'created'),
      )
      .fetchCount(),
  ])
  if (unsentSettlements === 0 || unsentCreations > 0) return null
  return { table, tenantId, billNo, recordId, rawConflict: conflict }
}

async function hasSyncedCancel(database: Database, table: string, bill: BillKey): Promise<boolean> {
  const heads = await database
    .get(table)
    .query(...ofBill(bill), Q.where('is_latest', true), Q.where('_status', 'synced'))
    .fetch()
  return heads.some((head) => isTerminalRow(head._raw))
}

function ofBill({ tenantId, billNo }: BillKey): readonly Q.Clause[] {
  return [Q.where('tenant_id', tenantId), Q.where('bill_no', billNo)]
}
