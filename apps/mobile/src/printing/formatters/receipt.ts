/*
 * Builds the slip for money received from a customer or given back. The sign of the amount picks
 * the label, then come the documents it settles, the figures of the sale or exchange it was taken
 * with, and the debts. The debts are laid out by the sales order's own function.
 */
import type { EmbeddedReceiptSource } from '@corvane/shared/ledger'
import type { DebtFigures } from '../prepare/printRead'
import { amountRow, figureRow, frameReceipt } from './frame'
import { type DocumentFormatter, resolveReceiptLayout } from './layout'
import { buildDebts } from './salesOrder'

export interface ReceiptPrintOptions extends DebtFigures {
  readonly billNo: string
  readonly billDate: Date
  readonly customerName: string
  readonly amount: number
  /** The documents that it settles. */
  readonly relatedBillNos?: readonly string[] | undefined
  readonly remark?: string | undefined
  readonly partnerDeleted: boolean
  /** Of money that was taken with a sale or an exchange. */
  readonly embeddedSource?: EmbeddedReceiptSource | undefined
  readonly isVoided?: true | undefined
}

export const receiptFormatter: DocumentFormatter<ReceiptPrintOptions> = (
  context,
  receipt,
  templateContent,
) => {
  const layout = resolveReceiptLayout(context, templateContent)
  const { amount, embeddedSource, relatedBillNos = [], customerName: name } = receipt
  // A receipt that stands alone has no source, so both figures are undefined and amountRow drops
  // their rows.
  const opening = embeddedSource?.opening
  const partner = { role: '客户', name, isDeleted: receipt.partnerDeleted } as const
  // An amount of -50 is printed as a refund of 50; 0 counts as received. Each settled document
  // gets a row of its own.
  const body = [
    { type: 'line' } as const,
    ...amountRow(amount < 0 ? '退款金额' : '收款金额', Math.abs(amount), true),
    ...relatedBillNos.map((billNo) => figureRow('结清单据', billNo)),
    ...amountRow('单据金额', opening?.amount),
    ...amountRow('单据欠款', opening?.balance),
    ...buildDebts(receipt, layout),
  ]
  return frameReceipt('receipts', context, layout, { ...receipt, partner }, body)
}
