/** Who may write the versions of orders, returns, exchanges, stocktakes and transfers. */

import { DOCUMENT_CANCELLED_STATUS } from '../../ledger/referenceTypes'
import type { Permission } from '../../records/people/permissions'
import { ownValue } from '../rows/ownValue'
import { readSentRecordField, type SyncRow } from '../rows/recordFields'
import { isTerminalRow } from '../rows/terminalRow'
import type { DocumentHeaderTable } from '../tables/manifest'
import { getTerminalEventPermission, normalizeDocumentHeaderTable } from '../tables/tableSets'
import {
  allow,
  deny,
  readWriteText,
  type SyncWriteDecision,
  type SyncWriteRequest,
} from './decision'

export const DOCUMENT_CREATE_PERMISSIONS = {
  purchase_orders: 'goods.purchase.create',
  sales_orders: 'sales.create',
  purchase_returns: 'goods.purchase.void',
  sales_exchanges: 'sales.return',
  inventory_checks: 'goods.inventory_check.create',
  inventory_transfers: 'goods.inventory_transfer.create',
} as const satisfies Readonly<Record<DocumentHeaderTable, Permission>>

/** Whoever takes the final payment may write the new paid amount into the order. */
const PAYMENT_ALLOCATIONS: Readonly<Record<string, SyncWriteDecision>> = {
  sales_orders: allowPayment('sales_orders'),
  sales_exchanges: allowPayment('sales_exchanges'),
}

/** A document's rows are never removed: a cancelled version ends its life. */
export function documentWritePolicy({
  table,
  operation,
  record,
}: SyncWriteRequest): SyncWriteDecision {
  if (operation === 'delete') return deny('no_policy')
  const header = normalizeDocumentHeaderTable(table)
  const event = eventOf(table === header, record)
  const terminal = getTerminalEventPermission(header, event)
  if (terminal !== undefined) return allow(`${header}.${event}`, ...[terminal].flat())

  // Lines have no paid amount: one that carries it doesn't come from a payment.
  const changesPaidAmount =
    event === 'modified' && readSentRecordField(record, 'paidAmount') !== undefined
  const allocation = changesPaidAmount ? ownValue(PAYMENT_ALLOCATIONS, table) : undefined
  return allocation ?? createDecision(header)
}

/** What a payment that settles the order must be allowed to do. */
export function paymentAllocationDecision(orderTable: string): SyncWriteDecision {
  return ownValue(PAYMENT_ALLOCATIONS, orderTable) ?? createDecision(orderTable)
}

function allowPayment(header: 'sales_orders' | 'sales_exchanges'): SyncWriteDecision {
  const createPermission = DOCUMENT_CREATE_PERMISSIONS[header]
  return allow(`${header}.payment_allocation`, createPermission, 'sales.final_payment')
}

function createDecision(header: string): SyncWriteDecision {
  const permission = ownValue(DOCUMENT_CREATE_PERMISSIONS, header)
  return permission ? allow(`${header}.create`, permission) : deny('no_policy')
}

/** A header that is cancelled or deleted voids the document, whatever the version calls itself. */
function eventOf(isHeader: boolean, record: SyncRow | undefined): string {
  if (isHeader && isTerminalRow(record)) return DOCUMENT_CANCELLED_STATUS
  return readWriteText(record, 'eventType') || readWriteText(record, 'status')
}
