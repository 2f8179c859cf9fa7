/** What one document allows once is done on two devices at the same time. */

import { expect, it } from 'vitest'
import type { CartItem } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import { createEventStore } from '../../documents/write/eventStore'
import { createSalesExchangeService } from '../../documents/write/services/salesExchange'
import { createSalesOrderService } from '../../documents/write/services/salesOrder'
import { readDiscardedWork } from './discardedWork'
import { clerkOf, settleOrders, voidOrder } from './orders/testOrders'
import { headOf } from './orders/testVersions'
import type { TestDevice } from './testDevices'
import { owed, stock } from './testOutcome'
import { a, b, bothSync, openTwoDevices, sellBeforeEach, shop } from './testTwoDevices'

openTwoDevices()
sellBeforeEach()

/** Which work of B's was given up, and for which of A's. */
async function toldB(): Promise<readonly (string | undefined)[][]> {
  const works = await readDiscardedWork(b.database)
  return works.map(({ name, reason }) => [name, reason?.standingBillNo])
}

const linesOf = (scene: CartScene, quantity: number): readonly CartItem[] => [
  {
    id: 'line',
    scene,
    productBusinessId: shop.goods.productBusinessId,
    skuBusinessId: shop.goods.skuBusinessId,
    productCode: 'A1',
    specMode: 'single',
    quantity,
    unitPrice: 50,
  },
]

async function takeBack(
  { database }: TestDevice,
  billNo: string,
  quantity: number,
  exceedsSale = false,
): Promise<void> {
  const store = createEventStore(database)
  const { id } = await headOf(database, 'SO1')
  const { order } = await createSalesOrderService(store).getSalesExchangePrefillData(id)
  await createSalesExchangeService(store).create({
    ...clerkOf(database),
    billNo,
    originalOrderId: order.id,
    exceedsSale,
    customerId: shop.goods.customerId,
    returnItems: linesOf('salesExchangeReturn', quantity),
    exchangeItems: [],
  })
}

it('takes the pieces of a sale back one after another before anything is sent', async () => {
  await takeBack(b, 'EX1', 1)
  await takeBack(b, 'EX2', 1)
  await bothSync()
  expect([await stock(a), await owed(a), await toldB()]).toEqual([0, -40, []])
})

it('gives back no more of a sale than was sold, unless the clerk knows of it', async () => {
  await takeBack(a, 'EX1', 1)
  await takeBack(b, 'EX2', 1)
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([0, -40])

  await takeBack(a, 'EX3', 1, true)
  await takeBack(b, 'EX4', 1)
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([1, -90])
  expect(await toldB()).toEqual([['EX4', 'EX1、EX2、EX3']])
})

it('gives goods back once, though each device has also taken money for their sale', async () => {
  await settleOrders(a.database, 'RC1', ['SO1'])
  await takeBack(a, 'EX1', 2)
  await settleOrders(b.database, 'RC2', ['SO1'])
  await takeBack(b, 'EX2', 2)
  await bothSync()
  expect([await stock(a), await toldB()]).toEqual([0, [['EX2', 'EX1']]])
})

/** Two pieces for 100. */
async function reopen(device: TestDevice, voided: string, billNo: string): Promise<void> {
  const { database } = device
  const { id: originalOrderId } = await headOf(database, voided)
  await voidOrder(database, voided)
  await sellInPlaceOf(device, originalOrderId, billNo)
}

async function sellInPlaceOf(
  { database }: TestDevice,
  originalOrderId: string,
  billNo: string,
): Promise<void> {
  await createSalesOrderService(createEventStore(database)).create({
    ...clerkOf(database),
    billNo,
    originalOrderId,
    customerId: shop.goods.customerId,
    items: linesOf('sales', 2),
  })
}

it('writes a voided sale anew once', async () => {
  await reopen(a, 'SO1', 'SO2')
  await reopen(b, 'SO1', 'SO3')
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([-2, 100])
  expect(await toldB()).toEqual([['SO3', 'SO2']])
})

it('writes nothing anew in place of a sale that another device was paid for', async () => {
  const { id: originalOrderId } = await headOf(b.database, 'SO1')
  await settleOrders(a.database, 'RC1', ['SO1'])
  await reopen(b, 'SO1', 'SO2')
  await reopen(b, 'SO2', 'SO3')
  await settleOrders(b.database, 'RC2', ['SO3'])
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([-2, 50])
  expect(await toldB()).toEqual([
    ['SO1', undefined],
    ['SO2', 'SO1'],
    ['SO3', undefined],
    ['RC2', undefined],
  ])
  // Whoever was still entering the goods is told before they are handed over.
  await expect(sellInPlaceOf(b, originalOrderId, 'SO4')).rejects.toThrow('SO1')
})

it('keeps money that was taken for a sale after another device had written it anew', async () => {
  await settleOrders(a.database, 'RC1', ['SO1'])
  await reopen(b, 'SO1', 'SO2')
  await b.sync()
  await bothSync()
  expect([await stock(a), await owed(a), await toldB()]).toEqual([-2, 90, []])
})
