/*
 * Checks what a purchase does to the catalogue: the cost and retail prices of products and SKUs,
 * the prices remembered per supplier, and new colours, sizes and photos. Each test opens its own
 * shop, buys through the service and reads the tables back. Much of it is about undoing: when a
 * purchase is voided, renumbered, entered late or written anew, the prices must come from the
 * purchases that still stand.
 */
import { generateId } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { storeRows } from '../../database/testDatabase'
import { createPartnerQuoteRepository } from '../../queries/partners/tradeFacts'
import { renumberUnsyncedOrderAggregate } from '../../services/sync/orders/renumber'
import { createEventStore } from '../eventStore'
import { prepareNextVersion } from '../product/versions'
import { BLUE, openTestShop, RED, SHIRT, SHOP, SUPPLIER, shirtsOf } from '../testShop'
import { createStockWriteCostPolicyService } from './costs'
import { createPurchaseOrderService, type PurchaseOrderService } from './purchaseOrder'

/**
 * Adds half to the cost, so goods bought at 2 retail at 3. Tests that leave this out buy without a
 * pricing rule.
 */
const purchasePricingConfig = { markupRatePercent: 50, tailDigit: null, configured: true }

let database: Database
let purchases: PurchaseOrderService
beforeEach(async () => {
  database = await openTestShop()
  purchases = createPurchaseOrderService(createEventStore(database))
})

/**
 * The keys of `cells` are colour/size, the values pieces. Each price makes a line of its own with
 * the same cells, so two prices buy the same goods twice in one document.
 */
const buy = (
  billNo: string,
  cells: Readonly<Record<string, number>>,
  ...prices: readonly number[]
) =>
  purchases.create({
    ...SHOP,
    supplierId: SUPPLIER.id,
    billNo,
    items: prices.map((price) => shirtsOf('purchase', cells, price)),
    purchasePricingConfig,
  })
const skus = async () => {
  const rows = await recordsOf(database, 'product_skus').query().fetch()
  return Object.fromEntries(rows.map(({ sku, costPrice }) => [sku, costPrice]))
}
/**
 * Rows of products come first, then those of SKUs, each as price and version. The queries set no
 * sort order, so the expectations rely on the order in which the rows come back.
 */
const supplierPrices = async () => {
  const [products, ofSkus] = await Promise.all([
    recordsOf(database, 'product_suppliers').query().fetch(),
    recordsOf(database, 'product_sku_suppliers').query().fetch(),
  ])
  return [...products, ...ofSkus].map(({ supplierPrice, sequence }) => [supplierPrice, sequence])
}

it('creates a colour that is new, and remembers what the goods cost and who asked it', async () => {
  await buy('PO-1', { '红/M': 2, '绿/M': 1 }, 25)
  expect(await skus()).toEqual({ A1__红__M: 25, A1__蓝__M: null, A1__绿__M: 25 })
  const product = () => recordsOf(database, 'products').find(SHIRT)
  // PO-1 left out blue, and the shirt keeps its own cost of 20. PO-2 buys all three colours at 26,
  // and the shirt follows.
  expect(await product()).toMatchObject({ costPrice: 20 })
  await buy('PO-2', { '红/M': 1, '蓝/M': 1, '绿/M': 1 }, 26)
  expect(await skus()).toEqual({ A1__红__M: 26, A1__蓝__M: 26, A1__绿__M: 26 })
  expect(await product()).toMatchObject({ costPrice: 26 })
  // Of the shirt, and of its three SKUs, of which blue was bought once.
  expect(await supplierPrices()).toEqual([
    [26, 2],
    [26, 2],
    [26, 2],
    [26, 1],
  ])
})

it('buys goods that are off sale without the right to take them off it', async () => {
  // One generated id serves as row id, business id and event id, which lets the test find the
  // product again with `find(cap)`.
  const cap = generateId()
  const [red] = await recordsOf(database, 'colors').query(Q.where('name', '红')).fetch()
  const [size] = await recordsOf(database, 'sizes').query(Q.where('name', 'M')).fetch()
  const head = { tenant_id: SHOP.tenantId, is_latest: true, business_id: cap, event_id: cap }
  const goods = { product_business_id: cap, color_id: red?.id ?? null, size_id: size?.id ?? null }
  await storeRows(database, {
    products: [{ ...head, id: cap, code: 'C1', status: 'inactive', spec_mode: 'multi' }],
    product_skus: [{ ...head, ...goods, sku: 'C1__红__M' }],
  })
  // The helper builds lines for the shirt. Overriding the product's id and code below turns this
  // one into a line for the other product.
  const line = shirtsOf('purchase', { '红/M': 1 }, 25)
  await purchases.create({
    ...SHOP,
    permissions: ['goods.purchase.create'],
    supplierId: SUPPLIER.id,
    billNo: 'PO-1',
    items: [{ ...line, productBusinessId: cap, productCode: 'C1' }],
    purchasePricingConfig,
  })
  const product = await recordsOf(database, 'products').find(cap)
  // The purchase did write to the product, as the cost of 25 shows, yet left its status alone.
  expect(product).toMatchObject({ status: 'inactive', costPrice: 25 })
})

it('a new colour of goods in one size has the size of the others, whichever name that goes by', async () => {
  const scarf = generateId()
  const { tenantId } = SHOP
  const head = { tenant_id: tenantId, is_latest: true, business_id: scarf, event_id: scarf }
  const [red] = await recordsOf(database, 'colors').query(Q.where('name', '红')).fetch()
  const [oneSize] = await recordsOf(database, 'sizes').query(Q.where('name', '均码')).fetch()
  // The shop now has two size records for goods in one size. The existing SKU uses the one named
  // 均码, while the purchase below asks for 不分码.
  await storeRows(database, {
    sizes: [{ tenant_id: tenantId, name: '不分码' }],
    products: [{ ...head, code: 'S1', status: 'active', spec_mode: 'multi' }],
    product_skus: [
      {
        ...head,
        product_business_id: scarf,
        color_id: red?.id ?? null,
        size_id: oneSize?.id ?? null,
        sku: 'S1__红',
      },
    ],
  })
  const line = shirtsOf('purchase', { '绿/不分码': 2 }, 9)
  const items = [{ ...line, productBusinessId: scarf, productCode: 'S1' }]
  await purchases.create({ ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-1', items })
  const ofScarf = Q.where('product_business_id', scarf)
  const sizes = await recordsOf(database, 'product_skus').query(ofScarf).fetch()
  // The new green SKU took the size of the red one and not the one its line named, so the product
  // does not end up with two sizes that mean the same.
  expect(sizes.map(({ sizeId }) => sizeId)).toEqual([oneSize?.id, oneSize?.id])
})

it('leaves the prices of goods alone that were a gift', async () => {
  await buy('PO-1', { '红/M': 2, '绿/M': 1 }, 0)
  // Red existed and stays without a cost. Green is created by this purchase and starts with the
  // shirt's 20, since a price of 0 says nothing about its worth.
  expect(await skus()).toMatchObject({ A1__红__M: null, A1__绿__M: 20 })
  expect(await supplierPrices()).toEqual([])
})

it.each([
  [0, 25],
  [25, 0],
])('a new colour that came as a gift, too, costs what was paid for it', async (...prices) => {
  // Both lines hold the same new colour, once free and once at 25. Running both orders makes sure
  // that a gift on the last line doesn't overwrite the price paid.
  await buy('PO-1', { '绿/M': 1 }, ...prices)
  expect(await skus()).toMatchObject({ A1__绿__M: 25 })
})

it('leaves the retail price open where the markup on a few 分 comes to nothing', async () => {
  const retail = async () => {
    const products = await recordsOf(database, 'products').query().fetch()
    return products.map(({ retailPrice }) => retailPrice)
  }
  // Half on top of 0.03 gives 0.045, and the product keeps no retail price at all instead of one
  // of 0.
  await buy('PO-1', { '红/M': 100 }, 0.03)
  expect(await retail()).toEqual([null])
  await buy('PO-2', { '红/M': 100 }, 2)
  expect(await retail()).toEqual([3])
})

it('refuses an amount that the user has seen and that the lines do not come to', async () => {
  const items = [shirtsOf('purchase', { '红/M': 2 }, 25)]
  // Two pieces at 25 come to 50, not 40. The refusal must also leave no order behind, which the
  // last line checks.
  const purchase = { ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-1', items, finalAmount: 40 }
  await expect(purchases.create(purchase)).rejects.toThrow('应付金额')
  expect(await recordsOf(database, 'purchase_orders').query().fetch()).toEqual([])
})

it('puts a picked photo on the product, the later one of two', async () => {
  // The ids of the shirt and of red merely serve as two different asset ids here; both lines are
  // for the same shirt.
  const pictured = (assetId: string) => ({
    ...shirtsOf('purchase', { '红/M': 1 }, 25),
    draftProductMeta: { images: [{ assetId, originalKey: 'k' }] },
  })
  const items = [pictured(SHIRT), pictured(RED)]
  await purchases.create({ ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-1', items })
  const { images, sequence, costPrice } = await recordsOf(database, 'products').find(SHIRT)
  // Version 2 and not 3: the two photos end up in a single new version of the product, and its
  // cost stays as it was.
  expect({ images, sequence, costPrice }).toEqual({
    images: JSON.stringify([{ assetId: RED, originalKey: 'k' }]),
    sequence: 2,
    costPrice: 20,
  })
})

it('a voided purchase takes its prices along, unless they were changed or the goods bought again since', async () => {
  // Takes the first supplier price, which is the shirt's own, next to the costs of all SKUs.
  const costs = async () => [await skus(), await supplierPrices().then(([ofShirt]) => ofShirt?.[0])]
  const cancel = (billNo: string) => purchases.cancel({ ...SHOP, billNo })
  await buy('PO-0', { '红/M': 10 }, 255)
  await cancel('PO-0')
  // Nothing was bought before PO-0, so red goes back to no cost. The supplier's row remains, with
  // a price of 0.
  expect(await costs()).toEqual([{ A1__红__M: null, A1__蓝__M: null }, 0])
  await buy('PO-1', { '红/M': 10, '蓝/M': 1 }, 25.5)
  await buy('PO-2', { '红/M': 10 }, 255)
  expect(await costs()).toEqual([{ A1__红__M: 255, A1__蓝__M: 25.5 }, 255])
  await cancel('PO-2')
  expect(await costs()).toEqual([{ A1__红__M: 25.5, A1__蓝__M: 25.5 }, 25.5])

  await buy('PO-3', { '红/M': 10 }, 30)
  await buy('PO-4', { '红/M': 10 }, 31)
  // PO-3 is no longer the latest, so voiding it changes nothing. Voiding PO-4 afterwards must skip
  // the voided 30 and go back to the 25.5 of PO-1.
  await cancel('PO-3')
  expect(await costs()).toEqual([{ A1__红__M: 31, A1__蓝__M: 25.5 }, 31])
  await cancel('PO-4')
  expect(await costs()).toEqual([{ A1__红__M: 25.5, A1__蓝__M: 25.5 }, 25.5])

  await buy('PO-5', { '红/M': 10 }, 32)
  await buy('PO-6', { '红/M': 10 }, 32)
  // Both purchases cost 32, so the current price alone can't tell whose it is. It has to stay
  // while PO-6 stands and go with it.
  await cancel('PO-5')
  expect(await costs()).toEqual([{ A1__红__M: 32, A1__蓝__M: 25.5 }, 32])
  await cancel('PO-6')
  expect(await costs()).toEqual([{ A1__红__M: 25.5, A1__蓝__M: 25.5 }, 25.5])
})

it.each([
  [100, 100, 100],
  [100, 100, 120],
  [100, 120, 100],
  [120, 100, 100],
])(
  'goods bought at %i, %i and %i cost the last of that which stands, in whatever order it is voided',
  async (...paid) => {
    // Includes retail prices, so the comparison at the end of each round shows that the markup was
    // undone along with the cost.
    const catalog = async () => {
      const [products, ofColors] = await Promise.all([
        recordsOf(database, 'products').query().fetch(),
        recordsOf(database, 'product_skus').query().fetch(),
      ])
      return [...products, ...ofColors].map(({ costPrice, retailPrice }) => [
        costPrice,
        retailPrice,
      ])
    }
    const before = await catalog()
    // All six orders of voiding three purchases run in the same database. The order is part of
    // each bill number to keep the numbers distinct, and each round must leave the catalogue as it
    // found it for the next.
    for (const order of ['012', '021', '102', '120', '201', '210']) {
      for (const [index, price] of paid.entries()) {
        // Blue is bought in the second purchase alone, so its price must last exactly as long as
        // that one stands.
        const cells = index === 1 ? { '红/M': 1, '蓝/M': 1 } : { '红/M': 1 }
        await buy(`PO-${order}-${index}`, cells, price)
      }
      // Keyed by position and kept in order of purchase, so the last value left is the price red
      // should have. With 100, 120 and 100, voiding the third leaves red at 120.
      const standing = new Map(paid.entries())
      for (const index of order) {
        await purchases.cancel({ ...SHOP, billNo: `PO-${order}-${index}` })
        standing.delete(Number(index))
        const red = [...standing.values()].at(-1) ?? null
        const blue = standing.get(1) ?? null
        expect(await skus()).toEqual({ A1__红__M: red, A1__蓝__M: blue })
        // A withdrawn supplier price is stored as 0; it is turned into null here to compare with
        // the expected costs.
        const asked = (await supplierPrices()).map(([price]) => price || null)
        expect(asked).toEqual([red, red, blue])
      }
      expect(await catalog()).toEqual(before)
    }
  },
)

it.each([
  ['bought again', 0],
  ['entered late', 30],
])('a voided purchase takes the cost of blue along, though red was %s', async (_, daysAgo) => {
  await buy('PO-1', { '红/M': 1, '蓝/M': 1 }, 450)
  const items = [shirtsOf('purchase', { '红/M': 1 }, 45)]
  // 86,400,000 milliseconds are a day. With 30 days the second purchase is dated before PO-1,
  // although it was entered after it.
  const billDate = new Date(Date.now() - daysAgo * 86_400_000)
  const red = { ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-2', billDate, items }
  await purchases.create({ ...red, purchasePricingConfig })
  await purchases.cancel({ ...SHOP, billNo: 'PO-1' })
  const { readPieceCosts } = createStockWriteCostPolicyService(database)
  // Red costs the 45 of the purchase that stands, in both cases. Blue has none left and falls back
  // to the shirt's 20.
  expect([...(await readPieceCosts(SHOP.tenantId, [RED, BLUE])).values()]).toEqual([45, 20])
})

it.each([
  [65, 'stands'],
  [60, 'was voided'],
])(
  'a voided purchase gives way to the %i typed before it, where the one at 60 %s',
  async (costPrice, state) => {
    await buy('PO-1', { '红/M': 1 }, 60)
    // In the second case red has no cost left when 60 is typed in, so that figure belongs to the
    // user although a voided purchase had the same.
    if (state === 'was voided') await purchases.cancel({ ...SHOP, billNo: 'PO-1' })
    const red = await recordsOf(database, 'product_skus').find(RED)
    const typed = { eventType: 'updated' as const, updates: { costPrice } }
    // Writes a new SKU version directly, as an edit of the product would, with no purchase behind
    // it.
    await database.write(async () => database.batch(prepareNextVersion(red, typed)))
    await buy('PO-2', { '红/M': 1 }, 70)
    expect(await skus()).toMatchObject({ A1__红__M: 70 })
    await purchases.cancel({ ...SHOP, billNo: 'PO-2' })
    // Expects the typed price back: 65 rather than the 60 of PO-1, and 60 rather than nothing
    // where PO-1 was voided.
    expect(await skus()).toMatchObject({ A1__红__M: costPrice })
  },
)

it('a voided purchase takes its prices along under whatever number the server has it', async () => {
  await buy('PO-1', { '红/M': 1 }, 25)
  await buy('PO-2', { '红/M': 1 }, 30)
  // The prices were written while the purchase was still PO-2. Voiding it as PO-3 must still
  // recognise them as its own and go back to 25.
  await renumberUnsyncedOrderAggregate(database, {
    orderTable: 'purchase_orders',
    oldBillNo: 'PO-2',
    newBillNo: 'PO-3',
  })
  await purchases.cancel({ ...SHOP, billNo: 'PO-3' })
  expect(await skus()).toMatchObject({ A1__红__M: 25 })
})

it('a purchase that is entered late sets no price of today', async () => {
  await buy('PO-1', { '红/M': 1 }, 25)
  const items = [shirtsOf('purchase', { '红/M': 1, '蓝/M': 1 }, 19)]
  const billDate = new Date(Date.now() - 30 * 86_400_000)
  const late = { ...SHOP, supplierId: SUPPLIER.id, billNo: 'PO-0', billDate, items }
  await purchases.create({ ...late, purchasePricingConfig })
  // Red keeps the 25 of the newer purchase. Blue had no price yet, so even a purchase dated 30
  // days back sets its 19.
  expect(await skus()).toEqual({ A1__红__M: 25, A1__蓝__M: 19 })
  // The shirt's, of which red was bought since, red's and blue's.
  expect(await supplierPrices()).toEqual([
    [25, 1],
    [25, 1],
    [19, 1],
  ])
})

it('a purchase that is written anew is as old as the voided one: what was bought since costs what it did', async () => {
  // Voids a purchase and writes it again with a link to the original. Returns red's cost, followed
  // by the supplier prices of the shirt and of red.
  const buyAnew = async (
    voided: string,
    billNo: string,
    price: number,
    supplierId = SUPPLIER.id,
  ) => {
    const [original] = await recordsOf(database, 'purchase_orders')
      .query(Q.where('bill_no', voided))
      .fetch()
    await purchases.cancel({ ...SHOP, billNo: voided })
    const items = [shirtsOf('purchase', { '红/M': 1 }, price)]
    const anew = { ...SHOP, supplierId, billNo, items, originalOrderId: original?.id }
    await purchases.create({ ...anew, purchasePricingConfig })
    return [(await skus()).A1__红__M, ...(await supplierPrices()).map(([price]) => price)]
  }
  await buy('PO-1', { '红/M': 1 }, 20)
  await buy('PO-2', { '红/M': 1 }, 28)
  // PO-3 takes the place of PO-1, which is older than PO-2, so 28 stands. The next line shows that
  // this holds along a chain: PO-4 replaces PO-3 and is still as old as PO-1.
  expect(await buyAnew('PO-1', 'PO-3', 22)).toEqual([28, 28, 28])
  expect(await buyAnew('PO-3', 'PO-4', 23)).toEqual([28, 28, 28])
  // This time the latest purchase is replaced, so its new price of 30 counts.
  expect(await buyAnew('PO-2', 'PO-5', 30)).toEqual([30, 30, 30])
  const other = generateId()
  const { tenantId } = SHOP
  await storeRows(database, { suppliers: [{ id: other, tenant_id: tenantId, name: '南方服饰' }] })
  // The other supplier gets rows of its own at 21, next to the 30 of the first, for the shirt and
  // for red. Red still costs 30, because PO-6 inherits the age of PO-1.
  expect(await buyAnew('PO-4', 'PO-6', 21, other)).toEqual([30, 30, 21, 30, 21])
  await purchases.cancel({ ...SHOP, billNo: 'PO-5' })
  expect(await skus()).toMatchObject({ A1__红__M: 21 })
})

it.each([
  ['today', undefined, 30],
  ['ten days ago', 10, 30],
  ['45 days ago', 45, 28],
])(
  'a purchase that was dated 60 days back by mistake counts from %s once it is written anew so',
  async (_, day, cost) => {
    const buyAgo = (billNo: string, price: number, days?: number, originalOrderId?: string) => {
      const items = [shirtsOf('purchase', { '红/M': 1 }, price)]
      // Without a number of days no date is passed, which is the case named "today".
      const billDate = days === undefined ? undefined : new Date(Date.now() - days * 86_400_000)
      const order = { ...SHOP, supplierId: SUPPLIER.id, billNo, items, billDate, originalOrderId }
      return purchases.create({ ...order, purchasePricingConfig })
    }
    const { id } = await buyAgo('PO-1', 30, 60)
    await buyAgo('PO-2', 28, 30)
    await purchases.cancel({ ...SHOP, billNo: 'PO-1' })
    await buyAgo('PO-3', 30, day, id)
    // PO-2 is dated 30 days back. Written anew as of today or ten days ago, the purchase is newer
    // and its 30 counts; at 45 days it is older, and 28 stands.
    expect(await skus()).toMatchObject({ A1__红__M: cost })
    const { loadPartnerQuotes } = createPartnerQuoteRepository(database)
    const quotes = await loadPartnerQuotes({
      ...SHOP,
      scope: 'shop',
      price: 'agreed',
      partnerRole: 'supplier',
      partnerId: SUPPLIER.id,
      sources: ['purchase_order'],
      skuBusinessIds: [RED],
      productBusinessIds: [],
    })
    // The supplier's quote is worked out by a different reader and has to agree with the SKU's
    // cost on which purchase is the latest.
    expect(quotes.bySku.get(RED)).toBe(cost)
  },
)

it('a supplier whose delivery is entered late has asked that price, whoever delivered since', async () => {
  await buy('PO-1', { '红/M': 1 }, 25)
  const other = generateId()
  const { tenantId } = SHOP
  await storeRows(database, { suppliers: [{ id: other, tenant_id: tenantId, name: '南方服饰' }] })
  const billDate = new Date(Date.now() - 30 * 86_400_000)
  const items = [shirtsOf('purchase', { '红/M': 1 }, 19)]
  const late = { ...SHOP, supplierId: other, billNo: 'PO-0', billDate, items }
  await purchases.create({ ...late, purchasePricingConfig })
  // The late delivery is older than PO-1, so the cost stays at 25. Supplier prices are kept per
  // supplier, so 19 is still the latest that the other one asked.
  expect(await skus()).toMatchObject({ A1__红__M: 25 })
  expect(await supplierPrices()).toEqual([
    [25, 1],
    [19, 1],
    [25, 1],
    [19, 1],
  ])
})
