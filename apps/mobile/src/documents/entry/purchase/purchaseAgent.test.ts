import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { buildPurchaseSnapshot } from '../../../agent/snapshot/purchase'
import { openTestAgent } from '../../../agent/testAgent'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { openTestShop, SHOP, SUPPLIER } from '../../../bookkeeping/testShop'
import { cellsOf } from '../../../cart/testLines'
import { prepareAttributes } from '../../../cart/ui/attributes/creation'
import { useAttributeStore } from '../../../cart/ui/stores/attributeStore'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { connectCarts } from '../../../cart/ui/stores/connectCarts'
import { setDatabaseInstance } from '../../../database/instance'
import { recordsOf } from '../../../database/models'
import { storeRows } from '../../../database/testDatabase'
import { openTestScreen } from '../../../platform/testScreen'
import { formatLocalDayChapterLabel } from '../../../ui/dates'
import type { ProductSearchText } from '../search/useProductSearch'
import { createPurchaseAgentPorts, type PurchaseAgentScreen } from './agentPorts'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'
import { submitPurchase } from './submit'
import { usePurchaseScreenAgentContext } from './usePurchaseScreenAgentContext'

vi.mock('../../../platform/alert', () => ({ showAlert: vi.fn() }))

const labels = { color: '颜色', size: '尺码' }
connectCarts()

let database: Awaited<ReturnType<typeof openTestShop>>
beforeEach(async () => {
  database = await openTestShop()
  const { tenantId, shopId } = SHOP
  await storeRows(database, {
    colors: [{ tenant_id: tenantId, name: '不分色' }],
    sizes: [{ tenant_id: tenantId, name: '不分码' }],
  })
  setDatabaseInstance(database)
  useCartStore.getState().setShopContext(shopId, tenantId)
  useAttributeStore.getState().initialize(database, tenantId)
  await vi.waitFor(() => expect(useAttributeStore.getState().globalSizes).toHaveLength(3))
  choosePurchaseSupplier(SUPPLIER)
})
afterEach(() => {
  useAttributeStore.getState().cleanup()
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

async function openPurchase(rights: Partial<PurchaseAgentScreen> = {}) {
  const search = createStore<ProductSearchText>(() => ({
    searchText: '',
    inputSource: 'keyboard',
    found: [],
  }))
  const handles = {
    search,
    selectProduct: vi.fn(),
    openSupplierPicker: vi.fn(),
    openProductSelection: vi.fn(),
    openEditProductDraft: vi.fn(),
  }
  const hook = openTestScreen(() => usePurchaseScreenAgentContext(handles))
  await hook.until(({ selectedSupplier }) => selectedSupplier !== null)
  const getSnapshot = () => {
    const [screen] = hook.drawn.slice(-1)
    if (!screen) throw new Error('Nothing drawn')
    return buildPurchaseSnapshot(
      createPurchaseAgentPorts({
        database,
        tenantId: SHOP.tenantId,
        shopId: SHOP.shopId,
        screen,
        canViewCosts: true,
        canQuickAddProduct: true,
        onCreateAttributes: (wanted) => prepareAttributes({ permissions: ['*'], labels }, wanted),
        onPhotographSlip: vi.fn(),
        onAddProduct: vi.fn(),
        ...rights,
      }),
    )
  }
  return { ...openTestAgent({ screenId: 'purchase', getSnapshot }), getSnapshot }
}

const cart = () =>
  getCartSceneItems('purchase').map(({ productCode, quantity, purchaseNewProductDraft }) => [
    productCode,
    quantity,
    purchaseNewProductDraft?.spuCostPrice,
  ])

const submit = () =>
  submitPurchase(
    {
      database,
      shop: SHOP,
      balance: 0,
      createPurchaseOrder: (input, billNo = '') =>
        createPurchaseOrderService(createEventStore(database)).create({
          ...SHOP,
          ...input,
          billNo,
        }),
      specAxisLabels: labels,
      pricingConfig: { markupRatePercent: 50, tailDigit: null },
    },
    async (write) => ({ status: 'committed', data: await write() }),
  )

it('buys a new style in its colours and sizes, once, however often it is named', async () => {
  const { say, view } = await openPurchase()
  await say('K305红黑SM各两件进价三十')
  expect(view().flash?.message).toBe('已添加新商品：K305（红/黑 × S/M，各 2 件）')
  expect(cart()).toEqual([['K305', 8, 30]])
  await say('再来K305红黑SM各两件')
  expect(cart()).toEqual([['K305', 16, 30]])
  // Its price is still one for all.
  expect(getCartSceneItems('purchase')[0]?.purchaseNewProductDraft?.pricing?.overrides).toEqual({})

  await say('进价都加一块，备注写加急，日期改成昨天')
  expect(view().flash?.message).toBe('已更新 1 款商品、4 个进价')
  expect(cart()).toEqual([['K305', 16, 31]])
  expect(purchaseCheckout.read().remark).toBe('加急')
  expect(formatLocalDayChapterLabel(purchaseCheckout.read().day ?? 0, Date.now())).toBe('昨天')
  await submit()
  const skus = await recordsOf(database, 'product_skus').query().fetch()
  const bought = skus.filter(({ sku }) => sku.startsWith('K305'))
  expect(bought.map(({ sku, costPrice }) => [sku, costPrice]).sort()).toEqual(
    ['红__M', '红__S', '黑__M', '黑__S'].map((cell) => [`K305__${cell}`, 31]).sort(),
  )
})

it('buys more of what the shop has, also in a colour that it didn’t have yet', async () => {
  const { say, choose, view } = await openPurchase()
  expect(await say('A1紫M一件进价二十二，A1绿M两件')).toEqual(['A1', '新建商品'])
  // The same name means the same goods.
  await choose('A1')
  expect(view().flash?.message).toBe('已添加商品：A1')
  const [shirt, ...others] = getCartSceneItems('purchase')
  expect(others).toEqual([])
  expect(shirt).toMatchObject({ quantity: 3, supplierId: SUPPLIER.id })
  expect(cellsOf(shirt?.skuState, 'quantity')).toMatchObject({ '绿/M': 2, '紫/M': 1 })
  expect(cellsOf(shirt?.skuState, 'entered')).toMatchObject({ '紫/M': 22 })
})

it('asks in which colour goods are bought that come in several', async () => {
  const { say, choose } = await openPurchase()
  await say('A1M码两件')
  expect(await choose('A1')).toEqual(['红', '蓝'])
  await choose('蓝')
  expect(cellsOf(getCartSceneItems('purchase')[0]?.skuState, 'quantity')).toMatchObject({
    '红/M': 0,
    '蓝/M': 2,
  })
  await say('K1红M一件，K1L码一件')
  expect(cellsOf(getCartSceneItems('purchase')[1]?.skuState, 'quantity')).toEqual({
    '红/M': 1,
    '红/L': 1,
  })
  expect(await say('K1再来一件')).toEqual(['K1红M再来一件', 'K1红L再来一件', '都不是，我重新说'])
  await choose('K1红L再来一件')
  expect(cellsOf(getCartSceneItems('purchase')[1]?.skuState, 'quantity')).toEqual({
    '红/M': 1,
    '红/L': 2,
  })
})

it('takes what is paid for colours and sizes with prices of their own', async () => {
  const { say } = await openPurchase()
  await say('K305红黑SM各两件进价三十')
  await say('进价都加一块，实付一百')
  expect(purchaseCheckout.read()).toMatchObject({ paidAmount: '100' })
})

it('adds to a new product only what it can place', async () => {
  const { say, view } = await openPurchase()
  await say('K1两件进价三十，K1三件')
  expect(cart()).toEqual([['K1', 5, 30]])
  await say('K1红M一件')
  expect(view().notice?.message).toBe('K1不分颜色尺码')
  await say('K2S码两件')
  await say('再来一件K2')
  await say('K2L码一件进价四十')
  const draft = () => getCartSceneItems('purchase')[1]
  expect(cellsOf(draft()?.skuState, 'quantity')).toEqual({ '不分色/S': 3, '不分色/L': 1 })
  expect(cellsOf(draft()?.skuState, 'entered')).toEqual({ '不分色/L': 40 })
  await say('再来两件K2')
  expect(view().notice?.message).toBe('K2有多个规格，请说颜色和尺码')
  expect(draft()?.quantity).toBe(4)
})

it('tells nobody a cost who may not see it, and takes none from him', async () => {
  const { say, view, getSnapshot } = await openPurchase({ canViewCosts: false })
  await say('K1两件')
  const refused = '您没有查看进价的权限，请不要说价格'
  for (const sentence of ['K2两件进价三十', '进价都加一块']) {
    await say(sentence)
    expect(view().notice?.message).toBe(refused)
  }
  expect(cart()).toEqual([['K1', 2, null]])
  const refs = getSnapshot().operables.map(({ targetRef }) => targetRef)
  expect(refs.filter((ref) => /price|paid|discount/i.test(ref))).toEqual([])
})

it('buys nothing from another supplier than the one who was named', async () => {
  const { say, view } = await openPurchase()
  await say('供应商是李四，K1两件')
  expect(view().notice?.message).toBe('请先选择供应商')
  expect(cart()).toEqual([])
})
