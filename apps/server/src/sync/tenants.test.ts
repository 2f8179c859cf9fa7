/*
 * Checks that businesses stay apart, and the shops within one as well. One tenant stores a
 * customer, a product and a sale; another then tries to change, remove or read them through the
 * same push and pull functions that serve its own rows. The tests share one database, and those
 * that expect a refusal compare the tables before and after, so the first tenant's rows must stay
 * as they were set up.
 */
import { type SyncPushRequest, syncPullRequestSchema } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../accounts/caller'
import { pullChanges } from './pull/pull'
import { openTestDatabase, type TestDatabase } from './testDatabase'
import { pushChanges } from './testPush'
import {
  changed,
  makeCaller,
  makeCustomer,
  makeProduct,
  makeSale,
  nextVersion,
  pushOf,
} from './testRows'

let server: TestDatabase
const victim = makeCaller()
const thief = makeCaller()
/**
 * The names of this customer and of the product below begin with the same two characters, by which
 * a leak into an answer is found later.
 */
const customer = makeCustomer(victim, { name: '别人的客户' })
const product = makeProduct(victim, { description: '别人的商品' })
const sale = makeSale(victim)
/**
 * To the type checker the list may be empty; the default keeps `order` from being undefined.
 */
const [order = customer] = sale.sales_orders ?? []

beforeAll(async () => {
  server = await openTestDatabase()
  await pushChanges(
    server.database,
    victim,
    pushOf({ customers: [customer], products: [product], ...sale }),
  )
})
afterAll(() => server.close())

const readAll = async (caller: Caller) =>
  Promise.all(
    (['customers', 'products', 'sales_orders'] as const).map((table) =>
      server.readTable(caller, table),
    ),
  )

/**
 * Spread over a row, these claim it for the thief, while its id remains that of the victim.
 */
const stolen = { tenantId: thief.tenantId, shopId: thief.shopId }
it.each<[string, SyncPushRequest]>([
  ['under its own name', pushOf({}, { customers: [changed(customer, { name: 'x' })] })],
  [
    'under the thief’s name',
    pushOf({}, { customers: [changed({ ...customer, ...stolen }, { name: 'x' })] }),
  ],
  [
    'in two spellings',
    pushOf({ customers: [{ ...customer, ...stolen, tenant_id: victim.tenantId }] }),
  ],
  ['by removing it', pushOf({}, {}, { customers: [customer.id], products: [product.id] })],
  ['by its row', pushOf({ products: [{ ...product, ...stolen, description: 'x' }] })],
  [
    'by continuing it',
    pushOf({ sales_orders: [{ ...nextVersion(thief, order, stolen).next, id: order.id }] }),
  ],
])('no other tenant can change a row %s, nor see it in the answer', async (_, request) => {
  const before = await readAll(victim)
  const answer = await pushChanges(server.database, thief, request)
  // It isn't enough that nothing changes: the push has to be answered with a conflict, not dropped
  // in silence.
  expect(answer.conflicts.length).toBeGreaterThan(0)
  expect(JSON.stringify(answer)).not.toContain('别人')
  expect(await readAll(victim)).toEqual(before)
  // Nor may a copy end up in the thief's own books: customers, products and sales orders are all
  // empty.
  expect(await readAll(thief)).toEqual([[], [], []])
})

it('a pull brings nothing of another tenant, asked for by id or not', async () => {
  const request = syncPullRequestSchema.parse({
    schemaVersion: 20,
    lastPulledAt: null,
    refetch: { customers: [customer.id] },
  })
  const page = await pullChanges(server.database, thief, request)
  // The id that was asked for comes back as deleted, without any of its fields, and no other table
  // appears.
  expect(page?.changes).toEqual({
    customers: { created: [], updated: [], deleted: [customer.id] },
  })
})

it('a sale is stored only for the shop in which its writer works', async () => {
  const elsewhere = makeSale({ ...thief, shopId: victim.shopId })
  const { conflicts } = await pushChanges(server.database, thief, pushOf(elsewhere))
  expect(conflicts).toMatchObject([{ code: 'E_SYNC_SHOP_MISMATCH' }])
})

it('a sale can’t be voided, paid or changed from another shop of the business', async () => {
  // Same tenant, but a caller with a shop of its own, so that only the shop can be the reason for
  // the refusal.
  const clerk = makeCaller({ tenantId: victim.tenantId })
  const before = await readAll(victim)
  const own = { shopId: clerk.shopId }
  const cancelled = { ...own, eventType: 'cancelled', status: 'cancelled', cancelledAt: 3_000 }
  // The first version changes only the shop, the second also cancels the order. Each is pushed
  // alone and must be refused by itself.
  for (const fields of [own, cancelled]) {
    const { next } = nextVersion(clerk, order, fields)
    const { conflicts } = await pushChanges(
      server.database,
      clerk,
      pushOf({ sales_orders: [next] }),
    )
    expect(conflicts).toMatchObject([{ code: 'E_SYNC_SHOP_MISMATCH', recordId: next.id }])
  }
  expect(await readAll(victim)).toEqual(before)
})
