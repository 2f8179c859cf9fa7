/** The receipts that settle a sale: what becomes of them when the sale is voided. */

import { buildReceiptBillNo, normalizeReceiptSourceBillNo } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { RecordOf } from '../../../database/recordClass'
import {
  loadCancelledSettlementSourceBillNos,
  loadOrderSettlementBreakdowns,
} from '../../../services/sync/settlement/ledger'
import { readLinkedCancelRollbackTargets } from '../../../services/sync/settlement/linkedOrders'

export interface LinkedReceiptContext {
  /** Paid with the order itself, which takes it back on its own. */
  readonly embeddedPaidAmount: number
  readonly items: readonly LinkedReceiptItem[]
}

export interface LinkedReceiptItem {
  /** The receipt's own number. Its row, and the row that voids it, carry it with a prefix. */
  readonly sourceBillNo: string
  readonly receiptBillNo: string
  readonly receiptAmount: number
  readonly allocatedToOrderAmount: number
  /** What the receipt holds beyond this order. */
  readonly prepaymentRemainder: number
  /** "multi" when it also settles other orders that are in force. */
  readonly scope: 'single' | 'multi'
  /** The orders in force that it settles. */
  readonly linkedBillNos: readonly string[]
  readonly paymentMethod: string
  readonly customerId: string | null
  readonly customerName: string | null
  readonly isAlreadyVoided: boolean
}

export interface SaleInShop {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
}

export async function loadSalesOrderVoidLinkedReceiptContext(
  sale: SaleInShop,
): Promise<LinkedReceiptContext> {
  const { database, tenantId, shopId, billNo } = sale
  const request = { database, tenantId, table: 'sales_orders', billNos: [billNo] } as const
  const breakdowns = await loadOrderSettlementBreakdowns({ ...request, kind: 'receipt' })
  const { embeddedAmount: embeddedPaidAmount = 0, linkedAllocations = [] } =
    breakdowns[billNo] ?? {}
  const allocations = linkedAllocations.filter(({ amount }) => amount > 0)
  const sourceBillNos = allocations.map(({ sourceBillNo }) => sourceBillNo)
  const [receipts, voided] = await Promise.all([
    fetchByTenantAndFieldChunks(
      database,
      'receipts',
      tenantId,
      'bill_no',
      sourceBillNos.map((sourceBillNo) => buildReceiptBillNo(sourceBillNo)),
      [Q.where('shop_id', shopId), Q.where('is_deleted', false)],
    ),
    loadCancelledSettlementSourceBillNos({
      database,
      tenantId,
      direction: 'receipt',
      sourceBillNos,
    }),
  ])
  const bySource = new Map(
    receipts.map((receipt) => [normalizeReceiptSourceBillNo(receipt.billNo), receipt]),
  )
  const items = await Promise.all(
    allocations.map(async ({ sourceBillNo, amount }) => {
      const receipt = bySource.get(sourceBillNo)
      if (!receipt) return []
      const isAlreadyVoided = voided.has(sourceBillNo)
      return [{ ...(await toItem(sale, receipt, sourceBillNo, amount)), isAlreadyVoided }]
    }),
  )
  return { embeddedPaidAmount, items: items.flat() }
}

async function toItem(
  { database, tenantId, billNo }: SaleInShop,
  receipt: RecordOf<'receipts'>,
  sourceBillNo: string,
  allocatedToOrderAmount: number,
): Promise<Omit<LinkedReceiptItem, 'isAlreadyVoided'>> {
  const source = { database, tenantId, direction: 'receipt', sourceBillNo } as const
  const orders = await readLinkedCancelRollbackTargets(source)
  const linkedBillNos = [...new Set(orders.map(({ orderBillNo }) => orderBillNo))]
  const { amount: receiptAmount, paymentMethod, customerId, customerName } = receipt
  return {
    sourceBillNo,
    receiptBillNo: receipt.billNo,
    receiptAmount,
    allocatedToOrderAmount,
    prepaymentRemainder: Math.max(0, safeSubtract(receiptAmount, allocatedToOrderAmount)),
    scope: linkedBillNos.some((linked) => linked !== billNo) ? 'multi' : 'single',
    linkedBillNos,
    paymentMethod,
    customerId,
    customerName,
  }
}
