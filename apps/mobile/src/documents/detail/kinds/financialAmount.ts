/** Amounts of money that came or went: without a sign, the label says which. */

import { formatAmountCompact } from '@corvane/shared/money'
import { Colors } from '../../../ui/tokens'

/**
 * Values are the database tables that the money queries read; the keys become `FinancialType`.
 */
export const FINANCIAL_TABLES = {
  receipt: 'receipts',
  payment: 'payments',
  expense: 'expenses',
} as const

export type FinancialType = keyof typeof FINANCIAL_TABLES

export interface FinancialAmount {
  readonly label: string
  readonly text: string
  readonly color: string
}

/**
 * Each pair holds the ordinary label first and the one for a negative amount second; the index
 * below relies on that order.
 */
const LABELS = {
  receipt: ['收款金额', '退款金额'],
  payment: ['付款金额', '退款金额'],
  expense: ['支出金额', '费用冲回'],
} as const

export function getFinancialHeroAmountPresentation(
  type: FinancialType,
  amount: number,
): FinancialAmount {
  const isRefund = amount < 0
  // True when exactly one of "receipt" and "refund" holds: a payment of -50 gives false !== true,
  // so the success colour, while a receipt of -50 gives the error colour.
  const isInflow = (type === 'receipt') !== isRefund
  return {
    label: LABELS[type][isRefund ? 1 : 0],
    text: `￥${formatAmountCompact(Math.abs(amount))}`,
    color: isInflow ? Colors.success.main : Colors.error.main,
  }
}
