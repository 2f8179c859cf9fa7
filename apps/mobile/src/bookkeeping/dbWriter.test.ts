/*
 * Runs dbWriter against a test shop's database: a write is prepared, handed over under the rights
 * of some user, and the stored rows are read back. The helpers build on each other: `sell` stores
 * SO-1, and `payAll` then adds the version that pays it, so a payment needs a sale before it.
 * Database and store are opened before each test and shared through the two variables below.
 */
import type { Database, Model } from '@nozbe/watermelondb'
import { beforeEach, expect, it, vi } from 'vitest'
import { registerPostCommitHook } from '../database/postCommitHooks'
import { buildUserSyncWriteOptions, type SyncContext } from '../services/rights/writeOptions'
import { dbWriter } from './dbWriter'
import { createEventStore, type EventStore } from './eventStore'
import { salesOrderEvents } from './events'
import { prepareSale } from './rows/sale'
import { CUSTOMER, lineOf, openTestShop, RED, SHOP, sentRows } from './testShop'

const ENTRY = { ...SHOP, billNo: 'SO-1', occurredAt: new Date() }

let database: Database
let store: EventStore
beforeEach(async () => {
  database = await openTestShop()
  store = createEventStore(database)
})

/**
 * Writes as the shop's own operator, except for what `user` overrides. `prepare` runs inside
 * dbWriter's build, so its reads belong to the same write.
 */
function writeAs(
  user: Partial<SyncContext>,
  prepare: () => readonly Model[] | Promise<readonly Model[]>,
): Promise<void> {
  const options = buildUserSyncWriteOptions({ ...SHOP, userId: SHOP.operatedBy, ...user })
  return dbWriter(database, async () => ({ ops: await prepare(), result: undefined }), options)
}

const sell = () => prepareSale(store, ENTRY, { customer: CUSTOMER, lines: [lineOf(RED, 2, 50)] })

/**
 * Reads the order anew within the write, so that the payment follows the version in force. The 100
 * pays two pieces at 50; `changes` is spread last and can add to or replace these fields.
 */
async function payAll(changes = {}): Promise<readonly Model[]> {
  const state = await store.getLatestState('sales_orders', 'SO-1', SHOP.tenantId)
  if (!state) throw new Error('SO-1 was never sold')
  const { operatedBy } = SHOP
  const paid = { paidAmount: 100, status: 'completed', operatedBy, ...changes }
  return salesOrderEvents.prepareModify(store, state, paid)
}

it('tells the hooks of a write when it has ended, so that they can write themselves', async () => {
  const heard = vi.fn(() => writeAs({}, payAll))
  // The payment commits too and calls this hook again. It has just two rows, the new version and
  // the retired one, so the length check stops the hook from answering its own write.
  const unregister = registerPostCommitHook((_, committed) => {
    if (committed.length > 2) return heard()
  })
  await writeAs({}, sell)
  // dbWriter doesn't wait for its hooks, so the payment may be stored after the sale's write has
  // resolved. The sale is sequence 1, the payment 2.
  await vi.waitFor(async () => {
    const state = await store.getLatestState('sales_orders', 'SO-1', SHOP.tenantId)
    expect(state).toMatchObject({ sequence: 2, paidAmount: 100, eventType: 'modified' })
  })
  // The hook isn't tied to this test's database; left registered, it would go on to pay the sales
  // of later tests.
  unregister()
  expect(heard).toHaveBeenCalledOnce()
})

it.each([
  ['has no right to sell', { permissions: ['sales.view'] }, '权限|Permission'],
  ['signs for somebody else', { userId: CUSTOMER.id }, 'operatedBy must match'],
  ['works in another shop', { shopId: CUSTOMER.id }, 'Shop mismatch'],
])('stores nothing of the sale of a user who %s', async (_, user, reason) => {
  const before = await sentRows(database)
  await expect(writeAs(user, sell)).rejects.toThrow(new RegExp(reason))
  expect(await sentRows(database)).toEqual(before)
})

it('stores nothing that is too large for the server', async () => {
  // With 4,000 characters put on each row, the 1,001 lines alone carry some four million.
  const lines = Array.from({ length: 1_001 }, () => lineOf(RED, 2, 50))
  const write = writeAs({}, () => {
    const rows = prepareSale(store, ENTRY, { customer: CUSTOMER, lines })
    for (const { _raw } of rows) Object.assign(_raw, { remark: '大'.repeat(4_000) })
    return rows
  })
  await expect(write).rejects.toMatchObject({ userMessage: '一次保存的内容太多，请分几次录入' })
  expect(await database.get('sales_orders').query().fetchCount()).toBe(0)
})

it('leaves an order that a refused change had in hand free for the next user', async () => {
  await writeAs({}, sell)
  // The refused payment had already prepared an update of the order. WatermelonDB won't prepare a
  // record twice, so the next payment succeeds only if the refusal released it.
  await expect(writeAs({ permissions: [] }, payAll)).rejects.toThrow('Permission denied')
  await writeAs({}, payAll)
  const versions = await database.get('sales_orders').query().fetch()
  expect(versions.map((version) => version._getRaw('is_latest'))).toEqual([false, true])
})

it('lets whoever takes final payments change nothing else of an order', async () => {
  await writeAs({}, sell)
  const cashier = { permissions: ['sales.final_payment'] }
  // The same cashier is refused a new price of 90 and then allowed the plain payment.
  const reprice = writeAs(cashier, () => payAll({ finalAmount: 90 }))
  await expect(reprice).rejects.toThrow('a payment must not change finalAmount')
  await writeAs(cashier, payAll)
})
