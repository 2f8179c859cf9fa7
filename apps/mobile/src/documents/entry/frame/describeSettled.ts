import {
  formatPaymentMethodLabel,
  getOrderUnpaid,
  type PaymentMethod,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeSubtract } from '@corvane/shared/money'
import { owedAfterCredit } from './formFields'

export interface SettledMoney {
  readonly customerName: string
  /** Below 0 when the shop pays. */
  readonly payable: number
  readonly paid: number
  readonly paymentMethod: PaymentMethod
  /** Of the customer's account, before the document. Undefined where it isn't known. */
  readonly balance: number | undefined
}

/** For whom a document is, what went over the counter and how, and what the account has taken of the rest. */
export function describeSettled(money: SettledMoney): string {
  const { customerName, payable, paid, paymentMethod, balance = 0 } = money
  const open = getOrderUnpaid({ finalAmount: payable, paidAmount: paid })
  const owed = owedAfterCredit(open, balance)
  const covered = Math.abs(safeSubtract(open, owed))
  const method = paid === 0 ? '' : `（${formatPaymentMethodLabel(paymentMethod)}）`
  const figures = [
    `${payable < 0 ? '实退' : '实收'} ${formatCurrencyCompact(Math.abs(paid))}${method}`,
    ...(covered > 0 ? [`冲减账款 ${formatCurrencyCompact(covered)}`] : []),
    ...(owed > 0 && money.balance !== undefined ? [`欠 ${formatCurrencyCompact(owed)}`] : []),
  ]
  return [customerName, ...figures].join(' · ')
}
