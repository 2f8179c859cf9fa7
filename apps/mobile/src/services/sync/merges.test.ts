/** Two devices enter the same thing without a network. Afterwards there is one, and nothing of it is lost or doubled. */

import { generateId } from '@corvane/shared/catalog'
import { Q } from '@nozbe/watermelondb'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { recordsOf } from '../../database/models'
import { firstVersion, write } from './orders/testRows'
import { addProduct } from './orders/testShelf'
import { openDevice, openShop, type StockedShop, type TestDevice } from './testDevices'
import { expectAgreement } from './testOutcome'

let server: TestDatabase
let shop: StockedShop
let a: TestDevice
let b: TestDevice

beforeAll(async () => {
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  shop = await openShop(server)
  a = await openDevice(server, shop)
  b = await openDevice(server, shop, { pageSize: 1 })
  await a.sync()
  await b.sync()
})

async function bothSync(): Promise<void> {
  for (const device of [a, b, a]) await device.sync()
  await expectAgreement(server, a, b)
}

describe('a product entered on two devices', () => {
  it('keeps the pack size that only the second one knew', async () => {
    await addProduct(a.database, 'X1', 0)
    const { productBusinessId } = await addProduct(b.database, 'X1', 0)
    await addPack(b, productBusinessId, 5)
    // Both are past their pull before either has sent anything.
    await b.sync({ network: (deliver, url) => deliverAfter(url, a, deliver) })
    await bothSync()
    const [product] = await recordsOf(a.database, 'products').query(Q.where('code', 'X1')).fetch()
    const packs = await recordsOf(a.database, 'product_unit_conversions').query().fetch()
    expect(packs.map((pack) => [pack.productBusinessId, pack.packRatio])).toEqual([
      [product?.businessId, 5],
    ])
  })

  it('names each supplier once, though its prices come on another page than the product', async () => {
    const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
    for (const device of [a, b]) {
      const { productBusinessId } = await addProduct(device.database, 'X1', 0)
      await addSupplier(device, productBusinessId, supplier?.id ?? '')
    }
    await bothSync()
    expect(await recordsOf(b.database, 'product_suppliers').query().fetchCount()).toBe(1)
  })
})

/** The other device is faster, by a moment. */
async function deliverAfter(
  url: string,
  other: TestDevice,
  deliver: () => Promise<unknown>,
): Promise<unknown> {
  if (url.endsWith('push')) await other.sync()
  return deliver()
}

function addPack({ database }: TestDevice, product: string, pieces: number): Promise<void> {
  return write(database, 'here', (create) => [
    create('product_unit_conversions', {
      product_business_id: product,
      pack_unit_name: '包',
      pack_ratio: pieces,
    }),
  ])
}

function addSupplier({ database }: TestDevice, product: string, supplier: string): Promise<void> {
  return write(database, 'here', (create) => [
    create('product_suppliers', {
      ...firstVersion(),
      business_id: generateId(),
      product_business_id: product,
      supplier_id: supplier,
      supplier_price: 30,
    }),
  ])
}
