/**
 * Conflicts are not settled one by one: all that concern the same partner, product or document form one
 * intent, whose local rows are put right as a whole.
 */

import type { RejectedMutationOperation, SyncConflict, SyncErrorCode } from '@corvane/shared/sync'

/** How a document's conflicts are settled. */
export type OrderIntentKind = 'order' | 'linkedSettlement' | 'terminalCancel'
export type IntentKind = 'lww' | 'product' | OrderIntentKind

/** The local rows that an intent is about. */
export type DirtyScope =
  | {
      readonly kind: 'lww'
      readonly table: string
      readonly localId: string
      readonly serverId: string
    }
  | {
      readonly kind: 'product'
      readonly table: string
      readonly tenantId: string
      readonly localBusinessId: string
      readonly canonicalBusinessId: string
    }
  | {
      readonly kind: OrderIntentKind
      readonly table: string
      readonly tenantId: string
      readonly billNo: string
    }

export interface LocalFacts {
  readonly localId?: string | undefined
  readonly businessId?: string | undefined
  readonly billNo?: string | undefined
  readonly tenantId?: string | undefined
  /** A document of this device has a number that the server has given to another one. */
  readonly isLocalCreateCollision?: boolean | undefined
  /** The same, as far as an incomplete local row can tell. */
  readonly isAmbiguousCreateCollision?: boolean | undefined
  readonly isRejectedMutation?: boolean | undefined
  readonly rejectionCode?: SyncErrorCode | undefined
  readonly rejectedOperation?: RejectedMutationOperation | undefined
  readonly mergedLinkedSettlementKind?: boolean | undefined
  readonly mergedTerminalCancelKind?: boolean | undefined
  readonly mergedOrderKind?: boolean | undefined
}

export interface ServerFacts {
  readonly serverId?: string | undefined
  readonly businessId?: string | undefined
  readonly isServerTerminalCancel?: boolean | undefined
}

export interface ConflictIntent {
  readonly kind: IntentKind
  readonly aggregateKey: string
  /** One for each conflict, in the same order. */
  readonly conflictKeys: readonly string[]
  readonly conflicts: readonly SyncConflict[]
  readonly localFacts: LocalFacts
  readonly serverFacts: ServerFacts
  readonly dirtyScope: DirtyScope
}

type Identity = Pick<ConflictIntent, 'aggregateKey'>

/** Two conflicts with the same key are the same conflict. */
export function buildConflictKey(conflict: SyncConflict): string {
  return `${conflict.type}:${conflict.table}:${readRecordId(conflict)}`
}

export function readRecordId(conflict: SyncConflict): string {
  const recordId = 'recordId' in conflict ? conflict.recordId : ''
  return recordId || ('localId' in conflict ? conflict.localId : '')
}

/** The tenant as the local row or else one of the server's rows names it. */
export function readTenantId(conflict: SyncConflict): string {
  const rows = [
    'localRecord' in conflict ? conflict.localRecord : undefined,
    'serverRecord' in conflict ? conflict.serverRecord : undefined,
    'serverLatestRecord' in conflict ? conflict.serverLatestRecord : undefined,
    'serverHead' in conflict ? conflict.serverHead : undefined,
  ]
  const named = rows.flatMap((row) => [row?.tenant_id, row?.tenantId])
  return named.find((id): id is string => typeof id === 'string' && id !== '') ?? ''
}

export function buildLwwIdentity(
  conflict: SyncConflict,
): Identity & { readonly dirtyScope: Extract<DirtyScope, { kind: 'lww' }> } {
  const { table } = conflict
  const localId = 'localId' in conflict ? conflict.localId : readRecordId(conflict)
  const sentId = 'serverRecord' in conflict ? conflict.serverRecord?.id : undefined
  const serverId = typeof sentId === 'string' ? sentId : ''
  return {
    aggregateKey: `lww:${table}:${localId}`,
    dirtyScope: { kind: 'lww', table, localId, serverId },
  }
}

export function buildProductIdentity(
  conflict: SyncConflict,
): Identity & { readonly dirtyScope: Extract<DirtyScope, { kind: 'product' }> } {
  const { table } = conflict
  const tenantId = readTenantId(conflict)
  const named = conflict.type === 'identity_conflict' ? conflict : undefined
  const localBusinessId = named?.localBusinessId || readEntityKeyValue(conflict)
  const canonicalBusinessId = named?.canonicalBusinessId || localBusinessId
  return {
    aggregateKey: `product:${table}:${tenantId}:${localBusinessId}->${canonicalBusinessId}`,
    dirtyScope: { kind: 'product', table, tenantId, localBusinessId, canonicalBusinessId },
  }
}

export function buildOrderIdentity(
  conflict: SyncConflict,
  kind: OrderIntentKind,
): Identity & { readonly dirtyScope: Extract<DirtyScope, { kind: OrderIntentKind }> } {
  const { table } = conflict
  const tenantId = readTenantId(conflict)
  const billNo = readEntityKeyValue(conflict)
  return {
    aggregateKey: buildOrderBillAggregateKey(table, tenantId, billNo),
    dirtyScope: { kind, table, tenantId, billNo },
  }
}

export function buildOrderBillAggregateKey(
  table: string,
  tenantId: string,
  billNo: string,
): string {
  return `orderBill:${table}:${tenantId}:${billNo}`
}

/** `documentKind` says how a document's conflict is settled; partners and products are told from the conflict. */
export function buildSingleConflictIntent(
  conflict: SyncConflict,
  documentKind: OrderIntentKind = 'order',
): ConflictIntent {
  const only = { conflictKeys: [buildConflictKey(conflict)], conflicts: [conflict] }
  if (conflict.type === 'unique_constraint_merge') {
    const identity = buildLwwIdentity(conflict)
    const { localId, serverId } = identity.dirtyScope
    return { kind: 'lww', ...only, ...identity, localFacts: { localId }, serverFacts: { serverId } }
  }
  if (conflict.entityType === 'product') {
    const identity = buildProductIdentity(conflict)
    const { localBusinessId, canonicalBusinessId } = identity.dirtyScope
    return {
      kind: 'product',
      ...only,
      ...identity,
      localFacts: { businessId: localBusinessId },
      serverFacts: { businessId: canonicalBusinessId },
    }
  }
  const identity = buildOrderIdentity(conflict, documentKind)
  const { billNo } = identity.dirtyScope
  return { kind: documentKind, ...only, ...identity, localFacts: { billNo }, serverFacts: {} }
}

function readEntityKeyValue(conflict: SyncConflict): string {
  return ('entityKey' in conflict ? conflict.entityKey?.value : undefined) ?? ''
}
