/** The receipts that have settled a sale later. Voided ones have not. */

import { buildReceiptBillNo } from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { RecordOf } from '../../../database/recordClass'
import { loadOrderSettlementBreakdowns } from '../../../services/sync/settlement/ledger'

export interface SaleInShop {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly billNo: string
}

export interface SettlingReceipt {
  readonly receipt: RecordOf<'receipts'>
  /** The receipt's own number, without the prefix of its row. */
  readonly sourceBillNo: string
  /** What it has settled of the sale. */
  readonly amount: number
}

/** Those of the sale's own shop. */
export async function readSettlingReceipts({ database, tenantId, shopId, billNo }: SaleInShop) {
  const request = { database, tenantId, table: 'sales_orders', billNos: [billNo] } as const
  const breakdowns = await loadOrderSettlementBreakdowns({ ...request, kind: 'receipt' })
  const { embeddedAmount = 0, linkedAllocations = [] } = breakdowns[billNo] ?? {}
  const rows = await fetchByTenantAndFieldChunks(
    database,
    'receipts',
    tenantId,
    'bill_no',
    linkedAllocations.map(({ sourceBillNo }) => buildReceiptBillNo(sourceBillNo)),
    [Q.where('shop_id', shopId), Q.where('is_deleted', false)],
  )
  const settling = linkedAllocations.flatMap(({ sourceBillNo, amount }): SettlingReceipt[] => {
    const receipt = rows.find((row) => row.billNo === buildReceiptBillNo(sourceBillNo))
    return receipt ? [{ receipt, sourceBillNo, amount }] : []
  })
  return {
    /** Paid with the sale itself. */
    embeddedAmount,
    settling,
  }
}
