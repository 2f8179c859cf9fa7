/*
 * Checks which receipts count towards a sale, and which sales lose money when a receipt is voided.
 * Before each test a new database gets two sales that came with 40 paid, each followed by a
 * version with 50 paid and a settlement of 10 from REC-1 that explains the difference. The tests
 * then add settlements, versions or a void, and read the result back as short strings.
 */
import { buildReceiptBillNo } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { openTestShop, sell, TENANT, voidOrder } from '../orders/testOrders'
import { addVersion } from '../orders/testVersions'
import { loadOrderSettlementBreakdowns } from './ledger'
import { readLinkedCancelRollbackTargets } from './linkedOrders'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  for (const billNo of ['SO1', 'SO2']) {
    await sell(database, billNo)
    const { eventId } = await addVersion(database, billNo, { paidAmount: 50 })
    // The version has to be written first: its event id is the anchor without which an unsent
    // settlement does not count.
    await settleOrders(billNo, { source_bill_no: 'REC-1', order_event_id: eventId })
  }
})

/**
 * Stores the settlement row directly, without a receipt. `row` is spread last, so a test can
 * replace any default, such as the sync status.
 */
function settleOrders(
  billNo: string,
  row: Partial<StoredRow<'settlement_allocations'>>,
): Promise<void> {
  const order = { order_table: 'sales_orders', order_bill_no: billNo }
  const settlement = { tenant_id: TENANT, direction: 'receipt', ...order, amount: 10 }
  return storeRows(database, { settlement_allocations: [{ ...settlement, ...row }] })
}

async function moneyFor(billNo: string): Promise<readonly string[]> {
  const request = { database, table: 'sales_orders', tenantId: TENANT, kind: 'receipt' } as const
  const breakdowns = await loadOrderSettlementBreakdowns({ ...request, billNos: [billNo, ''] })
  const { embeddedAmount, cumulativePaidAmount, linkedAllocations = [] } = breakdowns[billNo] ?? {}
  const linked = linkedAllocations.map(({ sourceBillNo, amount }) => `${sourceBillNo} ${amount}`)
  // Sorted, because the order in which the settlements are found is not part of what is tested.
  return [`${embeddedAmount} of ${cumulativePaidAmount}`, ...linked.sort()]
}

describe('what was paid for a sale', () => {
  it('came with it or by later receipts, as long as they are not voided', async () => {
    expect(await moneyFor('SO1')).toEqual(['40 of 50', 'REC-1 10'])
    // A receipt counts as voided once a receipt with this derived number exists. The 50 stay,
    // since they are read from the sale's latest version, which the void has not touched here.
    const billNo = buildReceiptBillNo('REC-1', 'cancel')
    await storeRows(database, { receipts: [{ tenant_id: TENANT, bill_no: billNo }] })
    expect(await moneyFor('SO1')).toEqual(['40 of 50'])
  })

  it('includes money whose version of the sale is not here only if the server has it', async () => {
    // The event belongs to SO2, so it is no anchor for money booked on SO1. REC-2 is unsent and
    // drops out; REC-3 has the same wrong anchor but counts because it is synced.
    const { eventId } = await addVersion(database, 'SO2')
    const otherSale = { order_event_id: eventId }
    await settleOrders('SO1', { ...otherSale, source_bill_no: 'REC-2' })
    await settleOrders('SO1', {
      ...otherSale,
      source_bill_no: 'REC-3',
      id: 'known',
      _status: 'synced',
    })
    expect(await moneyFor('SO1')).toEqual(['40 of 50', 'REC-1 10', 'REC-3 10'])
  })
})

// REC-1 paid 10 on each sale. Once SO2 is voided it has nothing to give back and is left out. The
// settlements are receipts, so asking for payments finds none.
it('voiding a receipt takes money back from the sales that are still in force', async () => {
  const source = { database, tenantId: TENANT, sourceBillNo: 'REC-1' }
  const readTargets = async (direction: 'receipt' | 'payment') => {
    const targets = await readLinkedCancelRollbackTargets({ ...source, direction })
    return targets.map(({ head, netAmount }) => `${head.billNo} ${netAmount}`)
  }
  expect(await readTargets('receipt')).toEqual(['SO1 10', 'SO2 10'])
  await voidOrder(database, 'SO2')
  expect(await readTargets('receipt')).toEqual(['SO1 10'])
  expect(await readTargets('payment')).toEqual([])
})
