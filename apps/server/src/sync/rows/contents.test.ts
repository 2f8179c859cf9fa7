/** What a client of one's own may put into a row. */

import { randomBytes } from 'node:crypto'
import { generateId } from '@corvane/shared/catalog'
import type { SyncRecord, SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  cancelSale,
  changed,
  makeCaller,
  makeColleague,
  makeCustomer,
  makeFlow,
  makeProduct,
  makeRow,
  makeSale,
  makeSku,
  pushOf,
  type RowsByTable,
} from '../testRows'
import { writeRows } from './storedRows'

/**
 * One database serves all cases. Those that count rows make a caller of their own, or they would
 * find the bills of the cases before them.
 */
let server: TestDatabase
beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

/**
 * The greatest integer up to which JavaScript counts exactly, about 9.007e15. As a time it lies
 * beyond 8.64e15, the last that a Date can hold.
 */
const FAR = Number.MAX_SAFE_INTEGER

// Each case gives the table and the fields laid over its rows. The stray spaces and the capital
// letter show that words must match exactly, and 10,001 characters are one more than a text may
// have.
it.each<[string, SyncTableName, object]>([
  ['a number after which no version can follow', 'sales_orders', { sequence: FAR }],
  ['a first version that is a later one', 'sales_orders', { sequence: 2 }],
  ['a date that no calendar has', 'sales_orders', { billDate: FAR }],
  ['a state that documents don’t have', 'sales_orders', { status: 'cancelled ' }],
  ['a kind of version that there isn’t', 'sales_order_details', { eventType: 'Created' }],
  ['a partner of no kind', 'partner_ar_flows', { partnerType: 'customer ' }],
  ['another kind of debt', 'partner_ar_flows', { flowType: 'gift' }],
  ['more text than anybody writes', 'sales_orders', { remark: '长'.repeat(10_001) }],
])('refuses a sale with %s, and nothing else of the push', async (_, table, fields) => {
  const clerk = makeCaller()
  const honest = makeSale(clerk)
  const sale = makeSale(clerk, { billNo: 'SO2' })
  const odd = { ...sale, [table]: (sale[table] ?? []).map((row) => ({ ...row, ...fields })) }
  const tables = Object.entries(honest)
  // The odd rows stand before the honest ones in the same push, so the honest sale has to get
  // through after a refusal.
  const both = tables.map(([name, rows]) => [name, [...(odd[name] ?? []), ...rows]])
  const { conflicts } = await server.push(clerk, pushOf(Object.fromEntries(both)))
  const [field] = Object.keys(fields)
  // There is one conflict, and it names the sale even where the odd value is in its details or
  // flows: the whole document is refused, not the single row.
  expect(conflicts).toMatchObject([{ type: 'rejected_mutation', table: 'sales_orders', field }])
  expect(await server.readTable(clerk, 'sales_orders')).toMatchObject([{ billNo: 'SO1' }])
})

it('reads no more of a long name than shows that it is too long', async () => {
  const owner = makeCaller()
  // The name has 1,500 characters, or 2,500 UTF-16 units, but the message says 501: counting stops
  // at the first one too many.
  const customer = makeCustomer(owner, { name: `${'长'.repeat(500)}${'👗'.repeat(1_000)}` })
  const { conflicts } = await server.push(owner, pushOf({ customers: [customer] }))
  expect(conflicts).toMatchObject([{ message: expect.stringContaining('当前 501 个字符') }])
})

it('holds up nothing for an id that is longer than an index takes', async () => {
  const clerk = makeCaller()
  // This gives 7,000 hex digits. They are random because Postgres compresses long values, and a
  // repeated letter would shrink until it fits into an index.
  const customerId = randomBytes(3_500).toString('hex')
  const answer = await server.push(clerk, pushOf(makeSale(clerk, { customerId })))
  expect(answer).toMatchObject({ conflicts: [], heldIds: {} })
})

describe('what no device lets anybody enter', () => {
  const long = '长'.repeat(10_001)
  const owner = makeCaller()

  type Fields = Readonly<Record<string, unknown>>
  it.each<[SyncTableName, SyncRecord, Fields, Fields]>([
    ['customers', makeCustomer(owner, { address: long }), { name: '王霞' }, { remark: long }],
    ['products', makeProduct(owner, { costPrice: -1 }), { code: 'A101' }, { retailPrice: -1 }],
  ])('stays in %s that have it, and is in no other', async (table, row, usual, unusual) => {
    // Written straight into the table, since a push wouldn't let these values in.
    await writeRows(server.database, new Map([[table, [row]]]))
    // The usual change must be taken although the row holds an odd value elsewhere. The unusual
    // one brings an odd value into a field that didn't have it, and must not be stored.
    for (const fields of [usual, unusual]) {
      await server.push(owner, pushOf({}, { [table]: [changed(row, fields)] }))
    }
    // toMatchObject asks for each field it is given, so the two that belong to the device's own
    // bookkeeping are taken out first.
    const { _status, _changed, ...expected } = { ...row, ...usual }
    const [stored] = await server.readTable(owner, table)
    expect(stored).toMatchObject(expected)
    expect(stored).not.toMatchObject(unusual)
  })

  it('goes on to the void of a document, and to the one that is written in its place', async () => {
    const [sale, next] = [makeSale(owner), makeSale(owner, { billNo: 'SO2' })]
    const withRemark = (sold: RowsByTable, fields: object) =>
      (sold.sales_orders ?? []).map((row) => ({ ...row, remark: long, ...fields }))
    const sales_orders = withRemark(sale, {})
    const [head] = sales_orders
    const rent = { shopId: owner.shopId, billNo: 'FY1', amount: 5, description: long }
    const expense = makeRow(owner, { ...rent, expenseType: '房租', expenseDate: 2_000 })
    // Sale and expense are stored with their long texts beforehand, so what follows only carries
    // on what is known.
    await writeRows(
      server.database,
      new Map<SyncTableName, readonly SyncRecord[]>([
        ['sales_orders', sales_orders],
        ['expenses', [expense]],
      ]),
    )
    const voided = cancelSale(owner, { ...sale, sales_orders }).changes
    // The void is a row of its own with a new id and the opposite amount, and it takes the long
    // description over from the expense.
    const voidedRent = { ...expense, id: generateId(), billNo: 'REV-FY1', amount: -5 }
    // The new sale names the voided one as its original. That is its only link to the long remark,
    // as its own id and bill number are new.
    const anew = withRemark(next, { originalOrderId: head?.id })
    const created = { ...next, sales_orders: [...anew, ...(voided.sales_orders?.created ?? [])] }
    const answer = await server.push(
      owner,
      pushOf({ ...created, expenses: [voidedRent] }, { sales_orders }),
    )
    // Void, replacement and expense go in one push. No conflict and no held id means that all were
    // taken.
    expect(answer).toMatchObject({ conflicts: [], heldIds: {} })
  })
})

it('a debt is written off by its name only', async () => {
  const owner = makeCaller()
  const customer = makeCustomer(owner)
  await server.push(owner, pushOf({ customers: [customer] }))
  const clerk = makeColleague(owner, ['customer.create', 'sales.void'])
  // The space before the word makes it another reference type. The colleague may create customers
  // and void sales, and neither lets this flow through.
  const flow = makeFlow(clerk, customer.id, { amount: -500, referenceType: ' adjustment' })
  await server.push(clerk, pushOf({ partner_ar_flows: [flow] }))
  expect(await server.readTable(owner, 'partner_ar_flows')).toEqual([])
})

// Either value would do harm if it were stored: after the first no higher version could follow,
// and the second says that the row is out of date. The SKU must keep sequence 1 and stay the
// latest.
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
