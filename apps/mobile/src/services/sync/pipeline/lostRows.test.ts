/*
 * Puts a server back to a backup while devices hold rows that it then lacks, and checks that these
 * come back once, with their changes, and without reviving what was removed. A typical test works
 * on devices, synchronises, moves the clock, calls restore, and synchronises again before it
 * compares the server with the devices. The order of those last calls is part of the case: it
 * decides who notices the loss first and whose rows meet which. A custom network passed to sync
 * lets something happen in the middle of one, between two requests.
 */
import { generateId } from '@corvane/shared/catalog'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../../server/src/sync/testDatabase'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { recordsOf } from '../../../database/models'
import { forgetReturnedCopy, readWorkSetAside } from '../../session/workSetAside/workSetAside'
import { changeGoods, createGoods, shelfOf } from '../orders/testGoods'
import { buy, clerkOf, sell, settleOrders, voidOrder } from '../orders/testOrders'
import { firstVersion, write } from '../orders/testRows'
import {
  addColour,
  addCustomer,
  addPack,
  addProduct,
  countStock,
  edit,
  removeProduct,
  removeProducts,
} from '../orders/testShelf'
import { headOf } from '../orders/testVersions'
import { lineOf } from '../random/clerk'
import { backUp } from '../testBackup'
import {
  addFirstRecords,
  employ,
  type Network,
  openDevice,
  openShop,
  type StockedShop,
  type TestDevice,
} from '../testDevices'
import { expectAgreement, left, owed, stock, told } from '../testOutcome'

const HOUR = 3_600_000

/**
 * The server stays open for the whole run, while the shop, the two devices and the backup are made
 * anew before each test.
 */
let server: TestDatabase
let shop: StockedShop
let a: TestDevice
let b: TestDevice
/**
 * Tests that need a later backup assign it here. Networks read the variable when a request runs,
 * so they put back whichever backup is current by then.
 */
let restore: () => Promise<void>

/** That device synchronises just before the first push arrives. */
function overtakenBy(other: TestDevice): Network {
  let isFirst = true
  return async (deliver, url) => {
    if (url.endsWith('push') && isFirst) {
      // Cleared before the wait, so a further push passes straight through and the other device
      // synchronises once.
      isFirst = false
      await other.sync()
    }
    return deliver()
  }
}

beforeAll(async () => {
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  // Only the date is faked. Real timers go on running, so databases and requests can still finish,
  // and server and devices in this process share one clock that the tests move by hand.
  vi.useFakeTimers({ toFake: ['Date'] })
  shop = await openShop(server)
  a = await openDevice(server, shop)
  // This device may sell and enter customers, but not products, prices or purchases. Many tests
  // rest on that difference from the first one.
  b = await openDevice(server, shop, { permissions: ['sales.create', 'customer.create'] })
  await a.sync()
  await b.sync()
  // Taken when both devices are up to date. What a test enters afterwards is missing from this
  // backup, and the ten hours that follow put a clear distance between the two.
  restore = await backUp(server, a)
  vi.advanceTimersByTime(10 * HOUR)
})
afterEach(() => vi.useRealTimers())

it("after yesterday's backup was put back, the devices send again what was sold since", async () => {
  await addCustomer(b.database, { name: '李姐', phone: '13900000001' })
  await sell(b.database, 'SO-B', 'here', shop.goods)
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await edit(a.database, 'customers', shop.goods.customerId, { remark: 'VIP' })
  // In the second round each device also pulls what the other one pushed in the first, so both
  // know both sales before the server loses them.
  for (const device of [a, b, a, b]) await device.sync()

  vi.advanceTimersByTime(2 * HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  await sell(b.database, 'SO-LATER', 'here', shop.goods)
  for (const device of [b, a, b]) await device.sync()
  const orders = await server.readTable(a.caller, 'sales_orders')
  expect(orders.map(({ billNo }) => billNo).sort()).toEqual(['SO-A', 'SO-B', 'SO-LATER'])
  await expectAgreement(server, a, b)

  // The sale being voided is on the server only because it was sent again, so this shows that a
  // new version can build on such a row.
  await voidOrder(a.database, 'SO-A')
  await a.sync()
  expect([await told(a), await told(b)]).toEqual([[], []])
  await b.sync()
  await expectAgreement(server, a, b)
})

it('what was pushed last is sent again, though no pull has brought it back yet', async () => {
  await sell(a.database, 'SO-LAST', 'here', shop.goods)
  // One synchronisation pushes the sale after its pull, so no pull has brought it back. What the
  // device can go by is the stamp that it remembered from the push.
  await a.sync()
  await restore()
  for (const device of [a, b]) await device.sync()
  expect(await server.readTable(a.caller, 'sales_orders')).toMatchObject([{ billNo: 'SO-LAST' }])
  await expectAgreement(server, a, b)
})

it.each(['before', 'after'])(
  'a server that goes back twice, the second time to %s what it lost the first time, gets it again',
  async (time) => {
    await sell(a.database, 'SO-A', 'here', shop.goods)
    await a.sync()
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    // The new backup has SO-B but not SO-A, since the first device has not come back yet. The
    // second restore thus leads to a state that has moved on and still lacks what was lost the
    // first time.
    if (time === 'after') {
      await sell(b.database, 'SO-B', 'here', shop.goods)
      await b.sync()
      restore = await backUp(server, a)
    }
    for (const device of [a, b]) await device.sync()
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    for (const device of [b, a, b]) await device.sync()
    const orders = await server.readTable(a.caller, 'sales_orders')
    expect(orders.map(({ billNo }) => billNo)).toContain('SO-A')
    await expectAgreement(server, a, b)
  },
)

it.each(['the same backup', 'a later one'])(
  'what was half sent again when %s was put back as well is sent again whole',
  async (backup) => {
    const shopId = generateId()
    const { userId } = a.caller
    // The owner may enter both shops and pulls a sale from each, so one device has to send back
    // the documents of two shops.
    const owner = await openDevice(server, shop, { userId, shopIds: [shop.shopId, shopId] })
    const other = await openDevice(server, { ...shop, shopId }, { userId })
    await other.sync()
    await sell(other.database, 'SO-THERE', 'here', shop.goods)
    await sell(a.database, 'SO-HERE', 'here', shop.goods)
    for (const device of [a, other, owner]) await device.sync()
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    if (backup === 'a later one') {
      await sell(b.database, 'SO-LATER', 'here', shop.goods)
      await b.sync()
      restore = await backUp(server, a)
      vi.advanceTimersByTime(HOUR)
    }
    // Each shop's documents go in a request of their own.
    let pushes = 1
    // The count is compared before it goes down: the first push finds 1 and is delivered, the
    // second finds 0 and fails. One shop's sale has then arrived and the other's has not.
    const breakOff: Network = (deliver, url) =>
      url.endsWith('push') && pushes-- === 0
        ? Promise.reject(new Error('Network request failed'))
        : deliver()
    await expect(owner.sync({ network: breakOff })).rejects.toThrow()
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    // Only the owner comes now. The sale that got through before the break is lost again with this
    // restore, so remembering just the one that failed would not be enough.
    await owner.sync()
    const orders = await server.readTable(a.caller, 'sales_orders')
    const billNos = orders.map(({ billNo }) => billNo)
    expect(billNos).toEqual(expect.arrayContaining(['SO-HERE', 'SO-THERE']))
    await expectAgreement(server, owner)
  },
)

it('what another device was faster to send again is sent again when that is lost, too', async () => {
  const c = await openDevice(server, shop, { userId: a.caller.userId })
  await sell(a.database, 'SO-A', 'here', shop.goods)
  for (const device of [a, c]) await device.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // A backup of the state that already lacks SO-A, so the restore below takes away just what the
  // first device is about to send again.
  restore = await backUp(server, a)
  // The first device sends SO-A while the push of this one is on its way, so that push brings
  // nothing new. This device must still notice when the sale is lost once more, as nobody else
  // synchronises after that.
  await c.sync({ network: overtakenBy(a) })
  vi.advanceTimersByTime(HOUR)
  await restore()
  await c.sync()
  expect(await server.readTable(a.caller, 'sales_orders')).toMatchObject([{ billNo: 'SO-A' }])
  await expectAgreement(server, c)
})

it('a backup that is put back within seconds loses nothing either, whoever comes first', async () => {
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  // Seconds instead of hours between sale, restore and next sale, so the new stamps lie close to
  // the lost ones.
  vi.advanceTimersByTime(5_000)
  await restore()
  vi.advanceTimersByTime(5_000)
  await sell(b.database, 'SO-B', 'here', shop.goods)
  // The second device comes first and has never seen SO-A, so it can't tell that anything is
  // missing. It also gives the server a new sale before the first device returns.
  for (const device of [b, a, b]) await device.sync()
  const orders = await server.readTable(a.caller, 'sales_orders')
  expect(orders.map(({ billNo }) => billNo).sort()).toEqual(['SO-A', 'SO-B'])
  await expectAgreement(server, a, b)
})

it.each([0, 6])(
  'a machine whose clock is behind loses nothing either, though the devices come %i hours later',
  async (hours) => {
    await sell(a.database, 'SO-A', 'here', shop.goods)
    for (const device of [a, b, a]) await device.sync()
    // The clock goes to five hours before the sale. With 0 hours the devices come while it is
    // still behind what they have pulled; with 6 it has passed the time of SO-A by one hour, and
    // the gap no longer shows in the time alone.
    vi.setSystemTime(Date.now() - 5 * HOUR)
    await restore()
    vi.advanceTimersByTime(hours * HOUR)
    // A device that starts after the restore has nothing of what was lost, and enters a sale of
    // its own beside it.
    const c = await openDevice(server, shop)
    await c.sync()
    await sell(c.database, 'SO-C', 'here', shop.goods)
    await sell(a.database, 'SO-LATER', 'here', shop.goods)
    for (const device of [c, a, b, c]) await device.sync()
    const orders = await server.readTable(a.caller, 'sales_orders')
    expect(orders.map(({ billNo }) => billNo).sort()).toEqual(['SO-A', 'SO-C', 'SO-LATER'])
    await expectAgreement(server, a, b, c)
  },
)

it('what the next machine refuses, with its clock further behind, is sent again, too', async () => {
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  // Each move sets the clock back one more hour, so the second machine is two hours behind the
  // time at which SO-A was sent.
  const move = () => {
    vi.setSystemTime(Date.now() - HOUR)
    return restore()
  }
  await move()
  let isFirst = true
  const network: Network = async (deliver, url) => {
    if (url.endsWith('push') && isFirst) await move()
    // Pulls leave the flag as it is and the first push clears it, so the second move happens once,
    // between the pull from one machine and the push to the next.
    isFirst &&= !url.endsWith('push')
    return deliver()
  }
  await a.sync({ network })
  for (const device of [a, b]) await device.sync()
  expect(await server.readTable(a.caller, 'sales_orders')).toMatchObject([{ billNo: 'SO-A' }])
  await expectAgreement(server, a, b)
})

it.each(['page', 'push'])(
  'a server that goes back once more before the second %s gets all that it lacks',
  async (request) => {
    // With one row to a page, a pull of several rows needs a second request, which the page case
    // waits for.
    const c = await openDevice(server, shop, { pageSize: 1 })
    await employ(server, c.caller)
    await c.sync()
    restore = await backUp(server, c)
    await changeGoods(c.database, 'A1', { spu: { retailPrice: 88 } })
    await sell(c.database, 'SO-C', 'here', shop.goods)
    await c.sync()
    vi.advanceTimersByTime(HOUR)
    await restore()
    // In the push case the second restore returns to a state saved after the first one, in the
    // page case to the backup from before the sale.
    if (request === 'push') restore = await backUp(server, a)
    await settleOrders(c.database, 'REC-C', ['SO-C'])
    let requests = 0
    const network: Network = async (deliver, url) => {
      // Only requests of the kind under test are counted. When the second arrives, the first has
      // been answered by a state that is gone, so what the device learnt or sent there no longer
      // holds.
      if (url.endsWith(request === 'push' ? 'push' : 'pull') && ++requests === 2) {
        vi.advanceTimersByTime(HOUR)
        await restore()
      }
      return deliver()
    }
    await c.sync({ network })
    for (const device of [c, b, c]) await device.sync()
    // One sale takes 2 pieces and leaves 60 owed, and the receipt takes off 10, which gives -2 and
    // 50. A lost sale, a lost receipt or a doubled one would change these numbers.
    expect([await stock(b), await owed(b)]).toEqual([-2, 50])
    await expectAgreement(server, b, c)
  },
)

it('what was half sent again, and what came meanwhile, is sent again to a machine whose clock is behind', async () => {
  const c = await openDevice(server, shop, { userId: a.caller.userId })
  await c.sync()
  await changeGoods(a.database, 'A1', { spu: { retailPrice: 88 } })
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  vi.advanceTimersByTime(2 * HOUR)
  await restore()
  await sell(c.database, 'SO-C', 'here', shop.goods)
  await c.sync()
  let pushes = 0
  // Here the count goes up before it is compared, so the first push is delivered and the second
  // fails.
  const breakOff: Network = (deliver, url) =>
    url.endsWith('push') && ++pushes === 2
      ? Promise.reject(new Error('Network request failed'))
      : deliver()
  await expect(a.sync({ network: breakOff })).rejects.toThrow()
  // The device has by now pulled SO-C and sent a part of its own work. This restore takes away
  // both, on a clock that is an hour behind.
  vi.setSystemTime(Date.now() - HOUR)
  await restore()
  await a.sync()
  // Two sales of 2 pieces and 60 owed each. The device that made SO-C does not come back, so its
  // sale can only come from this one.
  expect([await stock(a), await owed(a)]).toEqual([-4, 120])
  await expectAgreement(server, a)
})

it('a device that came while an older backup was in place gets what the right one has', async () => {
  // Kept before the variable is given the later backup, which has SO-A. The test puts back the
  // wrong one first and then the right one.
  const restoreOlder = restore
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  await restoreOlder()
  // The second device now follows a state without SO-A. When the right backup is in place, that
  // sale is older than this visit, so asking only for what came since could miss it.
  await b.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  await b.sync()
  expect([await stock(b), await owed(b)]).toEqual([-2, 60])
  await expectAgreement(server, b)
})

it('a backup that is put back between a pull and the push that follows costs no sale, and none its lines', async () => {
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await sell(a.database, 'SO-B', 'here', shop.goods)
  await a.sync()
  // The receipt is not sent yet, while both sales are. It will reach a server that no longer has
  // the sale it pays for.
  await settleOrders(a.database, 'REC1', ['SO-A'])
  const network: Network = async (deliver, url) => {
    // The pull still sees both sales, so the device has no reason to send them with this push. The
    // restore happens after that and before the push is delivered.
    if (!url.endsWith('push')) return deliver()
    vi.advanceTimersByTime(HOUR)
    await restore()
    return deliver()
  }
  await a.sync({ network })
  for (const device of [a, b]) await device.sync()
  await expectAgreement(server, a, b)
  // Two sales make -4 pieces and 120 owed, and the receipt of 10 leaves 110.
  expect([await stock(b), await owed(b)]).toEqual([-4, 110])
})

it.each(['after', 'before'])(
  'what was lost, entered %s the backup, is joined with what somebody has entered anew since',
  async (time) => {
    const phone = '13900000001'
    const customerId = await addCustomer(b.database, { name: '李姐', phone })
    const bills = ['SO-1', 'SO-2', 'SO-3', 'SO-4']
    for (const billNo of bills) {
      await sell(b.database, billNo, 'here', { ...shop.goods, customerId })
    }
    // In this case the customer and the sales are entered before the backup but sent after it. The
    // backup lacks them although their own dates are older than it is.
    if (time === 'before') {
      vi.advanceTimersByTime(HOUR)
      await edit(a.database, 'customers', shop.goods.customerId, { remark: 'VIP' })
      await a.sync()
      restore = await backUp(server, a)
    }
    // The second call pulls back what the first one pushed, so the rows are confirmed before they
    // are lost.
    await b.sync()
    await b.sync()

    vi.advanceTimersByTime(2 * HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    // Another name but the same phone number, entered by a device that does not know the lost
    // customer.
    await addCustomer(a.database, { name: '李大姐', phone })
    for (const device of [a, b, a, b]) await device.sync()
    await expectAgreement(server, a, b)
    const customers = await server.readTable(a.caller, 'customers')
    const [joined, ...others] = customers.filter((customer) => customer.phone === phone)
    expect(others).toEqual([])
    const orders = await server.readTable(a.caller, 'sales_orders')
    // All four sales must name the one customer that is left, including those that were made under
    // the row that gave way.
    expect(orders.map((order) => order.customerId)).toEqual(bills.map(() => joined?.id))
  },
)

it('a lost product that was entered anew is there once, also for who may not enter any', async () => {
  await addProduct(a.database, 'X1', 0)
  for (const device of [a, b]) await device.sync()
  vi.advanceTimersByTime(2 * HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // Opened after the restore, so it enters X1 without knowing that there was one before.
  const c = await openDevice(server, shop)
  await addProduct(c.database, 'X1', 0)
  // The device that may not enter products meets the new X1 before the first device returns, and
  // has to give up its own row for it.
  for (const device of [c, b, a, b]) await device.sync()
  await expectAgreement(server, a, b, c)
  expect(await told(b)).toEqual([])
})

it.each([
  ['product', [3, 0]],
  ['customer', [0, 100]],
] as const)(
  'a lost %s that somebody enters anew is there once also where it stayed in the meantime',
  async (thing, opening) => {
    const enter = ({ database }: TestDevice) =>
      thing === 'product'
        ? addProduct(database, 'X1', 3)
        : addCustomer(database, { name: '李姐', phone: '13900000001' }, 100)
    // May only sell, so it can send back neither the product nor the customer, and keeps what the
    // server lacks.
    const clerk = await openDevice(server, shop, { permissions: ['sales.create'] })
    await enter(a)
    for (const device of [a, clerk]) await device.sync()
    vi.advanceTimersByTime(2 * HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    const c = await openDevice(server, shop)
    await enter(c)
    // The new entry has not been sent yet, so the server has neither. The clerk still sees the
    // opening figures, 3 pieces or 100 owed, and is told nothing.
    await clerk.sync()
    expect([await stock(clerk), await owed(clerk), await told(clerk)]).toEqual([...opening, []])
    // Now the entry of the other device arrives, and the one that stayed with the clerk must give
    // way to it along with its opening figure.
    for (const device of [c, clerk]) await device.sync()
    await expectAgreement(server, c, clerk)
    for (const device of [a, clerk]) await device.sync()
    await expectAgreement(server, a, c, clerk)
  },
)

it('a lost product that was renamed as somebody has called a new one since keeps its pieces', async () => {
  await addFirstRecords(server, shop, [shop.shopId])
  restore = await backUp(server, a)
  await a.sync()
  await createGoods(a.database, 'X1', { '蓝/M': 5 })
  await a.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  const c = await openDevice(server, shop)
  await c.sync()
  await createGoods(c.database, 'X2', { '红/M': 7 })
  await c.sync()
  // The lost product takes the code X2 on this device while the server already has another product
  // under it. Both the loss and the new name are settled in the next synchronisation.
  await changeGoods(a.database, 'X1', { rename: { newCode: 'X2' } })
  for (const device of [a, c, a]) await device.sync()
  await expectAgreement(server, a, c)
  // One product holds the colours of both, with 7 and 5 pieces, so neither stock was dropped or
  // added to the other.
  expect(await shelfOf(c.database, 'X2')).toEqual({ '红/M': 7, '蓝/M': 5 })
})

it('prices and packs that were entered anew are there once, also for who may not enter any', async () => {
  const c = await openDevice(server, shop)
  await c.sync()
  const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
  const { productBusinessId } = shop.goods
  const enter = async ({ database }: TestDevice, packRatio: number) => {
    await write(database, (create) => [
      create('product_suppliers', {
        ...firstVersion(),
        business_id: generateId(),
        product_business_id: productBusinessId,
        supplier_id: supplier?.id ?? '',
      }),
    ])
    await addPack(database, productBusinessId, packRatio)
  }
  await enter(a, 5)
  for (const device of [a, b]) await device.sync()
  vi.advanceTimersByTime(2 * HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // The other ratio, 6 instead of 5, must not make a second pack of it.
  await enter(c, 6)
  // The device that may not enter prices comes before the new entries are on the server, and once
  // more after all the others.
  for (const device of [b, c, a, b]) await device.sync()
  for (const table of ['product_suppliers', 'product_unit_conversions'] as const) {
    expect(await server.readTable(a.caller, table)).toHaveLength(1)
  }
  await expectAgreement(server, a, b, c)
})

it('an opening balance that was lost gives way to the one that somebody has entered since', async () => {
  const c = await openDevice(server, shop)
  await c.sync()
  const { customerId: id } = shop.goods
  const correct = ({ database, caller }: TestDevice, openingBalance: number) =>
    createMoneyFlowService(createEventStore(database)).adjustOpeningBalance({
      ...shop,
      operatedBy: caller.userId,
      permissions: caller.permissions,
      partner: { type: 'customer', id },
      openingBalance,
    })
  await correct(a, 200)
  await a.sync()
  vi.advanceTimersByTime(2 * HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  await correct(c, 300)
  // The new balance reaches the server first, so the lost 200 finds 300 in its place.
  for (const device of [c, a, c]) await device.sync()
  await expectAgreement(server, a, c)
  // The balance is 300, neither 200 nor a sum of both, and the device whose figure gave way is
  // told of it once.
  expect([await owed(a, id), (await told(a)).length]).toEqual([300, 1])
})

it('what was changed on a device since it was lost goes back whole, and then with the change', async () => {
  const customerId = await addCustomer(a.database, { name: '李姐', phone: '13900000001' })
  await sell(a.database, 'SO-A', 'here', { ...shop.goods, customerId })
  await a.sync()
  // These two changes are made after the last synchronisation and are still unsent when the server
  // loses the rows that they build on.
  await voidOrder(a.database, 'SO-A')
  await edit(a.database, 'customers', customerId, { remark: 'VIP' })
  await restore()
  for (const device of [a, b, a]) await device.sync()
  // The first version has to arrive as well as the one that voids it. Sending just the present
  // state would leave the server without sequence 1.
  expect(await server.readTable(a.caller, 'sales_orders')).toMatchObject([
    { sequence: 1, isLatest: false },
    { sequence: 2, isLatest: true },
  ])
  expect([await stock(b), await owed(b)]).toEqual([0, 0])
  await expectAgreement(server, a, b)
  expect(await told(a)).toEqual([])
})

it('a change that went back with what was lost goes back once more when that is lost again', async () => {
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  await edit(a.database, 'customers', shop.goods.customerId, { remark: 'VIP' })
  // In the first round the remark is still unsent when the server goes back. In the second it has
  // been sent along with the lost sale, so it has to be recognised as lost itself.
  for (let time = 0; time < 2; time++) {
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    await a.sync()
  }
  expect(await server.readTable(a.caller, 'customers')).toMatchObject([{ remark: 'VIP' }])
  await expectAgreement(server, a)
})

it('a sale that was voided, and returned elsewhere since that was lost, stands on both devices', async () => {
  const c = await openDevice(server, shop)
  await sell(a.database, 'SO-A', 'here', shop.goods)
  await a.sync()
  await c.sync()
  // This backup has the sale but not the void that follows, so only the void is lost.
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  await voidOrder(a.database, 'SO-A')
  await a.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // This device last synchronised before the void and still has a valid sale that goods can be
  // returned to.
  const { id: originalOrderId } = await headOf(c.database, 'SO-A')
  const [sku] = await recordsOf(c.database, 'product_skus').query().fetch()
  await createSalesExchangeService(createEventStore(c.database)).create({
    ...clerkOf(c.database),
    billNo: 'SE-C',
    customerId: shop.goods.customerId,
    originalOrderId,
    returnItems: sku ? [lineOf(sku, 'salesExchangeReturn')] : [],
    exchangeItems: [],
  })
  // The return reaches the server before the device that voided comes back. The lost void then
  // meets a sale with goods returned, and the sale stays.
  for (const device of [c, a, c]) await device.sync()
  expect((await headOf(a.database, 'SO-A')).status).not.toBe('cancelled')
  await expectAgreement(server, a, c)
})

it('money that was lost counts towards a sale that both devices have taken more for since', async () => {
  const c = await openDevice(server, shop)
  await sell(a.database, 'SO-A', 'here', shop.goods)
  for (const device of [a, c]) await device.sync()
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  await settleOrders(a.database, 'REC-LOST', ['SO-A'])
  await a.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  await settleOrders(a.database, 'REC-A', ['SO-A'])
  await settleOrders(c.database, 'REC-C', ['SO-A'])
  for (const device of [c, a, c]) await device.sync()
  await expectAgreement(server, a, c)
  // Three receipts of 10 each, the lost one and the two new ones, come on top of the 40 paid with
  // the sale. If the lost one did not count, it would be 60.
  expect((await headOf(c.database, 'SO-A')).paidAmount).toBe(70)
})

it('a purchase whose buyer may buy no more waits for somebody who may send it', async () => {
  let permissions: readonly string[] = ['*']
  // Given as a function, so the same device can lose its rights between two synchronisations.
  const c = await openDevice(server, shop, { permissions: () => permissions })
  await c.sync()
  const [supplier] = await recordsOf(c.database, 'suppliers').query().fetch()
  await buy(c.database, 'PO-C', { ...shop.goods, supplierId: supplier?.id ?? '' })
  await c.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  permissions = ['sales.create']
  for (const device of [c, a]) await device.sync()
  await expectAgreement(server, a, c)
  // The purchase leaves the records that are compared with the server and is kept as an entry that
  // waits, so it is not lost with the right to send it.
  expect(await left(c)).toEqual(['entry PO-C'])
})

it('a purchase that a clerk only knows goes from their device, and comes back when its buyer sends it', async () => {
  const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
  await buy(a.database, 'PO-A', { ...shop.goods, supplierId: supplier?.id ?? '' })
  for (const device of [a, b]) await device.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // The second device has the purchase from a pull and may not enter one. It can't send it, so it
  // puts it aside and matches the server without it.
  await b.sync()
  await expectAgreement(server, b)
  const [copy] = await readWorkSetAside(b.database)
  expect(copy).toMatchObject({ userId: a.caller.userId, isCopy: true })
  // The copy can't be forgotten while the purchase has not come back. The same call further down
  // succeeds once its buyer has sent it.
  expect(copy && (await forgetReturnedCopy(b.database, copy))).toBe(false)

  for (const device of [a, b]) await device.sync()
  await expectAgreement(server, a, b)
  expect(await recordsOf(b.database, 'purchase_orders').query().fetchCount()).toBe(1)
  expect(copy && (await forgetReturnedCopy(b.database, copy))).toBe(true)
  expect(await left(b)).toEqual([])
})

it('what two shops have lost takes no pack of a removed product back', async () => {
  const coat = await addProduct(a.database, 'X1', 0)
  await addPack(a.database, coat.productBusinessId, 5)
  await sell(a.database, 'SO-HERE', 'here', shop.goods)
  await a.sync()
  const other = await openDevice(server, { ...shop, shopId: generateId() })
  await other.sync()
  await sell(other.database, 'SO-THERE', 'here', shop.goods)
  for (const device of [other, a]) await device.sync()
  // The removal is still unsent when the server loses the product and its pack, so the device must
  // send both back and end with the pack removed.
  await removeProduct(a.database, 'IC-1', coat, 0)
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  await a.sync()
  // Exactly one row, and a removed one: an active pack here would belong to a product that no
  // longer exists.
  expect(await server.readTable(a.caller, 'product_unit_conversions')).toMatchObject([
    { isDeleted: true },
  ])
})

it('a product that lay in two shops stays removed, and leaves no pieces in either', async () => {
  const { userId } = a.caller
  const shopIds = [shop.shopId, generateId()]
  const [here, there] = await Promise.all(
    shopIds.map((shopId) => openDevice(server, { ...shop, shopId }, { userId, shopIds })),
  )
  if (!here || !there) throw new Error('There are two shops')
  const coat = await addProduct(here.database, 'X1', 3)
  for (const device of [here, there]) await device.sync()
  // With 3 pieces in one shop and now 2 in the other, the removal has to empty both.
  await countStock(there.database, 'IC-1', coat, { book: 0, actual: 2 })
  for (const device of [there, here]) await device.sync()
  restore = await backUp(server, here)
  vi.advanceTimersByTime(HOUR)
  await removeProducts(here.database, [coat.productBusinessId], shopIds)
  for (const device of [here, there]) await device.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  // The device that only pulled the removal comes first, before the one that carried it out.
  for (const device of [there, here, there]) await device.sync()
  await expectAgreement(server, here, there)
  expect([await stock(here, coat.skuBusinessId), await told(here)]).toEqual([0, []])
  // The first product belongs to the shop's own goods and is not touched. The coat comes after it
  // and is still removed.
  expect(await server.readTable(a.caller, 'products')).toMatchObject([{}, { isDeleted: true }])
})

it('what was removed stays so though the server has forgotten it, also when that happens twice', async () => {
  const c = await openDevice(server, shop)
  const coat = await addProduct(a.database, 'X1', 0)
  const shirt = await addProduct(a.database, 'X2', 0)
  await addColour(a.database, shirt.productBusinessId, 0)
  await addPack(a.database, coat.productBusinessId, 5)
  const customerId = await addCustomer(a.database, { name: '李姐', phone: '13900000001' })
  for (const device of [a, b, c]) await device.sync()
  // The backup has all of these rows as active, so a restore brings them back and the removals are
  // what is lost.
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  await removeProducts(a.database, [coat.productBusinessId], [shop.shopId])
  const skus = await recordsOf(a.database, 'product_skus').query().fetch()
  const red = skus.find(({ businessId }) => businessId === shirt.skuBusinessId)
  await edit(a.database, 'product_skus', red?.id ?? '', { isDeleted: true })
  await edit(a.database, 'customers', customerId, { isDeleted: true })
  // Somebody else takes the code, and everybody gets to know of all that, the first device of its own work, too.
  for (const device of [a, b, c]) await device.sync()
  // The code X1 now belongs to the removed coat and to a new product. Sending the removal again
  // must reach the old one only.
  await addProduct(c.database, 'X1', 0)
  for (const device of [c, b, a, c]) await device.sync()
  const readRemoved = async () => {
    const tables = ['products', 'product_skus', 'product_unit_conversions', 'customers'] as const
    const rows = await Promise.all(tables.map((table) => server.readTable(a.caller, table)))
    return rows.map((ofTable) => ofTable.filter(({ isDeleted }) => isDeleted).map(({ id }) => id))
  }
  const removed = await readRemoved()
  // The coat, its SKU together with the first colour of the shirt, the pack of the coat, and the
  // customer: 1, 2, 1 and 1.
  expect(removed.map(({ length }) => length)).toEqual([1, 2, 1, 1])
  // The same backup is put back twice, and each time another device is the first to notice. In the
  // first round it is one that knows the removals from a pull.
  for (const first of [c, a]) {
    vi.advanceTimersByTime(HOUR)
    await restore()
    vi.advanceTimersByTime(HOUR)
    for (const device of [first, b, a, c, b]) await device.sync()
    // The ids are compared and not just the counts, so the same rows must be removed and not
    // others in their place.
    expect(await readRemoved()).toEqual(removed)
    await expectAgreement(server, a, b, c)
  }
  expect([await told(a), await told(b), await told(c)]).toEqual([[], [], []])
})

it('a colour that was lost stays off a product that another device removes meanwhile', async () => {
  const c = await openDevice(server, shop)
  const coat = await addProduct(a.database, 'X1', 0)
  for (const device of [a, c]) await device.sync()
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  // The colour reaches both devices, but the removal after it is known only to the first. The
  // restore takes both from the server.
  await addColour(a.database, coat.productBusinessId, 0)
  for (const device of [a, c]) await device.sync()
  await removeProducts(a.database, [coat.productBusinessId], [shop.shopId])
  await a.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // The removal arrives while the other device is about to send the colour back. That colour then
  // belongs to a product that is gone, and must end up removed like the first one.
  await c.sync({ network: overtakenBy(a) })
  for (const device of [a, c]) await device.sync()
  const skus = await server.readTable(a.caller, 'product_skus')
  expect(skus.filter((sku) => sku.productBusinessId === coat.productBusinessId)).toMatchObject([
    { isDeleted: true },
    { isDeleted: true },
  ])
  await expectAgreement(server, a, c)
})

it('a new name goes back to the server though all documents that it lost are of a shop that is closed to the user', async () => {
  const c = await openDevice(server, { ...shop, shopId: generateId() })
  await sell(a.database, 'SO-A', 'here', shop.goods)
  for (const device of [a, c]) await device.sync()
  const [supplier] = await recordsOf(c.database, 'suppliers').query().fetch()
  await edit(c.database, 'suppliers', supplier?.id ?? '', { name: '广州新制衣' })
  // The other devices have not come since, so nobody else can give the new name back.
  await c.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  vi.advanceTimersByTime(HOUR)
  // The server gets new work before the device with the new name returns, so it has moved on from
  // the backup by then.
  await sell(b.database, 'SO-LATER', 'here', shop.goods)
  for (const device of [b, c, a, c, a]) await device.sync()
  expect(await server.readTable(a.caller, 'suppliers')).toMatchObject([{ name: '广州新制衣' }])
  await expectAgreement(server, a, c)
})

it('a change that was lost is sent again also of what a device with a fast clock has entered', async () => {
  const now = Date.now()
  // The customer is dated 24 hours ahead. The change below is made one hour from now and so
  // carries a date 23 hours before the entry, though it came later and the backup lacks it.
  vi.setSystemTime(now + 24 * HOUR)
  const customerId = await addCustomer(a.database, { name: '李姐', phone: '13900000001' })
  vi.setSystemTime(now)
  await a.sync()
  restore = await backUp(server, a)
  vi.advanceTimersByTime(HOUR)
  await edit(a.database, 'customers', customerId, { remark: 'VIP' })
  await a.sync()
  vi.advanceTimersByTime(HOUR)
  await restore()
  for (const device of [a, b]) await device.sync()
  await expectAgreement(server, a, b)
})

it('what only half a pull has confirmed is sent again', async () => {
  const c = await openDevice(server, shop, { pageSize: 1 })
  await c.sync()
  const fail = () => Promise.reject(new Error('Network request failed'))
  for (const billNo of ['SO-1', 'SO-2']) {
    await sell(c.database, billNo, 'here', shop.goods)
    // The push is carried out and then its answer is lost. The server has the sale, while the
    // device still takes it for unsent.
    const loseAnswer: Network = (deliver, url) =>
      url.endsWith('push') ? deliver().then(fail) : deliver()
    await expect(c.sync({ network: loseAnswer })).rejects.toThrow()
  }
  let pages = 1
  // One request is answered, a page of one row, and the next fails. The pull has then confirmed
  // some of what was pushed and not the rest.
  const breakOff: Network = (deliver) => (pages-- > 0 ? deliver() : fail())
  await expect(c.sync({ network: breakOff })).rejects.toThrow()
  await restore()
  // Both sales are gone from the server, whether the broken pull had confirmed them or not, and
  // both have to come from this device.
  for (const device of [c, b]) await device.sync()
  const orders = await server.readTable(a.caller, 'sales_orders')
  expect(orders.map(({ billNo }) => billNo).sort()).toEqual(['SO-1', 'SO-2'])
  await expectAgreement(server, b, c)
})
