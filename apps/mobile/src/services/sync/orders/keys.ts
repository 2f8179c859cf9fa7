/**
 * A document and everything written with it are repaired together. Table, tenant and bill number name them,
 * and every row tells which documents it belongs to.
 */

import {
  DOCUMENT_NUMBER_PREFIXES,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
} from '@corvane/shared/ledger'
import { normalizeDocumentHeaderTable, ownValue } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'

export type OrderTable = keyof typeof DOCUMENT_NUMBER_PREFIXES
export type FinanceTable = 'receipts' | 'payments'

const ORDER_TABLE_LIST = Object.keys(DOCUMENT_NUMBER_PREFIXES).filter(isOrderTable)

/** Where the money for an order table's documents is recorded. */
export const FINANCE_TABLE_MAP: Readonly<Partial<Record<OrderTable, FinanceTable>>> = {
  sales_orders: 'receipts',
  purchase_orders: 'payments',
  sales_exchanges: 'receipts',
  purchase_returns: 'payments',
}

/** For bill numbers without a known prefix. */
const REFERENCE_TYPE_ORDER_TABLE: Readonly<Record<string, OrderTable>> = {
  purchase: 'purchase_orders',
  purchase_cancellation: 'purchase_orders',
  purchase_return: 'purchase_returns',
  purchase_return_cancellation: 'purchase_returns',
  sales: 'sales_orders',
  sales_cancellation: 'sales_orders',
  sales_exchange_in: 'sales_exchanges',
  sales_exchange_out: 'sales_exchanges',
  sales_exchange_in_cancel: 'sales_exchanges',
  sales_exchange_out_cancel: 'sales_exchanges',
  inventory_check: 'inventory_checks',
  inventory_check_cancellation: 'inventory_checks',
  transfer: 'inventory_transfers',
  transfer_cancellation: 'inventory_transfers',
  inventory_transfer: 'inventory_transfers',
  inventory_transfer_cancellation: 'inventory_transfers',
}

export interface OrderAggregateKey {
  readonly orderTable: OrderTable
  readonly billNo: string
  readonly tenantId: string
}

/** By `orderAggregateKeyId`, each document once, in the order in which they were found. */
export type OrderKeyMap = Map<string, OrderAggregateKey>

export function isOrderTable(table: string): table is OrderTable {
  return Object.hasOwn(DOCUMENT_NUMBER_PREFIXES, table)
}

export function billNoPrefixForOrderTable(table: OrderTable): string {
  return DOCUMENT_NUMBER_PREFIXES[table]
}

export function orderTableFromBillNo(billNo: string): OrderTable | undefined {
  const number = billNo.trim().toUpperCase()
  return ORDER_TABLE_LIST.find((table) => number.startsWith(DOCUMENT_NUMBER_PREFIXES[table]))
}

export function orderAggregateKeyId({ orderTable, tenantId, billNo }: OrderAggregateKey): string {
  return `${orderTable}:${tenantId}:${billNo}`
}

/** True when the document is new to the map; a key that names no document is refused. */
export function addOrderAggregateKey(
  keys: OrderKeyMap,
  orderTable: string,
  billNo: string,
  tenantId: string,
): boolean {
  if (!isOrderTable(orderTable) || billNo === '' || tenantId === '') return false
  const key = { orderTable, billNo, tenantId }
  const id = orderAggregateKeyId(key)
  if (keys.has(id)) return false
  keys.set(id, key)
  return true
}

export function orderKeysToMap(keys: readonly OrderAggregateKey[]): OrderKeyMap {
  const map: OrderKeyMap = new Map()
  for (const { orderTable, billNo, tenantId } of keys) {
    addOrderAggregateKey(map, orderTable, billNo, tenantId)
  }
  return map
}

export function collectOrderAggregateKeysFromRecords(
  records: readonly Model[],
): readonly OrderAggregateKey[] {
  const keys: OrderKeyMap = new Map()
  mergeOrderKeysFromRecords(keys, records)
  return [...keys.values()]
}

export function mergeOrderKeysFromRecords(keys: OrderKeyMap, records: readonly Model[]): void {
  for (const { orderTable, billNo, tenantId } of records.flatMap((row) =>
    orderKeysFromRecord(row),
  )) {
    addOrderAggregateKey(keys, orderTable, billNo, tenantId)
  }
}

/** A version or line names its own document, money the documents it settles, other rows the one behind them. */
export function orderKeysFromRecord(
  record: Model,
  table: string = record.table,
): readonly OrderAggregateKey[] {
  const tenantId = readColumn(record, 'tenant_id')
  const keys: OrderKeyMap = new Map()
  const headerTable = normalizeDocumentHeaderTable(table)
  if (isOrderTable(headerTable)) {
    addOrderAggregateKey(keys, headerTable, readColumn(record, 'bill_no'), tenantId)
    return [...keys.values()]
  }
  const billNos = linkedBillNosFromFinanceRecord(record, table)
  // One type can't tell the tables of several documents.
  const referenceType = billNos.length === 1 ? readColumn(record, 'reference_type') : ''
  for (const billNo of billNos) {
    const orderTable = orderTableFromBillNo(billNo) ?? orderTableOfReferenceType(referenceType)
    if (orderTable) addOrderAggregateKey(keys, orderTable, billNo, tenantId)
  }
  return [...keys.values()]
}

export function linkedBillNosFromFinanceRecord(record: Model, table: string): readonly string[] {
  const billNo = readColumn(record, 'bill_no')
  const referenceNo = readColumn(record, 'reference_no')
  if (table === 'receipts') return resolveReceiptLinkedBillNos(billNo, referenceNo)
  if (table === 'payments') return resolvePaymentLinkedBillNos(billNo, undefined, referenceNo)
  return referenceNo === '' ? [] : [referenceNo]
}

/** As text; "" for a column that is empty or that the table doesn't have. */
export function readColumn(record: Model, column: string): string {
  return String(record._getRaw(column) ?? '')
}

function orderTableOfReferenceType(referenceType: string): OrderTable | undefined {
  return ownValue(REFERENCE_TYPE_ORDER_TABLE, referenceType)
}
