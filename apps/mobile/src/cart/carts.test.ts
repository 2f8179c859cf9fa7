import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import {
  createEmptyCartsRecord,
  normalizeCartItem,
  normalizeCartScene,
  removeCartSceneItem,
  replaceCartSceneItems,
  toCartSceneItems,
} from './carts'
import {
  isInventoryCheckCartItem,
  isPurchaseCartItem,
  isPurchaseNewProductDraft,
  isPurchaseSingleNewProductDraft,
} from './line'
import { ALL_CART_SCENES } from './scenes'
import { generateTempId, isEphemeralBusinessId } from './tempIds'
import { cellsOf, lineOf, skusOf } from './testLines'

it('keeps the lines of each scene in order, apart from those of the others', () => {
  const empty = createEmptyCartsRecord()
  expect(Object.keys(empty)).toEqual([...ALL_CART_SCENES])
  const lines = ['a', 'b', 'c'].map((id) => lineOf({ id }))
  const carts = replaceCartSceneItems(empty, 'sales', lines)
  expect(carts.purchase).toBe(empty.purchase)

  const withoutB = removeCartSceneItem(carts.sales, 'b')
  expect(toCartSceneItems(withoutB).map(({ id }) => id)).toEqual(['a', 'c'])
  expect(removeCartSceneItem(withoutB, 'b')).toBe(withoutB)
  const torn = { ...withoutB, ids: ['a', 'gone', 'c'] }
  expect(toCartSceneItems(torn).map(({ id }) => id)).toEqual(['a', 'c'])
})

it('a price that was said of red is not that of blue once the line comes back from storage', () => {
  const skuState = matrixOf({ '红/M': { quantity: 1, entered: 4 }, '蓝/M': 1 })
  const { linePricing, ...stored } = normalizeCartItem(
    lineOf({ specMode: 'multi', quantity: 2, skuState, linePricing: { entered: 4 } }),
  )
  expect(linePricing).toEqual({ entered: 4 })
  expect(cellsOf(stored.skuState, 'entered')).toEqual({ '红/M': 4, '蓝/M': undefined })
})

it('completes a stored line, but for its quantity', () => {
  const single = lineOf({ skuBusinessId: 'sku', quantity: 3 })
  expect(normalizeCartItem(single).skuState).toEqual({ mode: 'single', skuBusinessId: 'sku' })
  expect(single.skuState).toBeUndefined()

  const stored = lineOf({
    specMode: 'multi',
    quantity: 9,
    skuState: matrixOf({ '黑/M': 1, '白/L': 1 }),
    skus: skusOf({ '黑/M': { retailPrice: 99 } }),
    retailPrice: 89,
  })
  const { byId } = normalizeCartScene([stored])
  expect(byId.line?.quantity).toBe(9)
  expect(cellsOf(byId.line?.skuState, 'catalog')).toEqual({
    '黑/M': 99,
    '黑/L': 89,
    '白/M': 89,
    '白/L': 89,
  })
})

it('tells what the catalogue does not know yet', () => {
  expect(generateTempId(6)).toMatch(/^temp_[a-z\d]{6}$/i)
  const ids = ['temp_', 'new_x', 'tempx', '', undefined]
  expect(ids.map(isEphemeralBusinessId)).toEqual([true, true, false, false, false])
})

it('tells lines apart by their scene and their draft', () => {
  const scenesWhere = (holds: (line: ReturnType<typeof lineOf>) => boolean, fields = {}) =>
    ALL_CART_SCENES.filter((scene) => holds(lineOf({ scene, isNewProductDraft: true, ...fields })))
  expect(scenesWhere(isInventoryCheckCartItem)).toEqual(['inventoryCheck'])
  expect(scenesWhere(isPurchaseCartItem)).toEqual(['purchase', 'purchaseReturn'])
  expect(scenesWhere(isPurchaseNewProductDraft, { specMode: 'multi' })).toEqual(['purchase'])
  expect(scenesWhere(isPurchaseNewProductDraft, { isNewProductDraft: false })).toEqual([])
  expect(scenesWhere(isPurchaseSingleNewProductDraft)).toEqual(['purchase'])
  expect(scenesWhere(isPurchaseSingleNewProductDraft, { specMode: 'multi' })).toEqual([])
})
