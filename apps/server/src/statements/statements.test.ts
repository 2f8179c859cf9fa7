/*
 * Runs the statement routes on a test server and follows one statement from the shop's request to
 * the customer's browser, as data and as a page. The later part of the first test changes the
 * stored rows directly to make the link expire. The other tests cover who may share: a stranger
 * with an oversized body, and a user who names a shop that isn't theirs. One server and database
 * serve the whole file, so rows stay from test to test.
 */
import {
  createCustomerStatementResponseSchema,
  publicCustomerStatementResponseSchema,
} from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addStatementRoutes } from './statementRoutes'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer(addStatementRoutes)
})

afterAll(() => server.close())

const impact = { label: '账款增加', amount: 500, direction: 'increase' }
/**
 * The figures hang together: goods of 510 less a discount of 10 make 500, of which 200 was paid,
 * leaving 300. The exchange takes off another 200, so 100 is owed at the end. The name holds
 * markup to show that the page escapes it.
 */
const snapshot = {
  schemaVersion: 1,
  meta: {
    customerName: '<b>王姐</b>',
    shopName: '总店',
    periodStart: '2026-12-01',
    periodEnd: '2026-12-23',
    generatedAt: '2026-12-23T10:00:00.000Z',
  },
  balances: { openingBalance: 0, periodIncrease: 500, periodDecrease: 400, closingBalance: 100 },
  sections: [],
  documents: [
    {
      id: 'sales_order:SO-1',
      eventType: 'sales_order',
      eventNo: 'SO-1',
      eventDate: '2026-12-02',
      title: '销售单 SO-1',
      description: '未结 ¥300',
      accountImpact: impact,
      moneyImpact: { label: '付款', amount: 200, direction: 'in' },
      arDelta: 300,
      lines: [{ productCode: 'K1', quantity: 2, unitPrice: 255, amount: 510 }],
    },
    {
      id: 'sales_exchange:EX-1',
      eventType: 'sales_exchange',
      eventNo: 'EX-1',
      eventDate: '2026-12-03',
      title: '销售退换货 EX-1',
      description: '应退 ¥200',
      arDelta: -200,
    },
  ],
}
/**
 * The shop is left out, as it depends on who registers in the test.
 */
const statement = {
  customerId: '40000000-0000-4000-8000-000000000001',
  periodStart: '2026-12-01',
  periodEnd: '2026-12-23',
  snapshot,
}

it('lets whoever has the link read the statement until it expires, and nobody else', async () => {
  const { token, user } = await server.register('13800000001')
  const path = '/api/customer-statements'
  const body = { ...statement, shopId: user.shopId }
  const { data: shared } = createCustomerStatementResponseSchema.parse(
    await server.ask('POST', path, { token, body }),
  )
  expect(shared.shareUrl.startsWith(server.url)).toBe(true)
  const link = `${path}/public?token=${shared.token}`
  const { data } = publicCustomerStatementResponseSchema.parse(await server.ask('GET', link))
  expect(data).toMatchObject({ snapshot, expiresAt: shared.expiresAt })

  // Fetched without a token in the headers, as a customer's browser would.
  const page = await fetch(shared.shareUrl)
  const html = await page.text()
  // Goods less the discount make the total, of which some was paid at once.
  for (const figure of ['+¥500', '¥510', '-¥10', '-¥200', '未结 ¥100']) {
    expect(html).toContain(figure)
  }
  // The exchange's description asks for a refund of 200, which describeSettlement replaces because
  // the amount was set off against the sale.
  expect(html).not.toContain('应退')
  expect(html).toContain('&#60;b&#62;王姐')
  expect(html).not.toContain('<b>王姐')

  // She has paid more than she owes, but for no sale in particular.
  const balances = { ...snapshot.balances, periodDecrease: 600, closingBalance: -100 }
  // The closing balance is now 0 + 500 - 600 = -100, while the sale's own description still says
  // that 300 is open.
  const inCredit = { ...body, snapshot: { ...snapshot, balances } }
  const answer = await server.ask('POST', path, { token, body: inCredit })
  const { shareUrl } = createCustomerStatementResponseSchema.parse(answer).data
  const credited = await (await fetch(shareUrl)).text()
  // The s flag lets the dots run across lines, so this also checks the order: the balance, then
  // the opening figure, then the sale shown as settled.
  expect(credited).toMatch(/期末余额.*余 ¥100.*期初.*已结清/s)
  expect(credited).not.toContain('未结')

  // One more letter makes it another token, for which no statement is found.
  expect((await fetch(`${shared.shareUrl}x`)).status).toBe(404)
  // The table keeps a hash, so whoever reads the database can't put the link together from it.
  const [stored] = await server.database.query<object>('select * from customer_statement')
  expect(JSON.stringify(stored)).not.toContain(shared.token)
  // Reading asks for an expiry later than now, and by the next query this moment has passed.
  await server.database.query(`update customer_statement set expires_at = now()`)
  expect(await server.ask('GET', link)).toMatchObject({ status: 404 })
})

it('turns strangers away before it reads what they send, however much it is', async () => {
  // 13 MiB is more than the route's limit of 12. A 401 instead of a complaint about the size shows
  // that the caller is checked before the body.
  const body = 'x'.repeat(13 * 1024 * 1024)
  expect(await server.ask('POST', '/api/customer-statements', { body })).toMatchObject({
    status: 401,
  })
})

it('takes no statement of a shop where the user does not work', async () => {
  const { token } = await server.register('13800000002')
  // The user may share statements in their own shop, so the refusal comes from looking up the
  // rights for this one, where they have none.
  const shopId = '20000000-0000-4000-8000-000000000009'
  const question = { token, body: { ...statement, shopId } }
  expect(await server.ask('POST', '/api/customer-statements', question)).toMatchObject({
    status: 403,
  })
})
