/** A document of any kind as its card reads it. Records have getters, which a copy would lose. */

import { isDocumentTerminalCancelled, resolveSettledStatus } from '@corvane/shared/ledger'
import type { OpenAmounts } from '../../queries/documents/openAmounts'
import { safeToDate } from '../../ui/dates'
import type { DocumentType } from './categories'

/**
 * The card's type is derived from these names, so a field added here is both typed and read. The
 * const assertion is what keeps the names as literals.
 */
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
  openAmounts?: OpenAmounts,
): DocumentCardData {
  // Reading by name runs getters, inherited ones included, and gives undefined for a field that
  // isn't there.
  const read = (field: string): unknown => Reflect.get(record, field)
  const texts = readFields(TEXTS, (field) => String(read(field) ?? ''))
  // Null and undefined become 0 before the conversion, and the last 0 catches NaN from text that
  // is no number.
  const numbers = readFields(NUMBERS, (field) => Number(read(field) ?? 0) || 0)
  const status = String(read('status') ?? 'confirmed')
  const cancelledAt = safeToDate(read('cancelledAt'))
  const isVoided = isDocumentTerminalCancelled({ status, cancelledAt })
  // Only documents that somebody pays for have one.
  const due = read('finalAmount') ?? read('netAmount')
  // Uses due rather than numbers.finalAmount, because a return may carry only netAmount. Without
  // either this is NaN, which is never used, since the status is then taken as it stands.
  const order = { finalAmount: Number(due), paidAmount: numbers.paidAmount }
  // Open amounts are looked up by bill number. A sale of 100 with 50 paid turns from partial to
  // completed when the map holds 0 for it.
  const settled =
    due === undefined ? status : resolveSettledStatus(order, openAmounts?.get(texts.billNo))
  // Being voided outranks any settlement. A date that can't be read becomes the start of 1970, so
  // date is set in any case.
  return {
    ...texts,
    ...numbers,
    date: safeToDate(read(DATE_FIELDS[documentType])) ?? new Date(0),
    status: isVoided ? 'cancelled' : settled,
    isVoided,
  }
}

/**
 * Object.fromEntries forgets which keys it was given. This overload restores them for callers, who
 * don't see the looser signature below.
 */
function readFields<Field extends string, Value>(
  fields: readonly Field[],
  read: (field: string) => Value,
): Readonly<Record<Field, Value>>
function readFields(fields: readonly string[], read: (field: string) => unknown) {
  return Object.fromEntries(fields.map((field) => [field, read(field)]))
}
