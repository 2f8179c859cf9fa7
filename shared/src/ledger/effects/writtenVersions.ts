/** What the versions and lines of a document say when a device has written them. What can't be is replaced by what can. */

import { lineAmount, safeAdd } from '../../money/cents'
import { ownValue } from '../../sync/rows/ownValue'
import { resolveOrderPaymentStatus } from '../../sync/writePolicies/paymentStatus'
import { calculateExchangeNetAmount, calculateFinalAmount } from '../balances/orderTotals'
import { DOCUMENT_NUMBER_PREFIXES } from '../documentNames'
import { parseCommaSeparatedBillNos } from '../financeBillNos'
import type { StoredRow } from './writtenRows'

type Values = Readonly<Record<string, unknown>>

const TOTALS = {
  sales_order_details: 'totalAmount',
  purchase_order_details: 'totalAmount',
  purchase_return_details: 'totalAmount',
  sales_exchange_return_details: 'returnTotalAmount',
  sales_exchange_out_details: 'outTotalAmount',
} as const

/** The first version of a document comes to what its lines do. */
export function summarizeDocument(
  table: string,
  header: Values,
  lines: readonly StoredRow[],
): Values {
  const totals = { totalAmount: 0, returnTotalAmount: 0, outTotalAmount: 0 }
  let [totalQuantity, diffQuantity] = [0, 0]
  for (const { table, row } of lines) {
    const total = ownValue(TOTALS, table)
    if (total) totals[total] = safeAdd(totals[total], Number(row.amount))
    totalQuantity += Number(row.quantity ?? row.actualQuantity)
    diffQuantity += Number(row.actualQuantity) - Number(row.bookQuantity)
  }
  const mostOff = Math.max(totals.totalAmount, totals.outTotalAmount)
  const discountAmount = Math.min(mostOff, Math.max(0, Number(header.discountAmount)))
  const amounts = { ...totals, discountAmount }
  const says = {
    ...header,
    ...amounts,
    billNo: isNumberOf(table, String(header.billNo)) && header.billNo,
    sourceShopId: header.shopId,
    customerId: header.customerId || SOMEBODY,
    supplierId: header.supplierId || SOMEBODY,
    totalQuantity,
    diffQuantity,
    totalLines: lines.length,
    finalAmount: calculateFinalAmount(amounts),
    netAmount: calculateExchangeNetAmount(amounts),
    createdBy: header.createdBy && header.operatedBy,
    cancelledAt: null,
  }
  return { ...says, ...pay(says, header) }
}

/** Buys and sells: without a name, a debt would be nobody's. */
const SOMEBODY = 'somebody'

/** A receipt or payment changes what is paid, and may leave a remark. What nobody pays for stays as it is. */
export function versionOnPayment(version: Values, head: Values): Values {
  if (head.paidAmount === undefined) return head
  const paid = pay(head, version)
  const isPaid = paid.paidAmount !== head.paidAmount
  return { ...head, remark: version.remark, ...(isPaid && paid) }
}

export function versionOnVoid(version: Values, head: Values): Values {
  const { remark, operatedBy: cancelledBy, cancelledAt, cancelledReason } = version
  return { ...head, remark, status: 'cancelled', cancelledAt, cancelledBy, cancelledReason }
}

/** No more is paid than is due, and by whoever owes it. */
function pay(header: Values, { paidAmount, netAmount }: Values): Values {
  if (paidAmount === undefined) return { status: 'confirmed' }
  const due = Number(netAmount === undefined ? header.finalAmount : header.netAmount)
  const [least, most] = [Math.min(0, due), Math.max(0, due)]
  const paid = Math.min(most, Math.max(least, Number(paidAmount)))
  return { paidAmount: paid, status: resolveOrderPaymentStatus(due, paid) }
}

export function documentLineOf(
  { row, fkField }: { readonly row: Values; readonly fkField: string },
  { id, shopId }: Values,
): Values {
  const says = { billNo: row.billNo, shopId, [fkField]: id }
  // Counted and transferred goods have no price.
  if (row.unitPrice === undefined)
    return { ...says, quantity: Math.max(0, Number(row.quantity ?? 0)) }
  const quantity = Math.abs(Number(row.quantity))
  const amount = Math.max(0, lineAmount(Number(row.unitPrice), quantity))
  return { ...says, quantity, amount, finalAmount: row.finalAmount === undefined ? null : amount }
}

/** Numbers are never taken twice: each kind of document has its own, and money that comes with none has others. */
export function isNumberOf(table: string, billNo: string): boolean {
  const prefixes = Object.entries(DOCUMENT_NUMBER_PREFIXES)
  const kind = prefixes.find(([, prefix]) => billNo.startsWith(prefix))?.[0]
  // A list would stand for all that are on it.
  const isOne = parseCommaSeparatedBillNos(billNo)[0] === billNo
  return isOne && (kind === table || (!kind && !Object.hasOwn(DOCUMENT_NUMBER_PREFIXES, table)))
}
