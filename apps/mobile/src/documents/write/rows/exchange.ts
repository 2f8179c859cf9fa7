/** What a return or exchange writes: goods back, goods out, and the money between them. */

import { calculateExchangeNetAmount, type PaymentMethod } from '@corvane/shared/ledger'
import { resolveOrderPaymentStatus } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import type { PreparedDocument } from '../../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import {
  salesExchangeEvents,
  salesExchangeOutDetailEvents,
  salesExchangeReturnDetailEvents,
} from '../events'
import { type Entry, type Partner, prepareSettlement } from '../moneyRows'
import type { OriginalLines } from '../originalLines'
import { type MaterializedItem, orderAmountsOf, prepareCostedLine } from '../submitLine'

export interface Exchange {
  readonly customer: Partner
  readonly returnLines: readonly MaterializedItem[]
  readonly outLines: readonly MaterializedItem[]
  /**
   * Lowers only what the goods handed out cost, not what the returned ones are worth.
   */
  readonly discountAmount?: number | null | undefined
  /** Below 0 when the customer gets money back. */
  readonly paidAmount?: number | null | undefined
  readonly paymentMethod?: PaymentMethod | undefined
  readonly originalOrderId?: string | null | undefined
  readonly originalLines: OriginalLines
  /** The user knows that more comes back than is left of the sale. */
  readonly exceedsSale?: boolean | undefined
  readonly reason?: string | undefined
}

/** What the customer has to pay for the exchange; below 0 when the shop pays. */
export function exchangeAmountsOf({
  returnLines,
  outLines,
  discountAmount,
}: Pick<Exchange, 'returnLines' | 'outLines' | 'discountAmount'>) {
  // The goods that come back are summed without the discount. With 300 back, 500 out and a
  // discount of 20, the return stays at 300 and the goods out come to 480.
  const back = orderAmountsOf({ lines: returnLines })
  const out = orderAmountsOf({ lines: outLines, discountAmount })
  const amounts = {
    returnTotalAmount: back.totalAmount,
    outTotalAmount: out.totalAmount,
    discountAmount: out.discountAmount,
  }
  return {
    ...amounts,
    /** For the goods handed out, after the discount. */
    outFinalAmount: out.finalAmount,
    netAmount: calculateExchangeNetAmount(amounts),
    totalQuantity: back.totalQuantity + out.totalQuantity,
  }
}

/**
 * Builds all rows of one exchange without saving them; that is left to the caller. The header
 * comes first because the lines of both lists carry its id, and the two settlements follow the
 * goods.
 */
export function prepareExchange(
  store: EventStore,
  entry: Entry,
  exchange: Exchange,
): PreparedDocument {
  const { database } = store
  const { customer, paymentMethod } = exchange
  const amounts = exchangeAmountsOf(exchange)
  // An exchange without a paid amount is booked as 0 paid, and the same figure goes into the
  // header, its status and the settlement.
  const paidAmount = exchange.paidAmount ?? 0
  // The header takes the computed amounts as they are, so its totals and the settlements below
  // come from one calculation.
  const header = salesExchangeEvents.prepareEvent(store, {
    ...entry,
    ...amounts,
    billDate: entry.occurredAt,
    customerId: customer.id,
    customerName: customer.name,
    paidAmount,
    status: resolveOrderPaymentStatus(amounts.netAmount, paidAmount),
    originalOrderId: exchange.originalOrderId,
    createdBy: entry.operatedBy,
  })
  // The id is taken from the first row prepared for the header, before anything is saved.
  const [{ id: exchangeId }] = header
  // The debt is booked in two halves: with 300 back and 480 out, -300 and 480 leave 180 owed. All
  // the money goes with the goods out, so a refund, which is below 0, is booked there too, and the
  // half for the return has 0 paid and no payment method.
  return [
    ...header,
    ...prepareGoodsBack(store, entry, exchange, exchangeId),
    ...prepareGoodsOut(store, entry, exchange, exchangeId),
    ...prepareSettlement(database, entry, customer, {
      referenceType: 'sales_exchange_in',
      owed: -amounts.returnTotalAmount,
      paid: 0,
    }),
    ...prepareSettlement(database, entry, customer, {
      referenceType: 'sales_exchange_out',
      owed: amounts.outFinalAmount,
      paid: paidAmount,
      paymentMethod,
    }),
  ]
}

function prepareGoodsBack(
  store: EventStore,
  entry: Entry,
  { returnLines, originalLines, exceedsSale = false, reason }: Exchange,
  exchangeId: string,
): readonly Model[] {
  return returnLines.flatMap((line, index) => {
    const originalLine = originalLines.find(line)
    // The original line is handed on for the cost even when more comes back than is left of the
    // sale. In that case only the link in the detail is dropped.
    const { fields, movement } = prepareCostedLine(store.database, entry, [line, index], {
      type: 'sale_return',
      referenceType: 'sales_exchange_in',
      originalLine,
    })
    // Each returned line gives its detail and then the stock movement that belongs to it.
    return [
      ...salesExchangeReturnDetailEvents.prepareEvent(store, {
        ...fields,
        exchangeId,
        reason,
        // Lines that name the sale's own come back only as far as no other device has taken them back.
        originalDetailId: exceedsSale ? undefined : originalLine?.id,
      }),
      movement,
    ]
  })
}

function prepareGoodsOut(
  store: EventStore,
  entry: Entry,
  { outLines }: Exchange,
  exchangeId: string,
): readonly Model[] {
  // The index starts at 0 again for this list, so a returned line and one handed out can share an
  // index. Their reference types differ.
  return outLines.flatMap((line, index) => {
    // No original line is passed: these goods leave the shop in a new sale, so no earlier order
    // tells their cost.
    const { fields, movement } = prepareCostedLine(store.database, entry, [line, index], {
      type: 'sale',
      referenceType: 'sales_exchange_out',
    })
    return [
      ...salesExchangeOutDetailEvents.prepareEvent(store, { ...fields, exchangeId }),
      movement,
    ]
  })
}
