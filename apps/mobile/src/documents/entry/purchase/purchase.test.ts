import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createEmptyPurchaseProductDraft } from '../../../cart/purchaseDraft/draft'
import { purchaseDraftToHandoffData } from '../../../cart/purchaseDraft/handoff'
import { lineOf } from '../../../cart/testLines'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { connectCarts } from '../../../cart/ui/stores/connectCarts'
import { useProductDraftHandoffStore } from '../../../handoff/stores'
import type { AlertRequest } from '../../../platform/alertQueue'
import { validatePurchaseCartBeforeSubmit } from './beforeSubmit'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'
import { consumeOutboundDraft } from './draftHandoff'
import {
  computeSupplierHydrationUpdates,
  handleSupplierSelection,
  isPurchaseSupplierDisplayNameMissing,
  resolvePurchaseSupplierIdFromScene,
  resolveSupplierForProduct,
} from './supplier'

const li = { id: 'li', name: '李记' }
const wang = { id: 'wang', name: '王记' }

describe('the supplier', () => {
  it('of an action is that of the order, else of its line, else of the first line that has one', () => {
    const cartItems = [lineOf(), lineOf({ supplierId: 'li' })]
    const idOf = (headerSupplierId: string, cartItem = lineOf()) =>
      resolvePurchaseSupplierIdFromScene({ headerSupplierId, cartItem, cartItems })
    expect(idOf('wang', lineOf({ supplierId: 'li' }))).toBe('wang')
    expect(idOf('', lineOf({ supplierId: 'zhao' }))).toBe('zhao')
    expect(idOf('')).toBe('li')
  })

  it.each([
    ['the chosen one', { selectedSupplier: li, product: { supplierId: 'wang' } }, ['li', '李记']],
    [
      'one that was named with the product',
      { explicitSupplierId: 'wang', selectedSupplier: li, product: { allSuppliers: [li, wang] } },
      ['wang', '王记'],
    ],
    ['the only one', { selectedSupplier: null, product: { allSuppliers: [li] } }, ['li', '李记']],
    [
      'none when there are several',
      { selectedSupplier: null, product: { allSuppliers: [li, wang] } },
      ['', '未知供应商'],
    ],
  ])('of a product that is added is %s', (_, wish, [supplierId, supplierName]) => {
    expect(resolveSupplierForProduct(wish)).toEqual({ supplierId, supplierName })
  })

  it('is asked for where a product has several', async () => {
    const optionOf = ({ id, name }: typeof li, isDefault = false) => ({
      supplierId: id,
      supplierName: name,
      isDefault,
    })
    const asked: (readonly string[])[] = []
    const choose = (text: string) =>
      handleSupplierSelection({
        productCode: 'K1',
        suppliers: [optionOf(li), optionOf(wang, true)],
        alertFn: async ({ buttons = [] }) => {
          asked.push(buttons.map((button) => button.text))
          return buttons.find((button) => button.text === text) ?? null
        },
      })
    expect(await choose('王记 (默认)')).toMatchObject({ supplierId: 'wang' })
    expect(await choose('取消')).toBeUndefined()
    expect(asked[0]).toEqual(['李记', '王记 (默认)', '取消'])
  })

  it.each([
    ['', true],
    [' 供应商 ', true],
    ['供应商王记', false],
  ])('named "%s" is without a name of his own: %s', (name, isMissing) => {
    expect(isPurchaseSupplierDisplayNameMissing(name)).toBe(isMissing)
  })

  it('of the order fills only the lines that have none', () => {
    const items = [
      lineOf({ id: 'bare' }),
      lineOf({ id: 'unnamed', supplierId: 'li' }),
      lineOf({ id: 'other', supplierId: 'wang' }),
    ]
    expect(computeSupplierHydrationUpdates({ items, selectedSupplier: li })).toEqual([
      { itemId: 'bare', updates: { supplierId: 'li', supplierName: '李记' } },
      { itemId: 'unnamed', updates: { supplierName: '李记' } },
    ])
  })
})

const draftOf = (productCode: string, fields: { spuRetailPrice?: number } = {}) => ({
  ...createEmptyPurchaseProductDraft({ productBusinessId: productCode, productCode }),
  ...fields,
})

it('says before a purchase is written which lines aren’t finished', () => {
  const drafts = ['K1', '', 'K3', 'K4'].map((productCode) =>
    lineOf({
      scene: 'purchase',
      productCode,
      isNewProductDraft: true,
      purchaseNewProductDraft: draftOf(productCode, { spuRetailPrice: -1 }),
    }),
  )
  expect(validatePurchaseCartBeforeSubmit(drafts).missingRetailPrice.message).toBe(
    'K1、未命名商品、K3等4款：请输入有效零售价',
  )
  const coat = lineOf({ scene: 'purchase', specMode: 'multi', skuState: matrixOf({}) })
  const { missingAttributes, pendingAllocation } = validatePurchaseCartBeforeSubmit(
    [coat, { ...coat, productCode: '', isNewProduct: true }],
    { color: '花色', size: '尺码' },
  )
  expect(missingAttributes.message).toBe(
    '以下新品尚未添加花色或尺码，请补充后再确认进货：\n\n• （无款号）',
  )
  expect(pendingAllocation.message).toContain('• [K1] 规格或数量尚未确认')
  expect(Object.values(validatePurchaseCartBeforeSubmit([])).some((each) => each.hasIssues)).toBe(
    false,
  )
})

it('whoever is chosen for the order supplies the lines that name nobody', () => {
  const lines = [lineOf({ id: 'a' }), lineOf({ id: 'b', supplierId: 'wang', supplierName: '王记' })]
  useCartStore.getState().replaceSceneItems(
    'purchase',
    lines.map((line) => ({ ...line, scene: 'purchase', productBusinessId: line.id })),
  )
  choosePurchaseSupplier(li)
  expect(getCartSceneItems('purchase')).toMatchObject([
    { supplierId: 'li' },
    { supplierId: 'wang' },
  ])
  expect(purchaseCheckout.read().selectedSupplier).toEqual(li)
})

describe('a new product from the product form', () => {
  const alerts: AlertRequest[] = []
  const onAdded = vi.fn()
  const take = () =>
    consumeOutboundDraft({
      addNewProductDraftToCart: cartActionsOf('purchase').addNewProductDraftToCart,
      onAdded,
      alertFn: async (alert) => {
        alerts.push(alert)
        return null
      },
    })
  const save = (draft: Parameters<typeof purchaseDraftToHandoffData>[0]) => {
    useProductDraftHandoffStore.getState().push(purchaseDraftToHandoffData(draft))
    take()
  }
  const isWaiting = () => useProductDraftHandoffStore.getState().peek() !== undefined

  connectCarts()
  beforeEach(() => useCartStore.getState().clearScene('purchase'))

  it('becomes a line, and the line follows when the product is edited', () => {
    save({ ...draftOf('K1'), lineQuantity: 30 })
    const [line] = getCartSceneItems('purchase')
    expect(line).toMatchObject({ productCode: 'K1', quantity: 30, isNewProductDraft: true })
    expect(onAdded).toHaveBeenCalledWith(0)
    save({ ...draftOf('K2'), cartItemId: line?.id, lineQuantity: 30 })
    expect(getCartSceneItems('purchase')).toMatchObject([{ productCode: 'K2', quantity: 30 }])
    expect(isWaiting()).toBe(false)
  })

  it('waits when its code is in the list already, and is dropped when its line has gone', () => {
    save(draftOf('K1'))
    save(draftOf(' k1'))
    expect(alerts).toMatchObject([{ message: '该款号已在进货列表中' }])
    expect(isWaiting()).toBe(true)
    save({ ...draftOf('K9'), cartItemId: 'gone' })
    expect(isWaiting()).toBe(false)
    expect(getCartSceneItems('purchase')).toHaveLength(1)
  })
})
