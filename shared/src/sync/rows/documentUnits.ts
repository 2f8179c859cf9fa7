/**
 * Groups the rows that stand or fall together: a document with its lines, its goods and its money, and the documents
 * that share a receipt or payment.
 */

import {
  isOpeningBalanceSource,
  OPENING_BALANCE_RESOURCE,
} from '../../ledger/balances/openingBalance'
import {
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
} from '../../ledger/financeBillNos'
import { isEventSourcedTable } from '../tables/tableSets'
import { SYNC_FIELD_MAX_LENGTHS } from './fieldLimitTables'
import { readSyncRecordField, type SyncRow } from './recordFields'

const LONGEST_REFERENCE = SYNC_FIELD_MAX_LENGTHS.receipts.referenceNo

export interface UnitRow {
  readonly table: string
  readonly id: string
  readonly record: SyncRow
}

export type DocumentUnit<Row> = readonly [Row, ...Row[]]

export function groupDocumentUnits<Row extends UnitRow>(
  rows: readonly Row[],
): readonly DocumentUnit<Row>[] {
  const parents = new Map<string, string>()
  const rootOf = (number: string): string => {
    let root = number
    for (let next = parents.get(root); next !== undefined; next = parents.get(root)) {
      // Every look shortens the way for the next one: a chain may be as long as the push.
      parents.set(root, parents.get(next) ?? next)
      root = next
    }
    return root
  }
  const firstNumbers = rows.map((row) => {
    const [first, ...others] = [...readDocumentNumbers(row.table, row.record), ...listVersions(row)]
    for (const other of others) {
      const root = rootOf(other)
      if (first !== undefined && root !== rootOf(first)) parents.set(root, rootOf(first))
    }
    return first
  })
  const units = new Map<string, [Row, ...Row[]]>()
  for (const [place, row] of rows.entries()) {
    const number = firstNumbers[place]
    const key = number === undefined ? `${row.table}/${row.id}` : rootOf(number)
    const unit = units.get(key)
    if (unit) unit.push(row)
    else units.set(key, [row])
  }
  return [...units.values()]
}

/** A voided order and the one that is written in its place stand or fall together: this names a version of the other. */
function listVersions({ table, id, record }: UnitRow): readonly string[] {
  if (!isOrderTable(table)) return []
  const originalId = readSyncRecordField(record, 'originalOrderId', 'original_order_id')
  return originalId === '' ? [id] : [id, originalId]
}

/** The first version of an order that is written in place of a voided one. */
export function replacesOrder(table: string, record: SyncRow): boolean {
  return (
    isOrderTable(table) &&
    readSyncRecordField(record, 'eventType', 'event_type') === 'created' &&
    readSyncRecordField(record, 'originalOrderId', 'original_order_id') !== ''
  )
}

function isOrderTable(table: string): boolean {
  return table === 'sales_orders' || table === 'purchase_orders'
}

/** The numbers of the documents, receipts and payments that a row belongs to. */
export function readDocumentNumbers(table: string, record: SyncRow): readonly string[] {
  return listNumbers(table, record).filter((number) => number !== '')
}

function listNumbers(table: string, record: SyncRow): readonly string[] {
  const billNo = readSyncRecordField(record, 'billNo', 'bill_no')
  if (isEventSourcedTable(table)) return [billNo]
  const reference = readSyncRecordField(record, 'referenceNo', 'reference_no')
  // What can't be stored isn't read either: a million numbers would take seconds.
  const referenceNo = reference.length > LONGEST_REFERENCE ? '' : reference
  switch (table) {
    case 'receipts':
      return [
        normalizeReceiptSourceBillNo(billNo),
        ...resolveReceiptLinkedBillNos(billNo, referenceNo),
      ]
    case 'payments':
      return [
        normalizePaymentSourceBillNo(billNo),
        ...resolvePaymentLinkedBillNos(billNo, undefined, referenceNo),
      ]
    case 'settlement_allocations':
      return [
        readSyncRecordField(record, 'orderBillNo', 'order_bill_no'),
        readSyncRecordField(record, 'sourceBillNo', 'source_bill_no'),
      ]
    case 'operation_logs':
      return readSyncRecordField(record, 'resourceType', 'resource_type') ===
        OPENING_BALANCE_RESOURCE
        ? [readSyncRecordField(record, 'resourceId', 'resource_id')]
        : []
    case 'stock_movements':
    case 'partner_ar_flows':
    case 'partner_wallet_flows':
      return standsAlone(record)
        ? []
        : [normalizeReceiptSourceBillNo(normalizePaymentSourceBillNo(referenceNo))]
    default:
      return []
  }
}

/** Opening stock and opening balances come with a product or partner, whose id they name. */
export function standsAlone(record: SyncRow): boolean {
  const referenceType = readSyncRecordField(record, 'referenceType', 'reference_type')
  return referenceType === 'product_init' || referenceType === 'adjustment'
}

/** What a shelf held or a partner owed before the first document, with what corrects the latter. */
export function isOpeningFigure(table: string, record: SyncRow): boolean {
  const referenceType = readSyncRecordField(record, 'referenceType', 'reference_type')
  if (table === 'stock_movements') return referenceType === 'product_init'
  const referenceNo = readSyncRecordField(record, 'referenceNo', 'reference_no')
  return table === 'partner_ar_flows' && isOpeningBalanceSource({ referenceType, referenceNo })
}
