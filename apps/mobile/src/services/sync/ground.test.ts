/** What a document stands on was refused or removed elsewhere. Afterwards nothing names what nobody has. */

import { generateId } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { recordsOf } from '../../database/models'
import { latest } from '../../database/queries/versionedRows'
import { deletePartner } from '../../partners/services/partnerWrites'
import { queryShopTotalStock } from '../../queries/stock/totalStock'
import { buy, clerkOf, type Goods, sell, voidOrder } from './orders/testOrders'
import { firstVersion, write } from './orders/testRows'
import {
  addColour,
  addCustomer,
  addPack,
  addProduct,
  addSupplier,
  countStock,
  edit,
  removeProduct,
  removeProducts,
} from './orders/testShelf'
import { backUp } from './testBackup'
import { type Network, openDevice, type TestDevice } from './testDevices'
import { expectAgreement, left, owed, stock, told } from './testOutcome'
import { a, b, openTwoDevices, server, shop } from './testTwoDevices'

// Called at the top level, so that `a`, `b` and `server` also serve the loose tests between the
// two describes.
openTwoDevices()

// The sums below rest on what the helpers move: `sell` takes 2 pieces and leaves a debt of 60,
// `buy` adds 2, and A1, which the shop has from the start, counts for nothing in the stock. Who
// comes first in `syncAll` matters as much: the server meets that device's work first, and what
// the other one sends has to be fitted to it.
describe('a product that another device has removed', () => {
  let goods: Goods

  // Both devices start out with 5 pieces of X1. What they do after this stays on the device until
  // its next sync.
  beforeEach(async () => {
    goods = await addProduct(a.database, 'X1', 5)
    await a.sync()
    await b.sync()
  })

  /** Each sees what became of the other's work. */
  async function syncAll(...devices: readonly TestDevice[]): Promise<void> {
    // One round is not enough: what the last device sends is still news to the first. The
    // agreement is checked for `a` and `b` even when further devices take part.
    for (const device of [...devices, ...devices]) await device.sync()
    await expectAgreement(server, a, b)
  }
  // Sorted because the query asks for no order. A removed product is not among them, so this list
  // shows whether X1 is back.
  const codes = async () =>
    (await latest(a.database, 'products').fetch()).map(({ code }) => code).sort()
  /** As the home page tells it. */
  const shownStock = () => queryShopTotalStock(a.database, shop.tenantId, shop.shopId)
  // The default is looked up at each call, so it is the `b` of the running test. Another device
  // can be passed to let somebody else buy.
  const buyMore = async (billNo = 'PO-1', { database } = b) => {
    const [supplier] = await recordsOf(database, 'suppliers').query().fetch()
    await buy(database, billNo, { ...goods, supplierId: supplier?.id ?? '' })
  }

  // The removal is sent first and takes 5 pieces off; the purchase of 2 then brings the product
  // back. The old 5 stay written off, which is why 2 are left and not 7. Both read of it: one had
  // removed the product, the other had bought it.
  it('is back when more of it was bought, with all that went with it, and both users read of it', async () => {
    await addPack(a.database, goods.productBusinessId, 5)
    await a.sync()
    await removeProduct(a.database, 'IC-1', goods, 5)
    await buyMore()
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1', 'X1'])
    expect(await stock(a, goods.skuBusinessId)).toBe(2)
    const ofProduct = Q.where('product_business_id', goods.productBusinessId)
    expect(await latest(a.database, 'product_skus', ofProduct).fetchCount()).toBe(1)
    // No filter on `is_deleted` here, so a second pack row beside a deleted one would be counted
    // too.
    expect(await recordsOf(a.database, 'product_unit_conversions').query().fetchCount()).toBe(1)
    expect([await told(a), await told(b)]).toEqual([['returned X1'], ['returned X1']])
  })

  // A changed price alone does not bring a product back, as a later test shows. Here the purchase
  // does, and the price of 99 has to come along with it.
  it.each([
    ['before the pull', false],
    ['in the very moment of the push', true],
  ])('is back with the price that was changed here, when it went %s', async (_, isLate) => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await buyMore()
    const [product] = await latest(b.database, 'products', Q.where('code', 'X1')).fetch()
    await edit(b.database, 'products', product?.id ?? '', { retailPrice: 99 })
    if (!isLate) await a.sync()
    const network: Network = async (deliver, url) => {
      // Runs before the push of `b` is delivered, so the removal reaches the server when `b` has
      // already pulled and cannot know of it. In the other case `a` has synced before and has
      // nothing new to send here.
      if (url.endsWith('push')) await a.sync()
      return deliver()
    }
    await b.sync({ network })
    await syncAll(a, b)
    const [back] = await latest(a.database, 'products', Q.where('code', 'X1')).fetch()
    expect(back?.retailPrice).toBe(99)
    expect([await told(a), await told(b)]).toEqual([['returned X1'], ['returned X1']])
  })

  // X2, its pack and its removal are all entered before `b` syncs again. A pack that still had
  // `is_deleted` false afterwards would belong to a product that nobody has.
  it('takes its pack along, also when it was removed before it was ever sent', async () => {
    const coat = await addProduct(b.database, 'X2', 0)
    await addPack(b.database, coat.productBusinessId, 5)
    await removeProduct(b.database, 'IC-1', coat, 0)
    await syncAll(b, a)
    const packs = recordsOf(a.database, 'product_unit_conversions').query(
      Q.where('is_deleted', false),
    )
    expect(await packs.fetchCount()).toBe(0)
  })

  // Each device enters a colour of the same name as a row of its own, and `a` syncs first. The
  // server therefore has the name already when the row of `b` arrives, and the SKU that refers to
  // that row depends on how this is settled.
  it('leaves no stock when it was new and had to wait for its colour', async () => {
    const red = (database: Database) =>
      write(database, (create) => [create('colors', { name: '红' })])
    await red(a.database)
    await red(b.database)
    const coat = await addProduct(b.database, 'X2', 5)
    const [color] = await recordsOf(b.database, 'colors').query().fetch()
    const [sku] = await latest(
      b.database,
      'product_skus',
      Q.where('business_id', coat.skuBusinessId),
    ).fetch()
    await edit(b.database, 'product_skus', sku?.id ?? '', { colorId: color?.id ?? '' })
    await addColour(b.database, coat.productBusinessId, 3)
    await removeProducts(b.database, [coat.productBusinessId], [shop.shopId])
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1', 'X1'])
    // These 5 are the pieces of X1. Of the 5 and 3 that were entered for X2 and its second colour
    // none may be counted.
    expect(await stock(a)).toBe(5)
  })

  it.each(['new', 'known'])(
    'that was %s is back when the sale that had emptied its shelf is refused',
    async (kind) => {
      // Has to come before SO-2, which is later made to name this order as the one it replaces.
      await sell(b.database, 'SO-1', 'here', shop.goods)
      const coat = await addProduct(b.database, 'X2', 0)
      await addPack(b.database, coat.productBusinessId, 5)
      // A known product is on the server before its count, sale and removal are sent; a new one
      // arrives together with them.
      if (kind === 'known') await b.sync()
      await countStock(b.database, 'IC-1', coat, { book: 0, actual: 5 })
      await sell(b.database, 'SO-2', 'here', { ...shop.goods, ...coat })
      // The count found 5 and the sale took 2, so 3 are left to write off. When SO-2 is refused,
      // its 2 pieces return to a shelf that was thought empty: 5 - 3 = 2, and the product has to
      // be there for them.
      await removeProduct(b.database, 'IC-2', coat, 3)
      const orders = await latest(b.database, 'sales_orders').fetch()
      const idOf = (billNo: string) => orders.find((order) => order.billNo === billNo)?.id ?? ''
      // Written anew in place of one that still stands.
      await edit(b.database, 'sales_orders', idOf('SO-2'), { originalOrderId: idOf('SO-1') })
      await syncAll(b, a)
      expect(await codes()).toEqual(['A1', 'X1', 'X2'])
      expect(await stock(a, coat.skuBusinessId)).toBe(2)
      const packs = recordsOf(a.database, 'product_unit_conversions').query(
        Q.where('is_deleted', false),
      )
      expect(await packs.fetchCount()).toBe(1)
      expect(await told(b)).toEqual(['entry SO-2', 'returned X2'])
    },
  )

  // The 5 old pieces are gone with the removal, and the 3 of the new colour are reason enough to
  // keep the product.
  it('is back when a colour with stock was added to it', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await addColour(b.database, goods.productBusinessId, 3)
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1', 'X1'])
    expect(await stock(a)).toBe(3)
  })

  // The counterpart of the test above: with 0 pieces the new colour holds nothing back. The one
  // SKU that remains is that of A1, and `b` is told because its work was given up.
  it('stays removed, with the colour that was added and never used', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await addColour(b.database, goods.productBusinessId, 0)
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1'])
    expect(await latest(b.database, 'product_skus').fetchCount()).toBe(1)
    expect(await told(b)).toEqual(['change X1'])
  })

  it('stays removed when its price was changed here, and whoever changed it reads of that', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    const [product] = await latest(b.database, 'products', Q.where('code', 'X1')).fetch()
    await edit(b.database, 'products', product?.id ?? '', { retailPrice: 99 })
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1'])
    expect([await told(a), await told(b)]).toEqual([[], ['change X1']])
  })

  // The removal is synced first, which frees the code for the new product. When the purchase
  // brings the old one back, X1 is taken, and the returning product has to give way with X1-2.
  it('gets another code when a new product has taken its own', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await a.sync()
    await addProduct(a.database, 'X1', 1)
    await buyMore()
    await syncAll(a, b)
    expect(await codes()).toEqual(['A1', 'X1', 'X1-2'])
  })

  // Here the purchase is on the server before the removal is. The removal is given up together
  // with its write-off, so 5 + 2 = 7 pieces remain, and `a` alone has something to read.
  it('was not removed after all when the other device was first', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await buyMore()
    await addColour(b.database, goods.productBusinessId, 0)
    await syncAll(b, a)
    expect(await codes()).toEqual(['A1', 'X1'])
    expect(await stock(a, goods.skuBusinessId)).toBe(7)
    expect([await told(a), await told(b)]).toEqual([['removal X1'], []])
  })

  // In all four cases `a` has not heard of the sale and removes the product while it still counts
  // 5. The 2 sold pieces are among those 5 and must not be taken off twice: 5 - 2 - 5 would be -2,
  // and the next 2 pieces would vanish in that gap. Stock is therefore 0 after the removal, and a
  // purchase or a voided sale raises it to 2.
  it.each([
    ['before', 'more are bought'],
    ['before', 'the sale is voided'],
    ['after', 'more are bought'],
    ['after', 'the sale is voided'],
  ])(
    'has as many pieces when a sale elsewhere arrives %s its removal, and then %s',
    async (order, event) => {
      await sell(b.database, 'SO-1', 'here', { ...shop.goods, ...goods })
      if (order === 'before') await b.sync()
      await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
      await syncAll(a, b)
      expect(await shownStock()).toBe(0)
      await (event === 'more are bought' ? buyMore() : voidOrder(b.database, 'SO-1'))
      await syncAll(b, a)
      expect(await stock(a, goods.skuBusinessId)).toBe(2)
    },
  )

  // The phone is a third device under the user of `a`, so the user id cannot tell whose work was
  // known to whom. The phone ends at 5 - 2 + 2 = 5, while `a` removes the 5 that it knew. The sold
  // pieces were among those, which leaves the 2 that were bought.
  it('has as many pieces when the same person sells some and buys more here, and then removes it there', async () => {
    const phone = await openDevice(server, shop, { userId: a.caller.userId })
    await phone.sync()
    await sell(phone.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await buyMore('PO-1', phone)
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await syncAll(a, phone, b)
    expect(await stock(a, goods.skuBusinessId)).toBe(2)
  })

  it('has as many pieces when its server is put back to a backup from before it was back', async () => {
    const [sku] = await latest(
      b.database,
      'product_skus',
      Q.where('business_id', goods.skuBusinessId),
    ).fetch()
    await write(b.database, (create) => {
      const [colour, size] = [create('colors', { name: '红' }), create('sizes', { name: 'M' })]
      // `prepareUpdate` saves nothing by itself. The change is written because the row is returned
      // below together with the new colour and size.
      const described = sku?.prepareUpdate((row) => {
        Object.assign(row, { colorId: colour.id, sizeId: size.id })
      })
      return [colour, size, ...(described ? [described] : [])]
    })
    await syncAll(b, a)
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await a.sync()
    await sell(b.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await b.sync()
    // Taken when the sale and the removal are on the server but the purchase is not. After
    // `putBack` the server knows nothing of PO-1, though `b` has already sent it, and the 2 pieces
    // must still come out as 2.
    const putBack = await backUp(server, a)
    await buyMore()
    await b.sync()
    await putBack()
    await syncAll(b, a)
    expect(await stock(a, goods.skuBusinessId)).toBe(2)
  })

  // Both devices know 5 + 2 = 7 pieces when `a` removes them all. The cancellation then takes 2
  // away and PO-2 brings 2, which makes 0. If the cancellation were dropped because the product is
  // gone, PO-2 would leave 2 pieces that do not exist.
  it('has no more pieces when a purchase of them is voided elsewhere and written anew', async () => {
    await buyMore()
    await syncAll(b, a)
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await a.sync()
    const purchases = createPurchaseOrderService(createEventStore(b.database))
    await purchases.cancel({ ...clerkOf(b.database), billNo: 'PO-1' })
    // Sends the cancellation on its own, before there is a purchase that could make up for it.
    await b.sync()
    await buyMore('PO-2')
    await syncAll(b, a)
    expect(await stock(a, goods.skuBusinessId)).toBe(0)
  })

  // The same sum the other way round: 5 - 2 = 3 are removed, the voided sale returns 2 and the new
  // one takes them again. This time both steps are sent in one go.
  it('has no more pieces when a sale of them is voided elsewhere and they are sold to somebody else', async () => {
    await sell(b.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await syncAll(b, a)
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await a.sync()
    await voidOrder(b.database, 'SO-1')
    await sell(b.database, 'SO-2', 'here', { ...shop.goods, ...goods })
    await syncAll(b, a)
    expect(await stock(a, goods.skuBusinessId)).toBe(0)
  })

  // X2 is sold out at 2 - 2 = 0 when it is removed, and the voided sale puts 2 pieces back. With
  // the 5 of X1 the shop shows 7.
  it('that was new is back when the sale that had emptied its shelf is voided', async () => {
    const coat = await addProduct(b.database, 'X2', 2)
    await sell(b.database, 'SO-1', 'here', { ...shop.goods, ...coat })
    await removeProducts(b.database, [coat.productBusinessId], [shop.shopId])
    await voidOrder(b.database, 'SO-1')
    await syncAll(b, a)
    expect([await codes(), await shownStock()]).toEqual([['A1', 'X1', 'X2'], 7])
  })

  // Voiding SO-1 returns its 2 pieces and SO-2 takes them again, so nothing is left over that
  // could bring the product back. Just SO-2 is owed, hence 60 and not 120. Nobody gave up any
  // work, so neither user is told anything.
  it('stays removed when a sale arrives that was voided and written anew before', async () => {
    await sell(b.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await voidOrder(b.database, 'SO-1')
    await sell(b.database, 'SO-2', 'here', { ...shop.goods, ...goods })
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await syncAll(a, b)
    expect([await codes(), await shownStock(), await owed(a)]).toEqual([['A1'], 0, 60])
    expect([await told(a), await told(b)]).toEqual([[], []])
  })

  // The purchase reaches the server first, so the removal by `a` is given up, but the sale before
  // it really happened: 5 + 2 - 2 = 5 pieces, and the customer owes 60.
  it('was sold before it was removed here, and that sale counts though the product stays', async () => {
    await sell(a.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await removeProducts(a.database, [goods.productBusinessId], [shop.shopId])
    await buyMore()
    await syncAll(b, a)
    expect(await stock(b, goods.skuBusinessId)).toBe(5)
    expect(await owed(b, shop.goods.customerId)).toBe(60)
    expect([await told(a), await left(a)]).toEqual([['removal X1'], []])
  })

  it('was sold by a clerk who may no longer count it, and only the count waits for others', async () => {
    let permissions: readonly string[] = ['*']
    // Passed as a function, so the narrower list that is assigned further down applies without
    // opening the device again.
    const clerk = await openDevice(server, shop, { permissions: () => permissions })
    await clerk.sync()
    await sell(clerk.database, 'SO-1', 'here', { ...shop.goods, ...goods })
    await countStock(clerk.database, 'IC-1', goods, { book: 3, actual: 1 })
    await removeProducts(clerk.database, [goods.productBusinessId], [shop.shopId])
    // Sales and removals are still allowed, counts are not. The sale goes through and leaves 5 - 2
    // = 3 for the others, while IC-1, which would have made it 1, stays behind on the clerk's
    // device.
    permissions = ['sales.create', 'goods.product.delete']
    await syncAll(clerk, a, b)
    expect(await stock(b, goods.skuBusinessId)).toBe(3)
    expect(await left(clerk)).toEqual(['entry IC-1'])
  })

  // The removal loses against the purchase, and the new colour that went with it has to return: 5
  // + 2 + 3 = 10 pieces, and three SKUs counting the one of A1. The price of 99 does not return,
  // so `a` reads of that as well as of the removal.
  it('that was not removed after all has its new colour again, and the lost price is told', async () => {
    const { productBusinessId } = goods
    const [product] = await latest(a.database, 'products', Q.where('code', 'X1')).fetch()
    await edit(a.database, 'products', product?.id ?? '', { retailPrice: 99 })
    await addColour(a.database, productBusinessId, 3)
    await removeProducts(a.database, [productBusinessId], [shop.shopId])
    await buyMore()
    await syncAll(b, a)
    expect(await latest(b.database, 'product_skus').fetchCount()).toBe(3)
    expect(await stock(b)).toBe(10)
    expect(await told(a)).toEqual(['change X1', 'removal X1'])
  })

  // Neither a colour with 0 pieces nor a pack keeps a product, even though `b` has sent both
  // before the removal arrives. They go with it, and the one SKU left is that of A1.
  it('takes the colours with it that others have added, unless there is something of them', async () => {
    await removeProduct(a.database, 'IC-1', goods, 5)
    await addColour(b.database, goods.productBusinessId, 0)
    await addPack(b.database, goods.productBusinessId, 5)
    await syncAll(b, a)
    expect(await codes()).toEqual(['A1'])
    expect(await latest(b.database, 'product_skus').fetchCount()).toBe(1)
    const packs = recordsOf(b.database, 'product_unit_conversions').query(
      Q.where('is_deleted', false),
    )
    expect(await packs.fetchCount()).toBe(0)
  })
})

it.each([
  ['changed', ['change 大华']],
  ['changed and then removed', []],
])('whoever has %s a supplier that another device has removed hears %j', async (deeds, heard) => {
  await addSupplier(a.database, '大华')
  await a.sync()
  await b.sync()
  const named = Q.where('name', '大华')
  // The inner default keeps the destructuring from throwing when the query finds nothing.
  const [{ id = '' } = {}] = await recordsOf(b.database, 'suppliers').query(named).fetch()
  const remove = ({ database, caller: { userId } }: TestDevice) =>
    deletePartner(database, { ...shop, userId, permissions: ['*'] }, 'supplier', id)
  await remove(a)
  await edit(b.database, 'suppliers', id, { address: '广州' })
  if (deeds !== 'changed') await remove(b)
  // The removal by `a` is sent first, so the change by `b` meets a supplier that is gone. The
  // second turn of `a` fetches what came of it. If `b` has removed the supplier too, its change no
  // longer matters to anybody and nothing is told.
  for (const device of [a, b, a]) await device.sync()
  await expectAgreement(server, a, b)
  expect([await told(a), await told(b)]).toEqual([[], heard])
})

it('products removed with their stock in two shops stay removed, though there is more than one push takes', async () => {
  const shopIds = [shop.shopId, generateId()] as const
  const owner = await openDevice(server, shop, { shopIds })
  const branch = await openDevice(server, { ...shop, shopId: shopIds[1] })
  const codes = ['X1', 'X2', 'X3', 'X4']
  const goods = await Promise.all(codes.map((code) => addProduct(owner.database, code, 5)))
  await owner.sync()
  await branch.sync()
  // The position in the list makes the bill numbers, IC-0 to IC-3. Each product now has 5 pieces
  // in the first shop and 3 in the second.
  for (const [place, one] of goods.entries()) {
    await countStock(branch.database, `IC-${place}`, one, { book: 0, actual: 3 })
  }
  await branch.sync()
  await owner.sync()

  // These sales are not synced before the removal, so sales and removals for all four products
  // wait together in one device: 5 - 2 = 3 pieces of each remain in the first shop and 3 in the
  // second.
  for (const [place, one] of goods.entries()) {
    await sell(owner.database, `SO-${place}`, 'here', { ...shop.goods, ...one })
  }
  const productIds = goods.map(({ productBusinessId }) => productBusinessId)
  await removeProducts(owner.database, productIds, shopIds)
  for (const device of [owner, branch, owner]) await device.sync()
  await expectAgreement(server, owner, branch)
  expect(await latest(branch.database, 'products').fetchCount()).toBe(1)
  // The product that is left is A1. Nothing may be told to the owner, because a removal that was
  // sent in several parts must not look like a conflict with itself.
  expect([await stock(branch), await told(owner)]).toEqual([0, []])
})

describe('a clerk who may no longer enter customers or products', () => {
  // The first sync brings the shop's own rows to the new device, among them the supplier that two
  // of the tests look up there.
  const openClerk = async (...permissions: readonly string[]) => {
    const clerk = await openDevice(server, shop, { permissions })
    await clerk.sync()
    return clerk
  }

  // Neither customer may be entered by this clerk, but the sale is allowed and needs the first
  // one. His opening debt of 300 comes along, and with the sale he owes 360. The shop's total is
  // the same 360, which shows that the 80 of the second customer were not taken over.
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

  // The server already has the colour from `a` when the clerk's own row of that name arrives. The
  // sold SKU names the clerk's row, so keeping the SKU also means settling which colour it belongs
  // to.
  it('keeps the new colour that was sold, though not the supplier that was entered with it', async () => {
    const clerk = await openClerk('sales.create')
    await write(a.database, (create) => [create('colors', { name: '蓝' })])
    await a.sync()
    const { productBusinessId } = shop.goods
    const [supplier] = await recordsOf(clerk.database, 'suppliers').query().fetch()
    const skuBusinessId = generateId()
    await write(clerk.database, (create) => {
      const colour = create('colors', { name: '蓝' })
      const sku = { business_id: skuBusinessId, product_business_id: productBusinessId }
      const own = { ...firstVersion(), ...sku, sku: 'A1__蓝__M', color_id: colour.id }
      const price = { business_id: generateId(), product_business_id: productBusinessId }
      const offer = { ...firstVersion(), ...price, supplier_id: supplier?.id ?? '' }
      return [colour, create('product_skus', own), create('product_suppliers', offer)]
    })
    await sell(clerk.database, 'SO1', 'here', { ...shop.goods, skuBusinessId })
    await clerk.sync()
    await a.sync()
    await expectAgreement(server, a, clerk)
    // The SKU of A1 that was there before and the one that was sold. The supplier's offer is not
    // needed by the sale and is not kept.
    expect(await latest(a.database, 'product_skus').fetchCount()).toBe(2)
    expect(await recordsOf(a.database, 'product_suppliers').query().fetchCount()).toBe(0)
  })

  // Both products are entered without the right to do so. The purchase holds X1, with its 5 pieces
  // and the 2 bought, while X2 and its 5 are given up; that is why the total and the stock of X1
  // are both 7.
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
