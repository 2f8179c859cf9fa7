/** A stocktake is voided here while the same goods are counted elsewhere. */

import { beforeEach, describe, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createInventoryService } from '../../bookkeeping/services/inventory'
import type { CartScene } from '../../cart/scenes'
import { readDiscardedWork } from './discardedWork'
import { tellOfDiscardedWork } from './notices/discardedWorkNotice'
import { createGoods, type Pieces, pickGoods, shelfOf, submit } from './orders/testGoods'
import { clerkOf } from './orders/testOrders'
import { addFirstRecords, openDevice, type TestDevice } from './testDevices'
import { told } from './testOutcome'
import { a, b, bothSync, openTwoDevices, server, shop } from './testTwoDevices'

openTwoDevices()
beforeEach(async () => {
  await addFirstRecords(server, shop, [shop.shopId])
  await a.sync()
  await createGoods(a.database, 'X1', { '红/M': 10, '蓝/M': 10 })
  await bothSync()
})

async function count({ database }: TestDevice, red: number, blue: number): Promise<string> {
  const found = { '红/M': red, '蓝/M': blue }
  return submit(
    database,
    'inventoryCheck',
    await pickGoods(database, 'inventoryCheck', 'X1', found),
  )
}

function voidCount({ database }: TestDevice, billNo: string): Promise<void> {
  const inventory = createInventoryService(createEventStore(database))
  return inventory.cancelInventoryCheck({ ...clerkOf(database), billNo })
}

it('which agreed with the books holds on every device, and goes back with the one before', async () => {
  const first = await count(a, 6, 10)
  await bothSync()
  const second = await count(b, 6, 9)
  await bothSync()
  await voidCount(a, first)
  await bothSync()
  expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 6, '蓝/M': 9 })
  await voidCount(b, second)
  await bothSync()
  expect(await shelfOf(a.database, 'X1')).toEqual({ '红/M': 10, '蓝/M': 10 })
  expect([...(await told(a)), ...(await told(b))]).toEqual([])
})

it('still corrects the goods that differed when others, whose count agreed, were sold elsewhere', async () => {
  await count(a, 6, 6)
  await bothSync()
  await count(a, 5, 6)
  await submit(b.database, 'sales', await pickGoods(b.database, 'sales', 'X1', { '蓝/M': 1 }))
  await b.sync()
  await bothSync()
  expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 5, '蓝/M': 5 })
  expect(await told(a)).toEqual([])
})

it('gives nothing back of goods that were counted elsewhere before the void was sent', async () => {
  const first = await count(a, 1, 9)
  await bothSync()
  await voidCount(a, first)
  await count(b, 6, 9)
  await b.sync()
  await bothSync()
  expect(await shelfOf(a.database, 'X1')).toEqual({ '红/M': 6, '蓝/M': 9 })
})

describe('what a voided count gives back is worked out anew when', () => {
  it('the count that came after it was given up, as its goods were sold elsewhere', async () => {
    const first = await count(a, 6, 10)
    await count(a, 5, 10)
    await voidCount(a, first)
    await submit(b.database, 'sales', await pickGoods(b.database, 'sales', 'X1', { '红/M': 1 }))
    await b.sync()
    await bothSync()
    expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 9, '蓝/M': 10 })
  })

  it('the server refused the count that it left the goods to', async () => {
    let permissions: readonly string[] = ['*']
    const c = await openDevice(server, shop, { permissions: () => permissions })
    await c.sync()
    const first = await count(c, 6, 10)
    await c.sync()
    await count(c, 5, 10)
    await voidCount(c, first)
    permissions = ['goods.inventory_check.void']
    await c.sync()
    await bothSync()
    expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 10, '蓝/M': 10 })
  })

  it('another device has counted between it and an older one that was voided too', async () => {
    const first = await count(a, 6, 10)
    await bothSync()
    await count(b, 7, 10)
    const second = await count(a, 5, 10)
    await voidCount(a, first)
    await voidCount(a, second)
    await b.sync()
    await bothSync()
    expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 7, '蓝/M': 10 })
  })

  it('another device has voided the count that it left the goods to', async () => {
    const first = await count(a, 6, 10)
    await bothSync()
    const second = await count(b, 5, 10)
    await bothSync()
    await voidCount(a, first)
    await voidCount(b, second)
    await b.sync()
    await bothSync()
    expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 10, '蓝/M': 10 })
  })

  it('and never when goods were counted here since, with what it gave back in the books', async () => {
    const first = await count(a, 6, 10)
    const second = await count(a, 5, 10)
    await voidCount(a, first)
    await count(a, 7, 10)
    await voidCount(a, second)
    await bothSync()
    expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 7, '蓝/M': 10 })
    expect(await told(a)).toEqual([])
  })
})

it('is to be repeated where goods had left before it on a device that was offline, as its user reads once', async () => {
  await writeElsewhere('sales', { '红/M': 2 })
  await writeElsewhere('sales', { '红/M': 1 })
  await writeElsewhere('purchase', { '蓝/M': 3 })
  const billNo = await count(a, 7, 13)
  await a.sync()
  await bothSync()
  const other = await openDevice(server, shop, { userId: a.caller.userId })
  await other.sync()
  expect([await readNotices(b), await readNotices(other)]).toEqual([[], []])
  expect(await readNotices(a)).toEqual([
    [
      `盘点单 ${billNo} 保存后收到了更早的出入库单据，请重新盘点`,
      '　X1__红__M × 7',
      '　X1__蓝__M × 13',
    ].join('\n'),
  ])
  await count(a, 7, 13)
  await bothSync()
  expect(await shelfOf(b.database, 'X1')).toEqual({ '红/M': 7, '蓝/M': 13 })
  expect(await readNotices(a)).toEqual([])
})

it.each([
  ['purchase', 2],
  ['inventoryCheck', 10],
] as const)(
  'is to be repeated before it is sent, too, where a later %s hides in the books what others had left',
  async (scene, pieces) => {
    await writeElsewhere('sales', { '红/M': 2 })
    await count(a, 8, 10)
    await writeElsewhere(scene, { '红/M': pieces })
    await b.sync()
    await bothSync()
    expect(await shelfOf(a.database, 'X1')).toEqual({ '红/M': 8, '蓝/M': 10 })
    expect(await readNotices(a)).toEqual([expect.stringMatching(/请重新盘点\s+X1__红__M × 8$/)])
  },
)

it('gives no count back with the others that hides what had left', async () => {
  await writeElsewhere('sales', { '红/M': 2 })
  await count(a, 8, 9)
  await writeElsewhere('purchase', { '红/M': 2 })
  await writeElsewhere('sales', { '蓝/M': 1 })
  await b.sync()
  await a.sync()
  const [work] = await readDiscardedWork(a.database)
  expect(work?.lines?.map(({ difference }) => difference)).toEqual([undefined, undefined])
})

it.each([
  ['whoever has corrected the books last', 7, [], ['X1__红__M × 7']],
  ['nobody whose later count agreed with them', 8, ['X1__红__M × 8'], []],
])('is to be repeated by %s', async (_, found, toldA, toldC) => {
  await writeElsewhere('sales', { '红/M': 2 })
  await count(a, 8, 10)
  await a.sync()
  const c = await openDevice(server, shop)
  await c.sync()
  await count(c, found, 9)
  await c.sync()
  await b.sync()
  await a.sync()
  await c.sync()
  const endings = (texts: readonly string[]) =>
    texts.map((text) => expect.stringMatching(`${text}$`))
  expect([await readNotices(a), await readNotices(c)]).toEqual([endings(toldA), endings(toldC)])
})

async function writeElsewhere(scene: CartScene, pieces: Pieces): Promise<void> {
  await submit(b.database, scene, await pickGoods(b.database, scene, 'X1', pieces))
}

/** What the user reads and closes. */
async function readNotices({ database }: TestDevice): Promise<readonly string[]> {
  const messages: string[] = []
  await tellOfDiscardedWork(database, {
    shopId: shop.shopId,
    showAlert: async ({ message = '' }) => {
      messages.push(message)
      return null
    },
    giveBackCounts: async () => new Set(),
  })
  return messages
}
