/*
 * Plays the customer picker against a test database, with the database hook and the sync state
 * replaced. It opens a picker before the balances are marked as ready, marks them, and expects the
 * open picker to follow by itself. The pickers opened before and after that show what the first
 * drawing holds in either case.
 */
import type { Database } from '@nozbe/watermelondb'
import { expect, test, vi } from 'vitest'
import { PARTNER_ACCOUNT_PROJECTION_VERSION } from '../../database/projections/meta'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { useCustomerPickerRows } from '../pickers/useCustomerPickerRows'

/**
 * Hoisted, because the mocks move above the imports and need it there. The hook reads it on each
 * call, so a test can fill it in later.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/sync/requests/syncStore', () => ({
  // Held still, so that no change of the sync state causes the reload the test waits for.
  useIsPullUnfinished: () => false,
}))

const usePicker = () => useCustomerPickerRows({ tenantId: 'a', shopId: 's' })

async function openPicker() {
  const picker = openTestScreen(usePicker)
  await picker.until(() => true)
  return picker
}

test('balances appear by themselves once they are added up, and the next picker opens with them', async () => {
  const database = await openTestDatabase()
  device.database = database
  await storeRows(database, {
    customers: [{ id: 'li', tenant_id: 'a', name: '李红' }],
    partner_account_balances: [
      { tenant_id: 'a', shop_id: 's', partner_type: 'customer', partner_id: 'li', balance: 20 },
    ],
  })
  const picker = await openPicker()
  const { customers } = await picker.until(({ loading }) => !loading)
  // The balance row exists, but nothing says yet that the adding up is complete, so the balance
  // stays open instead of showing 20.
  expect(customers).toMatchObject([{ id: 'li', balance: undefined }])
  const early = await openPicker()
  // Until then a new picker starts with nothing and has to load.
  expect(early.drawn[0]).toMatchObject({ loading: true, customers: [] })
  early.close()

  // This row alone has to set off the reload; the test calls no refresh.
  await storeRows(database, {
    partner_account_projection_meta: [
      {
        tenant_id: 'a',
        projection_version: PARTNER_ACCOUNT_PROJECTION_VERSION,
        initial_build_completed: true,
      },
    ],
  })
  await picker.until(({ customers }) => customers[0]?.balance === 20)
  const next = await openPicker()
  // The very first drawing counts: rows and balance are there without a loading state in between.
  expect(next.drawn[0]).toMatchObject({ loading: false, customers: [{ id: 'li', balance: 20 }] })
})
