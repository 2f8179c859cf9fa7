/*
 * Buys and sells products that don't exist yet and checks what the catalogue, the stock and the
 * partner balances hold afterwards. Lines are built with the cart's own draft functions and then
 * go through the purchase and sales services, so the tests cover the way from a draft to stored
 * SKUs. skusOfProduct reads the result as cost, retail price and stock per SKU code. Several tests
 * also void the purchase, to see which prices survive it.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import type { Database } from '@nozbe/watermelondb'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { CartItem } from '../../cart/line'
import { resolveCartLineDisplayPricing } from '../../cart/pricing/amounts'
import { applyPurchaseDraftToCartItem } from '../../cart/purchaseDraft/cartLine'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { formSkusToMatrixPricing } from '../../cart/purchaseDraft/matrixPricing'
import { reconcilePersistedSalesDraftCartItems } from '../../cart/salesDraft/restore'
import { NEW_PRODUCT, salesDraftLine } from '../../cart/salesDraft/testDrafts'
import { lineOf, skusOf } from '../../cart/testLines'
import { recordsOf } from '../../database/models'
import { fetchSkuQuantitiesFromMovementsGroupedByShop } from '../../database/projections/stockFromMovements'
import { setCachedIsOffline } from '../../services/offline/offlineFlag'
import { createEventStore } from '../eventStore'
import { CUSTOMER, figuresOf, openTestShop, SHIRT, SHOP, SUPPLIER, shirtsOf } from '../testShop'
import { createPurchaseOrderService } from './purchaseOrder'
import { createSalesOrderService } from './salesOrder'

/**
 * A markup of 50 without a fixed last digit makes the sums easy to follow: a cost of 20 gives a
 * retail price of 30.
 */
const purchasePricingConfig = { markupRatePercent: 50, tailDigit: null, configured: true }

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})
// The offline flag lives outside the database, so a new shop wouldn't reset it. Left on, it would
// make later tests fail that create SKUs.
afterEach(() => setCachedIsOffline(false))

const buy = (...items: readonly CartItem[]) =>
  createPurchaseOrderService(createEventStore(database)).create({
    ...SHOP,
    supplierId: SUPPLIER.id,
    billNo: 'PO-1',
    items,
    purchasePricingConfig,
  })
const sell = (items: readonly CartItem[], permissions: readonly string[] = SHOP.permissions) =>
  createSalesOrderService(createEventStore(database)).create({
    ...SHOP,
    permissions,
    customerId: CUSTOMER.id,
    billNo: 'SO-1',
    items,
  })

/** Code, cost, retail price and stock of the product's SKUs. */
async function skusOfProduct(productBusinessId: string) {
  const rows = await recordsOf(database, 'product_skus').query().fetch()
  // The table can hold several versions of a SKU under one businessId, and only the latest counts
  // here.
  const skus = rows.filter((row) => row.isLatest && row.productBusinessId === productBusinessId)
  const ids = skus.map(({ businessId }) => businessId)
  // Stock is added up from the movements. A SKU without any is absent from the result and reads as
  // 0 below.
  const stock = await fetchSkuQuantitiesFromMovementsGroupedByShop(database, SHOP.tenantId, ids)
  return Object.fromEntries(
    skus.map(({ sku, businessId, costPrice, retailPrice }) => [
      sku,
      [costPrice, retailPrice, stock[SHOP.shopId]?.[businessId] ?? 0],
    ]),
  )
}

/** Ten of a new style, of which 紫 in L is dearer. */
const TEN_PIECES = {
  '红/M': { costPrice: 30, retailPrice: 60, inventory: 2 },
  '红/L': { costPrice: 30, retailPrice: 60, inventory: 3 },
  '紫/M': { costPrice: 30, retailPrice: 60, inventory: 0 },
  '紫/L': { costPrice: 40, retailPrice: 80, inventory: 5 },
}

/** As the screen submits a new style. */
function newPurchaseLine(cellsByName: Parameters<typeof skusOf>[0] = TEN_PIECES): CartItem {
  const rows = skusOf(cellsByName)
  // The matrix cells are all 0. What is bought comes from the `inventory` of each row, as the
  // expected stock of 2, 3, 0 and 5 shows.
  const cells = Object.fromEntries(rows.map(({ id }) => [id, 0]))
  const prices = { costPrice: 30, retailPrice: 60 }
  const line = lineOf({
    scene: 'purchase',
    productBusinessId: NEW_PRODUCT,
    isNewProductDraft: true,
  })
  applyPurchaseDraftToCartItem(line, {
    ...createEmptyPurchaseProductDraft({ productBusinessId: NEW_PRODUCT, productCode: 'k9 ' }),
    specMode: 'multi',
    pricing: formSkusToMatrixPricing(rows, matrixOf(cells), prices),
  })
  return resolveCartLineDisplayPricing(line)
}

it('buys a new style in all its colours, and prices an old one that had no retail price', async () => {
  // The shirt line buys one red at 20, and green has to be created for it.
  await buy(newPurchaseLine(), shirtsOf('purchase', { '红/M': 1, '绿/M': 1 }, 20))
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({
    K9__红__M: [30, 60, 2],
    K9__红__L: [30, 60, 3],
    K9__紫__M: [30, 60, 0],
    K9__紫__L: [40, 80, 5],
  })
  // Red goes from 10 to 11 and is priced at 20 × 1.5 = 30. Blue wasn't bought: it keeps its 10
  // pieces and has no cost, yet gets the same retail price as the rest of its style.
  expect(await skusOfProduct(SHIRT)).toMatchObject({
    A1__红__M: [20, 30, 11],
    A1__蓝__M: [null, 30, 10],
  })
  const products = await recordsOf(database, 'products').query().fetch()
  const latest = products.filter(({ isLatest }) => isLatest)
  // The product takes the highest retail price of its SKUs, 80 from 紫 in L. The code typed as 'k9
  // ' is stored trimmed and in capitals.
  expect(latest.map(({ code, retailPrice }) => [code, retailPrice])).toEqual([
    ['A1', 30],
    ['K9', 80],
  ])
  const lines = await recordsOf(database, 'purchase_order_details').query().fetch()
  expect(new Set(lines.map(({ productCode }) => productCode))).toEqual(new Set(['K9', 'A1']))
  // 5 × 30 + 5 × 40 for the new ones, 2 × 20 for the shirts.
  expect(await figuresOf(database)).toMatchObject({ supplier: 390 })
  const links = await recordsOf(database, 'product_suppliers').query().fetch()
  expect(links.map(({ productBusinessId }) => productBusinessId).sort()).toEqual(
    [SHIRT, NEW_PRODUCT].sort(),
  )
})

it('a new style whose purchase is voided keeps no price that was made of a mistyped one', async () => {
  const draft = createEmptyPurchaseProductDraft({
    productBusinessId: NEW_PRODUCT,
    productCode: 'K9',
  })
  const line = lineOf({
    scene: 'purchase',
    productBusinessId: NEW_PRODUCT,
    isNewProductDraft: true,
  })
  // The retail price of 450 is just the markup on the cost, 300 × 1.5, so it counts as made from
  // it.
  applyPurchaseDraftToCartItem(line, {
    ...draft,
    lineQuantity: 5,
    spuCostPrice: 300,
    spuRetailPrice: 450,
  })
  await buy(resolveCartLineDisplayPricing(line))
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({ K9__默认: [300, 450, 5] })
  await createPurchaseOrderService(createEventStore(database)).cancel({ ...SHOP, billNo: 'PO-1' })
  // The SKU itself remains after the void, with no stock and without either price.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({ K9__默认: [null, null, 0] })
})

it('nor does it keep the price of its dearest size for all that have none', async () => {
  // 45 and 480 are 1.5 times their costs of 30 and 320, but 69 isn't 1.5 times 30 and so was set
  // by hand. That difference decides below which price outlives the void.
  const bought = newPurchaseLine({
    '红/M': { costPrice: 30, retailPrice: 45, inventory: 2 },
    '红/L': { costPrice: 320, retailPrice: 480, inventory: 2 },
    '红/S': { costPrice: 30, retailPrice: 69, inventory: 1 },
  })
  await buy(bought)
  const products = await recordsOf(database, 'products').query().fetch()
  const product = products.find(({ businessId }) => businessId === NEW_PRODUCT)
  expect(product?.retailPrice).toBe(480)
  await createPurchaseOrderService(createEventStore(database)).cancel({ ...SHOP, billNo: 'PO-1' })
  // The same record object shows the new value, because WatermelonDB updates a record in place.
  // The product had taken its 480 from the dearest size, and that price goes with the purchase.
  expect(product?.retailPrice).toBe(null)
  // All costs are cleared, and so are the two retail prices made from them. The 69 stays, as it
  // didn't follow from the cost.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({
    K9__红__M: [null, null, 0],
    K9__红__L: [null, null, 0],
    K9__红__S: [null, 69, 0],
  })
})

it('leaves a new style without a price that came as a gift, instead of giving it away', async () => {
  const line = lineOf({
    scene: 'purchase',
    productBusinessId: NEW_PRODUCT,
    isNewProductDraft: true,
  })
  applyPurchaseDraftToCartItem(line, {
    ...createEmptyPurchaseProductDraft({ productBusinessId: NEW_PRODUCT, productCode: 'K9' }),
    lineQuantity: 5,
    spuCostPrice: 0,
  })
  await buy(resolveCartLineDisplayPricing(line))
  // A cost of 0 is stored as no cost, and no retail price is worked out from it. Five pieces are
  // in stock, but nothing claims that they sell for 0.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({ K9__默认: [null, null, 5] })
})

it('gives no retail price of 0, neither by a gift nor by a line that says none', async () => {
  // The same rule for a style that exists already: one more red makes 11, and neither the SKU nor
  // the product gets a price of 0.
  await buy(shirtsOf('purchase', { '红/M': 1 }, 0))
  expect(await skusOfProduct(SHIRT)).toMatchObject({ A1__红__M: [null, null, 11] })
  expect(await recordsOf(database, 'products').find(SHIRT)).toMatchObject({ retailPrice: null })
})

it('sells after a restart what was drafted twice, and keeps all opening stock', async () => {
  // Both lines describe the same new product, each with its own opening stock and sizes sold.
  // Restoring has to bring them together without losing either side.
  const cart = reconcilePersistedSalesDraftCartItems([
    salesDraftLine({ id: 'a', sold: { '红/M': 2 }, stock: { '红/M': 5, '蓝/XL': 4 } }),
    salesDraftLine({ id: 'b', sold: { '红/L': 1 }, stock: { '红/M': 1 } }),
  ])
  await sell(cart)
  // Red M has 5 + 1 opening pieces less 2 sold, which makes 4. Red L was sold without opening
  // stock and goes to -1, and blue XL keeps its 4. All six pairs of two colours and three sizes
  // get a SKU, also those with no pieces.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({
    K1__红__M: [40, 99, 4],
    K1__红__L: [40, 99, -1],
    K1__红__XL: [40, 99, 0],
    K1__蓝__M: [40, 99, 0],
    K1__蓝__L: [40, 99, 0],
    K1__蓝__XL: [40, 99, 4],
  })
  // Three pieces were sold at 99 each.
  expect(await figuresOf(database)).toMatchObject({ customer: 297 })
})

it('a new product without colours has one SKU, with its stock and its pack', async () => {
  const line = salesDraftLine({ quantity: 2, catalog: { singleOpeningQuantity: 7 } })
  const draft = line.salesNewProductDraft
  // The draft is optional on a cart line, hence the guard before the pack is added.
  const packed = draft && { ...draft, packRatio: 6, packUnitName: '盒' }
  await sell([{ ...line, salesNewProductDraft: packed }])
  // 7 opening pieces less 2 sold leave 5.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({ K1__默认: [40, 99, 5] })
  const [pack] = await recordsOf(database, 'product_unit_conversions').query().fetch()
  expect(pack).toMatchObject({ productBusinessId: NEW_PRODUCT, packRatio: 6 })
})

// Each row holds the end of the test's name, the attempt and a part of the expected message. The
// attempts are functions because the database and the offline flag are set only when the test
// runs. In 'twice' the second line has another product id but the same code, so the code is what
// clashes; 'a1' clashes with A1 in spite of its case.
it.each<[string, () => Promise<unknown>, string]>([
  ['without a network', () => sell([salesDraftLine({})]), '不可新建 SKU'],
  ['under a code that is taken', () => sell([salesDraftLine({ productCode: 'a1' })]), 'A1」已存在'],
  [
    'twice',
    () =>
      sell([
        salesDraftLine({ id: 'a' }),
        salesDraftLine({ id: 'b', productBusinessId: SHOP.shopId }),
      ]),
    '已存在',
  ],
  ['without the right to', () => sell([salesDraftLine({})], ['sales.create']), '新增商品'],
  [
    'whose draft is missing',
    () => sell([{ ...salesDraftLine({}), salesNewProductDraft: undefined }]),
    '商品不存在',
  ],
])('a new product is not created %s, and nothing is written', async (reason, write, message) => {
  // The flag hangs on the wording of the first row, so a change of that label must be made here
  // too.
  setCachedIsOffline(reason === 'without a network')
  await expect(write()).rejects.toThrow(message)
  // No SKU and no order may be left behind, since a refused sale must not leave half of its
  // records.
  expect(await skusOfProduct(NEW_PRODUCT)).toEqual({})
  expect(await recordsOf(database, 'sales_orders').query().fetch()).toEqual([])
})
