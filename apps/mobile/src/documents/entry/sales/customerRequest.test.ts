import { generateId } from '@corvane/shared/catalog'
import { beforeEach, expect, it, vi } from 'vitest'
import { CUSTOMER, openTestShop, RED, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { storeRows } from '../../../database/testDatabase'
import { ApiClientError } from '../../../services/network/apiError'
import { salesCheckout } from './checkout'
import { leaveCustomerRequest, secureCustomerRequest, takeCustomerRequest } from './customerRequest'
import * as server from './customerRequestApi'
import { reportFinishedRequests } from './requestReports'

vi.mock('../../../platform/keyValue', () => import('../../../services/testDevice'))
vi.mock('./customerRequestApi', () => ({
  claimCustomerRequest: vi.fn(),
  releaseCustomerRequest: vi.fn(),
  completeCustomerRequest: vi.fn(async () => {}),
}))

const { tenantId } = SHOP
const refusal = (status?: number, code?: string) =>
  new ApiClientError({ message: '', status, code })

beforeEach(() => {
  vi.resetAllMocks()
  useCartStore.getState().finishScenes('sales')
})

it.each([
  ['somebody else has', refusal(409, 'CUSTOMER_ORDER_ALREADY_CLAIMED'), false],
  ['somebody else has sold', refusal(409, 'CUSTOMER_ORDER_ALREADY_COMPLETED'), false],
  ['is gone', refusal(404), false],
  ['nobody can ask for without a network', refusal(), true],
  ['a server in trouble says nothing about', refusal(503), true],
])('whether a request is still ours that %s', async (_, error, isOurs) => {
  vi.mocked(server.claimCustomerRequest).mockRejectedValue(error)
  expect(await secureCustomerRequest(tenantId, generateId(), 'SO-0')).toBe(isOurs)
})

it('asks before it replaces what came in while the server was slow, and gives back what is not taken', async () => {
  const context = { ...SHOP, database: await openTestShop() }
  const requestId = generateId()
  const change = { productBusinessId: SHIRT, skuBusinessId: RED, productCode: 'A1' }
  const line = { ...change, specMode: 'multi', colorName: '红', sizeName: 'M', specLabel: '红 M' }
  vi.mocked(server.claimCustomerRequest).mockImplementation(async () => {
    salesCheckout.change({ remark: '刚输入的' })
    return {
      requestId,
      customerId: CUSTOMER.id,
      customerName: CUSTOMER.name,
      status: 'submitted',
      submittedAt: new Date().toISOString(),
      items: [{ ...line, specMode: 'multi', quantity: 2, unitPrice: 50, amount: 100 }],
      summary: { itemCount: 1, totalQuantity: 2, totalAmount: 100 },
    }
  })
  const stay = vi.fn(async () => salesCheckout.read().remark !== '刚输入的')
  expect(await takeCustomerRequest(requestId, context, stay)).toEqual({ ok: false })
  expect(server.releaseCustomerRequest).toHaveBeenCalledExactlyOnceWith(requestId)

  expect(await takeCustomerRequest(requestId, context, async () => true)).toMatchObject({
    ok: true,
  })
  // Taken once more and left as it is, it still belongs to this cart.
  await takeCustomerRequest(requestId, context, stay)
  expect(salesCheckout.read().customerOrderRequestId).toBe(requestId)
  expect(server.releaseCustomerRequest).toHaveBeenCalledOnce()
})

it('gives a request back whose sale was refused, and none that was sold', async () => {
  const database = await openTestShop()
  await storeRows(database, {
    sales_orders: [{ tenant_id: tenantId, bill_no: 'SO-2', is_latest: true, sequence: 1 }],
  })
  const [refused, sold] = [generateId(), generateId()]
  await secureCustomerRequest(tenantId, refused, 'SO-9')
  await secureCustomerRequest(tenantId, sold, 'SO-2')
  vi.mocked(server.releaseCustomerRequest).mockResolvedValue()
  for (const id of [refused, sold]) await leaveCustomerRequest(database, tenantId, id)
  expect(server.releaseCustomerRequest).toHaveBeenCalledExactlyOnceWith(refused)
})

it('reports a request that was sold without a network once there is one', async () => {
  const database = await openTestShop()
  const requestId = generateId()
  salesCheckout.change({
    customerOrderRequestId: requestId,
    requestClaimedUntil: Number.POSITIVE_INFINITY,
  })
  await secureCustomerRequest(tenantId, requestId, 'SO-1')
  // A synchronisation ends just before the order is written.
  await reportFinishedRequests(database, tenantId)
  const sale = { tenant_id: tenantId, shop_id: 'shop-1', bill_no: 'SO-1' }
  await storeRows(database, { sales_orders: [{ ...sale, is_latest: true, sequence: 1 }] })
  useCartStore.getState().finishScenes('sales')

  vi.mocked(server.completeCustomerRequest).mockRejectedValueOnce(refusal())
  await reportFinishedRequests(database, tenantId)
  await reportFinishedRequests(database, tenantId)
  await reportFinishedRequests(database, tenantId)
  expect(vi.mocked(server.completeCustomerRequest).mock.calls).toEqual([
    [requestId, { billNo: 'SO-1', shopId: 'shop-1' }],
    [requestId, { billNo: 'SO-1', shopId: 'shop-1' }],
  ])
})

it.each([
  [
    'another device has sold',
    refusal(409, 'CUSTOMER_ORDER_ALREADY_COMPLETED'),
    'finishedElsewhere',
  ],
  ['another device is selling', refusal(409, 'CUSTOMER_ORDER_ALREADY_CLAIMED'), 'failed'],
])('names the sale of a request that %s meanwhile, once', async (_, error, reason) => {
  const database = await openTestShop()
  await storeRows(database, {
    sales_orders: [{ tenant_id: tenantId, bill_no: 'SO-1', is_latest: true, sequence: 1 }],
  })
  await secureCustomerRequest(tenantId, generateId(), 'SO-1')
  vi.mocked(server.completeCustomerRequest).mockRejectedValue(error)
  const none = { finishedElsewhere: [], failed: [] }
  const report = () => reportFinishedRequests(database, tenantId)
  expect(await report()).toEqual({ ...none, [reason]: ['SO-1'] })
  expect(await report()).toEqual(none)
})

it('reports a request whose sale was away with its clerk, once it is here again', async () => {
  const database = await openTestShop()
  await secureCustomerRequest(tenantId, generateId(), 'SO-1')
  await reportFinishedRequests(database, tenantId)
  expect(server.completeCustomerRequest).not.toHaveBeenCalled()
  await storeRows(database, {
    sales_orders: [{ tenant_id: tenantId, bill_no: 'SO-1', is_latest: true, sequence: 1 }],
  })
  await reportFinishedRequests(database, tenantId)
  expect(server.completeCustomerRequest).toHaveBeenCalledOnce()
})
