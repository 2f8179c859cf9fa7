/** Which permission a write to a synchronised table needs, on the device and on the server alike. */

import { hasAnyPermission, type Permission } from '../../records/people/permissions'
import { ownValue } from '../rows/ownValue'
import { getSyncManifestEntry, isSyncTable, type SyncPolicyKey } from '../tables/manifest'
import { SYNC_PUSH_DENY_TABLES } from '../tables/tableSets'
import {
  deny,
  type SyncWriteDecision,
  type SyncWriteDenyReason,
  type SyncWritePolicy,
  type SyncWriteRequest,
} from './decision'
import { documentWritePolicy } from './documentPolicy'
import { ledgerRowWritePolicy } from './ledgerRows'
import { masterDataWritePolicy } from './masterData'
import { productWritePolicy } from './products'

export type {
  SyncWriteDecision,
  SyncWriteDenyReason,
  SyncWriteOperation,
  SyncWritePolicy,
  SyncWriteRequest,
} from './decision'
export { CUSTOMER_CREATE_FLOW_RESTORE_ACTION } from './masterData'

/**
 * Checking writable narrows the type, so denyReason can be read only where the table is closed.
 */
export type SyncTableAccess =
  | { readonly known: true; readonly writable: true }
  | {
      readonly known: boolean
      readonly writable: false
      readonly denyReason: SyncWriteDenyReason
    }

/**
 * The key type makes the compiler demand a policy for each key the manifest can use.
 */
const POLICIES: Readonly<Record<SyncPolicyKey, SyncWritePolicy>> = {
  lww: masterDataWritePolicy,
  product_lww: productWritePolicy,
  document_event_sourced: documentWritePolicy,
  append_only: ledgerRowWritePolicy,
}

/**
 * The deny list is asked first, so a table on it is reported as known and push_denied, never as
 * unknown_table.
 */
export function resolveSyncTableAccess(table: string): SyncTableAccess {
  if (SYNC_PUSH_DENY_TABLES.has(table)) {
    return { known: true, writable: false, denyReason: 'push_denied' }
  }
  if (!isSyncTable(table)) return { known: false, writable: false, denyReason: 'unknown_table' }
  return { known: true, writable: true }
}

export function resolveSyncWritePermission(request: SyncWriteRequest): SyncWriteDecision {
  const access = resolveSyncTableAccess(request.table)
  // Has to come before the manifest look-up below, which is meant only for tables that are in the
  // manifest.
  if (!access.writable) return deny(access.denyReason)
  return POLICIES[getSyncManifestEntry(request.table).writePolicyKey](request)
}

/**
 * Takes any string, unlike the typed look-up above, so the result may be undefined and has to be
 * checked.
 */
export function getSyncWritePolicyProvider(key: string): SyncWritePolicy | undefined {
  return ownValue(POLICIES, key)
}

/**
 * The list does not say whether the write is allowed at all; canPerformSyncWrite takes that into
 * account.
 */
export function getSyncWriteRequiredPermissions(request: SyncWriteRequest): readonly Permission[] {
  return resolveSyncWritePermission(request).requiredPermissions
}

export function canPerformSyncWrite(
  userPermissions: readonly string[],
  request: SyncWriteRequest,
): boolean {
  const decision = resolveSyncWritePermission(request)
  // Testing allowed first keeps a user with the right '*' out of closed tables such as sessions.
  return decision.allowed && hasAnyPermission(userPermissions, decision.requiredPermissions)
}
