/** The receipts in force that settle a sale: what becomes of them when the sale is voided. */

import { safeSubtract } from '@corvane/shared/money'
import { readLinkedCancelRollbackTargets } from '../../../services/sync/settlement/linkedOrders'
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
  /** What the receipt holds beyond this order. */
  readonly prepaymentRemainder: number
  /** "multi" when it also settles other orders that are in force. */
  readonly scope: 'single' | 'multi'
  /** The orders in force that it settles. */
  readonly linkedBillNos: readonly string[]
  readonly customerId: string | null
}

export async function loadSalesOrderVoidLinkedReceiptContext(
  sale: SaleInShop,
): Promise<LinkedReceiptContext> {
  const { embeddedAmount, settling } = await readSettlingReceipts(sale)
  const items = await Promise.all(settling.map((receipt) => toItem(sale, receipt)))
  return { embeddedPaidAmount: embeddedAmount, items }
}

async function toItem(
  { database, tenantId, billNo }: SaleInShop,
  { receipt, sourceBillNo, amount: allocatedToOrderAmount }: SettlingReceipt,
): Promise<LinkedReceiptItem> {
  const source = { database, tenantId, direction: 'receipt', sourceBillNo } as const
  const orders = await readLinkedCancelRollbackTargets(source)
  const linkedBillNos = [...new Set(orders.map(({ orderBillNo }) => orderBillNo))]
  const { amount: receiptAmount, customerId } = receipt
  return {
    sourceBillNo,
    receiptAmount,
    allocatedToOrderAmount,
    prepaymentRemainder: Math.max(0, safeSubtract(receiptAmount, allocatedToOrderAmount)),
    scope: linkedBillNos.some((linked) => linked !== billNo) ? 'multi' : 'single',
    linkedBillNos,
    customerId,
  }
}
