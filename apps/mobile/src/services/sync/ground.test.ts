/** What a document stands on was refused or removed elsewhere. Afterwards nothing names what nobody has. */

import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../database/models'
import { buy, sell } from './orders/testOrders'
import { addCustomer, addProduct } from './orders/testShelf'
import { openDevice, openShop, type StockedShop, type TestDevice } from './testDevices'
import { expectAgreement, owed, stock, told } from './testOutcome'

let server: TestDatabase
let shop: StockedShop
let a: TestDevice

beforeAll(async () => {
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  shop = await openShop(server)
  a = await openDevice(server, shop)
  await a.sync()
})

describe('a clerk who may no longer enter customers or products', () => {
  const openClerk = async (...permissions: readonly string[]) => {
    const clerk = await openDevice(server, shop, { permissions })
    await clerk.sync()
    return clerk
  }

  it('keeps the new customer to whom something was sold, with what he owes, and no other', async () => {
    const clerk = await openClerk('sales.create')
    const customer = { name: '李姐', phone: '13911112222' }
    const customerId = await addCustomer(clerk.database, customer, 300)
    await addCustomer(clerk.database, { name: '王芳', phone: '13911113333' }, 80)
    await sell(clerk.database, 'SO1', 'here', { ...shop.goods, customerId })
    await clerk.sync()
    await a.sync()
    await expectAgreement(server, a, clerk)
    expect((await recordsOf(a.database, 'customers').find(customerId)).name).toBe('李姐')
    expect([await owed(a), await owed(a, customerId)]).toEqual([360, 360])
    expect(await told(clerk)).toContain('entry 王芳')
  })

  it('keeps the new product that was bought', async () => {
    const clerk = await openClerk('goods.purchase.create')
    const goods = await addProduct(clerk.database, 'X1', 5)
    await addProduct(clerk.database, 'X2', 5)
    const [supplier] = await recordsOf(clerk.database, 'suppliers').query().fetch()
    await buy(clerk.database, 'PO-1', { ...goods, supplierId: supplier?.id ?? '' })
    await clerk.sync()
    await a.sync()
    await expectAgreement(server, a, clerk)
    const codes = (await recordsOf(a.database, 'products').query().fetch()).map(({ code }) => code)
    expect(codes.sort()).toEqual(['A1', 'X1'])
    expect([await stock(a), await stock(a, goods.skuBusinessId)]).toEqual([7, 7])
    expect(await told(clerk)).toContain('entry X2')
  })
})
