/** What the receiving side of a push checks about each record: tenant, shop, right and signature. */

import { camelToSnake } from '../../records/keyCase'
import { hasAnyPermission } from '../../records/people/permissions'
import { SYNC_ERROR_CODES, type SyncErrorCode } from '../protocol/errors'
import { PRINCIPAL_FIELDS, readSyncRecordField, type SyncRow } from '../rows/recordFields'
import { isTerminalRow } from '../rows/terminalRow'
import { isCrossShopTransferStockMovement, requiresShopPushGuard } from '../tables/tableSets'
import { type HeadRetirementEvidence, retiresHead } from './headRetirement'
import { resolveSyncWritePermission, type SyncWriteOperation } from './writePolicy'
import {
  type DeleteInducedBatchEvidence,
  evaluateDeleteInducedCrossShopBypass,
  type PermissionsByShop,
} from './zeroing'

export type PushGuardResult =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly code: SyncErrorCode
      readonly message: string
      readonly field?: string
    }

export interface TenantPush {
  readonly table: string
  readonly record: SyncRow
  /** The tenant of the user who pushes. */
  readonly tenantId: string
  /** The tenant of the stored row that the record would change. */
  readonly existingRowTenantId?: string | null | undefined
}

interface ShopScopedPush {
  readonly table: string
  readonly record: SyncRow
  /** The shop that the push is made for. */
  readonly requestShopId: string
  readonly deleteInduced?:
    | {
        readonly batchEvidence: DeleteInducedBatchEvidence
        readonly permissionsByShop: PermissionsByShop
      }
    | undefined
}

export interface ShopPush extends ShopScopedPush {
  readonly allowCrossShopTransfer?: boolean | undefined
}

export interface DocumentShopPush extends ShopScopedPush {
  /** Whether rows of the table are identified by a bill number. */
  readonly hasBillNo: boolean
  readonly isDetailTable: boolean
}

export interface WritePermissionPush {
  readonly table: string
  readonly operation: SyncWriteOperation
  readonly record?: SyncRow | undefined
  /** The fields that an update changes; all that the record has unless given. */
  readonly changes?: readonly string[] | undefined
  readonly permissions: readonly string[]
  readonly userId: string
  /** Others whose work the user may send, each with what they were allowed to do. */
  readonly absentWriters?: ReadonlyMap<string, readonly string[]> | undefined
  /** For an update that may only retire a document's head for its next version. */
  readonly retirement?: HeadRetirementEvidence | undefined
}

const PASSED: PushGuardResult = { ok: true }

const PRINCIPAL_NAMES = PRINCIPAL_FIELDS.map((field) => [field, camelToSnake(field)] as const)

export function evaluateTenantPushGuard(push: TenantPush): PushGuardResult {
  const { table, record, tenantId, existingRowTenantId } = push
  const refuseField = (field: string) =>
    refuse(SYNC_ERROR_CODES.TENANT_MISMATCH, `Tenant mismatch in ${table}`, field)

  const recordTenantId = readSyncRecordField(record, 'tenantId', 'tenant_id')
  if (recordTenantId && recordTenantId !== tenantId) return refuseField('tenantId')
  const id = readSyncRecordField(record, 'id')
  if (table === 'tenants' && id && id !== tenantId) return refuseField('id')
  if (existingRowTenantId && existingRowTenantId !== tenantId) return refuseField('tenantId')
  return PASSED
}

export function evaluateShopPushGuard(push: ShopPush): PushGuardResult {
  const { table, record } = push
  if (!requiresShopPushGuard(table)) return PASSED
  const shopId = readShopId(record)
  if (!shopId) return refuseShop('Missing shopId', table)
  if (shopId === push.requestShopId) return PASSED
  if (push.allowCrossShopTransfer && isCrossShopTransferStockMovement(table, record)) return PASSED
  return acceptOnlyZeroing(push)
}

export function evaluateDocumentShopPushGuard(push: DocumentShopPush): PushGuardResult {
  if (!push.hasBillNo) return PASSED
  const shopId = readShopId(push.record)
  if (!shopId) return push.isDetailTable ? refuseShop('Missing shopId', push.table) : PASSED
  return shopId === push.requestShopId ? PASSED : acceptOnlyZeroing(push)
}

export function evaluateSyncWritePermissionGuard(push: WritePermissionPush): PushGuardResult {
  const { table, operation, record, changes, permissions } = push
  const decision = resolveSyncWritePermission({ table, operation, record, changes })
  if (!decision.allowed) return refuseWrite(`Push denied for ${table}: ${decision.denyReason}`)
  if (operation === 'update' && record && push.retirement && retiresHead(record, push.retirement)) {
    return PASSED
  }

  const { requiredPermissions } = decision
  if (!hasAnyPermission(permissions, requiredPermissions)) {
    const required = JSON.stringify(requiredPermissions)
    return refuseWrite(`Permission denied for ${table}: requires ${required}`)
  }
  const [forged] =
    PRINCIPAL_NAMES.find((names) => {
      const signedBy = readSyncRecordField(record, ...names)
      if (signedBy === '' || signedBy === push.userId) return false
      const own = push.absentWriters?.get(signedBy)
      // Work may wait until its writer has lost the right to it. A void is the word of somebody who could give it.
      return !own || (isTerminalRow(record) && !hasAnyPermission(own, requiredPermissions))
    }) ?? []
  if (!forged) return PASSED
  return refuseWrite(
    `Permission denied for ${table}: ${forged} must match authenticated user`,
    forged,
  )
}

/** A row of another shop passes only when it takes the stock of a deleted product to 0. */
function acceptOnlyZeroing(push: ShopScopedPush): PushGuardResult {
  const { table, record, requestShopId, deleteInduced } = push
  if (deleteInduced) {
    const zeroing = evaluateDeleteInducedCrossShopBypass({
      table,
      record,
      requestShopId,
      ...deleteInduced,
    })
    if (!zeroing.ok) return zeroing
    if (zeroing.bypass) return PASSED
  }
  return refuseShop('Shop mismatch', table)
}

function readShopId(record: SyncRow): string {
  return readSyncRecordField(record, 'shopId', 'shop_id')
}

function refuseShop(reason: string, table: string): PushGuardResult {
  return refuse(SYNC_ERROR_CODES.SHOP_MISMATCH, `${reason} in ${table}`, 'shopId')
}

function refuseWrite(message: string, field?: string): PushGuardResult {
  return refuse(SYNC_ERROR_CODES.PERMISSION_DENIED, message, field)
}

function refuse(code: SyncErrorCode, message: string, field?: string): PushGuardResult {
  return { ok: false, code, message, ...(field && { field }) }
}
