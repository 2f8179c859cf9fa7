/*
 * Pushes document lines that name one product's SKU under another product or code, and checks what
 * is stored and what the pushing device is told. The owner stocks the goods, a clerk with few
 * rights pushes the lines, and the tables are read back as the owner. One database serves the
 * whole run, while both callers are made anew before each test, so the expectations on whole
 * tables rely on a new caller seeing no earlier rows.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  changed,
  makeCaller,
  makeCheck,
  makeColleague,
  makeProduct,
  makeSale,
  makeSku,
  pushOf,
  type RowsByTable,
} from '../testRows'

let server: TestDatabase
let owner: Caller
let clerk: Caller

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())
beforeEach(() => {
  owner = makeCaller()
  const rights = ['sales.create', 'goods.inventory_check.create', 'goods.product.edit']
  clerk = makeColleague(owner, rights)
})

/** A coat and a shirt. */
async function stock() {
  const coat = makeProduct(owner, { code: 'COAT' })
  const shirt = makeProduct(owner, { code: 'A100' })
  const sku = makeSku(owner, coat)
  await server.push(owner, pushOf({ products: [coat, shirt], product_skus: [sku] }))
  return { coat, shirt, sku }
}

/**
 * Lays the fields over the rows of all tables in the set, headers included; they win over what a
 * row had.
 */
const withAll = (rows: RowsByTable, fields: object): RowsByTable =>
  Object.fromEntries(
    Object.entries(rows).map(([table, own]) => [table, own.map((row) => ({ ...row, ...fields }))]),
  )

// The writers are functions because this table is built before `beforeEach` has assigned `clerk`.
it.each([
  ['sales_order_details', () => makeSale(clerk)],
  ['inventory_check_details', () => makeCheck(clerk, makeProduct(clerk), '')],
] as const)('a coat does not go as a shirt: %s', async (table, write) => {
  const { coat, shirt, sku } = await stock()
  // The SKU is the coat's, the product the shirt's. The SKU decides, so the stored line must turn
  // into the coat's.
  const names = { skuBusinessId: sku.businessId, productBusinessId: shirt.businessId }
  const forged = pushOf(withAll(write(), names))
  expect(await server.push(clerk, forged)).toMatchObject({ conflicts: [], hasNews: true })
  // The answer was lost, and the coat has another code by now: what is written keeps the old one.
  await server.push(owner, pushOf({}, { products: [changed(coat, { code: 'C1' })] }))
  expect(await server.push(clerk, forged)).toMatchObject({ conflicts: [], heldIds: {} })
  const stored = { productBusinessId: coat.businessId, productCode: 'COAT', sku: sku.sku }
  expect(await server.readTable(owner, table)).toMatchObject([stored])
})

it('goods are sold under the code that they were given just before', async () => {
  const { coat, sku } = await stock()
  const names = { skuBusinessId: sku.businessId, productBusinessId: coat.businessId }
  const sale = withAll(makeSale(clerk), { ...names, productCode: 'C1' })
  // The rename travels with the sale. By the time lines are compared the product is called C1 as
  // well, so nothing is corrected and the device has no news.
  const renamed = { products: [changed(coat, { code: 'C1' })] }
  const answer = await server.push(clerk, pushOf(sale, renamed))
  expect(answer).toMatchObject({ conflicts: [], hasNews: false })
  expect(await server.readTable(owner, 'sales_order_details')).toMatchObject([
    { productCode: 'C1' },
  ])
})
