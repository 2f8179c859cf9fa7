/*
 * Runs the supplier reads on the test catalogue, to which it adds suppliers, their links and their
 * SKU prices. The tests share one database and one list of three products: coat, scarf and hat.
 */
import { expect, test } from 'vitest'
import { ProductSearchService } from '../search/ProductSearchService'
import { attachOcrComparisonPrice, enrichWithSupplierInfo } from './suppliers'
import { openTestCatalogue } from './testCatalogue'

const live = { tenant_id: 'a', is_latest: true }
/**
 * The price is also the time of creation, so the coat's links sort as 40, 41, 42 however they are
 * stored.
 */
const link = (supplier: string, price: number, product = 'coat') => ({
  ...live,
  business_id: `${supplier} ${product}`,
  product_business_id: product,
  supplier_id: supplier,
  supplier_price: price,
  created_at: price,
})
/**
 * Three prices for one SKU: p0 is older, p1 and p2 are equally new, and the lower business id
 * decides for p1.
 */
const coatInRed = { ...live, sku_business_id: 'coat/red/S', supplier_id: 'jia', last_modified: 1 }

const database = await openTestCatalogue({
  suppliers: [
    { tenant_id: 'a', id: 'jia', name: '甲', is_deleted: true },
    { tenant_id: 'a', id: 'yi', name: '乙' },
  ],
  product_suppliers: [
    link('yi', 41),
    link('jia', 40),
    link('unknown', 42),
    { ...link('left', 39), is_deleted: true },
    link('yi', 8, 'scarf'),
  ],
  product_sku_suppliers: [
    { ...coatInRed, business_id: 'p2', supplier_price: 32 },
    { ...coatInRed, business_id: 'p1', supplier_price: 31 },
    { ...coatInRed, business_id: 'p0', supplier_price: 30, last_modified: 0 },
  ],
})
const context = { database, tenantId: 'a' }
const service = new ProductSearchService(database, 'a')
const products = await service.searchByBusinessIds(['coat', 'scarf', 'hat'], undefined)

test('a product names its suppliers, also one that was deleted, and its SKUs cost what the asked one takes', async () => {
  const [coat, scarf, hat] = await enrichWithSupplierInfo(context, products, 'jia')
  expect(coat).toMatchObject({
    supplierId: 'jia',
    supplierName: '甲 等3个供应商',
    allSuppliers: [
      { id: 'jia', name: '甲', price: 40 },
      { id: 'yi', name: '乙', price: 41 },
      { id: 'unknown', name: '未知供应商', price: 42 },
    ],
  })
  // The 31 is that of p1; the other SKU has no price from this supplier.
  expect(coat?.skus.map(({ supplierPrice }) => supplierPrice)).toEqual([31, undefined])
  expect(scarf).toMatchObject({ supplierName: '乙' })
  expect(hat).toMatchObject({ supplierId: '', supplierName: '未关联供应商', allSuppliers: [] })
})

test("a slip is compared with its supplier's price, else with the usual cost", async () => {
  const compare = async (supplierId?: string) =>
    (await attachOcrComparisonPrice(context, products, supplierId)).map(
      (row) => row.comparisonPrice,
    )
  // The hat has neither a link nor a cost of its own, hence null.
  expect(await compare('yi')).toEqual([41, 8, null])
  // This supplier has the coat alone, and the scarf has no usual cost to fall back on.
  expect(await compare('unknown')).toEqual([42, null, null])
  expect(await compare()).toEqual([60, null, null])
})

test('a supplier has products, and their categories', async () => {
  expect(await service.getSupplierProductBusinessIds('yi')).toEqual(new Set(['coat', 'scarf']))
  // The scarf's category is deleted, but the scarf still bears its id.
  expect(await service.getSupplierProductCategoryIds('yi')).toEqual(new Set(['coats', 'gone']))
  // The only link of this supplier is deleted.
  expect(await service.getSupplierProductCategoryIds('left')).toEqual(new Set())
})
