/** What partners owe, and the money that changes hands. */

import { generateId } from '@corvane/shared/catalog'
import {
  allocatePaymentToOrders,
  buildPaymentBillNo,
  buildReceiptBillNo,
  getOrderUnpaid,
  type PartnerType,
  type PaymentMethod,
  partnerFlowsOf,
  REFERENCE_TYPES,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { buildModifyEventData, resolveOrderPaymentStatus } from '@corvane/shared/sync'
import type { Entry } from '../documents/lines'
import type { Row, Rows } from '../documents/rows'

export interface Partner {
  readonly type: PartnerType
  readonly id: string
  readonly name: string
}

export interface Money {
  readonly amount: number
  readonly method: PaymentMethod
}

/**
 * Adds identity, shop and time to the flows that the shared rules work out from the amounts. A
 * plus means the partner owes the shop more, a minus that the shop owes more, for customers and
 * suppliers alike.
 */
export function flowsOf(
  { billNo, shopId, userId, at }: Entry,
  partner: Partner,
  referenceType: string,
  amounts: readonly number[],
): readonly Row<'partner_ar_flows'>[] {
  return partnerFlowsOf(partner, { referenceType, referenceNo: billNo }, amounts).map((flow) => ({
    ...flow,
    id: generateId(),
    shopId,
    operatedBy: userId,
    occurredAt: at,
    operatedAt: at,
    createdAt: at,
  }))
}

/** Money taken from a customer, or given back; none when the amount is 0. */
export function receiptsOf(
  { billNo, shopId, userId, at }: Entry,
  customer: Partner,
  referenceType: string,
  { amount, method }: Money,
): readonly Row<'receipts'>[] {
  // Only zero is left out. A negative amount is kept and stands for money given back.
  if (amount === 0) return []
  return [
    {
      id: generateId(),
      shopId,
      billNo: buildReceiptBillNo(billNo),
      customerId: customer.id,
      customerName: customer.name,
      receiptDate: at,
      amount,
      paymentMethod: method,
      referenceType,
      referenceNo: billNo,
      createdBy: userId,
      createdAt: at,
    },
  ]
}

export function paymentsOf(
  { billNo, shopId, userId, at }: Entry,
  supplier: Partner,
  referenceType: string,
  { amount, method }: Money,
): readonly Row<'payments'>[] {
  // As with receipts, a purchase on credit leaves no payment row.
  if (amount === 0) return []
  return [
    {
      id: generateId(),
      shopId,
      billNo: buildPaymentBillNo(billNo),
      supplierId: supplier.id,
      supplierName: supplier.name,
      paymentDate: at,
      amount,
      paymentMethod: method,
      referenceType,
      referenceNo: billNo,
      createdBy: userId,
      createdAt: at,
    },
  ]
}

type SalesOrder = Row<'sales_orders'>
type PurchaseOrder = Row<'purchase_orders'>

/**
 * The outcome of one payment. The caller records the rows and puts the unpaid list in place of its
 * old one, because some orders in it are new versions.
 */
export interface Settlement<Order> {
  /** What is still open, the oldest first. */
  readonly unpaid: readonly Order[]
  readonly rows: Rows
}

/** A customer pays for earlier sales, in their order; what is left over stays as a prepayment. */
export function collectDebt(
  entry: Entry,
  customer: Partner,
  money: Money,
  orders: readonly SalesOrder[],
): Settlement<SalesOrder> {
  // The receipt and the flow carry the whole sum, the allocations only what the orders could take.
  // With 50 open and 100 paid, 50 is allocated, the flow is −100, and the customer is 50 ahead.
  const type = REFERENCE_TYPES.MANUAL_RECEIPT
  const { unpaid, written, allocations, links } = settle(entry, 'sales_orders', money, orders)
  // Starts out referring to its own bill number; the links then replace that with the orders that
  // were settled, if there are any.
  const receipts = receiptsOf(entry, customer, type, money)
  return {
    unpaid,
    rows: {
      sales_orders: written,
      settlement_allocations: allocations,
      receipts: receipts.map((receipt) => ({ ...receipt, ...links })),
      partner_ar_flows: flowsOf(entry, customer, type, [-money.amount]),
    },
  }
}

/** The shop pays for earlier purchases, likewise. */
export function payDebt(
  entry: Entry,
  supplier: Partner,
  money: Money,
  orders: readonly PurchaseOrder[],
): Settlement<PurchaseOrder> {
  // The mirror image of collectDebt. The flow is positive here, because paying a supplier lessens
  // what the shop owes, which the ledger holds as a minus.
  const type = REFERENCE_TYPES.MANUAL_PAYMENT
  const { unpaid, written, allocations, links } = settle(entry, 'purchase_orders', money, orders)
  const payments = paymentsOf(entry, supplier, type, money)
  return {
    unpaid,
    rows: {
      purchase_orders: written,
      settlement_allocations: allocations,
      payments: payments.map((payment) => ({ ...payment, ...links })),
      partner_ar_flows: flowsOf(entry, supplier, type, [money.amount]),
    },
  }
}

/** Each order that gets a share has a new version, and the share is counted against that one. */
function settle<Order extends SalesOrder | PurchaseOrder>(
  entry: Entry,
  orderTable: 'sales_orders' | 'purchase_orders',
  { amount }: Money,
  orders: readonly Order[],
) {
  // Only the open part matters for sharing out, so an order that was partly paid before comes in
  // with its rest.
  const open = orders.map((order) => ({
    id: order.id,
    billNo: order.billNo,
    unpaidAmount: getOrderUnpaid(order),
  }))
  // Shares are found by the id of a version, not by the bill number, so the orders passed in have
  // to be the current versions.
  const shares = new Map(
    allocatePaymentToOrders(open, amount).map(({ id, allocatedAmount }) => [id, allocatedAmount]),
  )
  // With 300 and 200 open and 400 paid, the first order gets 300 and the second 100. Both get a
  // new version, so four order rows are written: each old one with isLatest off, followed by its
  // successor.
  const paid = orders.flatMap((order) => {
    const share = shares.get(order.id)
    return share ? { order, share, next: payVersion(entry, order, share) } : []
  })
  // Orders the money didn't reach go on as they are, without a new version.
  const untouched = orders.filter(({ id }) => !shares.has(id))
  // Several orders share one reference, their bill numbers joined by commas. If no order got a
  // share, links is false, and spreading that changes nothing on the receipt or payment.
  const billNos = paid.map(({ order }) => order.billNo)
  // Money goes to the oldest orders first, so putting those with a share before the untouched ones
  // keeps the order by age. Orders now paid in full drop out; in the example above the second
  // stays, with 100 open.
  return {
    unpaid: [...paid.map(({ next }) => next), ...untouched].filter(
      (order) => getOrderUnpaid(order) > 0,
    ),
    written: paid.flatMap(({ order, next }) => [{ ...order, isLatest: false }, next]),
    allocations: paid.map(({ next, share }) => allocationOf(entry, orderTable, next, share)),
    links: billNos.length > 0 && { referenceNo: billNos.join(',') },
  }
}

/**
 * Builds the successor and leaves the order itself alone, since settle still needs it for the old
 * row. The new id keeps both versions apart in the table.
 */
function payVersion<Order extends SalesOrder | PurchaseOrder>(
  { userId }: Entry,
  order: Order,
  share: number,
): Order {
  // The share is added to what was paid before: 140 and 60 make 200. The status is then worked out
  // from the new sum, never carried over.
  const paidAmount = safeAdd(order.paidAmount, share)
  const status = resolveOrderPaymentStatus(order.finalAmount, paidAmount)
  const changes = { id: generateId(), paidAmount, status, operatedBy: userId }
  return buildModifyEventData(order, changes)
}

/**
 * Ties the payment's bill to one exact version of an order. It has to be given the version that
 * already contains the share, as its sequence and event id are copied here.
 */
function allocationOf(
  { billNo, shopId, userId, at }: Entry,
  orderTable: 'sales_orders' | 'purchase_orders',
  order: SalesOrder | PurchaseOrder,
  amount: number,
): Row<'settlement_allocations'> {
  return {
    id: generateId(),
    shopId,
    direction: orderTable === 'sales_orders' ? 'receipt' : 'payment',
    sourceBillNo: billNo,
    orderTable,
    orderBillNo: order.billNo,
    orderSequence: order.sequence,
    orderEventId: order.eventId,
    action: 'allocate',
    amount,
    origin: 'client',
    operatedBy: userId,
    occurredAt: at,
    createdAt: at,
  }
}
