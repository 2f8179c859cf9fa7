/*
 * Sells carts through the real service against a freshly opened test shop, and checks the rows it
 * leaves, the errors it throws and what it offers for a return. Database and service are new
 * before each test, while the bill counter and the offline flag live outside them: the counter
 * just runs on, but the flag has to be put back by whoever sets it. The later tests run exchanges
 * and receipts over the same database, because what is owed for a sale, and what its goods are
 * worth on return, depends on them.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { lineAmount, safeAdd, safeSubtract, sumLineAmounts } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { CartItem } from '../../cart/line'
import { shouldDisableOfflineCatalogExpansion } from '../../cart/policies/catalogExpansion'
import { recordsOf } from '../../database/models'
import { storeRows } from '../../database/testDatabase'
import { readAllOpenAmounts } from '../../queries/documents/openAmounts'
import { setCachedIsOffline } from '../../services/offline/offlineFlag'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'
import { createEventStore } from '../eventStore'
import { findOfflineSalesInvalidSkuLines } from '../offlineSalesChecks'
import { CUSTOMER, figuresOf, openTestShop, RED, SHIRT, SHOP, shirtsOf } from '../testShop'
import { createReceipt } from './partnerMoney'
import { createSalesExchangeService } from './salesExchange'
import { createSalesOrderService, type SalesOrderService } from './salesOrder'

const SOCKS = '50000000-0000-4000-8000-000000000009'
const ONE_SIZE = '50000000-0000-4000-8000-000000000010'

let database: Database
let sales: SalesOrderService
beforeEach(async () => {
  database = await openTestShop()
  const head = { tenant_id: SHOP.tenantId, sequence: 1, event_type: 'created', is_latest: true }
  // A product with neither colours nor SKUs, so that a sale of it has to find or make its SKU on
  // the way.
  const socks = { ...head, id: SOCKS, business_id: SOCKS, code: '袜子', status: 'active' }
  await storeRows(database, { products: [socks] })
  sales = createSalesOrderService(createEventStore(database))
})

/**
 * Documents are found again by their bill number, so two sales in one test must not share one.
 */
let number = 0
const sell = (...items: readonly CartItem[]) => {
  number += 1
  return sales.create({ ...SHOP, customerId: CUSTOMER.id, billNo: `SO-${number}`, items })
}
const shirts = (cells: Readonly<Record<string, number>>) => shirtsOf('sales', cells, 50)
/**
 * Starts from a shirt line with no cells filled in and drops its colour table, so that only
 * `quantity` says how many are sold. `fields` comes last and may put any of this back.
 */
const single = (fields: Partial<CartItem>): CartItem => ({
  ...shirts({}),
  specMode: 'single',
  skuState: undefined,
  quantity: 2,
  ...fields,
})
/**
 * Only flags the row, which stays in the table: the service still finds the customer and has to
 * look at `isDeleted`.
 */
const deleteCustomer = () =>
  database.write(async () => {
    const customer = await recordsOf(database, 'customers').find(CUSTOMER.id)
    await customer.update((row) => {
      row.isDeleted = true
    })
  })
const soldLines = async () => {
  const lines = await recordsOf(database, 'sales_order_details').query().fetch()
  return lines.map(({ sku, colorName, sizeName, quantity, unitPrice, productCode }) =>
    [productCode, sku, colorName, sizeName, quantity, unitPrice].join(' '),
  )
}

describe('a line', () => {
  it('of one colour says which, though it counts no colours', async () => {
    await sell(single({ skuBusinessId: RED }))
    expect(await soldLines()).toEqual(['A1 A1__红__M 红 M 2 50'])
  })

  it('of a product without colours gives it its one SKU', async () => {
    // No SKU has the id `new_1`; it must not end up as a SKU of its own beside the default one.
    const socks = { productBusinessId: SOCKS, productCode: '袜子', skuBusinessId: 'new_1' }
    await sell(single(socks), single({ ...socks, quantity: 1 }))
    expect(await soldLines()).toEqual([
      '袜子 袜子__默认 均色 均码 2 50',
      '袜子 袜子__默认 均色 均码 1 50',
    ])
    // Counts the whole table, so a second SKU made for the second line would show here, even with
    // the same code.
    expect((await recordsOf(database, 'product_skus').query().fetch()).length).toBe(3)
  })

  it('of goods of one size takes them from the stock that they have, whatever that size is called', async () => {
    const idOf = async (table: 'colors' | 'sizes', name: string) => {
      const [row] = await recordsOf(database, table).query(Q.where('name', name)).fetch()
      return row?.id ?? null
    }
    // The stock knows these socks as 红 in size 均码, while the cart below asks for 红 in 不分码. Both
    // names stand for goods of one size and have to lead to this SKU.
    const sku = {
      ...{ id: ONE_SIZE, business_id: ONE_SIZE, sku: '袜子__红', is_latest: true, sequence: 1 },
      ...{ tenant_id: SHOP.tenantId, product_id: SOCKS, product_business_id: SOCKS },
      ...{ color_id: await idOf('colors', '红'), size_id: await idOf('sizes', '均码') },
    }
    await storeRows(database, { product_skus: [sku] })
    const socks = { productBusinessId: SOCKS, productCode: '袜子' }
    const redSocks = { ...shirts({ '红/不分码': 2 }), ...socks }
    await sell(redSocks)
    // Offline no SKU can be created, so this second sale passes only if the stored one is found.
    // The flag outlives the test, hence the `finally`.
    setCachedIsOffline(true)
    try {
      expect(await findOfflineSalesInvalidSkuLines(database, SHOP.tenantId, [redSocks])).toEqual([])
      await sell(redSocks)
    } finally {
      setCachedIsOffline(false)
    }
    const lines = await recordsOf(database, 'sales_order_details').query().fetch()
    // One line from the sale online and one from the sale offline, both from the stored SKU.
    expect(lines.map(({ skuBusinessId }) => skuBusinessId)).toEqual([ONE_SIZE, ONE_SIZE])
  })

  it('sold by its hang tag keeps what that says', async () => {
    // The text in `displaySku` is what the line must show as its SKU, in place of a code built
    // from product, colour and size.
    const tag = { inventorySale: true, displaySku: '老款 红 M' }
    const skuState = matrixOf({ '红/M': 2 }, { policy: 'optional' })
    const socks = { productBusinessId: SOCKS, productCode: '袜子' }
    await sell(single({ ...socks, skuState, customFields: tag }))
    expect(await soldLines()).toEqual(['袜子 老款 红 M 红 M 2 50'])
  })

  // Each case names a part of the message that it expects. For the SKU that is gone, the id of a
  // product is used, which no SKU has.
  it.each<[string, CartItem, string]>([
    ['without its colours', { ...shirts({}), quantity: 2 }, '颜色尺码数量尚未完成'],
    ['that is more than its colours', { ...shirts({ '红/M': 1 }), quantity: 2 }, '与总数量不一致'],
    ['whose SKU is gone', single({ skuBusinessId: SOCKS }), '规格已删除'],
    ['without a price', { ...shirts({ '红/M': 1 }), unitPrice: undefined }, '请填写单价'],
  ])('%s is refused, and nothing is written', async (_, line, reason) => {
    await expect(sell(line)).rejects.toThrow(reason)
    // Lines and orders are both looked at, since a refusal halfway could otherwise leave one
    // without the other.
    expect(await soldLines()).toEqual([])
    expect(await recordsOf(database, 'sales_orders').query().fetch()).toEqual([])
  })
})

describe('without a network', () => {
  beforeEach(() => setCachedIsOffline(true))
  afterEach(() => setCachedIsOffline(false))

  it('the shop sells what it has, and creates nothing', async () => {
    await sell(shirts({ '红/M': 1 }))
    // The same green shirt is refused twice for different reasons: first the colour itself is
    // unknown, then, once 绿 is stored, the SKU of 绿 in M is still missing.
    await expect(sell(shirts({ '绿/M': 1 }))).rejects.toThrow('不可新建颜色/尺码')
    await storeRows(database, { colors: [{ tenant_id: SHOP.tenantId, name: '绿' }] })
    await expect(sell(shirts({ '绿/M': 1 }))).rejects.toThrow('不可新建 SKU')
    await expect(sell(single({ isNewProductDraft: true }))).rejects.toThrow('不可新建 SKU')
    // Only the one red shirt of the first sale has left the stock; the refused sales took nothing.
    expect(await figuresOf(database)).toMatchObject({ red: 9 })
    const redSocks = single({
      productBusinessId: SOCKS,
      productCode: '袜子',
      skuState: matrixOf({ '红/M': 2 }, { policy: 'optional' }),
      customFields: { skuQuantityModeLocked: true },
    })
    // Of these lines just the green shirt is reported. The socks name 红/M, for which they have no
    // SKU, but their table is optional and they are sold by quantity alone.
    const cart = [shirts({ '红/M': 1, '绿/M': 2 }), single({}), redSocks]
    expect(await findOfflineSalesInvalidSkuLines(database, SHOP.tenantId, cart)).toEqual([
      { productCode: 'A1', colorName: '绿', sizeName: 'M' },
    ])
  })

  it('buying waits, selling and voiding a sale do not', async () => {
    await assertOfflineWriteAllowed('sales.order.cancel')
    await expect(assertOfflineWriteAllowed('purchase.order.create')).rejects.toThrow('离线')
    const mayNotGrow = (['sales', 'purchase'] as const).map((scene) =>
      shouldDisableOfflineCatalogExpansion(true, scene),
    )
    // Offline, the catalogue is closed to new entries in a sale but not in a purchase, which is
    // held back as a whole by the check above.
    expect(mayNotGrow).toEqual([true, false])
    setCachedIsOffline(false)
    await assertOfflineWriteAllowed('purchase.order.create')
  })
})

it('an order is the start of the next one, or of a return', async () => {
  const { id } = await sell(shirts({ '红/M': 1, '蓝/M': 2 }))
  const { order, items } = await sales.getPrefillData(id)
  expect(order.customerId).toBe(CUSTOMER.id)
  const shown = items.map((item) => [item.productBusinessId, item.colorName, item.quantity])
  expect(shown).toEqual([
    [SHIRT, '红', 1],
    [SHIRT, '蓝', 2],
  ])
  const all = await sales.getSalesExchangePrefillData(id)
  // Three shirts at 50 with nothing paid: 150 is still open.
  expect(all.order.unpaidAmount).toBe(150)
  const [, blue] = all.details
  const selectedDetailIds = [String(blue?.id)]
  const some = await sales.getSalesExchangePrefillData(id, { selectedDetailIds })
  // The chosen line is the very one from the full list, price included: choosing fewer lines must
  // not spread the money anew.
  expect(some.details).toEqual([blue])
})

it('goods come back at what was paid for them, and for nothing when nobody will pay any more', async () => {
  const offer = async (paidAmount: number) => {
    number += 1
    // Three shirts at 50 make 150, less 20 leaves 130 to pay, whether it is paid at once or not at
    // all.
    const money = { discountAmount: 20, paidAmount, paymentMethod: 'alipay' } as const
    const items = [shirts({ '红/M': 1, '蓝/M': 2 })]
    const sale = { ...SHOP, ...money, customerId: CUSTOMER.id, billNo: `SO-${number}`, items }
    const { id } = await sales.create(sale)
    return sales.getSalesExchangePrefillData(id)
  }
  const worthOf = ({ details }: Awaited<ReturnType<typeof offer>>) =>
    sumLineAmounts(details.map(({ quantity = 0, unitPrice = 0 }) => ({ quantity, unitPrice })))
  const paid = await offer(130)
  // A third of 130 is no whole cent. One red at 43.33 and two blue at 43.335, which is 86.67, add
  // up to exactly 130; with 43.33 for each piece a cent would be missing.
  expect(paid.details.map(({ unitPrice }) => unitPrice)).toEqual([43.33, 43.335])
  expect([worthOf(paid), paid.order.paymentMethod]).toEqual([130, 'alipay'])
  const owed = await offer(0)
  // An unpaid sale is still worth 130 on return, because the goods then reduce the debt instead of
  // being paid out.
  expect(worthOf(owed)).toBe(130)

  await deleteCustomer()
  expect(worthOf(await sales.getSalesExchangePrefillData(paid.order.id))).toBe(130)
  // With the customer deleted, the open 130 counts as lost, and 130 less 130 leaves nothing to
  // give back. The sale that was paid keeps its worth.
  expect(worthOf(await sales.getSalesExchangePrefillData(owed.order.id))).toBe(0)
})

it.each<
  [string, number, readonly (readonly [pieces: number, then?: 'voided' | 'worn'])[], number[]]
>([
  ['one by one', 248.23, [[1], [1]], [124.12, 124.11]],
  ['one by one, of three', 100, [[1], [1], [1]], [33.33, 33.34, 33.33]],
  ['several at once', 100, [[2], [1]], [66.67, 33.33]],
  ['after a return that was voided', 248.23, [[1, 'voided'], [1], [1]], [124.12, 124.12, 124.11]],
  // What the shop kept back for wear is not paid out with the next piece.
  ['after a worn one', 248.23, [[1, 'worn'], [1]], [20, 124.12]],
])(
  'pieces that come back %s get what was paid, to the cent',
  async (_, paidAmount, returns, refunds) => {
    const exchanges = createSalesExchangeService(createEventStore(database))
    await database.write(async () => {
      const shirt = await recordsOf(database, 'products').find(SHIRT)
      await shirt.update((row) => {
        // One piece costs half a cent more than a whole amount, so costs rounded piece by piece
        // could drift from the cost of the whole sale.
        row.costPrice = 20.005
      })
    })
    const document = { ...SHOP, customerId: CUSTOMER.id }
    // Pieces of a voided return go back to the customer and are returned again later, so they are
    // not counted twice.
    const sold = returns.reduce((sum, [pieces, then]) => sum + (then === 'voided' ? 0 : pieces), 0)
    // Brings the total down to what is paid, so that nothing stays open: two pieces at 150 make
    // 300, and 248.23 paid means a discount of 51.77.
    const discountAmount = safeSubtract(sold * 150, paidAmount)
    number += 1
    const sale = { ...document, billNo: `SO-${number}`, discountAmount, paidAmount }
    const items = [shirtsOf('sales', { '红/M': sold }, 150)]
    const { id } = await sales.create({ ...sale, items, paymentMethod: 'cash' })
    const given: number[] = []
    for (const [index, [pieces, then]] of returns.entries()) {
      // Read anew before each return, since the price offered depends on the returns already made.
      const { details } = await sales.getSalesExchangePrefillData(id)
      const price = then === 'worn' ? 20 : (details[0]?.unitPrice ?? 0)
      // Below 0 in the exchange, because the money goes out to the customer.
      const refund = lineAmount(price, pieces)
      const billNo = `EX-${index}`
      await exchanges.create({
        ...document,
        ...{ billNo, paidAmount: -refund, originalOrderId: id, exchangeItems: [] },
        returnItems: [shirtsOf('salesExchangeReturn', { '红/M': pieces }, price)],
      })
      if (then === 'voided') await exchanges.cancel({ ...SHOP, billNo, reason: '没有退' })
      given.push(refund)
    }
    expect(given).toEqual(refunds)
    // All are back, and the stock is worth what it was.
    const moves = await recordsOf(database, 'stock_movements').query().fetch()
    // The cost that left with the sale has to come back to the cent through the returns, with the
    // voided one and its reversal cancelling out.
    expect(safeAdd(...moves.map(({ totalCost }) => totalCost ?? 0))).toBe(0)
  },
)

it('goods that came back on credit, and money for no sale in particular, lower what is owed for a sale', async () => {
  const exchanges = createSalesExchangeService(createEventStore(database))
  number += 1
  const document = { ...SHOP, customerId: CUSTOMER.id }
  const items = [shirts({ '红/M': 4 })]
  const sale = { ...document, billNo: `SO-${number}`, items, paidAmount: 80 }
  const { id } = await sales.create({ ...sale, paymentMethod: 'cash' })
  // Asks the service each time, so every figure below reflects the documents written up to then.
  const owed = async () => (await sales.getSalesExchangePrefillData(id)).order.unpaidAmount
  const takeBack = (billNo: string, pieces: number, paidAmount: number) =>
    exchanges.create({
      ...document,
      ...{ billNo, paidAmount, originalOrderId: id, exchangeItems: [] },
      returnItems: [shirtsOf('salesExchangeReturn', { '红/M': pieces }, 50)],
    })
  // Four shirts at 50 make 200, of which 80 was paid.
  expect(await owed()).toBe(120)
  await takeBack('EX-1', 1, 0)
  expect(await owed()).toBe(70)
  await takeBack('EX-2', 1, -50)
  // The piece lowers the debt by 50, but 50 was handed out for it, so 70 stays.
  expect(await owed()).toBe(70)
  await takeBack('EX-3', 2, 0)
  // Two more pieces are worth 100 against 70 owed; the result stops at 0 and doesn't become -30.
  expect(await owed()).toBe(0)
  await exchanges.cancel({ ...SHOP, billNo: 'EX-1', reason: '没有退' })
  // Without EX-1 the goods back on credit are worth 100, and 200 less 80 less 100 leaves 20.
  expect(await owed()).toBe(20)
  const receipt = { ...document, billNo: 'REC-1', amount: 15, paymentMethod: 'cash' } as const
  await createReceipt(createEventStore(database), receipt)
  // The receipt names no sale, so the order itself still lacks 20. The customer's account,
  // however, is down to 5, and the lower figure counts.
  expect(await owed()).toBe(5)
  await createReceipt(createEventStore(database), { ...receipt, billNo: 'REC-2', amount: 5 })
  // Nothing is lost of what was settled before.
  await deleteCustomer()
  const { order, details } = await sales.getSalesExchangePrefillData(id)
  // The second receipt has brought the account to 0 before the customer is deleted, so there is
  // nothing to lose and a shirt keeps its full price of 50.
  expect([order.lostAmount, details[0]?.unitPrice]).toEqual([0, 50])
})

it('a sale stays open though a newer one came back on an earlier day than its own', async () => {
  const [older, newer] = [await sell(shirts({ '红/M': 2 })), await sell(shirts({ '红/M': 2 }))]
  const items = [shirtsOf('salesExchangeReturn', { '红/M': 2 }, 50)]
  await createSalesExchangeService(createEventStore(database)).create({
    ...SHOP,
    ...{ customerId: CUSTOMER.id, billNo: 'EX-1', paidAmount: 0, originalOrderId: newer.id },
    ...{ returnItems: items, exchangeItems: [] },
  })
  // Whoever notes a return later chooses its day.
  await database.write(async () => {
    const sale = await recordsOf(database, 'sales_orders').find(newer.id)
    await sale.update((row) => {
      // Moves the newer sale two days ahead, so that its return now lies before it.
      row.billDate = new Date(Date.now() + 2 * 86_400_000)
    })
  })
  const open = await readAllOpenAmounts(database, { ...SHOP, partnerType: 'customer' })
  // The return was worth 100 and belongs to the newer sale. Counted by day alone, it could be
  // taken for payment of the older one, which must stay open at its full 100.
  expect(open.get(older.billNo)).toBe(100)
})
