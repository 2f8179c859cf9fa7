/*
 * Checks the query for the shops of products against a real test database, and its limits without
 * one. The first test stores rows that should and should not count and reads the shops back; the
 * second looks at the values and errors of the builder alone.
 */
import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../testDatabase'
import { buildProductShopScopesSql, readProductShopScopeRows } from './inventoryShops'
import { fetchSqlRows } from './projectionRows'

test('a product has stock to count where it moved and where it still has a balance', async () => {
  const database = await openTestDatabase()
  const sku = {
    tenant_id: 't',
    business_id: 'coat-s',
    product_business_id: 'coat',
    is_latest: true,
  }
  const movement = { tenant_id: 't', sku_business_id: 'coat-s', quantity: 1 }
  const balance = { tenant_id: 't', product_business_id: 'coat' }
  await storeRows(database, {
    product_skus: [sku],
    stock_movements: [
      { ...movement, shop_id: 'main' },
      { ...movement, shop_id: 'main' },
      { ...movement, shop_id: 'closed', is_deleted: true },
    ],
    sku_inventory_balances: [{ ...balance, shop_id: 'east' }],
    product_inventory_balances: [
      { ...balance, shop_id: 'west' },
      { ...balance, shop_id: 'abroad', tenant_id: 'u' },
    ],
  })
  // The empty id and the repeated one must do no harm, and shirt has no rows at all.
  const query = buildProductShopScopesSql('t', ['coat', '', 'coat', 'shirt'])
  const rows = await fetchSqlRows(database, query?.sql ?? '', query?.params ?? [])
  const shops = readProductShopScopeRows(rows).map(({ shopId }) => shopId)
  // Main has two movements but appears once, east and west have nothing but a balance. The closed
  // shop has just a deleted movement, and abroad belongs to another tenant.
  expect(shops.sort()).toEqual(['east', 'main', 'west'])
})

test('products are looked up in chunks of 200', () => {
  const ids = Array.from({ length: 201 }, (_, index) => String(index))
  expect(buildProductShopScopesSql('t', [''])).toBeNull()
  // The list has 201 entries but 200 different ids, so it still fits. Three SELECTs with a tenant
  // and 200 ids each make 603 values.
  expect(buildProductShopScopesSql('t', [...ids.slice(1), '1'])?.params).toHaveLength(603)
  expect(() => buildProductShopScopesSql('t', ids)).toThrow(
    'buildProductShopScopesSql: 201 ids exceed one chunk (200); chunk first',
  )
})
