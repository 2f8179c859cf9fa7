/** The receipts in force that settle a sale: what becomes of them when the sale is voided. */

import { safeSubtract } from '@corvane/shared/money'
import {
  readSettlingReceipts,
  type SaleInShop,
  type SettlingReceipt,
} from '../kinds/settlingReceipts'

export interface LinkedReceiptContext {
  /** Paid with the order itself, which takes it back on its own. */
  readonly embeddedPaidAmount: number
  readonly items: readonly LinkedReceiptItem[]
}

export interface LinkedReceiptItem {
  /** The receipt's own number. Its row, and the row that voids it, carry it with a prefix. */
  readonly sourceBillNo: string
  readonly receiptAmount: number
  readonly allocatedToOrderAmount: number
  /** What the receipt holds beyond this order: for other orders, older debts or later ones. */
  readonly prepaymentRemainder: number
  readonly customerId: string | null
  readonly receiptDate: Date
}

export async function loadSalesOrderVoidLinkedReceiptContext(
  sale: SaleInShop,
): Promise<LinkedReceiptContext> {
  const { embeddedAmount, settling } = await readSettlingReceipts(sale)
  return { embeddedPaidAmount: embeddedAmount, items: settling.map(toItem) }
}

function toItem({
  receipt,
  sourceBillNo,
  amount: allocatedToOrderAmount,
}: SettlingReceipt): LinkedReceiptItem {
  const { amount: receiptAmount, customerId, receiptDate } = receipt
  return {
    sourceBillNo,
    receiptAmount,
    allocatedToOrderAmount,
    prepaymentRemainder: Math.max(0, safeSubtract(receiptAmount, allocatedToOrderAmount)),
    customerId,
    receiptDate,
  }
}
