/** Reads the rows of a document in conflict: the one on this device, and those that the conflict brings along. */

import {
  type ConflictEntityKey,
  normalizeDocumentHeaderTable,
  readSyncRecordField,
  type SyncConflict,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../database/queries/versionedRows'

/** By column names when stored here, by either when sent. */
export type ConflictRow = Readonly<Record<string, unknown>>
type OptionalRow = ConflictRow | null | undefined

export interface ConflictDocument {
  /** The header's. */
  readonly table: string
  readonly tenantId: string
  readonly billNo: string
  /** The header's version on this device that the conflict names. */
  readonly record: Model | undefined
}

/** Nothing when neither the conflict nor the local row says which document it is. */
export async function readConflictDocument(
  database: Database,
  conflict: SyncConflict,
): Promise<ConflictDocument | undefined> {
  const table = normalizeDocumentHeaderTable(conflict.table)
  const recordId = resolveLocalConflictRecordId(conflict)
  const record = await loadOrderConflictLocalRecord(database, table, recordId)
  const tenantId = readTenantIdFromConflict(record?._raw, conflict)
  const billNo = readBillNoFromConflict(readEntityKey(conflict), record?._raw)
  return tenantId === '' || billNo === '' ? undefined : { table, tenantId, billNo, record }
}

export function resolveLocalConflictRecordId(conflict: SyncConflict): string {
  const recordId = 'recordId' in conflict ? conflict.recordId.trim() : ''
  return readSyncRecordField(readLocalSnapshot(conflict), 'id') || recordId
}

export async function loadOrderConflictLocalRecord(
  database: Database,
  table: string,
  id: string,
): Promise<Model | undefined> {
  return id === '' ? undefined : findOptionalById(database.get(table), id)
}

export function readLocalSnapshot(conflict: SyncConflict): ConflictRow | undefined {
  return 'localRecord' in conflict ? conflict.localRecord : undefined
}

export function readConflictServerHead(conflict: SyncConflict): ConflictRow | null {
  if (conflict.type === 'sequence_conflict') return conflict.serverLatestRecord
  return 'serverHead' in conflict ? conflict.serverHead : null
}

export function readEntityKey(conflict: SyncConflict): ConflictEntityKey | undefined {
  return 'entityKey' in conflict ? conflict.entityKey : undefined
}

export function readBillNoFromConflict(
  entityKey: ConflictEntityKey | undefined,
  row: OptionalRow,
): string {
  return entityKey?.value.trim() || readSyncRecordField(row, 'billNo', 'bill_no')
}

export function readTenantIdFromConflict(row: OptionalRow, conflict: SyncConflict): string {
  const serverRecord = 'serverRecord' in conflict ? conflict.serverRecord : undefined
  const rows = [row, readConflictServerHead(conflict), serverRecord]
  return rows.map((one) => readSyncRecordField(one, 'tenantId', 'tenant_id')).find(Boolean) ?? ''
}

export function readLocalEventType(row: OptionalRow): string {
  return readSyncRecordField(row, 'eventType', 'event_type')
}

export function readLocalSequence(row: OptionalRow): number {
  return Number(row?.sequence ?? 0)
}

/** The status decides; the event is asked only where a row has none. */
export function isTerminalCancelServerHead(head: OptionalRow): boolean {
  const state = head?.status ?? readLocalEventType(head)
  return typeof state === 'string' && state.trim() === 'cancelled'
}
