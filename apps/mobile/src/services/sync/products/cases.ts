/** Tells from a conflict about a product what has happened, and so how it is put right. */

import {
  type CausalityConflict,
  type IdentityConflict,
  isProductAggregateTable,
  readSyncRecordField,
  type SyncConflict,
} from '@corvane/shared/sync'
import { readTenantId } from '../intents/group/records'
import type { ConflictRow } from '../orders/conflictRows'

/** Two devices have entered the same thing, each under a business id of its own. */
export interface IdentityMerge {
  readonly tenantId: string
  /** May be "" when the conflict names none. */
  readonly localBusinessId: string
  /** The server's: the one that stays. */
  readonly canonicalBusinessId: string
  readonly serverRecord: ConflictRow
}

export type IdentityMergeKind =
  'DuplicateProductCode' | 'DuplicateSkuIdentity' | 'DuplicateSkuSupplierIdentity'

export interface IdentityMergeCase extends IdentityMerge {
  readonly kind: IdentityMergeKind
  readonly rawConflict: IdentityConflict
}

/** Another device has changed the same product, SKU or supplier price. */
export interface ServerHeadCase {
  readonly kind: 'ServerWinsProductHead'
  readonly rawConflict: CausalityConflict
}

export type ProductConflictCase = IdentityMergeCase | ServerHeadCase

/** A product is merged before its SKUs, and those before their supplier prices. */
const PRIORITIES: Readonly<Record<ProductConflictCase['kind'], number>> = {
  DuplicateProductCode: 10,
  DuplicateSkuIdentity: 30,
  DuplicateSkuSupplierIdentity: 35,
  ServerWinsProductHead: 40,
}

/** In the order in which they are to be settled. Conflicts of other kinds are left out. */
export function planAllProductConflicts(
  conflicts: readonly SyncConflict[],
): readonly ProductConflictCase[] {
  return conflicts
    .flatMap((conflict) => normalizeProductConflict(conflict) ?? [])
    .sort((one, other) => PRIORITIES[one.kind] - PRIORITIES[other.kind])
}

export function normalizeProductConflict(conflict: SyncConflict): ProductConflictCase | undefined {
  if (!isProductConflict(conflict)) return undefined
  if (conflict.type === 'causality_conflict') {
    return { kind: 'ServerWinsProductHead', rawConflict: conflict }
  }
  if (conflict.type !== 'identity_conflict') return undefined
  const { localRecord, serverRecord } = conflict
  return {
    kind: readMergeKind(conflict),
    rawConflict: conflict,
    tenantId: readTenantId(conflict),
    localBusinessId: conflict.localBusinessId || readBusinessId(localRecord),
    canonicalBusinessId: conflict.canonicalBusinessId || readBusinessId(serverRecord),
    serverRecord,
  }
}

export function isProductConflict(conflict: SyncConflict): boolean {
  const entityType = 'entityType' in conflict ? conflict.entityType : undefined
  return entityType === 'product' || isProductAggregateTable(conflict.table)
}

export function readBusinessId(row: ConflictRow | undefined): string {
  return readSyncRecordField(row, 'businessId', 'business_id')
}

function readMergeKind({ mergeKind, conflictField }: IdentityConflict): IdentityMergeKind {
  const field = mergeKind ?? conflictField
  if (field === 'product_code' || field === 'code') return 'DuplicateProductCode'
  return field === 'sku_supplier' ? 'DuplicateSkuSupplierIdentity' : 'DuplicateSkuIdentity'
}
