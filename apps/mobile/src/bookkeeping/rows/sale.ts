/** What a sale writes: the order and its lines, goods that leave, what the customer owes and pays. */

import { GOODS_MOVES, type PaymentMethod, SETTLEMENTS } from '@corvane/shared/ledger'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { salesOrderDetailEvents, salesOrderEvents } from '../events'
import { type Entry, type Partner, prepareSettlements } from '../moneyRows'
import { type OrderToWrite, orderAmountsOf, prepareCostedLine } from '../submitLine'

export interface Sale extends OrderToWrite {
  readonly customer: Partner
  readonly paymentType?: string | undefined
  readonly paymentMethod?: PaymentMethod | undefined
  readonly originalOrderId?: string | undefined
}

const [SOLD] = GOODS_MOVES.sales_order_details

/**
 * Prepares the sale as one list to be written together. The header comes first because its id goes
 * into the detail rows.
 */
export function prepareSale(store: EventStore, entry: Entry, sale: Sale): PreparedDocument {
  const { database } = store
  const { customer, lines, paymentMethod } = sale
  // The order's discount and payment are settled here for the whole sale; the lines below are
  // costed without them.
  const amounts = orderAmountsOf(sale)
  const header = salesOrderEvents.prepareEvent(store, {
    ...entry,
    ...amounts,
    billDate: entry.occurredAt,
    customerId: customer.id,
    customerName: customer.name,
    paymentType: sale.paymentType,
    paymentMethod,
    originalOrderId: sale.originalOrderId,
    createdBy: entry.operatedBy,
  })
  const [{ id: orderId }] = header
  const goods = lines.flatMap((line, index) => {
    // One call gives both the detail fields and the stock movement, so the two rest on the same
    // costing of the line.
    const { fields, movement } = prepareCostedLine(database, entry, [line, index], SOLD)
    const detail = { ...fields, orderId, finalAmount: fields.amount }
    return [...salesOrderDetailEvents.prepareEvent(store, detail), movement]
  })
  // Three pieces at 50 less a discount of 10 make 140. With 50 paid, the customer owes 90 more and
  // the cash grows by 50.
  const settlements = SETTLEMENTS.sales_orders(amounts)
  const money = prepareSettlements(database, entry, customer, settlements, paymentMethod)
  return [...header, ...goods, ...money]
}
