/** What a return or exchange writes: goods back, goods out, and the money between them. */

import {
  calculateExchangeNetAmount,
  GOODS_MOVES,
  type PaymentMethod,
  SETTLEMENTS,
} from '@corvane/shared/ledger'
import { resolveOrderPaymentStatus } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import type { PreparedDocument } from '../../database/queries/documentVersion'
import type { EventStore } from '../eventStore'
import {
  salesExchangeEvents,
  salesExchangeOutDetailEvents,
  salesExchangeReturnDetailEvents,
} from '../events'
import { type Entry, type Partner, prepareSettlements } from '../moneyRows'
import type { OriginalLines } from '../originalLines'
import { type MaterializedItem, orderAmountsOf, prepareCostedLine } from '../submitLine'

/**
 * Goods back and goods out are kept in two lists because they go into different detail tables and
 * move stock in opposite directions. Either list may be empty, as when a customer only brings
 * something back.
 */
export interface Exchange {
  readonly customer: Partner
  readonly returnLines: readonly MaterializedItem[]
  readonly outLines: readonly MaterializedItem[]
  /**
   * Comes off the goods handed out only; the returned goods count with their full line amounts.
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
  const back = orderAmountsOf({ lines: returnLines })
  const out = orderAmountsOf({ lines: outLines, discountAmount })
  const amounts = {
    returnTotalAmount: back.totalAmount,
    outTotalAmount: out.totalAmount,
    discountAmount: out.discountAmount,
  }
  // Two pieces back at 30 and one out at 50 give 60 and 50, so the net amount is -10 and the shop
  // pays. The quantity adds both directions instead of netting them: 3 pieces here.
  return {
    ...amounts,
    netAmount: calculateExchangeNetAmount(amounts),
    totalQuantity: back.totalQuantity + out.totalQuantity,
  }
}

const [RETURNED] = GOODS_MOVES.sales_exchange_return_details
const [HANDED_OUT] = GOODS_MOVES.sales_exchange_out_details

/**
 * Prepares the header, the lines and movements of both directions and the settlements, and returns
 * them as one list. Nothing is written here; the rows belong together and have to go into the same
 * write.
 */
export function prepareExchange(
  store: EventStore,
  entry: Entry,
  exchange: Exchange,
): PreparedDocument {
  const { database } = store
  const { customer, paymentMethod } = exchange
  const amounts = exchangeAmountsOf(exchange)
  // Without a payment the whole net amount stays open on the customer's account, and the payment
  // status is resolved against 0.
  const paidAmount = exchange.paidAmount ?? 0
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
  // The header has to be prepared before the lines, since each line of either direction carries
  // its id.
  const [{ id: exchangeId }] = header
  return [
    ...header,
    ...prepareGoodsBack(store, entry, exchange, exchangeId),
    ...prepareGoodsOut(store, entry, exchange, exchangeId),
    ...prepareSettlements(
      database,
      entry,
      customer,
      SETTLEMENTS.sales_exchanges({ ...amounts, paidAmount }),
      paymentMethod,
    ),
  ]
}

function prepareGoodsBack(
  store: EventStore,
  entry: Entry,
  { returnLines, originalLines, exceedsSale = false, reason }: Exchange,
  exchangeId: string,
): readonly Model[] {
  return returnLines.flatMap((line, index) => {
    // The matching line of the sale goes into the costing even when exceedsSale is set. That flag
    // only drops the link that is stored with the detail row, not the lookup.
    const originalLine = originalLines.find(line)
    const { fields, movement } = prepareCostedLine(store.database, entry, [line, index], {
      ...RETURNED,
      originalLine,
    })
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
  // The index starts at 0 again here, so it numbers lines within one direction and not across the
  // exchange. Goods out have no original line to be costed by.
  return outLines.flatMap((line, index) => {
    const { fields, movement } = prepareCostedLine(store.database, entry, [line, index], HANDED_OUT)
    return [
      ...salesExchangeOutDetailEvents.prepareEvent(store, { ...fields, exchangeId }),
      movement,
    ]
  })
}
