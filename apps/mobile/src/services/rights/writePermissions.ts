/** What screens offer to do, by the same rules that decide later whether the server takes the rows. */

import type { Permission } from '@corvane/shared/records'
import {
  getSyncWriteRequiredPermissions,
  ownValue,
  type SyncTableName,
  type SyncWriteOperation,
  type SyncWriteRequest,
} from '@corvane/shared/sync'

/** Whether the user holds a key: `checkPermission` of `usePermissionCheck`. */
export type PermissionPredicate = (key: Permission) => boolean

type SyncRecord = NonNullable<SyncWriteRequest['record']>

export const RECEIPT_CREATE_PERMISSIONS = uniquePermissions(
  receiptPermissions('sales'),
  receiptPermissions('sales_exchange_out'),
  receiptPermissions('manual_receipt'),
)
export const STANDALONE_RECEIPT_PERMISSIONS = receiptPermissions('manual_receipt')
export const PAYMENT_CREATE_PERMISSIONS = getSyncTableRequiredPermissions('payments', {
  referenceType: 'manual_payment',
})
export const EXPENSE_CREATE_PERMISSIONS = getSyncTableRequiredPermissions('expenses')
export const PURCHASE_RETURN_PERMISSIONS = getSyncTableRequiredPermissions('purchase_returns', {
  eventType: 'created',
})

export const MASTER_DATA_TABLE_BY_TYPE = {
  category: 'product_categories',
  color: 'colors',
  size: 'sizes',
  customer_tag: 'customer_tags',
} as const satisfies Readonly<Record<string, SyncTableName>>

/** One of the keys suffices; none: nobody may write it from a device. */
export function getSyncTableRequiredPermissions(
  table: string,
  record: SyncRecord = {},
  operation: SyncWriteOperation = 'create',
): readonly Permission[] {
  return [...getSyncWriteRequiredPermissions({ table, record, operation })]
}

export function getMasterDataRequiredPermissions(
  type: string,
  operation: SyncWriteOperation = 'update',
): readonly Permission[] {
  const table = ownValue(MASTER_DATA_TABLE_BY_TYPE, type)
  return table ? getSyncTableRequiredPermissions(table, {}, operation) : []
}

export const canCreateReceipt = (check: PermissionPredicate) =>
  RECEIPT_CREATE_PERMISSIONS.some(check)
export const canCreateStandaloneReceipt = (check: PermissionPredicate) =>
  STANDALONE_RECEIPT_PERMISSIONS.some(check)
export const canCreatePayment = (check: PermissionPredicate) =>
  PAYMENT_CREATE_PERMISSIONS.some(check)
export const canCreateExpense = (check: PermissionPredicate) =>
  EXPENSE_CREATE_PERMISSIONS.some(check)
export const canCreatePurchaseReturn = (check: PermissionPredicate) =>
  PURCHASE_RETURN_PERMISSIONS.some(check)
export const canEditMasterDataType = (type: string, check: PermissionPredicate) =>
  getMasterDataRequiredPermissions(type).some(check)

function receiptPermissions(referenceType: string): readonly Permission[] {
  return getSyncTableRequiredPermissions('receipts', { referenceType })
}

function uniquePermissions(...lists: readonly (readonly Permission[])[]): readonly Permission[] {
  return [...new Set(lists.flat())]
}
