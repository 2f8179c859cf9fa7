/**
 * Groups the rows that stand or fall together: a document with its lines, its goods and its money, and the documents
 * that share a receipt or payment.
 */

import {
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  OPENING_BALANCE_RESOURCE,
  resolvePaymentLinkedBillNos,
  resolveReceiptLinkedBillNos,
} from '@corvane/shared/ledger'
import { isEventSourcedTable } from '@corvane/shared/sync'
import type { PushedRow } from './pushedRows'

export type Unit = readonly PushedRow[]

export function groupUnits(rows: readonly PushedRow[]): readonly Unit[] {
  const parents = new Map<string, string>()
  const rootOf = (number: string): string => {
    let root = number
    for (let next = parents.get(root); next !== undefined; next = parents.get(root)) root = next
    if (root !== number) parents.set(number, root)
    return root
  }
  for (const row of rows) {
    const [first, ...others] = numbersOf(row)
    for (const other of others) {
      const root = rootOf(other)
      if (first !== undefined && root !== rootOf(first)) parents.set(root, rootOf(first))
    }
  }
  const units = new Map<string, PushedRow[]>()
  for (const row of rows) {
    const [number] = numbersOf(row)
    const key = number === undefined ? `${row.table}/${row.id}` : rootOf(number)
    const unit = units.get(key)
    if (unit) unit.push(row)
    else units.set(key, [row])
  }
  return [...units.values()]
}

/** The numbers of the documents, receipts and payments that a row belongs to. */
export function numbersOf({ table, next }: PushedRow): readonly string[] {
  const text = (field: string) => String(next[field] ?? '').trim()
  return listNumbers(table, text).filter((number) => number !== '')
}

function listNumbers(table: string, text: (field: string) => string): readonly string[] {
  if (isEventSourcedTable(table)) return [text('billNo')]
  const billNo = text('billNo')
  const referenceNo = text('referenceNo')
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
      return [text('orderBillNo'), text('sourceBillNo')]
    case 'operation_logs':
      return text('resourceType') === OPENING_BALANCE_RESOURCE ? [text('resourceId')] : []
    case 'stock_movements':
    case 'partner_ar_flows':
    case 'partner_wallet_flows':
      return standsAlone(text('referenceType'))
        ? []
        : [normalizeReceiptSourceBillNo(normalizePaymentSourceBillNo(referenceNo))]
    default:
      return []
  }
}

/** Opening stock and opening balances come with a product or partner, whose id they name. */
export function standsAlone(referenceType: string): boolean {
  return referenceType === 'product_init' || referenceType === 'adjustment'
}
