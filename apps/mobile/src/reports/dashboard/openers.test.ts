/*
 * Checks when the two openers navigate and when they refuse, against a test database with real
 * queries. Only the alert and the navigation are replaced.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openAccountFlowDocument } from './openAccountFlow'
import { openSupplierDetail } from './openSupplier'

let database: Database
// Filled once for all tests, which works because they only read. Each receipt differs from the
// shared base in one respect, and its id names that respect.
beforeAll(async () => {
  database = await openTestDatabase()
  const receipt = { tenant_id: 'a', shop_id: 's', amount: 5 }
  await storeRows(database, {
    receipts: [
      { ...receipt, id: 'own' },
      { ...receipt, id: 'of no shop', shop_id: '' },
      { ...receipt, id: 'of another shop', shop_id: 't' },
      { ...receipt, id: 'deleted', is_deleted: true },
      { ...receipt, id: 'of others', tenant_id: 'b' },
    ],
    suppliers: [{ id: 'mill', tenant_id: 'a', name: '广州制衣' }],
  })
})

// Vitest hoists this call above the imports, so the openers already load with the silent alert.
vi.mock('../../platform/alert', () => ({ showAlert: async () => null }))

const navigate = vi.fn()
// The mock is shared, so without clearing it the call counts would carry over from one test to the
// next.
beforeEach(() => {
  navigate.mockClear()
})

// The first value is both the receipt's id and part of the test title; 'gone' matches no stored
// row.
test.each([
  ['own', true],
  ['of no shop', true],
  ['of another shop', false],
  ['deleted', false],
  ['of others', false],
  ['gone', false],
])('a receipt that is %s opens: %s', async (id, opens) => {
  const item = { id, documentKind: 'receipt' } as const
  const asked = { database, navigation: { navigate }, item, tenantId: 'a', shopId: 's' }
  expect(await openAccountFlowDocument(asked)).toBe(opens)
  expect(navigate).toHaveBeenCalledTimes(opens ? 1 : 0)
  if (!opens) return
  // The first argument is the screen name, the second its parameters.
  const [, params] = navigate.mock.lastCall ?? []
  expect(params.type).toBe('receipt')
  expect(JSON.parse(params.document)).toMatchObject({ id, amount: 5 })
})

test('a supplier whose id is gone is found by name, and only in the own business', async () => {
  const asked = { database, navigation: { navigate }, tenantId: 'a', supplierName: '广州制衣' }
  expect(await openSupplierDetail({ ...asked, supplierId: 'gone' })).toBe(true)
  expect(navigate).toHaveBeenLastCalledWith('SupplierDetail', { supplierId: 'mill' })
  expect(await openSupplierDetail({ ...asked, tenantId: 'b' })).toBe(false)
  expect(await openSupplierDetail({ ...asked, supplierName: '' })).toBe(false)
  // Three attempts, one navigation: the other tenant and the empty name must both have been
  // refused.
  expect(navigate).toHaveBeenCalledTimes(1)
})
