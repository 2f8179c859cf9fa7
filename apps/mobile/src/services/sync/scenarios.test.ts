/** What clerks do on several devices without a network, and what every device shows afterwards. */

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { logger } from '@nozbe/watermelondb/utils/common'
import { firstValueFrom } from 'rxjs'
import { describe, expect, it } from 'vitest'
import { buildInitialPullHeldIndexes } from '../../database/heldIndexes'
import { recordsOf } from '../../database/models'
import { startMortalProcess } from '../../database/mortalSqlite'
import { wipeDatabase } from '../../database/objectLayer/wipe'
import { readDiscardedWork } from './discardedWork'
import { sell, settleOrders, voidOrder } from './orders/testOrders'
import { addCustomer, addProduct, countStock, edit } from './orders/testShelf'
import { addVersion, headOf, versionsOf } from './orders/testVersions'
import { readInitialPullCursor } from './pipeline/initialPull'
import { observeIsPullUnfinished } from './pipeline/unfinishedPull'
import { type Network, openDevice, type TestDevice } from './testDevices'
import { expectAgreement, left, owed, stock, told } from './testOutcome'
import { a, b, bothSync, openTwoDevices, sellBeforeEach, server, shop } from './testTwoDevices'

// It warns of what a killed application has left half done.
logger.silence()
// The tests below take SO1 as already stored on both devices and on the server. It sold two pieces
// for 100, of which 40 were paid, so stock starts at -2 and the customer owes 60. The expected
// numbers build on that.
openTwoDevices()
sellBeforeEach()

/**
 * Each URL is noted before its request is delivered and the answer is passed on unchanged, so the
 * synchronisation runs as it would without the count. A list without a push shows that the device
 * had nothing left to send.
 */
async function countRequests({ sync }: TestDevice): Promise<readonly string[]> {
  const requests: string[] = []
  await sync({
    network: (deliver, url) => {
      requests.push(url)
      return deliver()
    },
  })
  return requests
}

describe('one sale on two devices', () => {
  // SO1 has 60 unpaid. One receipt of 50 fits whole and the other finds room for 10, so
  // `paidAmount` stops at 100 (40 + 50 + 10). The customer's account still gets both receipts: 60
  // - 100 = -40, a credit.
  it('paid on both counts both payments, the later one as far as something was unpaid', async () => {
    await settleOrders(a.database, 'REC1', ['SO1'], 50)
    await settleOrders(b.database, 'REC2', ['SO1'], 50)
    await bothSync()
    expect((await headOf(a.database, 'SO1')).paidAmount).toBe(100)
    expect(await owed(a)).toBe(-40)
    expect(await told(b)).toEqual([])
  })

  // Counting both voids would give a stock of 2 and a debt of -60. The two become one second
  // version of SO1, and since both clerks wanted the same, B is told of nothing.
  it('voided on both gives goods and money back once', async () => {
    await voidOrder(a.database, 'SO1')
    await voidOrder(b.database, 'SO1')
    await bothSync()
    expect([await stock(b), await owed(b)]).toEqual([0, 0])
    expect(await versionsOf(b.database, 'SO1')).toEqual(['1 synced', '2 synced *'])
    expect(await told(b)).toEqual([])
  })

  // SO2 is sold on B next to the change that loses, to show that the loss stays with that one
  // change: SO2 still reaches A as its first version.
  it('voided on one and changed on the other is voided, and only that change is lost', async () => {
    await voidOrder(a.database, 'SO1')
    await addVersion(b.database, 'SO1', { remark: 'gift' })
    await sell(b.database, 'SO2', 'here', shop.goods)
    await bothSync()
    expect((await headOf(b.database, 'SO1')).status).toBe('cancelled')
    expect(await versionsOf(a.database, 'SO2')).toEqual(['1 synced *'])
    expect(await told(b)).toEqual(['change SO1'])
  })
})

describe('a customer', () => {
  const phone = '13911112222'

  // The second spelling must be recognised as the same phone. The query asks for both spellings
  // because either may be the one that is kept, and the checks use the id of the customer found,
  // so they hold whichever device's entry survives. SO2 was sold to B's entry and has to point to
  // the survivor, with its debt of 60.
  it.each([phone, '+86 139 1111 2222'])(
    'entered on two devices is one, with what was sold to both, also as %s',
    async (typed) => {
      await addCustomer(a.database, { name: '李姐', phone: typed })
      const customerId = await addCustomer(b.database, { name: '小李', phone })
      await sell(b.database, 'SO2', 'here', { ...shop.goods, customerId })
      await bothSync()
      const [customer, ...others] = await recordsOf(b.database, 'customers')
        .query(Q.where('phone', Q.oneOf([phone, typed])))
        .fetch()
      expect(others).toEqual([])
      expect(await owed(a, customer?.id ?? '')).toBe(60)
      expect((await headOf(a.database, 'SO2')).customerId).toBe(customer?.id)
    },
  )

  // A new customer on A and the shop's customer on B claim the same phone. Merging them would mix
  // two people's debts, so both stay: the 60 of SO1 remain where they were, and just B's change of
  // phone is given up and told.
  it('who takes a phone in use stays another customer, and keeps the old phone', async () => {
    await addCustomer(a.database, { name: '李姐', phone })
    await edit(b.database, 'customers', shop.goods.customerId, { phone })
    await bothSync()
    expect(await recordsOf(b.database, 'customers').query().fetchCount()).toBe(2)
    expect(await owed(b, shop.goods.customerId)).toBe(60)
    const customer = await recordsOf(b.database, 'customers').find(shop.goods.customerId)
    expect(customer.phone).not.toBe(phone)
    expect(await told(b)).toEqual([`change ${customer.name}`])
  })

  // B still holds the old phone when it writes the remark, and by then that phone belongs to
  // somebody else. The remark has to follow the customer's id: matched by phone it would land on
  // the new customer, and sent with the whole row it would bring the old phone back.
  it('whose phone went to a new customer elsewhere keeps the remark that was written here', async () => {
    const { customerId } = shop.goods
    const { phone: oldPhone } = await recordsOf(a.database, 'customers').find(customerId)
    await edit(a.database, 'customers', customerId, { phone })
    // Sends the change that frees the old phone before another customer takes it.
    await a.sync()
    await addCustomer(a.database, { name: '李姐', phone: oldPhone })
    await edit(b.database, 'customers', customerId, { remark: 'VIP' })
    await bothSync()
    const customer = await recordsOf(a.database, 'customers').find(customerId)
    expect([customer.remark, customer.phone]).toEqual(['VIP', phone])
    expect(await told(b)).toEqual([])
  })
})

describe('a product', () => {
  // The product that was entered with 5 pieces is kept and the 7 of the other entry are not added:
  // 5 - 2 sold = 3, not 10. The line of SO2 was written with B's ids, so it must be moved to the
  // surviving product and its SKU.
  it('entered on two devices is one, with what was sold of both', async () => {
    await addProduct(a.database, 'X1', 5)
    const { productBusinessId, skuBusinessId } = await addProduct(b.database, 'X1', 7)
    const { customerId } = shop.goods
    await sell(b.database, 'SO2', 'here', { customerId, productBusinessId, skuBusinessId })
    await bothSync()
    const products = await recordsOf(b.database, 'products').query(Q.where('code', 'X1')).fetch()
    expect(products).toHaveLength(1)
    const [line] = await recordsOf(a.database, 'sales_order_details')
      .query(Q.where('bill_no', 'SO2'))
      .fetch()
    expect(line?.productBusinessId).toBe(products[0]?.businessId)
    expect(await stock(a, line?.skuBusinessId ?? '')).toBe(3)
  })

  // The first synchronisation brings the product to the clerk's device, the second sends a price
  // that the role may not set. The device must then drop its own price for the server's and name
  // the product, A1, in what it tells the clerk.
  it("shows the server's price again when a clerk without the right has changed it", async () => {
    const permissions = SYSTEM_ROLE_PERMISSIONS.salesperson
    const clerk = await openDevice(server, shop, { permissions })
    await clerk.sync()
    const [product] = await recordsOf(clerk.database, 'products').query().fetch()
    await edit(clerk.database, 'products', product?.id ?? '', { retailPrice: 1 })
    await clerk.sync()
    await expectAgreement(server, clerk)
    expect(await told(clerk)).toEqual(['change A1'])
  })
})

describe('work that the server does not take as it is', () => {
  // Both devices start from 5 pieces. A sells 2, so B's count of 4 against a book stock of 5 no
  // longer fits. Stock ends at 3: neither the counted 4 nor the difference of -1 is applied. The 4
  // is kept with the discarded work, so that the count can be offered again.
  it('a stocktake that missed a sale is offered again with what was counted', async () => {
    const goods = await addProduct(a.database, 'X1', 5)
    await a.sync()
    await b.sync()
    await sell(a.database, 'SO2', 'here', { ...shop.goods, ...goods })
    await countStock(b.database, 'IC1', goods, { book: 5, actual: 4 })
    await bothSync()
    expect(await stock(b, goods.skuBusinessId)).toBe(3)
    const [check] = await readDiscardedWork(b.database)
    const line = { skuBusinessId: goods.skuBusinessId, quantity: 4 }
    expect(check).toMatchObject({ what: 'entry', name: 'IC1', lines: [line] })
  })

  // The receipt of 10 had raised the paid amount on the device from 40 to 50, and its refusal must
  // take that back too. The last check shows that nothing of it is still waiting to be sent: the
  // next run pulls and does not push.
  it('a refused receipt goes with what it had paid, and the next synchronisation is quiet', async () => {
    const permissions = SYSTEM_ROLE_PERMISSIONS.salesperson
    const clerk = await openDevice(server, shop, { permissions })
    await clerk.sync()
    await settleOrders(clerk.database, 'REC1', ['SO1'])
    await clerk.sync()
    await expectAgreement(server, clerk)
    expect(await left(clerk)).toEqual(['entry REC1'])
    expect((await headOf(clerk.database, 'SO1')).paidAmount).toBe(40)
    expect(await countRequests(clerk)).toEqual(['/api/sync/pull'])
  })

  // A's sale keeps the number SO2 and B's gets `newName`, under which A receives it as well. Both
  // sales count: with SO1 that makes three, so stock is 3 × -2 = -6 and the debt 3 × 60 = 180.
  it('a sale whose number is taken is kept under another', async () => {
    await sell(a.database, 'SO2', 'here', shop.goods)
    await sell(b.database, 'SO2', 'here', shop.goods)
    await bothSync()
    const [renumbered] = await readDiscardedWork(b.database)
    expect(renumbered).toMatchObject({ what: 'number', name: 'SO2' })
    expect(await versionsOf(a.database, renumbered?.newName ?? '')).toEqual(['1 synced *'])
    expect([await stock(a), await owed(a)]).toEqual([-6, 180])
  })

  it('one refused sale does not hold up 299 others', async () => {
    for (let index = 0; index < 300; index++) {
      await sell(b.database, `SO-${index}`, 'here', shop.goods)
    }
    const { id } = await headOf(b.database, 'SO-7')
    // A user's id stands where a shop's id belongs, which makes this one sale unacceptable to the
    // server.
    await edit(b.database, 'sales_orders', id, { shopId: a.caller.userId })
    await b.sync()
    await expectAgreement(server, b)
    expect(await left(b)).toEqual(['entry SO-7'])
    // SO1 and the 299 sales that were accepted.
    expect(await server.readTable(b.caller, 'sales_orders')).toHaveLength(300)
  })
})

describe('an older application that sends a date beyond the calendar', () => {
  // Still a valid `Date`, as the limit is 8.64e15 milliseconds, but its year has six digits. The
  // device can therefore store and send it without an error of its own.
  const far = new Date(8e15)

  // Each case gives what is written on the device and what its clerk is told afterwards. A row
  // that the server has never had is lost as an entry. For a customer it already knows, only the
  // change is lost.
  it.each<[string, (device: TestDevice) => Promise<unknown>, string]>([
    [
      'of a sale',
      async ({ database }) => {
        await sell(database, 'SO2', 'here', shop.goods)
        await edit(database, 'sales_orders', (await headOf(database, 'SO2')).id, { billDate: far })
      },
      'entry SO2',
    ],
    [
      'of a customer',
      ({ database }) => edit(database, 'customers', shop.goods.customerId, { birthday: far }),
      'change 王芳',
    ],
    [
      'of a new customer',
      async ({ database }) => {
        const id = await addCustomer(database, { name: '李姐', phone: '13911112223' })
        await edit(database, 'customers', id, { birthday: far })
      },
      'entry 李姐',
    ],
  ])('%s is told so, and all else is stored', async (_, write, lost) => {
    await write(b)
    // Written after the bad date and sent in the same synchronisation, so it shows whether one bad
    // row holds up the others.
    await sell(b.database, 'SO3', 'here', shop.goods)
    await b.sync()
    await expectAgreement(server, b)
    expect(await told(b)).toEqual([lost])
    expect(await versionsOf(b.database, 'SO3')).toEqual(['1 synced *'])
  })
})

describe('a connection that breaks', () => {
  // The push is delivered before the error is thrown, so the server has stored everything while
  // the device must take it for unsent. Throwing first would test the simpler case in which
  // nothing has arrived. Pulls go through as usual.
  const network: Network = async (deliver, url) => {
    const answer = await deliver()
    if (url.endsWith('push')) throw new Error('Network request failed')
    return answer
  }

  // B sends SO2 and REC1 a second time, now with a further version of SO2. Stored twice, they
  // would show in the numbers: two sales make a stock of -4, and 2 × 60 less one receipt of 10
  // leaves 110.
  it('after the server has stored the push leaves nothing doubled and nothing unsent', async () => {
    await sell(b.database, 'SO2', 'here', shop.goods)
    await settleOrders(b.database, 'REC1', ['SO1'])
    await expect(b.sync({ network })).rejects.toThrow('Network request failed')
    await addVersion(b.database, 'SO2', { remark: 'gift' })
    await bothSync()
    expect(await versionsOf(b.database, 'SO2')).toEqual(['1 synced', '2 synced *'])
    expect([await stock(a), await owed(a), await told(b)]).toEqual([-4, 110, []])
  })

  // A knows SO2 from the server and takes money for it while B still holds the same sale as
  // unsent. When B sends it again, neither receipt may be lost or overwritten: 40 + 10 + 10 = 60.
  it('costs no payment for a sale that another device has changed by then', async () => {
    await sell(b.database, 'SO2', 'here', shop.goods)
    await expect(b.sync({ network })).rejects.toThrow('Network request failed')
    await a.sync()
    await settleOrders(a.database, 'REC1', ['SO2'])
    await settleOrders(b.database, 'REC2', ['SO2'])
    await bothSync()
    expect((await headOf(b.database, 'SO2')).paidAmount).toBe(60)
    expect(await told(b)).toEqual([])
  })

  it('leaves new debts with the customer whose phone another one has by now', async () => {
    // With one row to a page, the two customers reach this device on different pages. It then
    // meets its own customer's phone under another id before it learns that its customer has a new
    // phone, and must not move the debt of SO2 to the newcomer.
    const c = await openDevice(server, shop, { pageSize: 1 })
    await c.sync()
    const phone = '13911112222'
    const customerId = await addCustomer(c.database, { name: '李姐', phone })
    await expect(c.sync({ network })).rejects.toThrow('Network request failed')
    await sell(c.database, 'SO2', 'here', { ...shop.goods, customerId })
    // Brings the customer to A, which the edit below needs. The server has stored that row
    // although the device that sent it got no answer.
    await a.sync()
    await edit(a.database, 'customers', customerId, { phone: '13933334444' })
    await a.sync()
    await addCustomer(a.database, { name: '小李', phone })
    await a.sync()
    // So that the one with the phone comes first.
    await edit(a.database, 'customers', customerId, { remark: 'VIP' })
    await a.sync()
    await c.sync()
    expect(await owed(c, customerId)).toBe(60)
  })

  it('between two pages leaves no sale by half: voided, it owes nothing', async () => {
    await sell(a.database, 'SO2', 'here', shop.goods)
    await a.sync()
    await sell(a.database, 'SO3', 'here', shop.goods)
    await a.sync()
    const device = await openDevice(server, shop, { pageSize: 2 })
    const isUnfinished = () => firstValueFrom(observeIsPullUnfinished(device.database))
    const sales = recordsOf(device.database, 'sales_orders').query()
    // The count is read before each request, so the pull breaks as soon as two of the three sales
    // are stored and the third is still to come.
    const network: Network = async (deliver) => {
      if ((await sales.fetchCount()) === 2) throw new Error('Network request failed')
      return deliver()
    }
    await expect(device.sync({ network })).rejects.toThrow('Network request failed')
    expect(await isUnfinished()).toBe(true)
    // Voiding works on what the broken pull has left. A sale that had come without its goods or
    // its debt would leave a remainder, so two zeros show that each arrived whole.
    for (const { billNo } of await sales.fetch()) await voidOrder(device.database, billNo)
    expect([await stock(device), await owed(device)]).toEqual([0, 0])
    await device.sync()
    expect(await isUnfinished()).toBe(false)
    // The third sale has now arrived, and the two voids were not undone by the rest of the pull:
    // one sale in force gives -2 and 60.
    expect([await stock(device), await owed(device)]).toEqual([-2, 60])
    await expectAgreement(server, device)
  })

  it('because another business signs in leaves no row of the first', async () => {
    const device = await openDevice(server, shop, { pageSize: 3 })
    const session = new AbortController()
    let requests = 0
    // The third answer comes back only after the session has ended and the database is empty. It
    // is the dangerous one: a pull that stored it would put rows of the first business into the
    // database of the next.
    const network: Network = async (deliver) => {
      const answer = await deliver()
      requests++
      if (requests < 3) return answer
      session.abort()
      await wipeDatabase(device.database)
      return answer
    }
    await expect(device.sync({ network, signal: session.signal })).rejects.toThrow()
    const { collections } = device.database
    // Counts the rows of each table in the schema, so a largest count of 0 means that no table has
    // kept one. The cursor is checked separately because it is kept outside the tables; left
    // behind, it would let the next first pull start in the middle.
    const counts = Object.values(collections.map).map((rows) => rows.query().fetchCount())
    expect(Math.max(...(await Promise.all(counts)))).toBe(0)
    expect(await device.database.adapter.getLocal('__corvane_initial_pull_cursor')).toBeFalsy()
  })
})

// All the runs share one database file, so each continues with what the last one left on disk. A
// run notes at its start whether it found a cursor. At least one must have, or the pull would have
// begun anew each time instead of going on.
it('a first pull goes on where the application was killed, and ends with all indexes', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-first-pull-'))
  const cursors: boolean[] = []
  const start = async (steps: number) => {
    const { openSqlite, run } = startMortalProcess(steps)
    const name = join(folder, 'shop.db')
    return run(async () => {
      const device = await openDevice(server, shop, { name, openSqlite, pageSize: 2 })
      cursors.push((await readInitialPullCursor(device.database)) !== undefined)
      await device.sync()
    })
  }
  // The limit grows by 10 with each run that dies, until one gets to the end. The deaths thus fall
  // at many different points of the pull.
  let steps = 20
  while ((await start(steps)) === 'died') steps += 10
  expect(cursors).toContain(true)

  const device = await openDevice(server, shop, { name: join(folder, 'shop.db') })
  await expectAgreement(server, device)
  // SQLite lists its indexes in `sqlite_master`. The products collection merely gives access to
  // the database, and the rows are fetched raw because they are no products.
  const query = Q.unsafeSqlQuery("select name from sqlite_master where type = 'index'")
  const indexes: readonly { readonly name: string }[] = await device.database
    .get('products')
    .query(query)
    .unsafeFetchRaw()
  const expected = buildInitialPullHeldIndexes(device.database.schema).map(({ name }) => name)
  // Other indexes may exist besides those that the first pull holds back, so the list has to
  // contain the expected names, not equal them.
  expect(indexes.map(({ name }) => name)).toEqual(expect.arrayContaining(expected))
  rmSync(folder, { recursive: true })
})
