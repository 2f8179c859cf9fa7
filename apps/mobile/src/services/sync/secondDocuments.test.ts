/** What one document allows once is done on two devices at the same time. */

import { DAY_MS, generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createSalesExchangeService } from '../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import type { CartItem } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import { recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'
import { forgetDiscardedWork, readDiscardedWork } from './discardedWork'
import { clerkOf, settleOrders, voidOrder } from './orders/testOrders'
import { headOf } from './orders/testVersions'
import { backUp } from './testBackup'
import { type Network, openDevice, type TestDevice } from './testDevices'
import { owed, stock } from './testOutcome'
import { a, b, bothSync, openTwoDevices, sellBeforeEach, server, shop } from './testTwoDevices'

// SO1 sold two pieces for 100 with 40 paid, so the tests start from a stock of -2 and a debt of
// 60.
openTwoDevices()
sellBeforeEach()

/** Which work of B's was given up, and for which of A's. */
async function toldB(): Promise<readonly (string | undefined)[][]> {
  // The second value is the document that stands in the way of the refused one. It is undefined
  // where there is none to name.
  const works = await readDiscardedWork(b.database)
  return works.map(({ name, reason }) => [name, reason?.standingBillNo])
}

/**
 * A single line at 50 apiece: quantity 1 moves one piece and 50, quantity 2 two pieces and 100.
 */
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

/**
 * Takes goods back through the application's own services, from the sale as this device knows it
 * at that moment. Nothing is given in exchange, so each piece adds 1 to the stock and takes 50 off
 * the debt. `exceedsSale` records that the clerk knows that more comes back than was sold.
 */
async function takeBack(
  { database }: TestDevice,
  billNo: string,
  quantity: number,
  exceedsSale = false,
  ofSale = 'SO1',
): Promise<void> {
  const store = createEventStore(database)
  const { id } = await headOf(database, ofSale)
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

// Both returns leave B in the same push, and the second must be judged with the first already
// counted: 1 + 1 pieces are just what SO1 sold. The debt becomes 60 - 100 = -40.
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

  // Both pieces of SO1 are back by now. EX3 says that it goes beyond the sale and is accepted,
  // which gives a stock of 1 and a debt of -90. EX4 does not say so; it is refused, and B is told
  // of the three returns that stand.
  await takeBack(a, 'EX3', 1, true)
  await takeBack(b, 'EX4', 1)
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([1, -90])
  expect(await toldB()).toEqual([['EX4', 'EX1、EX2、EX3']])
})

// Each receipt changes SO1 on its own device before the goods come back, so the two returns start
// from different states of the sale. They must still be counted against the same two pieces: -2 +
// 2 = 0, and EX2 finds nothing left.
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
  // Read before the sale is voided, so the new sale refers to the state that was in force until
  // then.
  const { id: originalOrderId } = await headOf(database, voided)
  await voidOrder(database, voided)
  await sellInPlaceOf(device, originalOrderId, billNo)
}

/**
 * No payment is passed, so the new sale leaves its full 100 owing.
 */
async function sellInPlaceOf(
  { database }: TestDevice,
  originalOrderId: string,
  billNo: string,
  parkedOrderId?: string,
): Promise<void> {
  await createSalesOrderService(createEventStore(database)).create({
    ...clerkOf(database),
    billNo,
    originalOrderId,
    parkedOrderId,
    customerId: shop.goods.customerId,
    items: linesOf('sales', 2),
  })
}

// SO1 is voided on both devices, but one sale may take its place. With both, stock would be -4 and
// the debt 200.
it('writes a voided sale anew once', async () => {
  await reopen(a, 'SO1', 'SO2')
  await reopen(b, 'SO1', 'SO3')
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([-2, 100])
  expect(await toldB()).toEqual([['SO3', 'SO2']])
})

// SO2 has taken the place of SO1 and is voided in turn, and SO4 replaces SO2. That must not free
// the place of SO1 for B's SO3. SO3 is refused without a document to name, because SO2 is no
// longer in force and SO4 stands for SO2. In the second case the server learns of each step before
// SO4 is written.
it.each([
  ['and again at once', false],
  ['and once more while its goods are entered', true],
])('writes a voided sale anew once, though another device has done so %s', async (_, isEntered) => {
  await reopen(b, 'SO1', 'SO3')
  await reopen(a, 'SO1', 'SO2')
  if (isEntered) await a.sync()
  const { id: originalOrderId } = await headOf(a.database, 'SO2')
  await voidOrder(a.database, 'SO2')
  if (isEntered) await bothSync()
  await sellInPlaceOf(a, originalOrderId, 'SO4')
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([-2, 100])
  expect(await toldB()).toEqual([['SO3', undefined]])
})

// EX1 depends on SO3. Accepted alone, it would bring back a piece that was never sold, so it is
// given up along with its sale.
it('takes no goods back of a sale that is refused', async () => {
  await reopen(a, 'SO1', 'SO2')
  await reopen(b, 'SO1', 'SO3')
  await takeBack(b, 'EX1', 1, false, 'SO3')
  await bothSync()
  expect([await stock(a), await owed(a)]).toEqual([-2, 100])
  expect(await toldB()).toEqual([
    ['SO3', 'SO2'],
    ['EX1', undefined],
  ])
})

// Voiding SO1 on A puts nothing in its place, so B's new sale is free to do so, and the second
// void is no conflict.
it('writes a sale anew that another device has voided, too', async () => {
  await voidOrder(a.database, 'SO1')
  await reopen(b, 'SO1', 'SO2')
  await bothSync()
  expect([await stock(a), await owed(a), await toldB()]).toEqual([-2, 100, []])
})

// A's receipt keeps SO1 in force, so B's void of it fails and takes down what was built on it:
// SO2, then SO3, then the receipt for SO3. What remains is SO1 with 60 - 10 = 50 owing.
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

// Here the new sale reaches the server before the receipt does, so SO1 stays voided. The 10 still
// count for the customer: 100 - 10 = 90.
it('keeps money that was taken for a sale after another device had written it anew', async () => {
  await settleOrders(a.database, 'RC1', ['SO1'])
  await reopen(b, 'SO1', 'SO2')
  await b.sync()
  await bothSync()
  expect([await stock(a), await owed(a), await toldB()]).toEqual([-2, 90, []])
})

/**
 * The helpers read this id instead of taking it as an argument, so it has to be set before
 * `storeParked` runs.
 */
let parkedOrderId = ''

// Both sales come from the same parked one and also replace SO1. The rule for replacing decides:
// SO3 is refused, which leaves a single sale and no reason to tell A that it was sold twice.
it('writes a voided sale anew once that both take up parked, and asks nobody to void another', async () => {
  parkedOrderId = generateId()
  await storeParked(a.database)
  const { id } = await headOf(a.database, 'SO1')
  await voidOrder(a.database, 'SO1')
  await bothSync()
  await sellInPlaceOf(a, id, 'SO2', parkedOrderId)
  await sellInPlaceOf(b, id, 'SO3', parkedOrderId)
  await bothSync()
  expect([await readDiscardedWork(a.database), await toldB()]).toEqual([[], [['SO3', 'SO2']]])
})

describe('a parked sale that both devices have taken up', () => {
  // There is no `originalOrderId` here, so nothing forbids the second sale. Both stay in force,
  // one piece each.
  const sellParked = ({ database }: TestDevice, billNo: string) =>
    createSalesOrderService(createEventStore(database)).create({
      ...clerkOf(database),
      billNo,
      parkedOrderId,
      customerId: shop.goods.customerId,
      items: linesOf('sales', 1),
    })

  beforeEach(async () => {
    parkedOrderId = generateId()
    await storeParked(a.database)
    await bothSync()
    await sellParked(a, 'SO2')
    await sellParked(b, 'SO3')
  })

  const readTold = ({ database }: TestDevice) => readDiscardedWork(database)
  const soldTwice = (name: string) => [expect.objectContaining({ what: 'sold_twice', name })]

  it.each<[string, Network]>([
    ['one after the other', (deliver) => deliver()],
    [
      'at the same moment',
      async (deliver, url) => {
        // B completes a whole synchronisation while A's push is on its way. SO3 is therefore on
        // the server before SO2, though A pulled too early to have seen it.
        if (url.endsWith('push')) await b.sync()
        return deliver()
      },
    ],
  ])('is told to both sellers, once, and voided by nobody: sent %s', async (_, network) => {
    await a.sync({ network })
    await bothSync()
    // The further rounds would show a message that comes twice. Which sale is named first depends
    // on the order of arrival, so the pattern takes either.
    await bothSync()
    for (const device of [a, b]) {
      const told = await readTold(device)
      expect(told).toEqual(soldTwice(expect.stringMatching(/^SO[23]、SO[23]$/)))
      await forgetDiscardedWork(device.database, told)
    }
    // A message that was dismissed must not come back. Both sales still count: -2 - 1 - 1 = -4.
    await bothSync()
    expect([await readTold(a), await readTold(b), await stock(a)]).toEqual([[], [], -4])
  })

  it('is told to who sold it first though the server has lost that sale', async () => {
    // The copy is made before SO2 is sent, so restoring it takes SO2 off the server again. SO3
    // then gets there first, which is why it is named first.
    const restore = await backUp(server, a)
    await a.sync()
    await restore()
    await b.sync()
    await bothSync()
    expect(await readTold(a)).toEqual(soldTwice('SO3、SO2'))
  })

  it('is nobody else’s concern', async () => {
    const c = await openDevice(server, shop)
    await c.sync()
    await bothSync()
    await bothSync()
    await c.sync()
    expect(await readTold(c)).toEqual([])
  })
})

async function storeParked(database: Database): Promise<void> {
  const { tenantId, shopId, operatedBy } = clerkOf(database)
  await database.write(() =>
    recordsOf(database, 'sales_drafts').create((row) => {
      // WatermelonDB would give the row an id of its own; both devices' sales must refer to this
      // one.
      row._raw.id = parkedOrderId
      setFields(row, {
        tenantId,
        shopId,
        status: 'active',
        expiresAt: new Date(Date.now() + DAY_MS),
        createdBy: operatedBy,
        payloadJson: '{}',
        summaryJson: '{"displayTitle":"散户 · 1款 · ¥50"}',
        isDeleted: false,
      })
    }),
  )
}
