/** Purchases and what goes back to suppliers, each with all the rows that are written together with it. */

import { REFERENCE_TYPES } from '@corvane/shared/ledger'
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
import { flowsOf, type Money, type Partner, paymentsOf } from './money'

interface Trade extends Entry {
  readonly partner: Partner
  readonly lines: readonly Line[]
}

export interface Purchase extends Trade {
  readonly paid: Money
}

/**
 * Hands back the order beside the rows, so the caller can keep it while something is still owed.
 */
export function purchase(deal: Purchase): {
  readonly order: Row<'purchase_orders'>
  readonly rows: Rows
} {
  const { partner, lines, paid, at } = deal
  const totalAmount = totalOf(lines)
  // No discount is taken, so the final amount is the total, and the status follows from how much
  // of it is paid at once.
  const order = {
    ...headerOf(deal),
    supplierId: partner.id,
    supplierName: partner.name,
    billDate: at,
    status: resolveOrderPaymentStatus(totalAmount, paid.amount),
    totalQuantity: piecesOf(lines),
    totalAmount,
    paidAmount: paid.amount,
    discountAmount: 0,
    finalAmount: totalAmount,
  }
  const type = REFERENCE_TYPES.PURCHASE
  // A positive flow is what the partner owes the shop, a negative one what the shop owes. Goods
  // for 500 with 200 paid give -500 and 200, which leaves 300 to pay the supplier.
  return {
    order,
    rows: {
      purchase_orders: [order],
      purchase_order_details: lines.map((line, place) => ({
        ...lineOf(deal, line.goods, place),
        orderId: order.id,
        ...amountsOf(line),
      })),
      stock_movements: lines.map((line) =>
        moveStock(deal, 'purchase', type, { ...line, cost: costOf(line) }),
      ),
      partner_ar_flows: flowsOf(deal, partner, type, [-totalAmount, paid.amount]),
      payments: paymentsOf(deal, partner, type, paid),
    },
  }
}

/** The supplier owes the shop what the goods are worth. */
export function sendBack(deal: Trade & { readonly reason: string }): Rows {
  const { partner, lines, reason, at } = deal
  const totalAmount = totalOf(lines)
  // No money moves, so there is no payment status to work out and no payment row below.
  const header = {
    ...headerOf(deal),
    supplierId: partner.id,
    supplierName: partner.name,
    billDate: at,
    status: 'confirmed',
    totalQuantity: piecesOf(lines),
    totalAmount,
  }
  const type = REFERENCE_TYPES.PURCHASE_RETURN
  // The sign is the reverse of a purchase: goods worth 80 going back give 80, which lowers a debt
  // of 300 to 220. Each line also carries its cost and the one reason given for the whole return.
  return {
    purchase_returns: [header],
    purchase_return_details: lines.map((line, place) => ({
      ...lineOf(deal, line.goods, place),
      returnId: header.id,
      ...amountsOf(line),
      ...costOf(line),
      reason,
    })),
    stock_movements: lines.map((line) =>
      moveStock(deal, 'purchase_return', type, { ...line, cost: costOf(line) }),
    ),
    partner_ar_flows: flowsOf(deal, partner, type, [totalAmount]),
  }
}
