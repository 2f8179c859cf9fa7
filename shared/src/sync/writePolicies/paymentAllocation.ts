/**
 * Who may take final payments but not write orders may only change what a payment changes:
 * the paid amount, the status and the remark. Every other field stays as the latest version has it.
 */

import { matchesPermission } from '../../records/people/permissions'
import { readSentRecordField, type SyncRow } from '../rows/recordFields'
import { readWriteText } from './decision'
import { DOCUMENT_CREATE_PERMISSIONS } from './documentPolicy'

export const PAYMENT_ALLOCATION_MUTABLE_FIELDS = ['paidAmount', 'status', 'remark'] as const

export const PAYMENT_ALLOCATION_FROZEN_FIELDS = {
  sales_orders: [
    'tenantId',
    'shopId',
    'billNo',
    'customerId',
    'customerName',
    'billDate',
    'totalAmount',
    'totalQuantity',
    'discountAmount',
    'finalAmount',
    'paymentType',
    'paymentMethod',
    'originalOrderId',
    'isDeleted',
    'createdBy',
  ],
  sales_exchanges: [
    'tenantId',
    'shopId',
    'billNo',
    'customerId',
    'customerName',
    'billDate',
    'returnTotalAmount',
    'outTotalAmount',
    'netAmount',
    'discountAmount',
    'totalQuantity',
    'originalOrderId',
    'isDeleted',
    'createdBy',
  ],
} as const
export type PaymentAllocationHeaderTable = keyof typeof PAYMENT_ALLOCATION_FROZEN_FIELDS

/** Stored decimals carry binary noise. */
const TOLERANCE = 0.000001

export function isPaymentAllocationHeaderTable(
  table: string,
): table is PaymentAllocationHeaderTable {
  return Object.hasOwn(PAYMENT_ALLOCATION_FROZEN_FIELDS, table)
}

/** Whether this version is allowed only as a payment, so that its frozen fields must be compared. */
export function requiresPaymentAllocationFieldScope(write: {
  readonly table: string
  readonly record: SyncRow
  readonly permissions: readonly string[]
}): boolean {
  const { table, record, permissions } = write
  if (!isPaymentAllocationHeaderTable(table)) return false
  // Read as the write policy does: " modified " must not slip past this check.
  const event = readWriteText(record, 'eventType') || readWriteText(record, 'status')
  if (event !== 'modified' || readSentRecordField(record, 'paidAmount') === undefined) return false
  return !matchesPermission(permissions, DOCUMENT_CREATE_PERMISSIONS[table])
}

/** The first frozen field that the incoming version changes; a field it leaves out stays as it was. */
export function findPaymentAllocationFrozenFieldChange(versions: {
  readonly table: PaymentAllocationHeaderTable
  readonly incoming: SyncRow
  readonly head: SyncRow
}): string | undefined {
  return PAYMENT_ALLOCATION_FROZEN_FIELDS[versions.table].find((field) => {
    const sent = readSentRecordField(versions.incoming, field)
    return (
      sent !== undefined &&
      !paymentAllocationFieldsEquivalent(sent, readSentRecordField(versions.head, field))
    )
  })
}

/** Device, wire and database write one value in different forms: 100, "100.00", a date or its text. */
export function paymentAllocationFieldsEquivalent(a: unknown, b: unknown): boolean {
  const left = comparable(a)
  const right = comparable(b)
  if (typeof left === 'number' && typeof right === 'number') return isClose(left, right)
  if (typeof left === 'number' && typeof right === 'string') return textMeans(right, left)
  if (typeof left === 'string' && typeof right === 'number') return textMeans(left, right)
  return left === right
}

function comparable(value: unknown): string | number | boolean | null {
  if (value === undefined || value === null) return null
  if (typeof value === 'number' || typeof value === 'boolean') return value
  if (typeof value === 'string') return value.trim() || null
  if (value instanceof Date) return value.getTime()
  if (isDecimal(value)) return value.toNumber()
  return String(value)
}

/** Databases hand out decimals as objects. */
function isDecimal(value: unknown): value is { toNumber(): number } {
  return (
    typeof value === 'object' &&
    value !== null &&
    'toNumber' in value &&
    typeof value.toNumber === 'function'
  )
}

function textMeans(text: string, number: number): boolean {
  return isClose(Number(text), number) || isClose(Date.parse(text), number)
}

function isClose(a: number, b: number): boolean {
  return Math.abs(a - b) < TOLERANCE
}
