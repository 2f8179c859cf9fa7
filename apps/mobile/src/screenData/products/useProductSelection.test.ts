/*
 * Checks which products and categories the selection screen offers in different scenes. Each test
 * starts from the same small stock of three products in a fresh test database, opens the hook
 * through `offer` and compares the title and codes that it recommends. Changes to a product are
 * written while the screen is open, to show that it follows them.
 */
import type { Database } from '@nozbe/watermelondb'
import { Q } from '@nozbe/watermelondb'
import { QueryClientProvider } from '@tanstack/react-query'
import { createElement } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import type { Product } from '../../database/models'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { createPurchaseRestockService } from '../../queries/reports/recommendations'
import { mobileContainer } from '../../services/container'
import { queryClient } from '../../services/network/queryClient'
import { type ProductSelectionRequest, useProductSelectionData } from './useProductSelection'

/**
 * Hoisted for the mock below, which looks the database up on each call and so follows beforeEach.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/session/authState', () => {
  const user = { tenantId: 't', shopId: 's' }
  return { useAuthStore: (read: (state: object) => unknown) => read({ user }) }
})

const live = { tenant_id: 't', is_latest: true }
const inShop = { ...live, shop_id: 's' }
/**
 * Active unless told otherwise. The id serves as the code too, which lets the expectations name
 * products by their ids.
 */
const product = (id: string, category_id: string, status = 'active') => ({
  ...live,
  business_id: id,
  code: id,
  category_id,
  status,
  created_at: 1,
})
/**
 * All lines belong to the bill SO-1. At a price of 1 the amount equals the quantity, so 4 coats
 * and 5 hats make the 9 of the order.
 */
const sold = (id: string, quantity: number) => ({
  ...inShop,
  bill_no: 'SO-1',
  product_business_id: id,
  product_code: id,
  sku_business_id: `${id} sku`,
  sku: id,
  quantity,
  unit_price: 1,
  amount: quantity,
})

beforeEach(async () => {
  const database = await openTestDatabase()
  device.database = database
  // The query client is shared by the module, so answers cached by the test before would otherwise
  // be shown here.
  queryClient.clear()
  const restock = createPurchaseRestockService(database)
  mobileContainer.register('PURCHASE_RESTOCK_SERVICE', () => restock)
  const ids = ['coat', 'hat', 'scarf']
  // The coat is sold, nearly out of stock and delivered by the mill. The hat sells best but is
  // inactive and has no stock. The scarf has 7 in stock, no sales and no supplier. The categories
  // are stored against their sort_order, so a list in the right order must have been sorted.
  await storeRows(database, {
    product_categories: [
      { id: 'warm', tenant_id: 't', name: '冬装', sort_order: 2 },
      { id: 'light', tenant_id: 't', name: '配饰', sort_order: 1 },
    ],
    products: [
      product('coat', 'warm'),
      product('hat', 'light', 'inactive'),
      product('scarf', 'light'),
    ],
    product_skus: ids.map((id) => ({ ...live, business_id: `${id} sku`, product_business_id: id })),
    product_suppliers: [{ ...live, product_business_id: 'coat', supplier_id: 'mill' }],
    sales_orders: [
      { ...inShop, bill_no: 'SO-1', bill_date: Date.now(), total_amount: 9, final_amount: 9 },
    ],
    sales_order_details: [sold('coat', 4), sold('hat', 5)],
    stock_movements: [
      { ...inShop, sku_business_id: 'scarf sku', type: 'init', quantity: 7 },
      { ...inShop, sku_business_id: 'coat sku', type: 'init', quantity: 1 },
    ],
  })
})

/**
 * Waits until recommendation and categories have both loaded, so an empty shelf means that nothing
 * is recommended and not that it is still being read.
 */
async function offer(request: ProductSelectionRequest) {
  const screen = openTestScreen(
    () => useProductSelectionData(request),
    (view) => createElement(QueryClientProvider, { client: queryClient }, view),
  )
  const isThere = ({ aiLoading, categoriesLoading }: ReturnType<typeof useProductSelectionData>) =>
    !aiLoading && !categoriesLoading
  await screen.until(isThere)
  return {
    screen,
    // Waits again before it reads, and answers title and codes together. Both are undefined where
    // a scene has no recommendation.
    shelf: async () => {
      const { aiRecommendation } = await screen.until(isThere)
      const codes = aiRecommendation?.products.map(({ productCode }) => productCode)
      return [aiRecommendation?.title, codes]
    },
  }
}

// The hat has sold 5 against 4 of the coat, yet it is missing because it is inactive.
it('recommends for a sale what sells, but nothing that was taken off sale', async () => {
  const { shelf, screen } = await offer({ scene: 'sales', filters: { supplierId: 'mill' } })
  expect(await shelf()).toEqual(['畅销推荐', ['coat']])
  // The sale with a supplier leaves 冬装 alone, the category of the one product that the mill
  // delivers.
  await screen.until(({ categories }) => categories.map(({ name }) => name).join() === '冬装')
  const database = device.database as Database
  const [coat] = await database.get<Product>('products').query(Q.where('code', 'coat')).fetch()
  // The database takes updates inside a write only. The screen is told nothing, so the waits below
  // pass only if it notices the change by itself.
  const change = (edit: (product: Product) => void) =>
    database.write(async () => coat?.update(edit))
  await change((product) => {
    product.retailPrice = 99
  })
  await screen.until(({ aiRecommendation }) => aiRecommendation?.products[0]?.retailPrice === 99)
  await change((product) => {
    product.isDeleted = true
  })
  await screen.until(({ aiRecommendation }) => aiRecommendation?.products.length === 0)
})

it('recommends for a purchase what the supplier should bring again, when it is asked to', async () => {
  const purchase = { scene: 'purchase', filters: { supplierId: 'mill' } } as const
  const { shelf, screen } = await offer(purchase)
  // Unless it is asked for, the purchase shows its title with an empty list.
  expect(await shelf()).toEqual(['补货推荐', []])
  const { categories } = await screen.until(
    ({ supplierProductBusinessIds }) => supplierProductBusinessIds?.join() === 'coat',
  )
  // In contrast to the sale, both categories are offered here, by sort_order: 配饰 has 1 and 冬装 has
  // 2.
  expect(categories.map(({ name }) => name)).toEqual(['配饰', '冬装'])

  const asked = await offer({ ...purchase, enableAiRecommendation: true })
  expect(await asked.shelf()).toEqual(['补货推荐', ['coat']])
  // Without a supplier the list stays empty even when it is asked for.
  const ofNobody = await offer({ scene: 'purchase', filters: {}, enableAiRecommendation: true })
  expect(await ofNobody.shelf()).toEqual(['补货推荐', []])
})

it('recommends for a return what lies too long, whoever has delivered it', async () => {
  const { shelf } = await offer({
    scene: 'purchaseReturn',
    filters: { supplierId: 'mill' },
    enableAiRecommendation: true,
  })
  // The supplier does not narrow this list: the scarf is in it although the mill does not deliver
  // it. The hat has no stock that could be sent back.
  expect(await shelf()).toEqual(['滞销推荐', ['scarf', 'coat']])
  // A stocktake has no recommendation at all, not even a title.
  expect(await (await offer({ scene: 'inventoryCheck', filters: {} })).shelf()).toEqual([
    undefined,
    undefined,
  ])
})
