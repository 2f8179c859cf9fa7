/** Two devices enter the same thing without a network. Afterwards there is one, and nothing of it is lost or doubled. */

import { generateId } from '@corvane/shared/catalog'
import { Q } from '@nozbe/watermelondb'
import { describe, expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { tellOfDiscardedWork } from './notices/discardedWorkNotice'
import { addWord, renameWord } from './orders/testGoods'
import { firstVersion, write } from './orders/testRows'
import { addCustomer, addPack, addProduct, addSupplier, edit } from './orders/testShelf'
import { openDevice, type TestDevice } from './testDevices'
import { expectAgreement, owed, stock, told } from './testOutcome'
import { a, b, bothSync, openTwoDevices, server, shop } from './testTwoDevices'

// With pages this small, rows that belong together reach a device on different pages.
openTwoDevices({ pageSize: 1 })

describe('what a partner owed before, copied from the same book to two devices', () => {
  const customer = { name: '李姐', phone: '13911112222' }

  it('counts once', async () => {
    // Each device makes rows of its own for the same customer, so at first there are two that
    // share a phone.
    for (const { database } of [a, b]) await addCustomer(database, customer, 300)
    for (const { database } of [a, b]) await addSupplier(database, '王记', 80)
    await bothSync()
    // The customer owes 300 and the supplier is owed 80, which leaves 220. Counted twice, it would
    // be 600 - 160 = 440.
    expect(await owed(b)).toBe(300 - 80)
    // Both devices entered the same values, so nobody loses anything worth a notice.
    expect([await told(a), await told(b)]).toEqual([[], []])
  })

  it('is what the first device has entered, and the second one reads of it', async () => {
    await addCustomer(a.database, customer, 300)
    // The names differ, but the phone is the same, and that is enough to make the two one
    // customer.
    await addCustomer(b.database, { ...customer, name: '小李' }, 500)
    // Entered without an amount on the first device, so the 80 from the second has nothing to
    // yield to. It stays in the sum below and gives no notice, whereas the 500 gives way to the
    // 300.
    await addSupplier(a.database, '王记')
    await addSupplier(b.database, '王记', 80)
    await bothSync()
    expect(await owed(a)).toBe(300 - 80)
    expect(await readNotices(b)).toEqual([
      '客户 李姐 已由其他设备录入，以其为准\n　名称：小李 → 李姐',
      '期初余额 李姐 已由其他设备录入，以其为准\n　期初欠款 ¥500.00 → 期初欠款 ¥300.00',
    ])
  })
})

describe('a product entered on two devices', () => {
  it('has the stock that each shop has counted, and none of it twice', async () => {
    // A third device of the same business, but with another shop id: its count belongs to a shelf
    // of its own.
    const branch = await openDevice(server, { ...shop, shopId: generateId() })
    await branch.sync()
    for (const [{ database }, pieces] of [
      [a, 5],
      [b, 7],
      [branch, 2],
    ] as const) {
      await addProduct(database, 'X1', pieces)
    }
    // The first device sends before the second, so its count of 5 stands. The last two turns let
    // both pull what came from the branch after them.
    for (const device of [a, b, branch, a, b]) await device.sync()
    await expectAgreement(server, a, b, branch)
    // 5 and 7 are counts of the same shelf, and only one may stand; the 2 is the branch's. Adding
    // all three would give 14.
    expect(await stock(a)).toBe(5 + 2)
    expect(await readNotices(b)).toEqual(['期初库存 X1__红__M 已由其他设备录入，以其为准\n　7 → 5'])
  })

  it('keeps the pack size that only the second one knew', async () => {
    await addProduct(a.database, 'X1', 0)
    const { productBusinessId } = await addProduct(b.database, 'X1', 0)
    await addPack(b.database, productBusinessId, 5)
    // Both are past their pull before either has sent anything.
    await b.sync({ network: (deliver, url) => deliverAfter(url, a, deliver) })
    await bothSync()
    const [product] = await recordsOf(a.database, 'products').query(Q.where('code', 'X1')).fetch()
    const packs = await recordsOf(a.database, 'product_unit_conversions').query().fetch()
    // The pack was entered under the second device's own product and has to hang on the one that
    // stayed. Comparing the whole list also shows that there is no other pack.
    expect(packs.map((pack) => [pack.productBusinessId, pack.packRatio])).toEqual([
      [product?.businessId, 5],
    ])
  })

  it('names each supplier once, though its prices come on another page than the product', async () => {
    // The supplier is there before the test enters anything. Its id is read on the first device
    // and used on both, so both prices name the same supplier.
    const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
    for (const device of [a, b]) {
      const { productBusinessId } = await addProduct(device.database, 'X1', 0)
      await linkSupplier(device, productBusinessId, supplier?.id ?? '', 30)
    }
    await bothSync()
    expect(await recordsOf(b.database, 'product_suppliers').query().fetchCount()).toBe(1)
    expect(await told(b)).toEqual([])
  })

  it('has the prices and packs of the first device, and the second one reads which', async () => {
    const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
    for (const [device, price, pieces] of [
      [a, 30, 5],
      [b, 32, 6],
    ] as const) {
      const { productBusinessId } = await addProduct(device.database, 'X1', 0)
      const ofProduct = Q.where('business_id', productBusinessId)
      const [product] = await recordsOf(device.database, 'products').query(ofProduct).fetch()
      // Twice the purchase price: 60 on the first device and 64 on the second, as the notice below
      // has it.
      await edit(device.database, 'products', product?.id ?? '', { retailPrice: price * 2 })
      await linkSupplier(device, productBusinessId, supplier?.id ?? '', price)
      await addPack(device.database, productBusinessId, pieces)
    }
    await bothSync()
    // Sorted, since the order of the notices isn't part of what is tested.
    expect([...(await readNotices(b))].sort()).toEqual([
      '包装换算 X1 已由其他设备录入，以其为准\n　每包件数：6 → 5',
      '商品 X1 已由其他设备录入，以其为准\n　售价：¥64 → ¥60',
      '进货价 X1 广州制衣 已由其他设备录入，以其为准\n　进货价：¥32 → ¥30',
    ])
  })
})

it('a colour that both rename has the name that reached the server last', async () => {
  await addWord(a.database, 'color', '玫红')
  await bothSync()
  // This rename is made first and still wins, so it is the arrival at the server that decides, not
  // the time of the edit.
  await renameWord(b.database, 'color', '玫红', '酒红')
  await renameWord(a.database, 'color', '玫红', '枣红')
  await bothSync()
  for (const { database } of [a, b]) {
    const colors = await recordsOf(database, 'colors').query().fetch()
    expect(colors.map(({ name }) => name)).toContain('酒红')
    expect(colors.map(({ name }) => name)).not.toContain('枣红')
  }
})

describe('what gets another value while the push is on its way', () => {
  /** Both are past their pull before either has sent anything, and this clerk goes on working. */
  async function syncMeanwhile(work: () => Promise<void>): Promise<void> {
    let isFirst = true
    await b.sync({
      network: async (deliver, url) => {
        // Pulls go straight through, and only the first push is held up. Without the flag the work
        // would be done again with every later push of this sync.
        if (!url.endsWith('push') || !isFirst) return deliver()
        isFirst = false
        // The order matters: the first device's row has to be on the server before the held push
        // arrives, and the edit has to come after that push was put together.
        await a.sync()
        await work()
        return deliver()
      },
    })
  }

  it('is a customer beside the one with the mistyped phone', async () => {
    const phone = '13911112222'
    await addCustomer(a.database, { name: '李姐', phone }, 300)
    const id = await addCustomer(b.database, { name: '小王', phone }, 50)
    await syncMeanwhile(() => edit(b.database, 'customers', id, { phone: '13911113333' }))
    await bothSync()
    // 300 for one customer and 50 for the other make 350. The 50 is found on the first device
    // under the id given on the second, so that row was sent as its own and not merged.
    expect([await owed(a), await owed(a, id), await told(b)]).toEqual([350, 50, []])
  })

  it('is a product beside the one with the mistyped code', async () => {
    await addProduct(a.database, 'X1', 5)
    const { skuBusinessId } = await addProduct(b.database, 'X1', 7)
    const isTwin = Q.where('code', 'X1')
    const [product] = await recordsOf(b.database, 'products').query(isTwin).fetch()
    await syncMeanwhile(() => edit(b.database, 'products', product?.id ?? '', { code: 'X2' }))
    await bothSync()
    const products = await recordsOf(a.database, 'products').query().fetch()
    expect(products.map(({ code }) => code).sort()).toEqual(['A1', 'X1', 'X2'])
    // The 7 pieces are still under the second device's own SKU, neither replaced by the 5 nor
    // added to them.
    expect([await stock(a, skuBusinessId), await told(b)]).toEqual([7, []])
  })
})

/**
 * Runs the real notice with an alert that only collects its text, and returns one string for each
 * notice.
 */
async function readNotices({ database }: TestDevice): Promise<readonly string[]> {
  const notices: string[] = []
  await tellOfDiscardedWork(database, {
    showAlert: async ({ message = '' }) => {
      // Splits only at line breaks that no full-width space follows. Detail lines begin with such
      // a space, so a heading and its details stay together: a heading, one detail and a second
      // heading give two notices.
      notices.push(...message.split(/\n(?!　)/))
      return null
    },
    shopId: undefined,
    giveBackCounts: async () => new Set(),
  })
  return notices
}

/** The other device is faster, by a moment. */
async function deliverAfter(
  url: string,
  other: TestDevice,
  deliver: () => Promise<unknown>,
): Promise<unknown> {
  // Every push waits for the other device, not only the first as in syncMeanwhile; pulls are
  // passed on at once.
  if (url.endsWith('push')) await other.sync()
  return deliver()
}

/**
 * Every call makes a new business_id, so the links of two devices are different rows even when
 * they mean the same supplier.
 */
function linkSupplier(
  { database }: TestDevice,
  product: string,
  supplier: string,
  price: number,
): Promise<void> {
  return write(database, (create) => [
    create('product_suppliers', {
      ...firstVersion(),
      business_id: generateId(),
      product_business_id: product,
      supplier_id: supplier,
      supplier_price: price,
    }),
  ])
}
