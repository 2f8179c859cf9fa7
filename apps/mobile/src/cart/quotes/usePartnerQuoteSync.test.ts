import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen, type TestScreen } from '../../platform/testScreen'
import { createPartnerQuoteRepository } from '../../queries/partners/tradeFacts'
import { mobileContainer } from '../../services/container'
import type { CartItem } from '../line'
import type { CartScene } from '../scenes'
import { lineOf } from '../testLines'
import { getCartSceneItems, useCartStore } from '../ui/stores/cartStore'
import { noteAgreedTotal, readDiscount } from '../ui/stores/cartTotal'
import { loadCartLinePartnerQuotes } from './lineQuotes'
import { quotedStyleOf } from './quotes'
import { usePartnerQuoteSync } from './usePartnerQuoteSync'

const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../../services/session/authState', () => {
  const user = { tenantId: 't', shopId: 's' }
  return {
    useAuthStore: (read: (state: object) => unknown) => read({ user }),
    getSessionUser: () => user,
  }
})

const live = { tenant_id: 't', shop_id: 's', is_latest: true }
const order = (bill_no: string) => ({ ...live, bill_no })
const line = (bill_no: string, product_business_id: string, unit_price: number) => ({
  ...live,
  bill_no,
  product_business_id,
  sku_business_id: `${product_business_id} sku`,
  unit_price,
})

let screen: TestScreen<ReturnType<typeof usePartnerQuoteSync>> | undefined
let partnerId: string | null | undefined
beforeEach(async () => {
  const database = await openTestDatabase()
  device.database = database
  mobileContainer.register('DATABASE', () => database)
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
  await storeRows(database, {
    sales_orders: [
      { ...order('SO-1'), customer_id: 'li' },
      { ...order('SO-2'), customer_id: 'wang' },
    ],
    sales_order_details: [
      line('SO-1', 'coat', 80),
      line('SO-1', 'hat', 8),
      { ...line('SO-1', 'stock', 100), product_code: 'T100' },
      line('SO-2', 'coat', 90),
    ],
    product_sku_suppliers: [
      { ...live, sku_business_id: 'coat sku', supplier_id: 'mill', supplier_price: 30 },
    ],
    product_suppliers: [
      { ...live, product_business_id: 'hat', supplier_id: 'mill', supplier_price: 3 },
    ],
  })
})

const lineFor = (id: string, fields: Partial<CartItem> = {}) =>
  lineOf({ id, productBusinessId: id, skuBusinessId: `${id} sku`, ...fields })

function openCart(scene: CartScene, partner: typeof partnerId, ...lines: readonly CartItem[]) {
  useCartStore.getState().replaceSceneItems(scene, lines)
  partnerId = partner
  screen = openTestScreen(() => usePartnerQuoteSync({ scene, partnerId }))
  return screen
}

function choose(partner: typeof partnerId): void {
  partnerId = partner
  screen?.redraw()
}

const historyOf = (scene: CartScene = 'sales') =>
  getCartSceneItems(scene).map(({ linePricing }) => linePricing?.history)
const untilPriced = (prices: readonly (number | undefined)[], scene?: CartScene) =>
  vi.waitFor(() => expect(historyOf(scene)).toEqual(prices))

it('prices the cart for each customer in turn, and never touches a typed price', async () => {
  const { until } = openCart('sales', 'li', lineFor('coat', { linePricing: { entered: 75 } }))
  await untilPriced([80])
  await until(({ tradedProductIds }) => tradedProductIds.has('coat'))
  choose('wang')
  await untilPriced([90])
  choose('zhao')
  await untilPriced([undefined])
  choose('li')
  await untilPriced([80])
  choose(null)
  await untilPriced([undefined])
  await until(({ tradedProductIds }) => tradedProductIds.size === 0)
  expect(getCartSceneItems('sales')[0]?.linePricing?.entered).toBe(75)
})

it('leaves due what was agreed for all goods, unless a customer pays less anyway', async () => {
  openCart('sales', null, lineFor('coat', { linePricing: { catalog: 100 } }))
  const discount = () => readDiscount('sales')
  useCartStore.getState().setForm('sales', { discount: 15 })
  noteAgreedTotal('sales')
  for (const [customer, off] of [
    ['li', 0],
    ['wang', 5],
    [null, 15],
  ] as const) {
    choose(customer)
    await vi.waitFor(() => expect([customer, discount()]).toEqual([customer, off]))
  }
  // Of goods that come later nothing was agreed, nor of other prices while some are missing.
  const { setCartQuantity } = useCartStore.getState()
  setCartQuantity('sales', 'coat', 2)
  useCartStore.getState().setForm('sales', { discount: 50 })
  noteAgreedTotal('sales')
  setCartQuantity('sales', 'coat', 1)
  choose('li')
  await untilPriced([80])
  setCartQuantity('sales', 'coat', 2)
  expect(discount()).toBe(0)
  setCartQuantity('sales', 'coat', 1)
  useCartStore.getState().setForm('sales', { discount: 15 })
  noteAgreedTotal('sales')
  const hat = lineFor('hat', { linePricing: { catalog: 10 } })
  useCartStore.getState().takeLines('sales', [...getCartSceneItems('sales'), hat])
  await untilPriced([80, 8])
  expect(discount()).toBe(15)
})

it('a sale that was parked while a piece was missing comes back with the prices of its customer', async () => {
  const { finishScenes, replaceSceneItems, setCartQuantity, setForm } = useCartStore.getState()
  const { until } = openCart('sales', 'li', lineFor('coat', { quantity: 2 }))
  await untilPriced([80])
  setForm('sales', { discount: 30 })
  noteAgreedTotal('sales')
  setCartQuantity('sales', 'coat', 1)
  const { forms } = useCartStore.getState()
  const lines = getCartSceneItems('sales')
  finishScenes('sales')
  choose(null)
  await until(({ tradedProductIds }) => tradedProductIds.size === 0)

  setForm('sales', forms.sales)
  replaceSceneItems('sales', lines)
  choose('li')
  await until(({ tradedProductIds }) => tradedProductIds.has('coat'))
  setCartQuantity('sales', 'coat', 2)
  expect([historyOf(), readDiscount('sales')]).toEqual([[80], 30])
})

it('knows goods that are sold by their hang tag by what that says, though they share one product', async () => {
  const tagged = (productCode: string) =>
    lineFor('stock', {
      id: productCode,
      productCode,
      customFields: { inventorySale: true, displaySku: productCode },
    })
  const { until } = openCart('sales', 'li', tagged('T100'), tagged('T30'))
  await untilPriced([100, undefined])
  const bought = await until(({ tradedProductIds }) => tradedProductIds.size > 0)
  const isBought = (line: CartItem) => bought.tradedProductIds.has(quotedStyleOf(line))
  expect(getCartSceneItems('sales').map(isBought)).toEqual([true, false])
})

it("does not leave one customer's prices to the next when theirs can't be read", async () => {
  openCart('sales', 'li', lineFor('coat'))
  await untilPriced([80])
  const loadPartnerQuotes = vi.fn(() => Promise.reject(new Error('closed')))
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => ({ loadPartnerQuotes }))
  choose('wang')
  await untilPriced([undefined])
})

it('prices a line that comes later, and asks nothing again for another quantity', async () => {
  const { loadPartnerQuotes } = mobileContainer.resolve('PARTNER_QUOTE_REPOSITORY')
  const load = vi.fn(loadPartnerQuotes)
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => ({ loadPartnerQuotes: load }))
  openCart('sales', 'li', lineFor('coat'))
  await untilPriced([80])
  const { setCartQuantity, takeLines } = useCartStore.getState()
  setCartQuantity('sales', 'coat', 7)
  takeLines('sales', [...getCartSceneItems('sales'), lineFor('hat')])
  await untilPriced([80, 8])
  expect(load).toHaveBeenCalledTimes(2)
})

it('another size costs what was paid for the one that comes back, even if that is entered last', async () => {
  const scene = 'salesExchangeOut'
  openCart(scene, null, lineFor('coat', { scene, skuBusinessId: 'larger coat' }))
  await screen?.until(() => true)
  const back = lineFor('coat', { scene: 'salesExchangeReturn', linePricing: { history: 72 } })
  useCartStore.getState().replaceSceneItems(back.scene, [back])
  await untilPriced([72], scene)
})

it('waits until it is settled who the customer is', async () => {
  openCart('sales', undefined, lineFor('coat', { linePricing: { history: 70 } }))
  await screen?.until(() => true)
  expect(historyOf()).toEqual([70])
  choose('li')
  await untilPriced([80])
})

it('takes what a supplier is registered with where nothing was bought', async () => {
  openCart(
    'purchase',
    'mill',
    lineFor('coat', { scene: 'purchase' }),
    lineFor('hat', { scene: 'purchase' }),
  )
  await untilPriced([30, 3], 'purchase')
})

it('sends goods back to a supplier for what he was paid, and buys them again at his price', async () => {
  const bought = { supplier_id: 'mill', total_amount: 100, discount_amount: 10 }
  await storeRows(device.database ?? (await openTestDatabase()), {
    purchase_orders: [{ ...order('PO-1'), ...bought }],
    purchase_order_details: [line('PO-1', 'vest', 50), line('PO-1', 'sock', 0)],
  })
  for (const [scene, ...prices] of [
    ['purchaseReturn', 45, 0],
    ['purchase', 50, undefined],
  ] as const) {
    openCart(scene, 'mill', lineFor('vest', { scene }), lineFor('sock', { scene }))
    await untilPriced(prices, scene)
  }
})

it('tells an assistant whether the last prices of a line are known', async () => {
  const ask = (partner: string | null | undefined, scene: CartScene = 'sales') =>
    loadCartLinePartnerQuotes({
      scene,
      partnerId: partner,
      tenantId: 't',
      shopId: 's',
      item: lineFor('coat'),
    })
  expect(await ask('li')).toEqual({
    status: 'ready',
    lookup: { bySku: new Map([['coat sku', 80]]), byProduct: new Map([['coat', 80]]) },
  })
  expect(await ask(undefined)).toEqual({ status: 'pending' })
  expect([await ask(null), await ask('li', 'inventoryCheck')]).toEqual([
    { status: 'none' },
    { status: 'none' },
  ])
})
