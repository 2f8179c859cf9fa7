/*
 * Gives a shop with two unsent sales one old draft, drains it, and compares the sales that are
 * still unsent with those that the draft had no claim to.
 */
import { beforeEach, expect, it } from 'vitest'
import { storeRows } from '../../../database/testDatabase'
import { openTestShop, sell, unsentRows } from '../orders/testOrders'
import { drainLegacyConflictDrafts } from './legacyDrafts'

let database: Awaited<ReturnType<typeof openTestShop>>
beforeEach(async () => {
  database = await openTestShop()
  await sell(database, 'SO1')
  await sell(database, 'SO2')
})

// The second draft is pending but names no table. The third is found by its type, and its bill
// number must not cost SO1.
it.each([
  ['the sale that it names', { conflict_table: 'sales_orders', bill_no: 'SO1' }, ['SO2']],
  ['no sale when it names none', {}, ['SO1', 'SO2']],
  ['no sale for money', { type: 'linked_settlement_intent', bill_no: 'SO1' }, ['SO1', 'SO2']],
])('an old draft of a conflict takes back %s, and goes', async (_, draft, left) => {
  await storeRows(database, { drafts: [{ conflict_status: 'pending', ...draft }] })
  await drainLegacyConflictDrafts(database)
  const sales = (await unsentRows(database)).filter((row) => row.startsWith('sales_orders '))
  expect(sales).toEqual(left.map((billNo) => `sales_orders ${billNo}`))
  // The draft goes even when it took no row back.
  expect(await database.get('drafts').query().fetchCount()).toBe(0)
})
