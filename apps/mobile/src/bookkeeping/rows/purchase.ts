/** What a purchase writes: the order and its lines, goods that arrive, what the shop owes and pays. */

import { GOODS_MOVES, type PaymentMethod, SETTLEMENTS } from '@corvane/shared/ledger'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import { purchaseOrderDetailEvents, purchaseOrderEvents } from '../events'
import { type Entry, type Partner, prepareSettlements } from '../moneyRows'
import {
  lineFieldsOf,
  type OrderToWrite,
  orderAmountsOf,
  prepareLineMovement,
  pricedFieldsOf,
} from '../submitLine'

export interface Purchase extends OrderToWrite {
  readonly supplier: Partner
  readonly paymentMethod?: PaymentMethod | undefined
  readonly originalOrderId?: string | undefined
}

const [BOUGHT] = GOODS_MOVES.purchase_order_details

/**
 * Prepares header, lines with their movements, and settlements in one list for a single write. The
 * supplier's balance and the cash both follow from the same amounts as the header.
 */
export function preparePurchase(
  store: EventStore,
  entry: Entry,
  purchase: Purchase,
): PreparedDocument {
  const { database } = store
  const { supplier, lines, paymentMethod } = purchase
  const amounts = orderAmountsOf(purchase)
  const header = purchaseOrderEvents.prepareEvent(store, {
    ...entry,
    ...amounts,
    billDate: entry.occurredAt,
    supplierId: supplier.id,
    supplierName: supplier.name,
    originalOrderId: purchase.originalOrderId,
    createdBy: entry.operatedBy,
  })
  // The order id exists as soon as the header is prepared, and each line needs it.
  const [{ id: orderId }] = header
  const goods = lines.flatMap((line, index) => {
    // The line's priced amount is also the total cost of its movement, so what the detail row says
    // and what enters stock cannot drift apart.
    const priced = pricedFieldsOf(line)
    const fields = { ...lineFieldsOf(entry, line, index), ...priced, orderId }
    return [
      ...purchaseOrderDetailEvents.prepareEvent(store, fields),
      prepareLineMovement(database, entry, line, { ...BOUGHT, totalCost: priced.amount }),
    ]
  })
  // Two pieces at 50 with 30 paid come to 100: the shop then owes the supplier 70 more, and 30
  // leaves the cash.
  const settlements = SETTLEMENTS.purchase_orders(amounts)
  const money = prepareSettlements(database, entry, supplier, settlements, paymentMethod)
  return [...header, ...goods, ...money]
}
