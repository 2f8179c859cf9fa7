/*
 * Checks what is left on the device after a sale is taken back to the server's state. Each case
 * writes sales, receipts or voidings into a newly opened test shop, calls takeBack, and compares
 * the sale's versions and the unsent rows. The cases also watch the neighbours: sales that must
 * stay untouched, and sales that share a receipt.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../../database/models'
import { rollBackWithoutDraft } from '../intents/giveUp/rollBack'
import { openTestShop, sell, settleOrders, TENANT, unsentRows, voidOrder } from './testOrders'
import { receiveVersion, versionsOf } from './testVersions'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

function takeBack(billNo: string): Promise<void> {
  return rollBackWithoutDraft(database, {
    table: 'sales_orders',
    entityType: 'order',
    entityKey: { field: 'bill_no', value: billNo },
    tenantId: TENANT,
    reason: 'test',
  })
}

describe('when the server wins', () => {
  it('a sale that it never had goes with its goods and money, and no other sale', async () => {
    await sell(database, 'SO1')
    // SO1 is the beginning of SO12, so matching numbers by their beginning would take the other
    // sale along.
    await sell(database, 'SO12')
    const other = (await unsentRows(database)).filter((name) => name.endsWith('SO12'))
    await takeBack('SO1')
    expect(await versionsOf(database, 'SO1')).toEqual([])
    expect(await unsentRows(database)).toEqual(other)
  })

  it('a receipt goes with the money it counted, on every sale that it settles', async () => {
    // REC-1 ties SO1 to SO2, and REC-2 settles SO2 alone. Taking back SO1 thus reaches SO2 and
    // REC-2 as well, while SO3, which shares no receipt with them, keeps its voiding.
    for (const billNo of ['SO1', 'SO2', 'SO3']) await sell(database, billNo, 'server')
    await settleOrders(database, 'REC-1', ['SO1', 'SO2'])
    await settleOrders(database, 'REC-2', ['SO2'])
    await voidOrder(database, 'SO3')
    const voided = (await unsentRows(database)).filter((name) => name.endsWith('SO3'))
    await takeBack('SO1')
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
    expect(await versionsOf(database, 'SO2')).toEqual(['1 synced *'])
    expect(await unsentRows(database)).toEqual(voided)
  })

  it("the sale has one version in force: the server's newest", async () => {
    await sell(database, 'SO1', 'server')
    await settleOrders(database, 'REC-1', ['SO1'])
    // The server's second version arrives while the local settlement is still unsent. After the
    // rollback it must be in force, and not the first one, which the settlement had followed.
    await receiveVersion(database, 'SO1', { sequence: 2, paid_amount: 60 })
    await takeBack('SO1')
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced', '2 synced *'])
  })

  it('nothing is taken back when one of the rows cannot be', async () => {
    await sell(database, 'SO1', 'server')
    await settleOrders(database, 'REC-1', ['SO1'])
    const [movement] = await recordsOf(database, 'stock_movements').query().fetch()
    await database.write(async () => {
      // WatermelonDB marks a synced row as updated when it is changed, whereas a row still marked
      // created keeps that mark. The rollback refuses the updated one.
      await movement?.update((row) => Object.assign(row, { quantity: 1 }))
    })
    const before = await unsentRows(database)
    await expect(takeBack('SO1')).rejects.toThrow(
      `[OrderAggregate] unexpected updated side-effect row in stock_movements/${movement?.id}`,
    )
    // The same list as before shows that the refusal came before anything was written.
    expect(await unsentRows(database)).toEqual(before)
  })
})
