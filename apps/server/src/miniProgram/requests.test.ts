/*
 * Follows one customer order over HTTP from the waiting list to its completion. The setup pushes a
 * customer, a product and two SKUs through the sync route, and a trial route then places the
 * order. The steps build on each other: each claim, release and completion leaves the state that
 * the next expectation needs, so they cannot be reordered. Owner and clerk compete for the
 * request, while the stranger must not find it at all.
 */
import {
  CUSTOMER_ORDER_ERROR_CODES,
  customerOrderRequestCompleteResponseSchema,
  customerOrderRequestDetailResponseSchema,
  customerOrderRequestListResponseSchema,
} from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { makeCaller, makeCustomer, makeProduct, makeSku, pushOf } from '../sync/testRows'
import { openTestBusiness, type TestBusiness } from '../system/testBusiness'
import { addCustomerOrderRoutes } from './requestRoutes'
import { addTrialOrderRoute } from './trialRoute'

let business: TestBusiness

beforeAll(async () => {
  business = await openTestBusiness((http, database) => {
    addCustomerOrderRoutes(http, database)
    addTrialOrderRoute(http, database)
  })
  const { id: userId, tenantId, shopId } = business.owner.user
  const caller = makeCaller({ userId, tenantId, shopId })
  const shirt = makeProduct(caller, { retailPrice: 99 })
  const rows = {
    customers: [makeCustomer(caller)],
    products: [shirt],
    product_skus: [
      makeSku(caller, shirt),
      makeSku(caller, shirt, { sku: 'A100__蓝__M', retailPrice: 89 }),
    ],
  }
  // The rows go in by the same route that devices use, before the test orders from them.
  await business.ask(business.owner, 'POST', '/sync/push', pushOf(rows))
})

afterAll(() => business.server.close())

it('hands a request to one device at a time, and is done with it once it was sold', async () => {
  const { ask, owner, clerk, stranger, server } = business
  const body = { phone: '13800000001' }
  expect(await server.ask('POST', '/trial-customer-order', { body })).toMatchObject({ status: 200 })
  // Parsing with the shared schema also checks the shape of the answer.
  const list = async (who = clerk) =>
    customerOrderRequestListResponseSchema.parse(await ask(who, 'GET', '/customer-orders')).data
      .list
  const [request] = await list()
  // Both SKUs belong to one product, so `itemCount` is 1 although the request has two lines.
  expect(request).toMatchObject({ customerName: '王芳', itemCount: 1, totalQuantity: 3 })
  expect(await list(stranger)).toEqual([])

  const path = `/customer-orders/${request?.requestId}`
  const phone = { deviceId: 'phone' }
  const claimed = await ask(clerk, 'POST', `${path}/claim`, phone)
  const { data } = customerOrderRequestDetailResponseSchema.parse(claimed)
  // One line is priced at 89, the other at 99. `sort()` compares as text, which gives the right
  // order for two numbers of two digits.
  expect(data.items.map(({ quantity, amount }) => amount / quantity).sort()).toEqual([89, 99])
  expect(await ask(clerk, 'POST', `${path}/claim`, phone)).toMatchObject({ status: 200 })
  const taken = { status: 409, code: CUSTOMER_ORDER_ERROR_CODES.ALREADY_CLAIMED }
  // A claim belongs to a person and a device together: the owner fails with the same device name,
  // and the clerk fails with another device.
  expect(await ask(owner, 'POST', `${path}/claim`, phone)).toMatchObject(taken)
  expect(await ask(clerk, 'POST', `${path}/claim`, { deviceId: 'tablet' })).toMatchObject(taken)
  expect(await ask(owner, 'POST', `${path}/complete`, {})).toMatchObject(taken)
  // The stranger gets 404 and not 409, since the request is looked up within the caller's own
  // tenant and shop.
  expect(await ask(stranger, 'POST', `${path}/claim`, phone)).toMatchObject({ status: 404 })

  await ask(clerk, 'POST', `${path}/release`, phone)
  expect(await ask(owner, 'POST', `${path}/claim`, phone)).toMatchObject({ status: 200 })
  const sold = { salesOrderBillNo: 'SO-9' }
  // The second round changes no row, and succeeds because the bill number is the one already
  // stored.
  for (const _told of [1, 2]) {
    customerOrderRequestCompleteResponseSchema.parse(
      await ask(owner, 'POST', `${path}/complete`, sold),
    )
  }
  expect(await ask(clerk, 'POST', `${path}/claim`, phone)).toMatchObject({
    status: 409,
    code: CUSTOMER_ORDER_ERROR_CODES.ALREADY_COMPLETED,
  })
  expect(await list()).toEqual([])
  // Only those that wait can be listed.
  expect(await ask(clerk, 'GET', '/customer-orders?status=finish')).toMatchObject({ status: 400 })
})
