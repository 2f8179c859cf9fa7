/*
 * Checks the report readers against a real test database that is filled once, before the first
 * test. The tests share it and only read from it, so their order does not matter. Most answers are
 * boiled down to bill numbers or ids, which makes both the choice of rows and their order visible.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { storeRows } from '../../database/testDatabase'
import { openTestCatalogue } from '../products/testCatalogue'
import {
  fetchActiveEventRows,
  fetchByBillNos,
  fetchPartnerFlows,
  fetchScopedByDate,
  fetchScopedRows,
  loadSkuDescriptorsByBusinessIds,
  loadSpecModeMap,
} from './readers'

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
/**
 * `row` is spread last, so a test can override any default. The id also serves as the reference
 * number unless one is given.
 */
const flow = (id: string, occurred_at: number, row: object = {}) => ({
  tenant_id: 'a',
  shop_id: 's',
  partner_type: 'customer',
  partner_id: 'li',
  reference_type: 'sales',
  reference_no: id,
  id,
  occurred_at,
  ...row,
})

let shop: Database
beforeAll(async () => {
  shop = await openTestCatalogue()
  // The same flows go into both tables, so a different answer can only come from how the reader
  // treats the table. The flow of "wang" must not show up for "li".
  const flows = [
    flow('first', 10),
    flow('opening', 20, { reference_type: 'adjustment', reference_no: 'OPEN' }),
    flow('last', 30),
    flow('of others', 20, { partner_id: 'wang' }),
  ]
  // A, C and D are in force, while B is cancelled. D lies in another shop, so it appears only when
  // no shop is named or its own is.
  await storeRows(shop, {
    sales_orders: [
      { ...live, bill_no: 'A', bill_date: 10, status: 'completed' },
      { ...live, bill_no: 'B', bill_date: 20, status: 'cancelled' },
      { ...live, bill_no: 'C', bill_date: 30, status: 'draft' },
      { ...live, bill_no: 'D', bill_date: 40, status: 'completed', shop_id: 't' },
    ],
    partner_ar_flows: flows,
    partner_wallet_flows: flows,
  })
})

const sales = { table: 'sales_orders', tenantId: 'a', dateColumn: 'bill_date' } as const
const billNos = (rows: readonly { readonly billNo: string }[]) =>
  rows.map(({ billNo }) => billNo).join('')

// Each case adds one option to the same read. A and C lie exactly on the ends of the first range,
// which proves that both ends count, and a limit of 0 must not be taken for no limit.
test.each([
  ['both ends of a time', { range: { startDate: new Date(10), endDate: new Date(30) } }, 'AC'],
  ['a time without a beginning', { range: { endDate: new Date(10).toISOString() } }, 'A'],
  ['a shop', { shopId: 't' }, 'D'],
  ['the newest first', { sortBy: { column: 'bill_date', order: 'DESC' } }, 'DCA'],
  ['the oldest two', { sortBy: { column: 'bill_date', order: 'asc' }, limit: 2 }, 'AC'],
  ['none at all', { limit: 0 }, ''],
])('documents in force are read by %s', async (_, part, expected) => {
  expect(billNos(await fetchScopedByDate(shop, { ...sales, ...part }))).toBe(expected)
})

test('documents are read by their status and by their numbers, and undone ones when asked for', async () => {
  // The draft C is in force but not completed, so it drops out here.
  const completed = { ...sales, activeStatus: 'completed' }
  expect(billNos(await fetchActiveEventRows(shop, completed))).toBe('AD')
  const read = { table: 'sales_orders', tenantId: 'a' } as const
  // B is cancelled, and neither the repeated A nor the empty number adds a row.
  expect(billNos(await fetchByBillNos(shop, { ...read, billNos: ['A', 'B', 'A', ''] }))).toBe('A')
  expect(await fetchByBillNos(shop, { ...read, billNos: [] })).toEqual([])
  const all = { table: 'sales_orders', conditions: [], limit: 2 } as const
  expect(billNos(await fetchScopedRows(shop, all))).toBe('AB')
})

test('opening balances are no debts of a period, but stay among the prepayments', async () => {
  const read = async (table: 'partner_ar_flows' | 'partner_wallet_flows', limit?: number) => {
    const li = { tenantId: 'a', partnerId: 'li', partnerType: 'customer', limit } as const
    return (await fetchPartnerFlows(shop, { table, ...li })).map(({ id }) => id)
  }
  expect(await read('partner_ar_flows')).toEqual(['first', 'last'])
  // The limit has to count after the opening balance is gone; cutting to two rows first would
  // leave only "first".
  expect(await read('partner_ar_flows', 2)).toEqual(['first', 'last'])
  expect(await read('partner_wallet_flows', 2)).toEqual(['first', 'opening'])
})

test('SKUs are described by the names of their colours and sizes, deleted ones too', async () => {
  // Only the first id gets an entry. The others are missing from the map, not present with empty
  // values.
  const skus = ['coat/red/S', 'coat/red/one', 'unknown', '']
  expect(await loadSkuDescriptorsByBusinessIds(shop, 'a', skus)).toEqual(
    new Map([
      [
        'coat/red/S',
        { productBusinessId: 'coat', sku: 'coat__red__S', colorName: '红', sizeName: 'S' },
      ],
    ]),
  )
  expect(await loadSpecModeMap(shop, 'a', ['coat', 'deleted'])).toEqual(
    new Map([['coat', 'multi']]),
  )
})
