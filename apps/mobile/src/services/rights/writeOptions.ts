/** Whether a write is the user's own, to be checked and sent, or stays on the device; and who may write what. */

import { permissionDeniedMessage, UserFacingError } from '@corvane/shared/records'
import {
  canPerformSyncWrite,
  getSyncWriteRequiredPermissions,
  type LocalSyncWriteContext,
  type SyncTableName,
  type SyncWriteRequest,
} from '@corvane/shared/sync'

/** Of a user who is signed in. */
export interface SyncContext extends LocalSyncWriteContext {
  readonly tenantId: string
  readonly userId: string
}

export type SyncWriteOptions =
  { readonly mode: 'userWrite'; readonly syncContext: SyncContext } | { readonly mode: 'localOnly' }

export const LOCAL_ONLY_SYNC_OPTIONS: SyncWriteOptions = Object.freeze({ mode: 'localOnly' })

export function buildUserSyncWriteOptions(context: SyncContext): SyncWriteOptions {
  const { tenantId, shopId, userId, permissions, permissionsByShop } = context
  const syncContext = { tenantId, shopId, userId, permissions, permissionsByShop }
  return { mode: 'userWrite', syncContext }
}

export function buildRequiredUserSyncWriteOptions(context: SyncContext): SyncWriteOptions {
  if (!context.permissions?.length) {
    throw new Error('permissions are required for user sync writes')
  }
  return buildUserSyncWriteOptions(context)
}

export const buildCancelSyncWriteOptions = buildRequiredUserSyncWriteOptions

/** For copies of what the server sent. */
export function buildServerCacheSyncOptions(): SyncWriteOptions {
  return LOCAL_ONLY_SYNC_OPTIONS
}

/** To a table that there is: any other would be refused for everybody. */
type UserWrite = SyncWriteRequest & { readonly table: SyncTableName }

export function hasSyncWritePermission(
  permissions: readonly string[] | null | undefined,
  write: UserWrite,
): boolean {
  return permissions ? canPerformSyncWrite(permissions, write) : false
}

/** Says in Chinese what is missing, before anything is prepared; `label` names the action. */
export function assertCanWriteSyncTable(
  permissions: readonly string[] | null | undefined,
  { label, ...write }: UserWrite & { readonly label?: string | undefined },
): void {
  if (hasSyncWritePermission(permissions, write)) return
  const required = getSyncWriteRequiredPermissions(write)
  throw new UserFacingError(
    `无权限操作：${label ?? write.table}需要 ${required.join(' / ')} 权限`,
    permissionDeniedMessage(required),
  )
}
