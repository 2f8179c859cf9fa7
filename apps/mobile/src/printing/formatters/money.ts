/*
 * Builds the slips for money paid out, one formatter for each of two types that differ only in the
 * type given to the frame. The layout is resolved first, since the frame needs it.
 */
import { amountRow, type FramedDocument, figureRow, frameReceipt } from './frame'
import { type DocumentFormatter, resolveReceiptLayout } from './layout'

export interface MoneyPrintOptions extends FramedDocument {
  /** What the amount is, since it stands without a sign. */
  readonly amountLabel: string
  readonly amount: number
  readonly paymentMethod: string
  /** What it was for, and who got it. */
  readonly facts: readonly { readonly label: string; readonly value: string }[]
}

/**
 * Runs while the module loads, above formatterOf, which works because function declarations are
 * hoisted.
 */
export const paymentFormatter = formatterOf('payments')
export const expenseFormatter = formatterOf('expenses')

function formatterOf(type: 'payments' | 'expenses'): DocumentFormatter<MoneyPrintOptions> {
  return (context, money, templateContent) => {
    const layout = resolveReceiptLayout(context, templateContent)
    // An amount of -80 is printed as 80, with amountLabel to say which way it went. Without facts
    // the payment method is the last row.
    const body = [
      { type: 'line' } as const,
      ...amountRow(money.amountLabel, Math.abs(money.amount), true),
      figureRow('支付方式', money.paymentMethod),
      ...money.facts.map(({ label, value }) => figureRow(label, value)),
    ]
    return frameReceipt(type, context, layout, money, body)
  }
}
