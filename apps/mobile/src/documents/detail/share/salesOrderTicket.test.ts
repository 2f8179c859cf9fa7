/*
 * Checks that a ticket is requested only once the sale is on the server, with the sync store and
 * the network replaced by mocks. The same stored sale is tried twice: first the synchronisation
 * changes nothing and the call fails, then it marks the sale as synchronised and the card comes
 * back.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { prepareTicketShare } from './salesOrderTicket'

/**
 * Vitest lifts `vi.mock` above the imports, so its factories can only use values that are hoisted
 * as well.
 */
const device = vi.hoisted(() => ({
  requestSync: vi.fn(async () => {}),
  requestJson: vi.fn(async () => ({
    success: true,
    data: { token: 'x'.repeat(16), path: 'page?ticket=x', expiresAt: '2099-01-01T00:00:00.000Z' },
  })),
}))
vi.mock('../../../services/sync/requests/syncStore', () => ({
  useSyncStore: { getState: () => device },
}))
vi.mock('../../../services/network/restClient', () => ({
  apiClient: {},
  requestJson: device.requestJson,
}))

beforeEach(() => vi.clearAllMocks())

it('a ticket is asked for once the server has the sale', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    sales_orders: [{ id: 'a', tenant_id: 't', bill_no: 'SO-1', is_latest: true }],
  })
  const order = await database.get('sales_orders').find('a')
  const setStatus = (status: 'created' | 'synced') => Object.assign(order._raw, { _status: status })
  const sale = { database, tenantId: 't', billNo: 'SO-1', shopName: '总店' }

  setStatus('created')
  await expect(prepareTicketShare(sale)).rejects.toThrow('还没有同步')
  expect(device.requestJson).not.toHaveBeenCalled()

  // The status changes inside the request, so the first look still finds the sale unsynchronised
  // and the second finds it ready.
  device.requestSync.mockImplementationOnce(async () => void setStatus('synced'))
  const card = { path: 'page?ticket=x', title: '总店 · 销售单' }
  expect(await prepareTicketShare(sale)).toEqual(card)
  expect(device.requestSync.mock.calls).toEqual([['post_write'], ['post_write']])
})
