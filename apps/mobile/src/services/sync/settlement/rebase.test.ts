/*
 * Runs the rebase against a test database in which sale SO1, of 100 with 40 paid, is known to the
 * server. Settlements lose their version either through a resolved conflict or because storeOrphan
 * writes them with an event id that matches no version. The tests then compare the statistics with
 * what is left in the ledger and in the order's versions. They cover money that is counted again,
 * money that is dropped, a receipt voided in the meantime, and a write that fails and is repeated.
 */
import { buildReceiptBillNo } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { recordsOf } from '../../../database/models'
import { storeRows } from '../../../database/testDatabase'
import { resolveLinkedSettlementConflicts } from '../orders/linkedSettlement'
import { openTestShop, sell, settleOrders, TENANT, unsentRows } from '../orders/testOrders'
import { conflictOn, headOf, versionsOf } from '../orders/testVersions'
import { rebaseOrphanSettlementLedgerRows } from './rebase'

const USER = 'clerk'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  await sell(database, 'SO1', 'server')
})

/** Ten of a receipt, counted towards a version of the sale that is gone. */
function storeOrphan(orderBillNo: string, row: object = {}): Promise<void> {
  // The row carries no order sequence, which is why it shows up as "on 0" below. A test can
  // override any column through row.
  return storeRows(database, {
    settlement_allocations: [
      {
        tenant_id: TENANT,
        direction: 'receipt',
        source_bill_no: 'REC-1',
        order_table: 'sales_orders',
        order_bill_no: orderBillNo,
        order_event_id: 'gone',
        amount: 10,
        ...row,
      },
    ],
  })
}

/**
 * Gives source, amount and the sequence of the version that the settlement stands on, as in "REC-1
 * 10 on 2".
 */
async function settlements(): Promise<readonly string[]> {
  const rows = await recordsOf(database, 'settlement_allocations').query().fetch()
  return rows.map(
    ({ sourceBillNo, amount, orderSequence }) => `${sourceBillNo} ${amount} on ${orderSequence}`,
  )
}

describe('after a pull has replaced the version that money was counted towards', () => {
  it('the money is counted towards the new one, each receipt by itself', async () => {
    await settleOrders(database, 'REC-1', ['SO1'])
    await settleOrders(database, 'REC-2', ['SO1'])
    // Resolving this conflict takes away the local versions on which both receipts stood, and
    // leaves their settlements as orphans.
    const conflict = conflictOn(await headOf(database, 'SO1'), { sequence: 2, status: 'partial' })
    await resolveLinkedSettlementConflicts(database, [conflict])

    const statistics = await rebaseOrphanSettlementLedgerRows(database, USER)
    expect(statistics).toEqual({ scanned: 2, rebased: 2, dropped: 0, failed: 0 })
    // Two settlements make two versions, 2 and 3, on top of version 1.
    expect(await versionsOf(database, 'SO1')).toEqual(['1 updated', '2 created', '3 created *'])
    // 40 were paid before, and 10 from each receipt make 60.
    expect((await headOf(database, 'SO1'))._raw).toMatchObject({
      final_amount: 100,
      paid_amount: 60,
      operated_by: USER,
    })
    expect(await settlements()).toEqual(['REC-1 10 on 2', 'REC-2 10 on 3'])

    // The settlements now stand on versions that exist, so a second run finds no orphans.
    expect(await rebaseOrphanSettlementLedgerRows(database, USER)).toMatchObject({ rebased: 0 })
  })

  it('money for a sale that is cancelled or gone stays with the customer', async () => {
    // SO2 has a latest version, but a cancelled one; SO3 is not stored at all. Both must end the
    // same way.
    const cancelled = { tenant_id: TENANT, bill_no: 'SO2', is_latest: true, status: 'cancelled' }
    await storeRows(database, { sales_orders: [{ ...cancelled, id: 'SO2', _status: 'synced' }] })
    await storeOrphan('SO2')
    await storeOrphan('SO3')
    expect(await rebaseOrphanSettlementLedgerRows(database, USER)).toMatchObject({ dropped: 2 })
    // The settlements are removed, not just skipped; otherwise they would still be waiting to be
    // sent.
    expect(await unsentRows(database)).toEqual([])
  })

  it('a receipt voided since gives back what it had settled', async () => {
    // The receipt counts as voided because a cancelling receipt exists under the number derived
    // from REC-1.
    await storeRows(database, {
      receipts: [{ tenant_id: TENANT, bill_no: buildReceiptBillNo('REC-1', 'cancel') }],
    })
    // This row is synced, so it is not collected as an orphan, but it does count as 10 that REC-1
    // has already settled.
    await storeOrphan('SO1', { id: 'known', _status: 'synced' })
    await storeOrphan('SO1')
    const statistics = await rebaseOrphanSettlementLedgerRows(database, USER)
    // A single orphan raises both counts: a new version takes back the 10, and the orphan itself
    // is removed.
    expect(statistics).toMatchObject({ rebased: 1, dropped: 1 })
    // 40 less the 10 that the synced row had settled.
    expect((await headOf(database, 'SO1')).paidAmount).toBe(30)
    expect(await settlements()).toEqual(['REC-1 10 on 0', 'REC-1 -10 on 2'])
  })

  it('a sale that fails does not hold up the others, and is tried again', async () => {
    await sell(database, 'SO2', 'server')
    await storeOrphan('SO1')
    await storeOrphan('SO2')
    // Set up after the rows are stored, so that the one rejected batch is the rebase's first,
    // which is the one for SO1.
    vi.spyOn(database.adapter, 'batch').mockRejectedValueOnce(new Error('disk full'))
    await expect(rebaseOrphanSettlementLedgerRows(database, USER)).rejects.toThrow(
      'Settlement ledger rebase incomplete: {"scanned":2,"rebased":1,"dropped":0,"failed":1}',
    )
    // The failed order is as it was before, with no half-written version.
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
    // The orphan of SO1 was left in place, so the second run picks it up: 40 and 10 make 50.
    await rebaseOrphanSettlementLedgerRows(database, USER)
    expect((await headOf(database, 'SO1')).paidAmount).toBe(50)
  })
})
