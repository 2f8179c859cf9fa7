import { getOrderUnpaid } from '@corvane/shared/ledger'
import { formatCurrencyCompact, safeSubtract } from '@corvane/shared/money'
import { owedAfterCredit } from './formFields'

export interface SettledDocument {
  readonly customerName: string
  /** Below 0 when the shop pays. */
  readonly payable: number
  readonly paid: number
  /** Of the customer's account, before the document. */
  readonly balance: number
}

/** For whom a document is, what went over the counter, and what the account has taken of the rest. */
export function describeSettled(document: SettledDocument): string {
  const { customerName, payable, paid, balance } = document
  const open = getOrderUnpaid({ finalAmount: payable, paidAmount: paid })
  const owed = owedAfterCredit(open, balance)
  const covered = Math.abs(safeSubtract(open, owed))
  const figures = [
    `${payable < 0 ? '实退' : '实收'} ${formatCurrencyCompact(Math.abs(paid))}`,
    ...(covered > 0 ? [`冲减账款 ${formatCurrencyCompact(covered)}`] : []),
    ...(owed > 0 ? [`欠 ${formatCurrencyCompact(owed)}`] : []),
  ]
  return [customerName, ...figures].join(' · ')
}
