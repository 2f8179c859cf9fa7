/**
 * What a document writes beside its header and lines: goods that come or go, what is owed for them and money that
 * changes hands. Devices write these rows by the rules here, and the server tells by them whether a row is one of them.
 */

import { inPartnerTerms, type PartnerType } from '../balances/moneyFlows'
import { calculateFinalAmount } from '../balances/orderTotals'
import type { StockMovementType } from '../enums'

export interface GoodsMove {
  readonly type: StockMovementType
  readonly referenceType: string
}

/** What the pieces on a line do, by the table of the line. */
export const GOODS_MOVES = {
  sales_order_details: [{ type: 'sale', referenceType: 'sales' }],
  sales_exchange_return_details: [{ type: 'sale_return', referenceType: 'sales_exchange_in' }],
  sales_exchange_out_details: [{ type: 'sale', referenceType: 'sales_exchange_out' }],
  purchase_order_details: [{ type: 'purchase', referenceType: 'purchase' }],
  purchase_return_details: [{ type: 'purchase_return', referenceType: 'purchase_return' }],
  // Stock rows of transfers have a reference type of their own, unlike the one that money would have.
  inventory_transfer_details: [
    { type: 'transfer_out', referenceType: 'inventory_transfer' },
    { type: 'transfer_in', referenceType: 'inventory_transfer' },
  ],
} as const satisfies Readonly<Record<string, readonly GoodsMove[]>>

/** Pieces that a stocktake has found, or missed. */
export function countedMove(difference: number): GoodsMove {
  return { type: difference > 0 ? 'check_gain' : 'check_loss', referenceType: 'inventory_check' }
}

export interface Settlement {
  readonly referenceType: string
  /** What the document adds to the partner's debt, or to the shop's debt to a supplier. */
  readonly owed: number
  /** Below 0 when the customer gets money back. */
  readonly paid: number
}

export interface DocumentAmounts {
  readonly totalAmount: number
  readonly finalAmount: number
  readonly returnTotalAmount: number
  readonly outTotalAmount: number
  readonly discountAmount: number
  readonly paidAmount: number
}
type Amounts<Name extends keyof DocumentAmounts> = Pick<DocumentAmounts, Name>

/** By the table of the document. */
export const SETTLEMENTS = {
  sales_orders: ({ finalAmount, paidAmount }: Amounts<'finalAmount' | 'paidAmount'>) => [
    { referenceType: 'sales', owed: finalAmount, paid: paidAmount },
  ],
  sales_exchanges: ({
    returnTotalAmount,
    outTotalAmount: totalAmount,
    discountAmount,
    paidAmount,
  }: Amounts<'returnTotalAmount' | 'outTotalAmount' | 'discountAmount' | 'paidAmount'>) => [
    { referenceType: 'sales_exchange_in', owed: -returnTotalAmount, paid: 0 },
    {
      referenceType: 'sales_exchange_out',
      owed: calculateFinalAmount({ totalAmount, discountAmount }),
      paid: paidAmount,
    },
  ],
  purchase_orders: ({ finalAmount, paidAmount }: Amounts<'finalAmount' | 'paidAmount'>) => [
    { referenceType: 'purchase', owed: finalAmount, paid: paidAmount },
  ],
  purchase_returns: ({ totalAmount }: Amounts<'totalAmount'>) => [
    { referenceType: 'purchase_return', owed: -totalAmount, paid: 0 },
  ],
} as const satisfies Readonly<Record<string, (amounts: DocumentAmounts) => readonly Settlement[]>>

/** A document's amount is owed, and what is paid with it is no longer. */
export function settledAmounts(type: PartnerType, { owed, paid }: Settlement): readonly number[] {
  return [owed, -paid].map((amount) => inPartnerTerms(type, amount))
}
