import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test, vi } from 'vitest'
import { recordsOf } from '../models'
import { openTestDatabase, storeRows } from '../testDatabase'
import { observeLatestDocumentRows$ } from './liveDocuments'
import { logObserveError } from './observeError'
import {
  findLatestByBusinessId,
  findLatestHeaderByBillNo,
  findOptionalById,
  latestHeaderByBillNo,
  listHistoryByBillNo,
  listHistoryByLineBusinessId,
  listLatestDetailsByBillNo,
} from './versionedRows'

const bill = { tenantId: 'a', billNo: 'SO-1' }
const ofBill = { tenant_id: 'a', bill_no: 'SO-1' }

let shop: Database
beforeAll(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, {
    sales_orders: [
      { ...ofBill, id: 'third', sequence: 3, is_latest: true },
      { ...ofBill, id: 'first', sequence: 1 },
      { ...ofBill, id: 'second', sequence: 2, is_deleted: true },
      { ...ofBill, id: 'other tenant', tenant_id: 'b', is_latest: true },
    ],
    sales_order_details: [
      { ...ofBill, id: 'trousers', sort_order: 2, created_at: 1, is_latest: true },
      {
        ...ofBill,
        id: 'shirt',
        sort_order: 1,
        created_at: 2,
        is_latest: true,
        line_business_id: 's',
      },
      { ...ofBill, id: 'old shirt', sort_order: 1, sequence: -1, line_business_id: 's' },
    ],
    products: [
      { id: 'retired', tenant_id: 'a', business_id: 'coat', is_latest: false },
      { id: 'deleted', tenant_id: 'a', business_id: 'coat', is_latest: true, is_deleted: true },
    ],
  })
})

function idsOf(rows: readonly { readonly id: string }[]): readonly string[] {
  return rows.map(({ id }) => id)
}

test('a bill has its live header, its lines as entered, and its history from the first version on', async () => {
  expect(await findLatestHeaderByBillNo(shop, 'sales_orders', bill)).toMatchObject({ id: 'third' })
  const lines = (sortColumn?: string) =>
    listLatestDetailsByBillNo(shop, 'sales_order_details', bill, sortColumn)
  expect(idsOf(await lines())).toEqual(['shirt', 'trousers'])
  expect(idsOf(await lines('created_at'))).toEqual(['trousers', 'shirt'])
  const versions = await listHistoryByBillNo(shop, 'sales_orders', bill)
  expect(idsOf(versions)).toEqual(['first', 'second', 'third'])
  const shirts = await listHistoryByLineBusinessId(shop, 'sales_order_details', bill, 's')
  expect(idsOf(shirts)).toEqual(['old shirt', 'shirt'])
})

test('what has no live row is not found', async () => {
  expect(await findLatestByBusinessId(shop, 'products', 'a', 'coat')).toBeUndefined()
  const orders = recordsOf(shop, 'sales_orders')
  expect(await findOptionalById(orders, 'no such row')).toBeUndefined()
  expect(await findOptionalById(orders, 'first')).toMatchObject({ id: 'first' })
})

test('a document on the screen follows its figures and the columns asked for', async () => {
  const statuses: string[] = []
  const header = latestHeaderByBillNo(shop, 'sales_orders', bill)
  const subscription = observeLatestDocumentRows$(header, 'header', ['customer_id']).subscribe(
    ([order]) => statuses.push(`${order?.finalAmount} ${order?.customerId}`),
  )
  await vi.waitFor(() => expect(statuses).toHaveLength(1))
  const [order] = await header.fetch()
  for (const values of [{ finalAmount: 5 }, { customerId: 'wang' }, { operatedBy: 'li' }]) {
    await shop.write(async () => {
      await order?.update((row) => void Object.assign(row, values))
    })
  }
  await vi.waitFor(() => expect(statuses.at(-1)).toBe('5 wang'))
  expect(statuses).toHaveLength(3)
  subscription.unsubscribe()
})

test('whatever a live stream throws is logged as an error', () => {
  const error = vi.fn()
  const thrown = logObserveError({ error }, 'Orders not observed', 'disk gone')
  expect(thrown).toEqual(new Error('disk gone'))
  expect(error.mock.calls).toEqual([['Orders not observed', thrown]])
})
