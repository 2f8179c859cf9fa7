import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../database/models'
import { sell, unsentRows } from './orders/testOrders'
import { edit } from './orders/testShelf'
import { versionsOf } from './orders/testVersions'
import { writeInitialPullCursor } from './pipeline/initialPull'
import {
  findDifferences,
  type Network,
  openDevice,
  openShop,
  type StockedShop,
  type TestDevice,
} from './testDevices'

let server: TestDatabase
let shop: StockedShop
let device: TestDevice

beforeAll(async () => {
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  shop = await openShop(server)
  device = await openDevice(server, shop)
})

it('a sale made offline is on the other device after both have synchronised', async () => {
  const other = await openDevice(server, shop)
  await other.sync()
  await sell(device.database, 'SO1', 'here', shop.goods)
  await device.sync()
  expect(await unsentRows(device.database)).toEqual([])
  await other.sync()
  expect(await versionsOf(other.database, 'SO1')).toEqual(['1 synced *'])
  expect(await findDifferences(server, other)).toEqual([])
})

it('sends one request and writes nothing while nothing happens', async () => {
  await sell(device.database, 'SO1', 'here', shop.goods)
  await device.sync()
  await device.sync()
  const { adapter } = device.database
  const writes = [vi.spyOn(adapter, 'batch'), vi.spyOn(adapter, 'setLocal')]
  const network = vi.fn((deliver: () => Promise<unknown>) => deliver())
  await device.sync({ network })
  expect(network.mock.calls).toHaveLength(1)
  for (const write of writes) expect(write).not.toHaveBeenCalled()
})

it('tells during the first pull how much is here', async () => {
  const paged = await openDevice(server, shop, { pageSize: 3 })
  const onRowsStored = vi.fn()
  await paged.sync({ onRowsStored })
  expect(onRowsStored.mock.calls).toEqual([[3], [4]])
})

it('tells that it has what others wrote, though its own work is refused', async () => {
  const other = await openDevice(server, shop)
  await other.sync()
  await device.sync()
  await sell(device.database, 'SO2', 'here', shop.goods)
  await sell(other.database, 'SO3', 'here', shop.goods)
  await other.sync()
  const onPulled = vi.fn()
  const network: Network = async (deliver, url) => {
    if (url.endsWith('push')) throw new Error('500')
    return deliver()
  }
  await expect(device.sync({ reason: 'post_login', network, onPulled })).rejects.toThrow('500')
  expect(onPulled).toHaveBeenCalledOnce()
  expect(await versionsOf(device.database, 'SO3')).toEqual(['1 synced *'])
})

it('begins a pull again whose place the server no longer knows', async () => {
  const { version: schemaVersion } = device.database.schema
  await writeInitialPullCursor(device.database, {
    cursor: 'stale',
    schemaVersion,
    storedRows: 2000,
  })
  await device.sync()
  expect(await findDifferences(server, device)).toEqual([])
})

it('a row that is changed on its way to the server is sent again', async () => {
  await device.sync()
  const { customerId } = shop.goods
  await edit(device.database, 'customers', customerId, { remark: 'red' })
  await device.sync({
    async network(deliver, url) {
      const answer = await deliver()
      if (url.endsWith('push')) {
        await edit(device.database, 'customers', customerId, { remark: 'blue' })
      }
      return answer
    },
  })
  const customer = await recordsOf(device.database, 'customers').find(customerId)
  expect(customer._raw).toMatchObject({ remark: 'blue', _status: 'updated' })
  await device.sync()
  expect(await findDifferences(server, device)).toEqual([])
})
