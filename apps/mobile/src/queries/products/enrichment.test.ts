/*
 * Searches products by id in a test catalogue and checks what the enrichment adds to the plain
 * rows. The tests share one database and one service, and what one of them stores stays for the
 * next. The last one calls showBalances, after which stock is read differently, so a test that
 * expects the earlier stock, such as the 7 pieces of the coat, has to run before it.
 */
import { expect, test } from 'vitest'
import { storeRows } from '../../database/testDatabase'
import { ProductSearchService } from '../search/ProductSearchService'
import { openTestCatalogue, showBalances } from './testCatalogue'

const database = await openTestCatalogue()
const service = new ProductSearchService(database, 'a')

test('a found product brings along all that a picker shows', async () => {
  const [coat] = await service.searchByBusinessIds(['coat'], 's')
  // The default SKU stands for the coat though it is listed second. Its stock is the sum over both
  // SKUs in shop s, 5 + 2 = 7.
  expect(coat).toEqual({
    id: 'coat row',
    productBusinessId: 'coat',
    skuId: 'coat/none/one',
    productCode: 'K1__大衣',
    barcode: '690',
    status: 'inactive',
    categoryId: 'coats',
    categoryName: '大衣',
    skuCount: 2,
    retailPrice: 120,
    costPrice: 60,
    inventory: 7,
    isUniformProduct: false,
    specMode: 'multi',
    imageUrl: 'https://pictures/coat.jpg',
    imageMediaRef: expect.objectContaining({ originalKey: 'coat.jpg' }),
    createdAt: 7,
    // Goods keep the name of a colour that was deleted.
    productColors: [{ id: 'red', name: '红' }],
    productSizes: [{ id: 'S', name: 'S', sortOrder: 0 }],
    costPriceSummary: expect.objectContaining({ minPrice: 50, maxPrice: 60 }),
    retailPriceSummary: expect.objectContaining({ minPrice: 100, maxPrice: 120 }),
    readPack: { isPackPrice: true, packRatio: 12, packUnitName: '箱' },
    skus: [
      {
        id: 'coat/red/S',
        sku: 'coat__red__S',
        colorId: 'red',
        sizeId: 'S',
        colorName: '红',
        sizeName: 'S',
        costPrice: 50,
        retailPrice: 100,
        inventory: 5,
      },
      expect.objectContaining({ id: 'coat/none/one', inventory: 2 }),
    ],
  })
})

test('products come in the order asked for, without those that are gone', async () => {
  // The hat is asked for twice and comes twice; the empty id and the deleted product leave no gap.
  const found = await service.searchByBusinessIds(['hat', 'deleted', 'scarf', '', 'hat'], undefined)
  expect(found.map(({ productCode }) => productCode)).toEqual(['K3', 'K2', 'K3'])
  expect(await service.searchByBusinessIds([''], 's')).toEqual([])
})

test('a product without colours to choose, without a category or without packs says so', async () => {
  const [scarf] = await service.searchByBusinessIds(['scarf'], 's')
  // One SKU is enough to count as uniform, even in red, which is not the default colour.
  expect(scarf).toMatchObject({
    skuId: 'scarf/red/one',
    isUniformProduct: true,
    categoryName: '未分类',
    barcode: undefined,
    readPack: { isPackPrice: false, packRatio: null, packUnitName: null },
  })
  // A product without any SKU is still found, with a count and a stock of 0.
  await storeRows(database, { products: [{ tenant_id: 'a', is_latest: true, business_id: 'new' }] })
  const [bare] = await service.searchByBusinessIds(['new'], 's')
  expect(bare).toMatchObject({ skuCount: 0, skuId: undefined, inventory: 0, skus: [] })
  expect(bare).not.toHaveProperty('costPriceSummary')
})

test('stock comes from the balances once they are ready, and is none without a shop', async () => {
  const stockIn = async (shopId?: string) =>
    (await service.searchByBusinessIds(['coat'], shopId))[0]?.inventory
  expect([await stockIn('s'), await stockIn('other'), await stockIn()]).toEqual([7, 9, 0])
  await showBalances(database)
  const balance = { tenant_id: 'a', sku_business_id: 'coat/red/S' }
  await storeRows(database, {
    sku_inventory_balances: [
      { ...balance, shop_id: 's', quantity: 3 },
      { ...balance, shop_id: 'other', quantity: 4 },
    ],
  })
  // Only coat/red/S has a balance in shop s, so the 2 pieces counted before for coat/none/one drop
  // out: 3 + 0 = 3.
  expect([await stockIn('s'), await stockIn('other'), await stockIn()]).toEqual([3, 4, 0])
})
