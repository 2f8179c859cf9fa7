/** For tests: a shop on the devices A and B around the real server, another one for each test. */

import { afterAll, beforeAll, beforeEach } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { sell } from './orders/testOrders'
import {
  type DeviceOptions,
  openDevice,
  openShop,
  type StockedShop,
  type TestDevice,
} from './testDevices'
import { expectAgreement } from './testOutcome'

export let server: TestDatabase
export let shop: StockedShop
export let a: TestDevice
export let b: TestDevice

/** To be called once in a file, for all its tests. Both devices have what the server has. */
export function openTwoDevices(optionsOfB: DeviceOptions = {}): void {
  beforeAll(async () => {
    server = await openServer()
  })
  afterAll(() => server.close())
  beforeEach(async () => {
    shop = await openShop(server)
    a = await openDevice(server, shop)
    b = await openDevice(server, shop, optionsOfB)
    await a.sync()
    await b.sync()
  })
}

/** After `openTwoDevices`: two pieces for 100, of which 40 are paid, are on both devices. */
export function sellBeforeEach(): void {
  beforeEach(async () => {
    await sell(a.database, 'SO1', 'here', shop.goods)
    await a.sync()
    await b.sync()
  })
}

/** Until each has seen the other's work. */
export async function bothSync(): Promise<void> {
  for (const device of [a, b, a]) await device.sync()
  await expectAgreement(server, a, b)
}
