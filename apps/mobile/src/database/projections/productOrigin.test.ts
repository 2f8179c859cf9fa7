/*
 * Checks how creation times are read from the database and put products in order, and how a
 * product's code is found under two names. The times fetched in the first test feed its sort, so
 * row filter and order are checked together.
 */
import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import { resolveIncomingProductIdentity, resolveStoredProductIdentity } from './productCodeIdentity'
import {
  fetchProductOriginCreatedAtMsByBusinessIds,
  sortProductsByCreatedDesc,
} from './productOrigin'

test('products are listed newest first, those of one moment by their id', async () => {
  const database = await openTestDatabase()
  const row = { tenant_id: 't', is_latest: true }
  await storeRows(database, {
    products: [
      { ...row, business_id: 'coat', created_at: 9 },
      { ...row, business_id: 'hat', created_at: 9, is_deleted: true },
    ],
  })
  const times = await fetchProductOriginCreatedAtMsByBusinessIds(database, 't', ['coat', 'hat'])
  // The hat's row is deleted, so it has no key at all rather than a 0.
  expect(times).toEqual({ coat: 9 })

  const products = [
    { id: '1', businessId: 'undated' },
    { id: '2', businessId: 'shirt', createdAt: new Date(5) },
    { id: 'belt', businessId: '', createdAt: new Date(5) },
    { id: '4', businessId: 'coat', createdAt: new Date(1) },
  ]
  sortProductsByCreatedDesc(products, times)
  // The coat's fetched 9 beats its own 1. At 5 the empty business id gives way to the id, and
  // 'belt' precedes 'shirt'. No date counts 0.
  expect(products.map(({ businessId }) => businessId)).toEqual(['coat', '', 'shirt', 'undated'])
})

test('a product code is found under either name', () => {
  const record = { code: ' A1 ', productCode: 'B2' }
  expect(resolveStoredProductIdentity(record)).toEqual({ code: 'A1' })
  expect(resolveIncomingProductIdentity(record)).toEqual({ productCode: 'B2' })
  expect(resolveStoredProductIdentity({ code: '  ', productCode: 'B2' })).toEqual({ code: 'B2' })
  expect(resolveStoredProductIdentity({ code: 12 })).toEqual({ code: '' })
  expect(resolveIncomingProductIdentity({})).toEqual({ productCode: undefined })
})
