import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { calculateCartStats } from '../../../cart/stats'
import { cellsOf } from '../../../cart/testLines'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { openTestCatalogue } from '../../../queries/products/testCatalogue'
import {
  applyAiPrefillLineToCart,
  loadPrefillItemsToCart,
  normalizeInventoryDocumentPrefillItems,
} from './load'

const database = await openTestCatalogue()
const context = { database, tenantId: 'a', shopId: 's' }
const cart = cartActionsOf('sales')
const linesOf = () =>
  getCartSceneItems('sales').map(({ productBusinessId: id, quantity }) => [id, quantity])

const redCoat = {
  productBusinessId: 'coat',
  productCode: 'K1',
  skuBusinessId: 'coat/red/S',
  colorName: '红',
  sizeName: 'S',
}
const goneCoat = { ...redCoat, skuBusinessId: 'coat/red/one', sizeName: 'L' }

beforeAll(() => setDatabaseInstance(database))
afterAll(() => setDatabaseInstance(undefined))
beforeEach(() => {
  useCartStore.getState().leaveShop()
  useCartStore.getState().setShopContext('s', 'a')
})

it('makes one line of the colours and sizes of a product, each with its price', async () => {
  const plainCoat = {
    ...redCoat,
    skuBusinessId: 'coat/none/one',
    colorName: '均色',
    sizeName: '均码',
  }
  const items = [
    { ...redCoat, quantity: 2, unitPrice: 90 },
    { productBusinessId: 'scarf', quantity: 3 },
    { ...plainCoat, quantity: 1, unitPrice: 80 },
  ]
  const result = await loadPrefillItemsToCart(items, cart, context, {
    collapseMultiSkuByProduct: true,
  })
  expect(result).toEqual({ skippedLabels: [], refusedLabels: [] })
  expect(linesOf()).toEqual([
    ['coat', 3],
    ['scarf', 3],
  ])
  const [coat] = getCartSceneItems('sales')
  expect(cellsOf(coat?.skuState, 'quantity')).toMatchObject({ '红/S': 2, '均色/均码': 1 })
  expect(cellsOf(coat?.skuState, 'entered')).toMatchObject({ '红/S': 90, '均色/均码': 80 })
})

it('a flawed piece on a copied document prices no other size or colour', async () => {
  const vest = { tenant_id: 'a', is_latest: true, retail_price: 99, product_business_id: 'vest' }
  const sizes = ['S', 'one'].map((size_id) => ({ ...vest, business_id: size_id, size_id }))
  await storeRows(database, {
    products: [{ ...vest, business_id: 'vest', code: 'K8', spec_mode: 'multi' }],
    product_skus: sizes.map((sku) => ({ ...sku, color_id: 'red' })),
  })
  const flawed = { ...redCoat, productBusinessId: 'vest', skuBusinessId: 'S', unitPrice: 30 }
  await loadPrefillItemsToCart([flawed], cart, context, { collapseMultiSkuByProduct: true })
  const id = getCartSceneItems('sales')[0]?.id ?? ''
  useCartStore.getState().addColorToItem('sales', id, { id: 'new', name: '绿' })
  const [line] = getCartSceneItems('sales')
  expect(cellsOf(line?.skuState, 'entered')).toEqual({ '红/S': 30 })
  expect(cellsOf(line?.skuState, 'catalog')['红/不分码']).toBe(99)
})

it('counts goods of one size where their stock is, whatever a document calls that size', async () => {
  const belt = { tenant_id: 'a', is_latest: true }
  const skuBusinessId = 'belt/red/one'
  await storeRows(database, {
    products: [{ ...belt, business_id: 'belt', code: 'K9', spec_mode: 'multi' }],
    product_skus: [
      {
        ...belt,
        product_business_id: 'belt',
        business_id: skuBusinessId,
        color_id: 'red',
        size_id: 'one',
      },
    ],
  })
  const item = { ...redCoat, productBusinessId: 'belt', skuBusinessId, sizeName: '均码' }
  await loadPrefillItemsToCart([{ ...item, quantity: 2 }], cart, context, {
    collapseMultiSkuByProduct: true,
  })
  const [line] = getCartSceneItems('sales')
  expect(cellsOf(line?.skuState, 'quantity')).toEqual({ '红/不分码': 2 })
})

it.each([
  ['purchase', [1, 2]],
  ['purchaseReturn', [3]],
] as const)(
  'keeps the amount of a colour that was bought at two prices: %s',
  async (scene, pieces) => {
    const items = [
      { ...redCoat, quantity: 1, unitPrice: 50 },
      { ...redCoat, quantity: 2, unitPrice: 20 },
    ]
    await loadPrefillItemsToCart(items, cartActionsOf(scene), context, {
      collapseMultiSkuByProduct: true,
    })
    const lines = getCartSceneItems(scene)
    expect(lines.map(({ quantity }) => quantity)).toEqual(pieces)
    expect(calculateCartStats(lines, scene).totalAmount).toBe(90)
  },
)

it('leaves out and names what is gone, and what is no longer sold where only that may come', async () => {
  const items = [
    goneCoat,
    redCoat,
    { productBusinessId: 'deleted' },
    { productBusinessId: '' },
    { productBusinessId: 'scarf' },
  ]
  const load = (onSaleOnly: boolean) =>
    loadPrefillItemsToCart(items, cart, context, { skipUnavailableLines: true, onSaleOnly })
  expect(await load(false)).toMatchObject({ skippedLabels: ['K1', 'deleted', '商品'] })
  expect(linesOf()).toEqual([
    ['coat', 1],
    ['scarf', 1],
  ])
  expect(await load(true)).toMatchObject({
    skippedLabels: ['K1', 'K1', 'deleted', '商品', 'scarf'],
  })
})

it('names the spoken colours and sizes that it could not count', async () => {
  const coat = { productBusinessId: 'coat', quantity: 2, unit: '件' }
  const load = (...items: object[]) =>
    loadPrefillItemsToCart(
      items.map((item) => ({ ...coat, ...item })),
      cart,
      context,
    )
  expect(await load({})).toMatchObject({ refusedLabels: [] })
  const red = { colorName: '红', sizeName: 'S' }
  expect(await load(red, { ...red, colorName: '绿色' }, { colorName: '红' }, {})).toMatchObject({
    refusedLabels: ['K1/大衣 绿色S', 'K1/大衣 红', 'K1/大衣'],
  })
  expect(linesOf()).toEqual([['coat', 2]])
})

it('leaves the cart as it was when goods are gone that must not be left out', async () => {
  await loadPrefillItemsToCart([{ productBusinessId: 'scarf' }], cart, context)
  const load = (item: object) => loadPrefillItemsToCart([{ ...redCoat, ...item }], cart, context)
  await expect(load({ productBusinessId: 'deleted', skuBusinessId: '' })).rejects.toThrow(
    '失效的商品',
  )
  await expect(load({ productBusinessId: '', skuBusinessId: 'nowhere' })).rejects.toThrow('SKU')
  await loadPrefillItemsToCart([], cart, context)
  expect(linesOf()).toEqual([['scarf', 1]])

  await load(goneCoat)
  expect(cellsOf(getCartSceneItems('sales')[0]?.skuState, 'quantity')).toMatchObject({
    '红/L': 1,
  })
})

it('finds the product of a stock line by its SKU, and keeps a count of 0', async () => {
  const lines = [{ skuBusinessId: 'scarf/red/one' }, { skuBusinessId: 'nowhere' }]
  expect(await normalizeInventoryDocumentPrefillItems(database, 'a', lines)).toMatchObject([
    { productBusinessId: 'scarf', productCode: 'N/A', skuBusinessId: 'scarf/red/one', quantity: 0 },
  ])
})

it('takes a suggested colour without a size, and leaves open what was not said of colours and sizes', async () => {
  const suggest = (item: object) =>
    applyAiPrefillLineToCart({ productBusinessId: 'coat', quantity: 2, ...item }, cart, context)
  await suggest({ unitPrice: 70 })
  expect(linesOf()).toEqual([['coat', 0]])
  await suggest({ colorName: '红', sizeName: 'S', unit: '件' })
  expect(linesOf()).toEqual([['coat', 2]])
})
