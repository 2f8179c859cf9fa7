/** Sales and exchanges, each with all the rows that are written together with it. */

import {
  calculateExchangeNetAmount,
  calculateFinalAmount,
  REFERENCE_TYPES,
} from '@corvane/shared/ledger'
import { resolveOrderPaymentStatus } from '@corvane/shared/sync'
import {
  amountsOf,
  costOf,
  type Entry,
  headerOf,
  type Line,
  lineOf,
  moveStock,
  piecesOf,
  totalOf,
} from '../documents/lines'
import type { Row, Rows } from '../documents/rows'
import { flowsOf, type Money, type Partner, receiptsOf } from './money'

export interface Sale extends Entry {
  readonly partner: Partner
  readonly lines: readonly Line[]
  readonly discount: number
  readonly paid: Money
}

/**
 * The details come back beside the order because an exchange refers to one line of a sale.
 */
export interface WrittenSale {
  readonly order: Row<'sales_orders'>
  readonly details: readonly Row<'sales_order_details'>[]
  readonly rows: Rows
}

export function sell(sale: Sale): WrittenSale {
  const { partner, lines, discount, paid, at } = sale
  const totalAmount = totalOf(lines)
  const finalAmount = calculateFinalAmount({ totalAmount, discountAmount: discount })
  // The status is worked out from the amount after the discount, not from the total.
  const order = {
    ...headerOf(sale),
    customerId: partner.id,
    customerName: partner.name,
    billDate: at,
    status: resolveOrderPaymentStatus(finalAmount, paid.amount),
    totalAmount,
    totalQuantity: piecesOf(lines),
    discountAmount: discount,
    finalAmount,
    paidAmount: paid.amount,
    paymentMethod: paid.method,
  }
  // The discount belongs to the order and isn't spread over the lines, so the final amount of a
  // line is its full amount.
  const details = lines.map((line, place) => {
    const amounts = amountsOf(line)
    return {
      ...lineOf(sale, line.goods, place),
      orderId: order.id,
      ...amounts,
      finalAmount: amounts.amount,
      ...costOf(line),
    }
  })
  const type = REFERENCE_TYPES.SALES
  // The signs are the reverse of a purchase, since here the customer owes: 280 after the discount
  // with 200 paid gives 280 and -200, and 80 stays open.
  return {
    order,
    details,
    rows: {
      sales_orders: [order],
      sales_order_details: details,
      stock_movements: lines.map((line) =>
        moveStock(sale, 'sale', type, { ...line, cost: costOf(line) }),
      ),
      partner_ar_flows: flowsOf(sale, partner, type, [finalAmount, -paid.amount]),
      receipts: receiptsOf(sale, partner, type, paid),
    },
  }
}

export interface Exchange extends Entry {
  readonly partner: Partner
  /** The sale from which the goods come back, and its line; they are worth what they were sold for. */
  readonly original: {
    /**
     * exchange takes just the ids from these two. The worth and the cost come from returned, so
     * the caller must give that line the price of the sale.
     */
    readonly order: Row<'sales_orders'>
    readonly detail: Row<'sales_order_details'>
  }
  readonly returned: Line
  /** What the customer takes along instead. */
  readonly handedOut: readonly Line[]
  readonly method: Money['method']
}

/** What is left to pay, or to give back, is settled at the counter. */
export function exchange(deal: Exchange): Rows {
  const { partner, original, returned, handedOut, at } = deal
  const amounts = {
    returnTotalAmount: amountsOf(returned).amount,
    outTotalAmount: totalOf(handedOut),
    discountAmount: 0,
  }
  const netAmount = calculateExchangeNetAmount(amounts)
  // May be negative, when the goods handed out are worth less than those that came back.
  const money = { amount: netAmount, method: deal.method }
  // The whole net amount is settled on the spot, so it is both what is due and what is paid. The
  // quantity counts both directions.
  const header = {
    ...headerOf(deal),
    billDate: at,
    customerId: partner.id,
    customerName: partner.name,
    ...amounts,
    netAmount,
    totalQuantity: piecesOf([returned, ...handedOut]),
    paidAmount: netAmount,
    originalOrderId: original.order.id,
    status: resolveOrderPaymentStatus(netAmount, netAmount),
  }
  // Two reference types keep what comes in apart from what goes out, in the stock and in the
  // flows. The money goes with what goes out.
  const comesIn = REFERENCE_TYPES.SALES_EXCHANGE_IN
  const goesOut = REFERENCE_TYPES.SALES_EXCHANGE_OUT
  const backCost = costOf(returned)
  // With nothing handed out this is a plain return, and the reason changes from another size to a
  // bad fit. The flows cancel out: 100 back, 150 out and 50 paid give -100, 150 and -50.
  return {
    sales_exchanges: [header],
    sales_exchange_return_details: [
      {
        ...lineOf(deal, returned.goods, 0),
        exchangeId: header.id,
        ...amountsOf(returned),
        ...backCost,
        reason: handedOut.length > 0 ? '换码' : '不合身',
        originalDetailId: original.detail.id,
      },
    ],
    sales_exchange_out_details: handedOut.map((line, place) => ({
      ...lineOf(deal, line.goods, place),
      exchangeId: header.id,
      ...amountsOf(line),
      ...costOf(line),
    })),
    stock_movements: [
      moveStock(deal, 'sale_return', comesIn, { ...returned, cost: backCost }),
      ...handedOut.map((line) => moveStock(deal, 'sale', goesOut, { ...line, cost: costOf(line) })),
    ],
    partner_ar_flows: [
      ...flowsOf(deal, partner, comesIn, [-amounts.returnTotalAmount]),
      ...flowsOf(deal, partner, goesOut, [amounts.outTotalAmount, -netAmount]),
    ],
    receipts: receiptsOf(deal, partner, goesOut, money),
  }
}
