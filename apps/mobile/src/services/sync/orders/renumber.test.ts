/*
 * Checks that an unsynced sale can take another bill number together with the rows that name it.
 * Before each case a test shop is opened, the helpers write sales, receipts and voidings into it,
 * and the rows are compared after the renumbering. The last case covers the refusals, where the
 * server already has the sale.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { renumberUnsyncedOrderAggregate } from './renumber'
import { openTestShop, sell, settleOrders, TENANT, unsentRows, voidOrder } from './testOrders'
import { addVersion, versionsOf } from './testVersions'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/**
 * The request is spread last. A case that leaves out newBillNo or tenantId makes the code under
 * test generate the one and look up the other.
 */
const renumber = (request: { newBillNo?: string; tenantId?: string } = {}) =>
  renumberUnsyncedOrderAggregate(database, {
    orderTable: 'sales_orders',
    oldBillNo: 'SO-1',
    ...request,
  })

describe('a sale whose number another device has used', () => {
  it('gets a new one wherever the old one stands, and the other sale keeps its own', async () => {
    await sell(database, 'SO-1', 'server')
    await sell(database, 'SO-1')
    await sell(database, 'SO-2')
    const before = await unsentRows(database)
    const { newBillNo, tenantId } = await renumber()
    expect(newBillNo).toMatch(/^SO-\d{6}-[0-9A-Z]{6}$/)
    expect(tenantId).toBe(TENANT)
    // The comparison covers order as well as names. Those of SO-2 don't contain SO-1, so they must
    // come out unchanged.
    const renamed = before.map((name) => name.replace('SO-1', newBillNo))
    expect(await unsentRows(database)).toEqual(renamed)
    expect(await versionsOf(database, 'SO-1')).toEqual(['1 synced *'])
  })

  it('is found by its new number from the receipts that settle or void it', async () => {
    await sell(database, 'SO-1')
    await sell(database, 'SO-2')
    await settleOrders(database, 'REC-1', ['SO-1', 'SO-2'])
    await voidOrder(database, 'SO-1')
    await renumber({ newBillNo: 'SO-9' })
    // REC-1 settles both sales, so just its part of the reference changes: 'SO-1,SO-2' becomes
    // 'SO-9,SO-2'. Its own number isn't built from SO-1 and stays.
    const receipts = await recordsOf(database, 'receipts').query().fetch()
    expect(receipts.map(({ billNo, referenceNo }) => [billNo, referenceNo])).toEqual([
      ['RCT-SO-9', 'SO-9'],
      ['RCT-SO-2', 'SO-2'],
      ['RCT-REC-1', 'SO-9,SO-2'],
      ['RCT-CAN-SO-9', 'SO-9'],
    ])
  })

  it('takes along a version that was being saved at the same time', async () => {
    await sell(database, 'SO-1')
    await Promise.all([addVersion(database, 'SO-1'), renumber({ newBillNo: 'SO-9' })])
    expect(await versionsOf(database, 'SO-9')).toEqual(['1 created', '2 created *'])
  })
})

it('a sale that the server has keeps its number', async () => {
  await sell(database, 'SO-1', 'server')
  // With the tenant given, the search for an unsynced header is what fails. Without it, the tenant
  // is sought in the unsynced headers first, so the other error comes up.
  await expect(renumber({ tenantId: TENANT })).rejects.toThrow(
    '[OrderAggregate] no unsynced header for sales_orders/SO-1',
  )
  await expect(renumber()).rejects.toThrow(
    '[OrderAggregate] tenant_id missing for sales_orders/SO-1',
  )
})
