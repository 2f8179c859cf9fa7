/*
 * Tests the customers' side of a business through its HTTP routes, with a server and a database
 * that are opened once for all the tests. Staff push rows and make invitations; a customer accepts
 * one, gets a token and asks for documents, goods and the catalog with it. Most answers go through
 * the shared response schemas before they're compared, so a wrong shape fails too. The tests share
 * one database, so each brings its own customers, and the bill numbers differ where they would
 * meet.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { generateId } from '@corvane/shared/catalog'
import {
  createDocumentTicketResponseSchema,
  customerDocumentDetailResponseSchema,
  customerDocumentListResponseSchema,
  customerGoodsDocumentsResponseSchema,
  customerGoodsProductsResponseSchema,
  customerGoodsSkusResponseSchema,
  customerMeDocumentsResponseSchema,
  customerOrderRequestListResponseSchema,
  DEFAULT_CUSTOMER,
  parseCustomerWechatBinding,
  wechatMiniOrderCatalogResponseSchema,
  wechatMiniSubmitOrderResponseSchema,
} from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { z } from 'zod'
import type { SignedIn } from '../accounts/signIn'
import {
  callerOf,
  cancelSale,
  changed,
  makeCustomer,
  makeProduct,
  makeRow,
  makeSale,
  makeSku,
  pushOf,
} from '../sync/testRows'
import { openTestBusiness, type TestBusiness } from '../system/testBusiness'
import { addMiniProgramRoutes } from './miniProgramRoutes'

const DAY = 86_400_000
/**
 * Noon in UTC+8, which is 04:00 in UTC, so whole days added to it stay clear of midnight in both
 * zones.
 */
const MARCH = Date.parse('2026-03-01T12:00:00+08:00')

let folder: string
let business: TestBusiness

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  // The page's address already has a query, so the invitation has to be joined to it with &, as
  // invite expects.
  const miniProgram = { pageUrl: 'https://shop.example/mini?from=qr', mediaFolder: folder }
  business = await openTestBusiness((http, database) =>
    addMiniProgramRoutes(http, database, miniProgram),
  )
})

afterAll(async () => {
  // The server goes first, since the folder is the one it was given for its media.
  await business.server.close()
  await rm(folder, { recursive: true })
})

const push = (who: SignedIn, ...rows: Parameters<typeof pushOf>) =>
  business.ask(who, 'POST', '/sync/push', pushOf(...rows))
const bindingOf = (customerId: string) => `/system/wechat-mp/customers/${customerId}/binding`
/**
 * GET reads the invitation, POST makes a new one and DELETE ends the binding; all three answer
 * with a binding that holds a link. Once a customer is bound, GET has no link any more and the
 * match below fails, so a test that wants another invitation has to use POST or DELETE.
 */
const invite = async (who: SignedIn, customerId: string, method = 'GET') => {
  const answer = await business.ask(who, method, bindingOf(customerId))
  const { inviteUrl } = parseCustomerWechatBinding(answer)
  expect(inviteUrl).toMatch(/^https:\/\/shop\.example\/mini\?from=qr&invitation=.{40}/)
  return new URL(inviteUrl ?? '').searchParams.get('invitation')
}
/**
 * Accepting is done by the customer, not by staff, so it goes through the bare server. The token
 * is the one the customer already has from another business, if there is one.
 */
const accept = (invitation: string | null, token = '') =>
  business.server.ask('POST', '/api/wechat-mp/bindings', { token, body: { token: invitation } })
const admitted = z.object({ token: z.string(), tenantId: z.string() })
/**
 * Invites and accepts in one go. The parse throws if the answer has no token or no tenantId, so a
 * refused invitation can't slip through.
 */
const admit = async (who: SignedIn, customerId: string, token?: string) =>
  admitted.parse((await accept(await invite(who, customerId), token)).data)
/**
 * A body makes it a POST, without one it's a GET.
 */
const ask = (token: string, path: string, body?: object) =>
  business.server.ask(body ? 'POST' : 'GET', `/api/wechat-mp/${path}`, { token, body })

/**
 * Returns the id alone, which is all that sales and invitations need to name the customer.
 */
async function addCustomer(
  who: SignedIn,
  fields?: Parameters<typeof makeCustomer>[1],
): Promise<string> {
  const customer = makeCustomer(callerOf(who.user), fields)
  await push(who, { customers: [customer] })
  return customer.id
}

/**
 * Hands back the rows it pushed, because cancelling a sale or writing a newer version of it has to
 * start from them.
 */
async function sell(sale: Parameters<typeof makeSale>[1], who = business.owner) {
  const rows = makeSale(callerOf(who.user), sale)
  await push(who, rows)
  return rows
}

it('opens a business to whoever accepts its invitation, until it ends that', async () => {
  const { owner, clerk, stranger, server } = business
  const customerId = await addCustomer(owner)
  // Who accepts it themselves would read on after they were dismissed.
  expect(await business.ask(clerk, 'GET', bindingOf(customerId))).toMatchObject({ status: 403 })
  // Both invitations are for the same customer and are accepted at the same moment. Just one may
  // win, but which one isn't settled, hence the sorting and the search for the 200.
  const invitations = [await invite(owner, customerId), await invite(owner, customerId)]
  const accepted = await Promise.all(invitations.map((each) => accept(each)))
  expect(accepted.map(({ status }) => status).sort()).toEqual([200, 404])
  const { token, tenantId } = admitted.parse(accepted.find(({ status }) => status === 200)?.data)
  // Once bound, the customer can't be invited by a link that is still lying about: there is none.
  expect(await business.ask(owner, 'GET', bindingOf(customerId))).toMatchObject({
    data: { isAuthorized: true, inviteUrl: null },
  })
  // Accepting in a second business with the first one's token keeps that token, so one customer
  // reads both businesses with it.
  const elsewhere = await admit(stranger, await addCustomer(stranger), token)
  expect(elsewhere.token).toBe(token)
  // The rows of the binding must not hold the token as it was handed out.
  const stored = await server.database.query<object>('select * from customer_binding')
  expect(JSON.stringify(stored)).not.toContain(token)

  // Ending the binding hands out a fresh invitation at once. The token is refused in this business
  // from then on, but still opens the other one.
  const voided = await invite(owner, customerId, 'DELETE')
  expect(await ask(token, `${tenantId}/catalog`)).toMatchObject({ status: 403 })
  expect(await ask(token, `${elsewhere.tenantId}/catalog`)).toMatchObject({ status: 200 })
  // A newer invitation makes the one from the DELETE worthless, though nobody ever accepted it.
  await invite(owner, customerId, 'POST')
  expect(await accept(voided)).toMatchObject({ status: 404 })

  // Nobody brings a token of their own.
  const invented = 'x'.repeat(43)
  // An unknown token reads nothing, and accepting an invitation with it yields a new token instead
  // of taking it over.
  expect(await ask(invented, 'documents')).toMatchObject({ status: 403 })
  expect((await admit(owner, customerId, invented)).token).not.toBe(invented)

  // Staff of another business get the same answer as for a customer who doesn't exist.
  expect(await business.ask(stranger, 'GET', bindingOf(customerId))).toMatchObject({ status: 404 })
  // A customer with the default phone number has no binding, not even for the owner.
  const walkIn = await addCustomer(owner, { phone: DEFAULT_CUSTOMER.PHONE })
  expect(await business.ask(owner, 'GET', bindingOf(walkIn))).toMatchObject({ status: 404 })
})

it('an invitation counts while whoever made it may invite', async () => {
  const { ask: askAs, owner, hire, signIn, firstShop, secondShop, roleId } = business
  const customerId = await addCustomer(owner, { phone: '13800000040' })
  const lesser = { shopId: firstShop, roleId: roleId('salesperson') }
  const elsewhere = { shopId: secondShop, roleId: roleId('manager') }
  // Each row is something that happens to a manager between inviting and the customer's accepting,
  // with the status that accepting then gets: removed, disabled, made a salesperson, or manager of
  // another shop. The last one has to stay last: it binds the customer, and after that a GET gives
  // no link to go on with.
  for (const [phone, method, path, body, status] of [
    ['13800000041', 'DELETE', '', undefined, 404],
    ['13800000042', 'PATCH', '', { status: 'disabled' }, 404],
    ['13800000043', 'PUT', '/shop-roles', { shopRoles: [lesser] }, 404],
    ['13800000044', 'PUT', '/shop-roles', { shopRoles: [elsewhere] }, 200],
  ] as const) {
    // Everyone gets a phone of their own, so no round meets a manager whom an earlier one has
    // dismissed or demoted.
    await hire(phone, 'manager', firstShop)
    const manager = await signIn(phone)
    const invitation = await invite(manager, customerId)
    await askAs(owner, method, `/system/staff/${manager.user.id}${path}`, body)
    expect(await accept(invitation), `${method} ${path}`).toMatchObject({ status })
  }
  // Who is back in a business of their own may invite there alone.
  const invitation = await invite(owner, customerId, 'POST')
  const { server, stranger } = business
  // Written straight into the table, since no route makes a stranger the inviter here. The
  // stranger may invite in their own business, so this checks that the right is looked for in the
  // customer's.
  await server.database.query('update customer_invitation set inviter_id = $1', [stranger.user.id])
  expect(await accept(invitation)).toMatchObject({ status: 404 })
})

it('shows customers what is theirs, and of that only what holds', async () => {
  const { owner, stranger } = business
  const customerId = await addCustomer(owner, { phone: '13800000021' })
  const caller = callerOf(owner.user)
  // A sale with something paid brings a receipt along, numbered RCT- and the bill number: 50 are
  // paid here and 150 stay owed.
  await sell({ billNo: 'SO-1', total: 200, paid: 50, customerId, at: MARCH })
  // Sold and cancelled again. Neither the sale nor its receipt of 20 may show up anywhere below.
  const voided = await sell({ billNo: 'SO-2', paid: 20, customerId, at: MARCH + DAY })
  await business.ask(owner, 'POST', '/sync/push', cancelSale(caller, voided))
  await sell({ billNo: 'SO-3', total: 80, paid: 80, customerId, at: MARCH + 2 * DAY })
  const other = generateId()
  // Belongs to another customer of the same business.
  await sell({ billNo: 'SO-4', total: 999, customerId: other })
  const { token, tenantId } = await admit(owner, customerId)

  // The same phone and even the same bill number in another business. Admitted with the same
  // token, the customer sees both, each with its own amount.
  const elsewhere = await addCustomer(stranger, { phone: '13800000021' })
  await sell({ billNo: 'SO-1', total: 7, customerId: elsewhere, at: MARCH }, stranger)
  await admit(stranger, elsewhere, token)
  const all = customerMeDocumentsResponseSchema.parse(await ask(token, 'documents')).data
  // SO-3 and its receipt are of one moment, so the bill number decides, and descending order puts
  // SO before RCT.
  expect(all.list.map(({ billNo, amount }) => [billNo, amount])).toEqual([
    ['SO-3', 80],
    ['RCT-SO-3', 80],
    ['SO-1', 200],
    ['SO-1', 7],
    ['RCT-SO-1', 50],
  ])
  // 80 + 200 + 7 = 287. The receipts of 80 and 50 count as documents but aren't added to the
  // amount.
  expect(all.summary).toEqual({ merchantCount: 2, documentCount: 5, totalAmount: 287 })

  const list = async (query: string) =>
    customerDocumentListResponseSchema.parse(await ask(token, `${tenantId}/documents?${query}`))
      .data
  // Two sales hold and the newest comes first, so page 2 with one to a page is the older. The
  // total still counts both.
  expect(await list('type=sales_order&limit=1&page=2')).toMatchObject({
    total: 2,
    list: [{ billNo: 'SO-1', billDate: '2026-03-01T04:00:00.000Z', quantity: 2 }],
  })
  // SO-3 is from noon on 3 March, so the end date has to include its whole day. The cancelled SO-2
  // lies in this period as well and must not be counted.
  expect(await list('type=sales_order&startDate=2026-03-02&endDate=2026-03-03')).toMatchObject({
    total: 1,
    list: [{ billNo: 'SO-3' }],
  })

  const read = (billNo: string, table = 'sales_orders') =>
    ask(token, `${tenantId}/documents/${billNo}?table=${table}`)
  const sale = customerDocumentDetailResponseSchema.parse(await read('SO-1')).data
  // 200 less 50 paid leaves 150. Nothing was owed before, so that is the customer's whole debt at
  // this point.
  expect(sale).toMatchObject({
    ...{ finalAmount: 200, paidAmount: 50, debtAmount: 150 },
    debt: { previousDebt: 0, totalDebt: 150 },
    lines: [{ productCode: 'A100', quantity: 2, lineText: '2 × ¥100 = ¥200' }],
  })
  // Looks at the raw answer, not the parsed one, since parsing could drop the very fields that
  // must not be sent.
  expect(JSON.stringify(await read('SO-1'))).not.toMatch(/cost|By"|stock|supplier/i)
  const receipt = customerDocumentDetailResponseSchema.parse(await read('RCT-SO-1', 'receipts'))
  expect(receipt.data).toMatchObject({
    relatedBillNos: ['SO-1'],
    embeddedSource: { billNo: 'SO-1' },
  })
  // Dated a day after SO-3, yet its order points back to the cancelled SO-2, which is a day older
  // than SO-3.
  const anew = makeSale(caller, { billNo: 'SO-5', total: 39, customerId, at: MARCH + 3 * DAY })
  const originalOrderId = voided.sales_orders?.[0]?.id
  const sales_orders = anew.sales_orders?.map((order) => ({ ...order, originalOrderId })) ?? []
  await push(owner, { ...anew, sales_orders })
  // SO-5 is what SO-2 should have been, and she owes it since then.
  expect(await read('SO-3')).toMatchObject({ data: { debt: { totalDebt: 189 } } })
  // Cancelled, another customer's and never written: the answer is the same for all three, so it
  // doesn't tell which numbers exist.
  for (const hidden of ['SO-2', 'SO-4', 'SO-9']) {
    expect(await read(hidden)).toMatchObject({ status: 404 })
  }
  expect(await read('RCT-SO-2', 'receipts')).toMatchObject({ status: 404 })
  // A statement refuses a start far in the future and a month that doesn't exist, while the list
  // of documents takes an impossible day for no bound.
  for (const period of ['periodStart=2999-01-01', 'periodEnd=2026-13-01']) {
    expect(await ask(token, `${tenantId}/statement?${period}`)).toMatchObject({ status: 400 })
  }
})

it('shows a ticket’s sale to whoever holds it, without what its customer owes in all', async () => {
  const { ask: askAs, owner, stranger, server } = business
  const sale = await sell({ billNo: 'SO-T', total: 200, paid: 50 })
  const order = { table: 'sales_orders', billNo: 'SO-T' }
  const { data } = createDocumentTicketResponseSchema.parse(
    await askAs(owner, 'POST', '/document-tickets', order),
  )
  // The path already carries the ticket, ready for the page that opens the sale.
  expect(data.path).toBe(`pages/order/detail?ticket=${data.token}`)
  // As with the bindings, the table must not hold the token itself.
  const stored = await server.database.query<object>('select * from document_ticket')
  expect(JSON.stringify(stored)).not.toContain(data.token)
  // A ticket can only be made for a document of one's own business.
  expect(await askAs(stranger, 'POST', '/document-tickets', order)).toMatchObject({ status: 404 })

  // Asks without signing in and without a customer's token: the ticket is all that the holder
  // brings.
  const open = (ticket = data.token) =>
    server.ask('GET', `/api/document-tickets/public?ticket=${ticket}`)
  const shown = customerDocumentDetailResponseSchema.parse(await open()).data
  // What is still owed on this one sale may be seen, but the block with the customer's earlier and
  // total debt has to be missing.
  expect(shown).toMatchObject({ billNo: 'SO-T', finalAmount: 200, debtAmount: 150 })
  expect(shown.debt).toBeUndefined()
  expect(await open(`${data.token}x`)).toMatchObject({ status: 404 })
  // Moves the expiry in the table instead of waiting for it. A day ahead still opens; set to
  // now(), it has passed by the time the request arrives.
  await server.database.query("update document_ticket set expires_at = now() + interval '1 day'")
  expect(await open()).toMatchObject({ status: 200 })
  await server.database.query('update document_ticket set expires_at = now()')
  expect(await open()).toMatchObject({ status: 404 })
  // Valid again, so that the refusal at the end comes from the change of customer and not from the
  // expiry.
  await server.database.query("update document_ticket set expires_at = now() + interval '1 day'")

  // Another customer's by now: what they bought is for nobody else.
  const [first] = sale.sales_orders ?? []
  // A second version of the same order: new ids, the next sequence number and a link to the event
  // before it. Only the customer differs from the first.
  const version = { id: generateId(), eventId: generateId(), sequence: 2, eventType: 'modified' }
  const over = { ...first, ...version, prevEventId: first?.eventId, customerId: generateId() }
  await push(owner, { sales_orders: [over] })
  expect(await open()).toMatchObject({ status: 404 })
})

it('offers what is on sale at the price that the customer knows, and takes each order once', async () => {
  const { ask: askAs, owner } = business
  const caller = callerOf(owner.user)
  const categoryId = generateId()
  // createdAt rises with the code, so with the newest first B3 comes before B2 and B1 is left for
  // the second page.
  const products = [1, 2, 3].map((place) =>
    makeProduct(caller, { code: `B${place}`, retailPrice: 99, createdAt: place, categoryId }),
  )
  const [known] = products
  const skus = products.map((product) => makeSku(caller, product))
  const category = makeRow(caller, { id: categoryId, name: '裙子', sortOrder: 1 })
  // One is inactive, the other is given no price, and neither is put in the category. Their codes
  // contain the letter searched for, yet the catalog must count only three.
  const hidden = [{ status: 'inactive', retailPrice: 9 }, {}].map((fields, place) =>
    makeProduct(caller, { code: `B-${place}`, ...fields }),
  )
  await push(owner, {
    product_categories: [category],
    products: [...products, ...hidden],
    product_skus: [...skus, ...hidden.map((product) => makeSku(caller, product))],
  })
  const customerId = await addCustomer(owner, { phone: '13800000031' })
  const skuBusinessId = String(skus[0]?.businessId)
  const productBusinessId = String(known?.businessId)
  // Two pieces for 160 make 80 each, below the retail price of 99. This is the price that the
  // customer knows, and the catalog and the order have to use it.
  await sell({
    billNo: 'SO-B',
    total: 160,
    customerId,
    skuBusinessId,
    productBusinessId,
    at: MARCH,
  })
  const { token, tenantId } = await admit(owner, customerId)

  // The search is in small letters while the codes are in capitals, so it only finds them if case
  // is ignored.
  const look = async (query: string) => ask(token, `${tenantId}/catalog?search=b&${query}`)
  const page = async (query: string) =>
    wechatMiniOrderCatalogResponseSchema.parse(await look(query)).data
  const first = await page(`limit=2&categoryId=${categoryId}`)
  expect(first).toMatchObject({
    total: 3,
    products: [{ productCode: 'B3' }, { productCode: 'B2' }],
  })
  // The cursor goes into a query string, so it's encoded. It belongs to this search and category,
  // which the second request therefore repeats.
  const cursor = encodeURIComponent(first.nextCursor ?? '')
  const second = await page(`limit=2&categoryId=${categoryId}&cursor=${cursor}`)
  // One product is left of three, so there is no further cursor, and its price is the customer's
  // 80.
  expect(second).toMatchObject({ nextCursor: null, products: [{ skus: [{ unitPrice: 80 }] }] })

  const bought = await ask(token, `${tenantId}/goods`)
  expect(customerGoodsProductsResponseSchema.parse(bought).data).toMatchObject({
    summary: { primaryQuantity: 2, netAmount: 160 },
    list: [{ productBusinessId, productCode: 'B1', documentCount: 1 }],
  })
  const colours = await ask(token, `${tenantId}/goods/${productBusinessId}/skus`)
  expect(customerGoodsSkusResponseSchema.parse(colours).data.list).toMatchObject([
    { colorName: '红', sizeName: 'M', netQuantity: 2 },
  ])
  // Asks by product and colour without a size, which is then no condition.
  const which = `productBusinessId=${productBusinessId}&colorName=${encodeURIComponent('红')}`
  const documents = await ask(token, `${tenantId}/goods/documents?${which}`)
  expect(customerGoodsDocumentsResponseSchema.parse(documents).data).toMatchObject({
    total: 1,
    list: [{ billNo: 'SO-B', primaryAmount: 160 }],
  })

  // The clientRequestId is what tells a repeated order from a new one. Three pieces at 80 make
  // 240.
  const order = { clientRequestId: generateId(), items: [{ skuBusinessId, quantity: 3 }] }
  const submit = (body: object) => ask(token, `${tenantId}/orders`, body)
  const { data: stored } = wechatMiniSubmitOrderResponseSchema.parse(await submit(order))
  expect(stored).toMatchObject({ totalQuantity: 3, totalAmount: 240 })
  // Sent again unchanged, it gets the first answer back. The same id with other items is a
  // conflict, not a second order or a change to the first.
  expect(await submit(order)).toMatchObject({ data: stored })
  const other = { ...order, items: [{ skuBusinessId, quantity: 4 }] }
  expect(await submit(other)).toMatchObject({ status: 409 })
  const unlisted = [{ skuBusinessId: generateId(), quantity: 1 }]
  expect(await submit({ clientRequestId: generateId(), items: unlisted })).toMatchObject({
    status: 409,
  })
  // After four submissions the staff see exactly one order, since comparing arrays checks their
  // length as well.
  const { list } = customerOrderRequestListResponseSchema.parse(
    await askAs(owner, 'GET', '/customer-orders'),
  ).data
  expect(list).toMatchObject([{ requestId: stored.requestId, customerId, totalAmount: 240 }])

  // Its answer was lost, and the goods have gone since.
  await push(
    owner,
    {},
    { products: products.map((product) => changed(product, { status: 'inactive' })) },
  )
  // The repeat has to be recognised before the goods are checked, or the customer would be told
  // that an order failed which the shop already has.
  expect(await submit(order)).toMatchObject({ data: stored })
  // The list that the cursor counts in is another one by now.
  expect(await look(`limit=2&categoryId=${categoryId}&cursor=${cursor}`)).toMatchObject({
    status: 409,
  })
})
