/** For tests: what selling and buying do alike. */

import { buildPaymentBillNo, buildReceiptBillNo, resolveArFlowType } from '@corvane/shared/ledger'
import type { Model } from '@nozbe/watermelondb'
import type { RecordOf } from '../../../database/recordClass'

/**
 * Holds what differs between selling and buying as two sets of constants with the same keys, so
 * that code for orders can be written once for both. tradeOf picks the set by bill number, and
 * partnerColumns and flowOf turn it into the columns of a row.
 */
export const SALE = {
  orderTable: 'sales_orders',
  lineTable: 'sales_order_details',
  moneyTable: 'receipts',
  direction: 'receipt',
  referenceType: 'sales',
  moneyReferenceType: 'manual_receipt',
  buildMoneyBillNo: buildReceiptBillNo,
  partnerType: 'customer',
  movementType: 'sale',
  /** What it adds to the partner's balance. */
  sign: 1,
} as const
/**
 * The sign is the reverse of a sale's: 100 bought counts as -100.
 */
const PURCHASE = {
  orderTable: 'purchase_orders',
  lineTable: 'purchase_order_details',
  moneyTable: 'payments',
  direction: 'payment',
  referenceType: 'purchase',
  moneyReferenceType: 'manual_payment',
  buildMoneyBillNo: buildPaymentBillNo,
  partnerType: 'supplier',
  movementType: 'purchase',
  sign: -1,
} as const
export type Trade = typeof SALE | typeof PURCHASE
export type Order = RecordOf<Trade['orderTable']>

/** By the number of an order, or of what settles orders. */
export function tradeOf(billNo: string): Trade {
  // PO-7 and PAY-7 are purchases. Any other number counts as a sale, also one with a small po-.
  return /^(PO|PAY)-/.test(billNo) ? PURCHASE : SALE
}

export function partnerColumns({ partnerType }: Trade, id: string) {
  return partnerType === 'customer'
    ? { customer_id: id, customer_name: '王姐' }
    : { supplier_id: id, supplier_name: '广州制衣' }
}

export function partnerOf(row: Model | undefined): string {
  // A missing row, or one with neither column filled, gives an empty string.
  return String(row?._getRaw('customer_id') ?? row?._getRaw('supplier_id') ?? '')
}

export function flowOf({ partnerType }: Trade, partnerId: string, amount: number) {
  const flowType = resolveArFlowType(partnerType, amount)
  return { partner_type: partnerType, partner_id: partnerId, flow_type: flowType, amount }
}
