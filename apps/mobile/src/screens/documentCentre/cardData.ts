/** A document of any kind as its card reads it. Records have getters, which a copy would lose. */

import { isDocumentTerminalCancelled, resolveSettledStatus } from '@corvane/shared/ledger'
import { safeToDate } from '../../ui/dates'
import type { DocumentType } from './categories'

const TEXTS = [
  'billNo',
  'tenantId',
  'customerId',
  'supplierId',
  'customerName',
  'supplierName',
  'paymentMethod',
  'referenceType',
  'payee',
  'expenseType',
  'remark',
  'sourceShopId',
  'targetShopId',
] as const

const NUMBERS = [
  'finalAmount',
  'netAmount',
  'paidAmount',
  'totalQuantity',
  'totalAmount',
  'returnTotalAmount',
  'outTotalAmount',
  'diffQuantity',
  'amount',
] as const

type Texts = Readonly<Record<(typeof TEXTS)[number], string>>
type Numbers = Readonly<Record<(typeof NUMBERS)[number], number>>

export interface DocumentCardData extends Texts, Numbers {
  readonly date: Date
  readonly status: string
  readonly isVoided: boolean
}

const DATE_FIELDS: Readonly<Record<DocumentType, string>> = {
  sales: 'billDate',
  purchase: 'billDate',
  salesReturn: 'billDate',
  purchaseReturn: 'billDate',
  inventoryTransfer: 'billDate',
  inventoryCheck: 'checkDate',
  receipt: 'receiptDate',
  payment: 'paymentDate',
  expense: 'expenseDate',
}

/** What a record lacks reads as empty or 0. */
export function toDocumentCardData(
  documentType: DocumentType,
  record: object,
  openAmount?: number,
): DocumentCardData {
  const read = (field: string): unknown => Reflect.get(record, field)
  const state = {
    status: String(read('status') ?? 'confirmed'),
    cancelledAt: safeToDate(read('cancelledAt')),
  }
  const numbers = readFields(NUMBERS, (field) => Number(read(field) ?? 0) || 0)
  const due = DUE_FIELDS[documentType]
  const order = due && { ...state, paidAmount: numbers.paidAmount, finalAmount: numbers[due] }
  const isVoided = isDocumentTerminalCancelled(state)
  return {
    ...readFields(TEXTS, (field) => String(read(field) ?? '')),
    ...numbers,
    date: safeToDate(read(DATE_FIELDS[documentType])) ?? new Date(0),
    status: order ? resolveSettledStatus(order, openAmount) : isVoided ? 'cancelled' : 'confirmed',
    isVoided,
  }
}

/** Of the documents that somebody pays for. The others are either in force or not, whatever else is stored. */
const DUE_FIELDS: Readonly<Partial<Record<DocumentType, (typeof NUMBERS)[number]>>> = {
  sales: 'finalAmount',
  purchase: 'finalAmount',
  salesReturn: 'netAmount',
}

function readFields<Field extends string, Value>(
  fields: readonly Field[],
  read: (field: string) => Value,
): Readonly<Record<Field, Value>>
function readFields(fields: readonly string[], read: (field: string) => unknown) {
  return Object.fromEntries(fields.map((field) => [field, read(field)]))
}
