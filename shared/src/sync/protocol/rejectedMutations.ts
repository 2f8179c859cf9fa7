/** What follows when the server refuses a pushed row. */

import { readProductAggregateBusinessId } from '../products/productIdentity'
import { getSyncManifestEntry } from '../tables/manifest'
import type { ConflictEntityKey, RejectedMutationConflict } from './conflicts'

export type RejectedUpdateRecoveryStrategy =
  /** The product goes back to what the server last sent. */
  | { readonly kind: 'productRollbackOnly'; readonly requiresServerRecord: false }
  /** The row becomes what the server sent along with its refusal. */
  | { readonly kind: 'lwwSnapshotRestore'; readonly requiresServerRecord: true }

/** What is settled together with the refused row. */
export type RejectedMutationIntentScope =
  | { readonly kind: 'product' | 'order'; readonly entityKey: ConflictEntityKey }
  | { readonly kind: 'lww'; readonly entityKey?: undefined }

type Refusal = Pick<
  RejectedMutationConflict,
  'operation' | 'table' | 'entityType' | 'entityKey' | 'localRecord'
>

export function isProductRejectedMutation(conflict: Refusal): boolean {
  return (
    conflict.entityType === 'product' ||
    getSyncManifestEntry(conflict.table).entityType === 'product'
  )
}

/** Null for a refused create or delete, and for rows that are never rewritten in place. */
export function resolveRejectedUpdateRecoveryStrategy(
  conflict: Refusal,
): RejectedUpdateRecoveryStrategy | null {
  if (conflict.operation !== 'update') return null
  const { strategy } = getSyncManifestEntry(conflict.table)
  if (isProductRejectedMutation(conflict)) {
    return { kind: 'productRollbackOnly', requiresServerRecord: false }
  }
  return strategy === 'LWW' ? { kind: 'lwwSnapshotRestore', requiresServerRecord: true } : null
}

export function rejectedUpdateRequiresServerSnapshot(conflict: Refusal): boolean {
  return resolveRejectedUpdateRecoveryStrategy(conflict)?.requiresServerRecord === true
}

export function resolveRejectedMutationIntentScope(conflict: Refusal): RejectedMutationIntentScope {
  const isProduct = isProductRejectedMutation(conflict)
  if (conflict.entityKey?.value) {
    return { kind: isProduct ? 'product' : 'order', entityKey: conflict.entityKey }
  }
  const value = readProductAggregateBusinessId(conflict.table, conflict.localRecord)
  if (!isProduct || value === '') return { kind: 'lww' }
  return { kind: 'product', entityKey: { field: 'business_id', value } }
}
