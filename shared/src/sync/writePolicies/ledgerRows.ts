/** Who may add stock movements, money rows and log entries: the right follows what caused the row. */

import {
  OPENING_BALANCE_ADJUSTMENT,
  openingBalancePermission,
} from '../../ledger/balances/openingBalance'
import { resolveReferenceTypeSyncPermission } from '../../ledger/referenceTypes'
import type { Permission } from '../../records/people/permissions'
import { ownValue } from '../rows/ownValue'
import type { SyncRow } from '../rows/recordFields'
import { isSettlementAllocationOrderTable } from '../tables/tableSets'
import {
  allow,
  allowBy,
  deny,
  readWriteText,
  type SyncWriteDecision,
  type SyncWriteRequest,
} from './decision'
import { paymentAllocationDecision } from './documentPolicy'

/**
 * Keyed by the row's reference type, one right each. Undoing an exchange or a return needs the
 * same right as making it, as sales_exchange_in_cancel shows with sales.return, whereas cancelling
 * a sale or a purchase needs a void right. Spellings such as sale and sales, or transfer and
 * inventory_transfer, must be changed together.
 */
const REFERENCE_TYPE_PERMISSIONS: Readonly<Record<string, Permission>> = {
  sale: 'sales.create',
  sales: 'sales.create',
  manual_receipt: 'sales.final_payment',
  manual_receipt_cancellation: 'sales.final_payment',
  sales_cancellation: 'sales.void',
  sales_return: 'sales.return',
  sales_exchange_in: 'sales.return',
  sales_exchange_out: 'sales.return',
  sales_exchange_in_cancel: 'sales.return',
  sales_exchange_out_cancel: 'sales.return',
  purchase: 'goods.purchase.create',
  manual_payment: 'goods.purchase.create',
  manual_payment_cancellation: 'goods.purchase.create',
  purchase_cancellation: 'goods.purchase.void',
  purchase_return: 'goods.purchase.void',
  purchase_return_cancellation: 'goods.purchase.void',
  inventory_check: 'goods.inventory_check.create',
  inventory_check_cancellation: 'goods.inventory_check.void',
  inventory_transfer: 'goods.inventory_transfer.create',
  transfer: 'goods.inventory_transfer.create',
  inventory_transfer_cancellation: 'goods.inventory_transfer.void',
  transfer_cancellation: 'goods.inventory_transfer.void',
  product_init: 'goods.product.create',
  deposit: 'customer.recharge',
  withdraw: 'customer.recharge',
  balance_adjust: 'customer.recharge',
}

/** Rows of these tables need one right, whatever caused them. */
const TABLE_PERMISSIONS: Readonly<Record<string, Permission>> = {
  partner_wallet_flows: 'customer.recharge',
  expenses: 'sales.expense',
}

/** Money that refers to nothing is a final payment taken, or a supplier paid. */
const UNREFERENCED_PERMISSIONS: Readonly<Record<string, Permission>> = {
  receipts: 'sales.final_payment',
  payments: 'goods.purchase.create',
}

/**
 * Tried first for a log entry, by its exact action. Several rights in a list are alternatives: a
 * buyer who holds only goods.purchase.create may log update_product.
 */
const LOG_ACTION_PERMISSIONS: Readonly<Record<string, readonly Permission[]>> = {
  create_product: ['goods.product.create'],
  create_spu: ['goods.product.create'],
  update_product: ['goods.product.edit', 'goods.purchase.create'],
  update_spu: ['goods.product.edit', 'goods.purchase.create'],
  delete_product: ['goods.product.delete'],
  delete_spu: ['goods.product.delete'],
  create_customer: ['customer.create'],
  restore_customer_for_create: ['customer.create', 'customer.edit'],
  restore_customer: ['customer.edit'],
  update_customer: ['customer.edit'],
  adjust_customer_opening_balance: ['customer.edit'],
  delete_customer: ['customer.delete'],
  create_supplier: ['goods.purchase.manage_supplier'],
  update_supplier: ['goods.purchase.manage_supplier'],
  adjust_supplier_opening_balance: ['goods.purchase.manage_supplier'],
  delete_supplier: ['goods.purchase.manage_supplier'],
}

/**
 * Keyed by the log's operation type and shared by the singular and plural resource names below.
 */
const CUSTOMER_LOG = {
  create: 'customer.create',
  update: 'customer.edit',
  delete: 'customer.delete',
} as const

const SUPPLIER_LOG = {
  create: 'goods.purchase.manage_supplier',
  update: 'goods.purchase.manage_supplier',
  delete: 'goods.purchase.manage_supplier',
} as const

/**
 * The fallback for log entries whose action has no rights of its own: resource first, then
 * operation type. It is stricter for products, as a plain update here takes goods.product.edit
 * alone.
 */
const LOG_RESOURCE_PERMISSIONS: Readonly<Record<string, Readonly<Record<string, Permission>>>> = {
  product: {
    create: 'goods.product.create',
    update: 'goods.product.edit',
    delete: 'goods.product.delete',
  },
  customer: CUSTOMER_LOG,
  customers: CUSTOMER_LOG,
  supplier: SUPPLIER_LOG,
  suppliers: SUPPLIER_LOG,
}

export function ledgerRowWritePolicy({
  table,
  operation,
  record,
}: SyncWriteRequest): SyncWriteDecision {
  // This comes before any table is looked at, so no right allows such an operation on these rows.
  if (operation === 'delete') return deny('no_policy')
  if (table === 'operation_logs') return decideOperationLog(record)
  if (table === 'settlement_allocations') return decideSettlementAllocation(record)
  // The table is asked before the reference: an expenses row that refers to a sale still needs
  // sales.expense, not sales.create.
  const tablePermission = ownValue(TABLE_PERMISSIONS, table)
  if (tablePermission) return allowBy(tablePermission)
  // Only undefined passes on to the table's fallback; a refusal by reference is a decision and
  // stands. A receipts row without a reference ends at sales.final_payment, while a table that has
  // no fallback ends at no_policy.
  return decideByReference(record) ?? allowOrDeny(ownValue(UNREFERENCED_PERMISSIONS, table))
}

/** Nothing when the reference type alone doesn't settle it. */
function decideByReference(record: SyncRow | undefined): SyncWriteDecision | undefined {
  const referenceType = readWriteText(record, 'referenceType')
  const permission = resolveReferenceTypeSyncPermission(referenceType, REFERENCE_TYPE_PERMISSIONS)
  if (permission) return allow(referenceType, permission)

  const partnerType = readWriteText(record, 'partnerType')
  const isPartner = partnerType === 'customer' || partnerType === 'supplier'
  // The refusal must not become undefined here, or a payment row with this reference type and no
  // proper partner would be let through by its table's fallback right.
  if (referenceType === OPENING_BALANCE_ADJUSTMENT) {
    return isPartner
      ? allow('opening_balance.adjustment', openingBalancePermission(partnerType))
      : deny('no_policy')
  }
  // A plain adjustment counts as an opening balance only when it names a customer or supplier.
  // Otherwise the table decides.
  if (referenceType !== 'adjustment' || !isPartner) return undefined
  // The first opening balance is entered together with the new customer.
  return allow(
    'opening_balance.adjustment',
    partnerType === 'customer' ? 'customer.create' : openingBalancePermission(partnerType),
  )
}

/**
 * An entry is judged by its action if that is listed, and by resource and operation type if not.
 * With an unlisted action, resource type "customers" and operation type "update", the right is
 * customer.edit.
 */
function decideOperationLog(record: SyncRow | undefined): SyncWriteDecision {
  const action = readWriteText(record, 'action')
  const permissions = ownValue(LOG_ACTION_PERMISSIONS, action)
  if (permissions) return allow(action, ...permissions)

  const resource = readWriteText(record, 'resourceType') || readWriteText(record, 'module')
  // An unknown resource gives an empty table, so the next lookup finds nothing and the entry is
  // refused.
  const byOperation = ownValue(LOG_RESOURCE_PERMISSIONS, resource) ?? {}
  return allowOrDeny(ownValue(byOperation, readWriteText(record, 'operationType')))
}

/**
 * Sharing out a settlement takes the same rights as the payment allocation of the order it belongs
 * to, so a change to that document policy changes this one too.
 */
function decideSettlementAllocation(record: SyncRow | undefined): SyncWriteDecision {
  const orderTable = readWriteText(record, 'orderTable')
  // Must run before the policy lookup below, which is meant only for order tables that can take an
  // allocation.
  if (!isSettlementAllocationOrderTable(orderTable)) return deny('no_policy')
  const { requiredPermissions } = paymentAllocationDecision(orderTable)
  // The rights are borrowed, but the decision carries its own action name, made from the order
  // table.
  return allow(`${orderTable}.settlement_allocation`, ...requiredPermissions)
}

/**
 * Turns a failed lookup into a refusal, so a row that no table above covers isn't allowed by
 * default.
 */
function allowOrDeny(permission: Permission | undefined): SyncWriteDecision {
  return permission ? allowBy(permission) : deny('no_policy')
}
