/*
 * Runs the stock queries on a small shop whose figures can be worked out by hand, once from the
 * ledger and once from the projection, and expects the same answers of both. Each source has one
 * database, filled before its tests and shared by them, so a test that wrote to it would upset the
 * rest. The two tests at the end open databases of their own: one where a product is deleted after
 * its balance was made, and one that looks at the indexes a statement uses.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, describe, expect, test } from 'vitest'
import { createProjectionService } from '../../database/projections/engine/service'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { indexesUsedBy, openPulledDatabase } from '../../database/testPlans'
import type { CatalogueFilters } from '../search/scope'
import { ENGINES } from '../testEngines'
import {
  fetchInventoryProjectionReadiness,
  queryInventoryBySkuBusinessIds,
  queryNonZeroSkuInventoryBalances,
} from './balances'
import { fetchInStockFacetCube, queryInStockCategoryProductCounts } from './facets'
import { productBalancesSql } from './productBalances'
import {
  queryInStockProductBrowseProducts,
  queryInStockProductBusinessIds,
  queryInventoryByProductBusinessIds,
  queryProductInventorySummaries,
} from './products'
import { queryShopTotalStock } from './totalStock'

const live = { tenant_id: 'a', is_latest: true }
const product = (business_id: string, created_at: number, row: object = {}) => ({
  ...live,
  business_id,
  created_at,
  status: 'active',
  category_id: 'tops',
  ...row,
})
/**
 * The product is the part before the slash, so 'coat/red' belongs to coat.
 */
const sku = (business_id: string, row: object = {}) => ({
  ...live,
  business_id,
  product_business_id: business_id.split('/')[0] ?? '',
  ...row,
})
/**
 * The sign of the quantity picks the type: above 0 a purchase, otherwise a sale.
 */
const moved = (sku_business_id: string, quantity: number, row: object = {}) => ({
  tenant_id: 'a',
  shop_id: 's',
  sku_business_id,
  quantity,
  type: quantity > 0 ? 'purchase' : 'sale',
  reference_type: quantity > 0 ? 'purchase' : 'sales',
  ...row,
})

const SHOP = { tenantId: 'a', shopId: 's' }
/**
 * The flag tells whether the projection is built before the tests.
 */
const SOURCES = [
  ['from the ledger', false],
  ['from the projection', true],
] as const

describe.each(SOURCES)('stock %s', (_, isReady) => {
  let shop: Database
  beforeAll(async () => {
    shop = await openTestDatabase()
    // The coat has 5 - 2 + 1.25 = 4.25. The rest are edge cases: a hat without a category, a sock
    // below 0, a deleted product whose SKU is live, a deleted SKU of a live product, a deleted
    // movement and one in another shop. The hat and the scarf share a creation time, which tests
    // how ties are ordered.
    await storeRows(shop, {
      products: [
        product('coat', 1),
        product('hat', 2, { status: 'inactive', category_id: '' }),
        product('scarf', 2, { category_id: 'small' }),
        product('sock', 9),
        product('gone', 5, { is_deleted: true }),
      ],
      product_skus: [
        sku('coat/red'),
        sku('coat/blue'),
        sku('coat/old', { is_deleted: true }),
        sku('hat/one'),
        sku('scarf/one'),
        sku('sock/one'),
        sku('gone/one'),
      ],
      stock_movements: [
        moved('coat/red', 5),
        moved('coat/red', -2),
        moved('coat/blue', 1.25),
        moved('coat/blue', 9, { is_deleted: true }),
        moved('hat/one', 4),
        moved('scarf/one', 1),
        moved('scarf/one', 7, { shop_id: 't' }),
        moved('sock/one', -2),
        moved('coat/old', -3),
        moved('gone/one', -3),
      ],
    })
    if (isReady) {
      await createProjectionService(shop, 'inventory').ensureProjectionReadyForTenant('a')
    }
    // Makes sure that the run reads the source in its title; otherwise both runs could pass on the
    // same one.
    const { useProjectionTable } = await fetchInventoryProjectionReadiness(shop, 'a')
    expect(useProjectionTable).toBe(isReady)
  })

  test('of SKUs and of products, in the order asked for', async () => {
    // The empty id and the second sock are dropped, and the unknown SKU is listed with 0.
    const skus = ['sock/one', '', 'coat/red', 'unknown', 'sock/one']
    expect([...(await queryInventoryBySkuBusinessIds(shop, 'a', 's', skus))]).toEqual([
      ['sock/one', -2],
      ['coat/red', 3],
      ['unknown', 0],
    ])
    // The deleted product has a movement of -3 yet comes out as 0, and the coat's 4.25 leaves out
    // the -3 of its deleted SKU.
    const products = ['scarf', 'gone', 'coat', '']
    const of = (shopId: string) => queryInventoryByProductBusinessIds(shop, 'a', shopId, products)
    expect([...(await of('s'))]).toEqual([
      ['scarf', 1],
      ['gone', 0],
      ['coat', 4.25],
    ])
    expect((await of('')).get('coat')).toBe(0)
  })

  test('of all SKUs that have any, below 0 too', async () => {
    const read = async (shopId?: string) =>
      (await queryNonZeroSkuInventoryBalances(shop, 'a', shopId))
        .map((balance) => `${balance.shopId} ${balance.skuBusinessId} ${balance.quantity}`)
        .sort()
    // The deleted SKU of the coat and the SKU of the deleted product are absent, though each has a
    // movement of -3.
    const here = [
      's coat/blue 1.25',
      's coat/red 3',
      's hat/one 4',
      's scarf/one 1',
      's sock/one -2',
    ]
    expect(await read('s')).toEqual(here)
    expect(await read()).toEqual([...here, 't scarf/one 7'])
  })

  test('of a product with what came in and went out', async () => {
    const productBusinessIds = new Set(['coat', 'gone'])
    // In is 5 + 1.25 and out is 2 for the coat, with two SKUs since the third is deleted. The
    // deleted product still counts its live SKU, as SKUs are counted without a look at their
    // product.
    expect(await queryProductInventorySummaries(shop, { ...SHOP, productBusinessIds })).toEqual({
      coat: { totalInventory: 4.25, skuCount: 2, totalIn: 6.25, totalOut: 2 },
      gone: { totalInventory: 0, skuCount: 1, totalIn: 0, totalOut: 0 },
    })
  })

  // The sock is in none of these, being at -2. In the last case '' doesn't bring in the hat, which
  // has no category, and 'x' doesn't narrow the list.
  test.each<[string, CatalogueFilters, string]>([
    ['all', {}, 'coat hat scarf'],
    ['active ones', { status: 'active' }, 'coat scarf'],
    ['those of any status', { status: 'all' }, 'coat hat scarf'],
    ['those of a category', { categoryId: 'tops' }, 'coat'],
    ['those of several', { categoryIds: ['tops', '', 'small'], categoryId: 'x' }, 'coat scarf'],
  ])('finds the products in stock: %s', async (_, filters, expected) => {
    const found = await queryInStockProductBusinessIds(shop, { ...SHOP, filters })
    expect([...found].sort().join(' ')).toBe(expected)
  })

  test('finds the products in stock among candidates and those of a supplier', async () => {
    // Each call adds its own limits to the same shop.
    const find = (part: object) => queryInStockProductBusinessIds(shop, { ...SHOP, ...part })
    const supplierProductIds = new Set(['hat', 'scarf', 'sock'])
    expect([...(await find({ supplierProductIds }))].sort()).toEqual(['hat', 'scarf'])
    const candidateProductBusinessIds = ['coat', 'hat']
    expect(await find({ supplierProductIds, candidateProductBusinessIds })).toEqual(['hat'])
    expect(await find({ supplierProductIds: new Set() })).toEqual([])
    // A list with only '' has to find nothing, not the whole shop.
    expect(await find({ candidateProductBusinessIds: [''] })).toEqual([])
  })

  test('lists the products in stock page by page, the newest first', async () => {
    const page = async (offset: number, part: object = {}) => {
      const query = { ...SHOP, offset, limit: 2, ...part }
      const found = await queryInStockProductBrowseProducts(shop, query)
      const codes = found.products.map(({ businessId }) => businessId).join(' ')
      return [codes, found.consumedRows, found.hasMore]
    }
    // The sock is the newest but not in stock. The hat and the scarf tie, so their ids decide, and
    // the coat is the extra row that makes hasMore true.
    expect(await page(0)).toEqual(['hat scarf', 2, true])
    // Goes on from the 2 rows that the first page consumed.
    expect(await page(2)).toEqual(['coat', 1, false])
    expect(await page(0, { supplierProductIds: new Set(['coat']) })).toEqual(['coat', 1, false])
    expect(await page(0, { limit: 0 })).toEqual(['', 0, false])
  })

  test('counts every category, whichever is chosen', async () => {
    // The hat makes the total 3, though it has no category to be listed under.
    expect(await queryInStockCategoryProductCounts(shop, SHOP)).toEqual({
      total: 3,
      byCategoryId: { tops: 1, small: 1 },
    })
    // The status narrows the counts but the category does not: the one inactive product is the
    // hat, which isn't of 'tops' and still counts.
    const filters = { status: 'inactive', categoryId: 'tops' }
    expect(await queryInStockCategoryProductCounts(shop, { ...SHOP, filters })).toEqual({
      total: 1,
      byCategoryId: {},
    })
    expect(await fetchInStockFacetCube(shop, { ...SHOP, shopId: '' })).toEqual([])
  })

  test.each(ENGINES)('of a whole shop, and of all shops, added up %s', async (_, engine) => {
    // Shop s has 3 + 1.25 + 4 + 1 - 2 = 7.25, the sock lowering it, and shop t has 7.
    const totals = ['s', 't', undefined].map((id) => queryShopTotalStock(engine(shop), 'a', id))
    expect(await Promise.all(totals)).toEqual([7.25, 7, 14.25])
    expect(await queryShopTotalStock(engine(shop), '')).toBe(0)
  })
})

test('others take the places of products that are gone though their balance is still there', async () => {
  const shop = await openTestDatabase()
  const ids = ['a', 'b', 'c', 'd', 'e']
  // Creation times fall from 9 to 5, so the newest first is a, b, c, d, e.
  await storeRows(shop, {
    products: ids.map((id, index) => product(id, 9 - index)),
    product_skus: ids.map((id) => sku(`${id}/one`)),
    stock_movements: ids.map((id) => moved(`${id}/one`, 1)),
  })
  await createProjectionService(shop, 'inventory').ensureProjectionReadyForTenant('a')
  // Written straight to the table after the projection was built, so the balance of b stays while
  // its product is gone.
  await fetchSqlRows(
    shop,
    "UPDATE products SET is_deleted = 1 WHERE business_id = 'b' RETURNING 1",
    [],
  )
  const query = { ...SHOP, offset: 0, limit: 3 }
  const page = await queryInStockProductBrowseProducts(shop, query)
  expect(page.products.map(({ businessId }) => businessId)).toEqual(['a', 'c', 'd'])
  // Three rows of the first round and one of the second, with e still to come.
  expect([page.consumedRows, page.hasMore]).toEqual([4, true])
})

test('a new device adds up the movements of some products without looking at others', async () => {
  const device = await openPulledDatabase()
  // Naming a product picks the statement that enters the ledger by SKU.
  const { sql, params } = await productBalancesSql(device, SHOP, ['coat'])
  // These are indexes of the ledger and the two tables joined to it. A "+" taken away or a join
  // changed in productBalancesSql can show up here.
  expect(await indexesUsedBy(device, `SELECT * FROM ${sql}`, params)).toEqual([
    'idx_stock_movements_tenant_sku_shop',
    'product_skus_product_business_id',
    'product_skus_business_id',
    'products_business_id',
  ])
})
