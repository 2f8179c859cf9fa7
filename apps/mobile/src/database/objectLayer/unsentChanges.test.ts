/*
 * Takes one test shop through three states: rows that nobody has to send, then a new sale and a
 * deleted customer, then the same changes marked as sent. Each expectation builds on the rows
 * stored before it, so the steps can't be reordered.
 */
import { markLocalChangesAsSynced } from '@nozbe/watermelondb/sync/impl'
import { expect, test } from 'vitest'
import { recordsOf } from '../models'
import { openTestDatabase, storeRows } from '../testDatabase'
import { fetchUnsentChanges, hasUnsentChanges } from './unsentChanges'

test('only what the server is to have counts as unsent, until it was sent', async () => {
  const shop = await openTestDatabase()
  await storeRows(shop, {
    ai_messages: [{ content: '今天卖了多少' }],
    sku_inventory_balances: [{ quantity: 5 }],
    customers: [{ id: 'known', _status: 'synced' }],
  })
  expect(await hasUnsentChanges(shop)).toBe(false)
  expect(await fetchUnsentChanges(shop)).toEqual({ changes: {}, affectedRecords: [] })

  await storeRows(shop, { sales_orders: [{ id: 'sale', bill_no: 'SO-1' }] })
  await shop.write(async () => {
    const customer = await recordsOf(shop, 'customers').find('known')
    // The row stays in the table with the status `deleted`; that is how its id can still be found
    // and sent.
    await customer.markAsDeleted()
  })
  expect(await hasUnsentChanges(shop)).toBe(true)
  const unsent = await fetchUnsentChanges(shop)
  expect(unsent.changes).toMatchObject({
    customers: { created: [], updated: [], deleted: ['known'] },
    sales_orders: { created: [{ id: 'sale', bill_no: 'SO-1' }], updated: [], deleted: [] },
  })

  await markLocalChangesAsSynced(shop, unsent)
  expect(await hasUnsentChanges(shop)).toBe(false)
})
