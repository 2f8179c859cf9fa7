/** What a client of one's own may put into a row. */

import type { SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  changed,
  makeCaller,
  makeColleague,
  makeCustomer,
  makeFlow,
  makeProduct,
  makeSale,
  makeSku,
  pushOf,
} from '../testRows'

let server: TestDatabase
beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

const FAR = Number.MAX_SAFE_INTEGER

it.each<[string, SyncTableName, object]>([
  ['a number after which no version can follow', 'sales_orders', { sequence: FAR }],
  ['a first version that is a later one', 'sales_orders', { sequence: 2 }],
  ['a date that no calendar has', 'sales_orders', { billDate: FAR }],
  ['a state that documents don’t have', 'sales_orders', { status: 'cancelled ' }],
  ['a kind of version that there isn’t', 'sales_order_details', { eventType: 'Created' }],
  ['a partner of no kind', 'partner_ar_flows', { partnerType: 'customer ' }],
  ['another kind of debt', 'partner_ar_flows', { flowType: 'gift' }],
])('refuses a sale with %s, and nothing else of the push', async (_, table, fields) => {
  const clerk = makeCaller()
  const honest = makeSale(clerk)
  const sale = makeSale(clerk, { billNo: 'SO2' })
  const odd = { ...sale, [table]: (sale[table] ?? []).map((row) => ({ ...row, ...fields })) }
  const tables = Object.entries(honest)
  const both = tables.map(([name, rows]) => [name, [...(odd[name] ?? []), ...rows]])
  const { conflicts } = await server.push(clerk, pushOf(Object.fromEntries(both)))
  const [field] = Object.keys(fields)
  expect(conflicts).toMatchObject([{ type: 'rejected_mutation', table: 'sales_orders', field }])
  expect(await server.readTable(clerk, 'sales_orders')).toMatchObject([{ billNo: 'SO1' }])
})

it('a debt is written off by its name only', async () => {
  const owner = makeCaller()
  const customer = makeCustomer(owner)
  await server.push(owner, pushOf({ customers: [customer] }))
  const clerk = makeColleague(owner, ['customer.create', 'sales.void'])
  const flow = makeFlow(clerk, customer.id, { amount: -500, referenceType: ' adjustment' })
  await server.push(clerk, pushOf({ partner_ar_flows: [flow] }))
  expect(await server.readTable(owner, 'partner_ar_flows')).toEqual([])
})

it.each([{ sequence: FAR }, { isLatest: false }])('goods stay in sight with %o', async (fields) => {
  const owner = makeCaller()
  const product = makeProduct(owner)
  const sku = makeSku(owner, product)
  await server.push(owner, pushOf({ products: [product], product_skus: [sku] }))
  const clerk = makeColleague(owner, ['sales.create'])
  await server.push(clerk, pushOf({}, { product_skus: [changed(sku, fields)] }))
  expect(await server.readTable(owner, 'product_skus')).toMatchObject([
    { sequence: 1, isLatest: true },
  ])
})
