/*
 * Runs the assistant's books against a test database: sales, exchanges and payments are pushed
 * through the sync server and then read back with SQL over `booksOf`. One server and one sandbox
 * serve the whole run. Four sales pushed before the first test are shared by the tests on
 * visibility and on the sandbox, while the tests on money, costs and names make a shop of their
 * own so that their rows can't disturb those counts. A test's own SQL goes to the database by
 * `queryBooks`; statements as a model might write them go through the sandbox by
 * `queryCopiedBooks`.
 */
import { generateId } from '@corvane/shared/catalog'
import { resolveLineTotalCost, shareNetAmount } from '@corvane/shared/ledger'
import { toCents } from '@corvane/shared/money'
import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../sync/testDatabase'
import {
  cancelSale,
  makeCaller,
  makeColleague,
  makeFlow,
  makeRow,
  makeSale,
  pushOf,
  type RowsByTable,
} from '../sync/testRows'
import { booksOf } from './books'
import { queryBooks, queryCopiedBooks } from './queryBooks'
import { openSandbox, QueryRefusal, type Sandbox } from './sandbox/sandbox'

const owner = makeCaller()
const clerk = makeColleague(owner, SYSTEM_ROLE_PERMISSIONS.salesperson)
/**
 * Shares the tenant with the owner but not the shop: a query that checked the tenant alone would
 * show SO3 to the owner.
 */
const elsewhere = makeCaller({ tenantId: owner.tenantId })
const stranger = makeCaller()
const SINCE = new Date(0)

let server: TestDatabase
let sandbox: Sandbox
beforeAll(async () => {
  server = await openTestDatabase()
  sandbox = openSandbox(3_000)
  const sales = [
    [owner, 'SO1', 100],
    [clerk, 'SO2', 20],
    [elsewhere, 'SO3', 3],
    [stranger, 'SO4', 4],
  ] as const
  for (const [caller, billNo, total] of sales) {
    // The push runs with every permission, so the clerk's narrow role can't get in the way of
    // setting up their sale. The callers used for reading keep their own permissions.
    const answer = await server.push(
      { ...caller, permissions: ['*'] },
      pushOf(makeSale(caller, { billNo, total })),
    )
    expect(answer.conflicts ?? []).toEqual([])
  }
}, 120_000)
afterAll(async () => {
  await sandbox.close()
  await server.close()
})

test.each([
  ['an owner', owner, ['SO1', 'SO2']],
  ['a clerk who may not see the sales of others', clerk, ['SO2']],
  ['another shop', elsewhere, ['SO3']],
  ['another business', stranger, ['SO4']],
])('%s finds their own sales only', async (_, caller, billNos) => {
  const books = booksOf(caller, SINCE)
  for (const book of ['sales', 'sold_goods']) {
    const rows = await queryBooks(server.database, books, `select bill_no from ${book} order by 1`)
    expect(rows.map((row) => row.bill_no)).toEqual(billNos)
  }
})

test('every book of an owner can be read, with all of its columns', async () => {
  // There is nothing to compare here: a wrong name or type in the SQL of a book makes its query
  // fail, and with it the test. Passing one book at a time also shows that none leans on another.
  for (const book of booksOf(owner, SINCE)) {
    const columns = book.columns.map(({ name }) => name).join(', ')
    await queryBooks(server.database, [book], `select ${columns} from ${book.name}`)
  }
  const [sum] = await queryBooks(
    server.database,
    booksOf(owner, SINCE),
    'select sum(amount) as amount, sum(pieces) as pieces, min(day) as day from sales',
  )
  expect(sum).toEqual({ amount: 120, pieces: 4, day: '1970-01-01' })
})

/** As rows of a document: those of a sale at other prices. */
function linesAt(prices: readonly number[], { sales_order_details: lines = [] }: RowsByTable) {
  return prices.flatMap((amount, place) =>
    lines.map((line) => {
      // Each price gets a copy of every line, and the copies need ids of their own or they would
      // be one and the same line.
      const ids = { id: generateId(), eventId: generateId(), lineBusinessId: generateId() }
      const price = { amount, finalAmount: amount, quantity: 1, unitPrice: amount }
      return { ...line, ...ids, sortOrder: place + 1, ...price }
    }),
  )
}

test.each([
  [[10, 10, 10], 0.01, 29.99, [9.99, 10, 10]],
  // The first line bears half a cent more than one.
  [[15, 55], 0.07, 69.93, [14.98, 54.95]],
])('goods sold for %j less %d add up to the sale', async (prices, discountAmount, net, shares) => {
  const shop = makeCaller()
  const sale = makeSale(shop, { total: prices.reduce((sum, price) => sum + price, 0) })
  // Replaces the figures of the sale as a whole. In the second case 15 + 55 = 70 less 0.07 leaves
  // 69.93. The first line's part of the discount is 7 × 15 / 70 = 1.5 cents, which rounds to 2,
  // and the other bears 5, hence 14.98 and 54.95.
  const discount = { discountAmount, finalAmount: net, totalQuantity: prices.length }
  const orders = (sale.sales_orders ?? []).map((order) => ({ ...order, ...discount }))
  const rows = { ...sale, sales_orders: orders, sales_order_details: linesAt(prices, sale) }
  expect(await server.push(shop, pushOf(rows))).toMatchObject({ conflicts: [] })
  const read = (sql: string) => queryBooks(server.database, booksOf(shop, SINCE), sql)
  expect(await read('select sum(amount) as amount from sales')).toEqual([{ amount: net }])
  const goods = await read('select amount from sold_goods order by amount')
  expect(goods).toEqual(shares.map((amount) => ({ amount })))
  // The same sharing done in TypeScript, in cents: 2999 over 1000, 1000 and 1000. Comparing in
  // ascending order leaves open which of several equal lines bears the odd cent.
  const onDevices = shareNetAmount(toCents(net), { delivered: prices.map(toCents), returned: [] })
  expect([...onDevices.delivered].sort((a, b) => a - b)).toEqual(shares.map(toCents))
})

test('goods taken back bear what is left of a discount when those handed out are free', async () => {
  const shop = makeCaller()
  const sale = makeSale(shop)
  const [order] = sale.sales_orders ?? []
  const amounts = { outTotalAmount: 200, returnTotalAmount: 50, discountAmount: 250 }
  // 200 handed out less 50 taken back less 250 discount is -100. The discount uses up the 200
  // first, so those goods come to 0, and the remaining 50 go to the returned goods: -50 - 50 =
  // -100.
  const exchange = { ...order, ...amounts, id: generateId(), netAmount: -100 }
  const ofExchange = (price: number) =>
    linesAt([price], sale).map((line) => ({ ...line, exchangeId: exchange.id }))
  const rows = {
    sales_exchanges: [exchange],
    sales_exchange_out_details: ofExchange(200),
    sales_exchange_return_details: ofExchange(50),
  }
  expect(await server.push(shop, pushOf(rows))).toMatchObject({ conflicts: [] })
  const goods = 'select pieces, amount from sold_goods order by pieces'
  expect(await queryBooks(server.database, booksOf(shop, SINCE), goods)).toEqual([
    { pieces: -1, amount: -100 },
    { pieces: 1, amount: 0 },
  ])
})

test('goods on old lines, which say only what a piece cost, cost the same as on the devices', async () => {
  const shop = makeCaller()
  const sale = makeSale(shop, { total: 20 })
  // Without a total the cost has to be worked out from the piece: 3 × 3.333 = 9.999, which is no
  // whole number of cents, so SQL and TypeScript must round alike for this to pass.
  const cost = { unitCostSnapshot: 3.333, totalCost: null, quantity: 3 }
  const details = (sale.sales_order_details ?? []).map((line) => ({ ...line, ...cost }))
  await server.push(shop, pushOf({ ...sale, sales_order_details: details }))
  const totalCost = resolveLineTotalCost({ quantity: 3, unitCost: 3.333 })
  for (const book of ['sales', 'sold_goods']) {
    const rows = await queryBooks(
      server.database,
      booksOf(shop, SINCE),
      `select cost, profit from ${book}`,
    )
    expect(rows).toEqual([{ cost: totalCost, profit: 20 - totalCost }])
  }
})

test('goods whose product was removed, and lost with a restored backup, go by the code on the sale', async () => {
  const shop = makeCaller()
  await server.push(shop, pushOf(makeSale(shop)))
  // The row itself goes, not just a deletion mark, so the join to products finds nothing and the
  // code kept on the sale line has to step in.
  await server.database.query('delete from products where tenant_id = $1', [shop.tenantId])
  const goods = 'select product from sold_goods'
  expect(await queryBooks(server.database, booksOf(shop, SINCE), goods)).toEqual([
    { product: 'A100' },
  ])
})

test('money of a voided sale has neither come in nor gone out', async () => {
  const shop = makeCaller()
  const voided = makeSale(shop, { billNo: 'SO2', paid: 30 })
  // The order matters: the cancellation refers to a sale that has to be there already. Its 30 must
  // vanish from the book while the 50 of the other sale stay.
  for (const request of [
    pushOf(makeSale(shop, { billNo: 'SO1', paid: 50 })),
    pushOf(voided),
    cancelSale(shop, voided),
  ]) {
    expect(await server.push(shop, request)).toMatchObject({ conflicts: [] })
  }
  const rows = await queryBooks(server.database, booksOf(shop, SINCE), 'select amount from money')
  expect(rows).toEqual([{ amount: 50 }])
})

test('a removed supplier goes by the name that they had', async () => {
  const shop = makeCaller()
  const supplier = makeRow(shop, { name: '锦绣制衣厂' })
  // A debt to a supplier is stored as a negative amount and shown as a positive one, so -7 here
  // becomes 7 owed by the shop.
  const owed = { amount: -7, partnerType: 'supplier', referenceType: 'adjustment' }
  const removal = makeRow(shop, {
    action: 'delete_supplier',
    operationType: 'delete',
    resourceType: 'supplier',
    resourceId: supplier.id,
    operatedAt: 2_000,
    changes: JSON.stringify({ name: supplier.name, balance: 7 }),
  })
  for (const request of [
    pushOf({ suppliers: [supplier], partner_ar_flows: [makeFlow(shop, supplier.id, owed)] }),
    pushOf({ operation_logs: [removal] }, {}, { suppliers: [supplier.id] }),
  ]) {
    expect(await server.push(shop, request)).toMatchObject({ conflicts: [] })
  }
  const debts = 'select * from supplier_debts'
  expect(await queryBooks(server.database, booksOf(shop, SINCE), debts)).toEqual([
    { partner: '锦绣制衣厂(已删除)', owed: 7 },
  ])
})

test('without a report nobody has books; a role hides columns and books', () => {
  expect(booksOf(makeCaller({ permissions: ['assistant.use', 'sales.view'] }), SINCE)).toEqual([])
  const books = booksOf(clerk, SINCE)
  expect(books.map(({ name }) => name)).toEqual(['sales', 'sold_goods', 'customer_debts', 'stock'])
  const columns = books.flatMap((book) => book.columns.map(({ name }) => name))
  expect(columns).not.toContain('cost')
  expect(columns).not.toContain('profit')
})

const ask = (statement: string) =>
  queryCopiedBooks(server.database, booksOf(clerk, SINCE), sandbox, statement)

test("a model's statement finds what the asker may see", async () => {
  expect(await ask('select bill_no, amount from sales')).toEqual([{ bill_no: 'SO2', amount: 20 }])
}, 120_000)

test.each([
  ['masked columns', 'select cost from sales'],
  ['books that the asker has not', 'select * from purchases'],
  ["the server's own tables", 'select * from sales_orders'],
  ['accounts', 'select * from users'],
  ['a deletion', 'delete from sales'],
  [
    'a deletion within a question',
    'with gone as (delete from sales returning *) select * from gone',
  ],
  ['a second statement', 'select 1; drop table sales'],
  ["the machine's files", "select pg_read_file('/etc/passwd')"],
  ['programs', "copy sales to program 'cat'"],
  ['programs from a block', "do $$ begin execute 'drop table sales'; end $$"],
  ['a statement behind the bracket', 'select 1) as x; drop table sales; select * from (select 1'],
])(
  "%s can't be reached by a model",
  async (_, statement) => {
    await expect(ask(statement)).rejects.toThrow(QueryRefusal)
    // Asking again after the refusal shows that the statement has neither removed the sales nor
    // left the sandbox unable to answer: the clerk's one sale is still counted.
    expect(await ask('select count(*) as count from sales')).toEqual([{ count: 1 }])
  },
  120_000,
)

test('a statement without an end is ended, and the next one is answered', async () => {
  // `i % 9 + 1` runs up to 9 and back to 1, and `union all` keeps repeats, so each round yields
  // another row and the recursion never ends. With `union` it would stop after nine rows.
  const endless =
    'with recursive n(i) as (select 1 union all select i % 9 + 1 from n) select count(*) from n'
  const asked = ask(endless)
  // The refusal has to name the timeout, so that a statement refused for another reason can't pass
  // for one that was stopped.
  await expect(asked).rejects.toThrow('查询超时')
  expect(await ask('select count(*) as count from sales')).toEqual([{ count: 1 }])
}, 120_000)
