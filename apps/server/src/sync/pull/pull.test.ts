import {
  type SyncPullRequest,
  type SyncRecord,
  syncPullAnswerSchema,
  syncPullRequestSchema,
} from '@corvane/shared/sync'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { takeStamps } from '../../database/stamps'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { pushChanges } from '../testPush'
import { changed, makeCaller, makeCustomer, makeSale, pushOf } from '../testRows'
import { pullChanges } from './pull'

let server: TestDatabase
let caller: Caller

beforeAll(async () => {
  server = await openTestDatabase()
})
beforeEach(() => {
  caller = makeCaller()
})
afterAll(() => server.close())

const push = (request: Parameters<typeof pushChanges>[2]) =>
  pushChanges(server.database, caller, request)

async function pull(fields: Partial<SyncPullRequest>, by = caller) {
  const request = syncPullRequestSchema.parse({ schemaVersion: 20, lastPulledAt: null, ...fields })
  const answer = await pullChanges(server.database, by, request)
  if (!answer) return undefined
  return syncPullAnswerSchema.parse(JSON.parse(JSON.stringify(answer)))
}

/** All pages, with something that happens between them. */
async function pullAll(fields: Partial<SyncPullRequest>, between = async () => {}) {
  const rows: SyncRecord[] = []
  let cursor: string | null = null
  let until = 0
  do {
    const page = await pull({ ...fields, cursor })
    if (!page) throw new Error('The cursor was refused')
    rows.push(...Object.values(page.changes).flatMap(({ updated }) => updated))
    ;({ cursor, until } = page)
    await between()
  } while (cursor)
  return { rows, until }
}

const makeCustomers = (count: number) =>
  Array.from({ length: count }, (_, index) => makeCustomer(caller, { phone: `139${index}` }))

it('every row comes once, and what is written during a pull comes with the next', async () => {
  const customers = makeCustomers(7)
  const [first] = customers
  if (!first) throw new Error('No customers')
  await push(pushOf({ customers, ...makeSale(caller) }))
  let edits = 0
  const edit = async () => {
    edits += 1
    await push(pushOf({}, { customers: [changed(first, { remark: `${edits}` })] }))
  }
  const { rows, until } = await pullAll({ pageSize: 3 }, edit)
  expect(new Set(rows.map(({ id }) => id)).size).toBe(rows.length)
  expect(rows).toHaveLength(7 + 4)

  const next = await pullAll({ lastPulledAt: until })
  expect(next.rows).toMatchObject([{ id: first.id, remark: `${edits}` }])
  expect(await pull({ lastPulledAt: next.until })).toEqual({
    changes: {},
    cursor: null,
    until: next.until,
    lost: null,
    starts: [0],
  })
})

it('a document comes with all its rows, however small the pages and whatever else its tables hold', async () => {
  const sales = ['SO1', 'SO2', 'SO3'].map((billNo) => makeSale(caller, { billNo, paid: 50 }))
  // One after the other: each is a push of its own.
  for (const sale of sales) await push(pushOf(sale))
  const numbers: string[][] = []
  let cursor: string | null = null
  do {
    const page = await pull({ pageSize: 2, cursor })
    const rows = Object.values(page?.changes ?? {}).flatMap(({ updated }) => updated)
    numbers.push(rows.map(({ billNo, referenceNo }) => String(referenceNo ?? billNo)))
    cursor = page?.cursor ?? null
  } while (cursor)
  const whole = (billNo: string) => Array.from({ length: 6 }, () => billNo)
  expect(numbers.filter((page) => page.length > 0)).toEqual(['SO1', 'SO2', 'SO3'].map(whole))
})

it('what is long takes the place of several rows', async () => {
  const remark = '长'.repeat(10_000)
  await push(pushOf({ customers: makeCustomers(4).map((row) => ({ ...row, remark })) }))
  expect((await pull({ pageSize: 12 }))?.changes.customers?.updated).toHaveLength(2)
  expect((await pullAll({ pageSize: 12 })).rows).toHaveLength(4)
})

it('a new device is spared deleted rows; one that may have them is told', async () => {
  const customers = makeCustomers(2)
  await push(pushOf({ customers }))
  const { until } = await pullAll({})
  await push(pushOf({}, {}, { customers: [customers[0]?.id ?? ''] }))
  expect((await pullAll({})).rows).toMatchObject([{ id: customers[1]?.id }])
  const deleted = [{ id: customers[0]?.id, isDeleted: true }]
  expect((await pullAll({ lastPulledAt: until })).rows).toMatchObject(deleted)

  // After an upgrade of its database it gets whole tables again.
  const migration = { from: 19, tables: ['customers', 'no_table'], columns: [] }
  expect((await pullAll({ lastPulledAt: until, migration })).rows).toHaveLength(2)
})

it('rows that a device no longer trusts come again, and go when the server never had them', async () => {
  const customers = makeCustomers(3)
  await push(pushOf({ customers }))
  const { until } = await pullAll({})
  const [known, other] = customers.map(({ id }) => id)
  const unknown = makeCustomer(caller).id
  const refetch = { customers: [String(known), unknown], no_table: ['x\0'] }
  await push(
    pushOf({}, { customers: [changed(customers[0] ?? makeCustomer(caller), { name: '新' })] }),
  )
  const page = await pull({ lastPulledAt: until, refetch })
  expect(page?.changes.customers).toMatchObject({
    updated: [{ id: known, name: '新' }],
    deleted: [unknown],
  })
  expect(JSON.stringify(page)).not.toContain(other)
})

it('colleagues who went elsewhere still have a name in the documents they wrote', async () => {
  const { database } = server
  const elsewhere = makeCaller()
  const stamp = await takeStamps(database, caller.tenantId, 2)
  await database.query(
    `insert into users (id, tenant_id, name, last_modified) values ($1, $2, '老板', $3), ($4, $5, '小李', 1)`,
    [caller.userId, caller.tenantId, stamp, elsewhere.userId, elsewhere.tenantId],
  )
  await database.query(
    `insert into user_shops (id, tenant_id, user_id, is_deleted, last_modified) values ('l', $1, $2, true, $3)`,
    [caller.tenantId, elsewhere.userId, stamp + 1],
  )
  const page = await pull({})
  expect(page?.changes.users?.updated).toMatchObject([
    { id: elsewhere.userId, name: '小李', tenantId: caller.tenantId },
    { id: caller.userId, name: '老板' },
  ])
})

it.each<[string, (cursor: string) => Partial<SyncPullRequest>, boolean]>([
  ['of another plan', (cursor) => ({ cursor, lastPulledAt: 5 }), false],
  ['of another schema', (cursor) => ({ cursor, schemaVersion: 19 }), false],
  ['that nobody gave out', () => ({ cursor: 'e30' }), false],
  ['of another tenant', (cursor) => ({ cursor }), true],
])('a cursor %s opens nothing', async (_, fields, isForeign) => {
  await push(pushOf({ customers: makeCustomers(3) }))
  const page = await pull({ pageSize: 1 })
  const by = isForeign ? makeCaller() : caller
  expect(await pull(fields(page?.cursor ?? ''), by)).toBeUndefined()
})
