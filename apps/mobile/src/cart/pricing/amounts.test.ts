/*
 * Follows prices from the cells of a line to its amount and to the labels shown for it. Lines are
 * built with colour and size cells and with catalogue SKUs, and the tests vary which of the two
 * holds a price. Labels are checked for lines already in a cart and for products just found by a
 * search, with pack ratios applied.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { refreshPurchasePriceSummaries } from '../../queries/products/searchProduct'
import { lineOf, skusOf } from '../testLines'
import {
  calculateProductSelectionLineAmount,
  calculateSceneCartLineAmount,
  getCartLineUnitPrice,
  resolveCartLineUnitPrice,
} from './amounts'
import { formatProductSearchDisplayPriceLabel } from './searchLabels'
import { buildCartItemPricingViewModel, toCartItemPriceShapeSource } from './shape'

describe('the amount of a line', () => {
  it('is the sum of its cells, a cell without a price at the cost of its SKU', () => {
    const line = lineOf({
      scene: 'purchase',
      specMode: 'multi',
      quantity: 4,
      skuState: matrixOf({
        '黑/M': { quantity: 3, entered: 10 },
        '黑/L': { quantity: 1, entered: 14 },
      }),
    })
    // 3 × 10 + 1 × 14 = 44, and 44 over 4 pieces gives the unit price of 11.
    expect([getCartLineUnitPrice(line), calculateSceneCartLineAmount(line)]).toEqual([11, 44])
    const skuState = matrixOf({ '黑/M': { quantity: 3, entered: 10 }, '黑/L': 1 })
    const skus = skusOf({ '黑/L': { costPrice: 12, retailPrice: 99 } })
    // The unpriced cell takes the cost 12 and not the retail price 99, because the scene is a
    // purchase: 30 + 12 = 42.
    expect(calculateSceneCartLineAmount({ ...line, skuState, skus })).toBe(42)
  })

  it('is 0 without a price, and that of a selected product before it is in a cart', () => {
    expect(resolveCartLineUnitPrice(lineOf())).toBeUndefined()
    expect(calculateSceneCartLineAmount(lineOf())).toBe(0)
    // Has neither cells nor price layers; the calculation fills in a single SKU state and takes
    // unitPrice as the catalogue layer.
    const row = { scene: 'sales', quantity: 3, unitPrice: 9.99 } as const
    expect(calculateProductSelectionLineAmount(row)).toBe(29.97)
  })
})

it('shows the catalogue prices above a line only when they differ', () => {
  const line = lineOf({ specMode: 'multi', skuState: matrixOf({ '黑/M': 1 }) })
  // With a display ratio of 2, 59 and 69 a piece are shown as 118 and 138.
  const viewOf = (retailOfL: number, fields = {}) =>
    buildCartItemPricingViewModel({
      ...toCartItemPriceShapeSource({
        ...line,
        skus: skusOf({ '黑/M': { retailPrice: 59 }, '黑/L': { retailPrice: retailOfL } }),
        ...fields,
      }),
      scene: 'sales',
      displayRatio: 2,
    })
  expect(viewOf(59)).toEqual({ skuPriceShape: 'uniform', archiveTopPriceLabel: null })
  expect(viewOf(69)).toEqual({ skuPriceShape: 'mixed', archiveTopPriceLabel: '¥118-138' })
  // The flag keeps the shape mixed even though both SKUs cost 59.
  expect(viewOf(59, { customFields: { ocrSessionStickyMixed: true } }).skuPriceShape).toBe('mixed')
  // A line without colours and sizes has no shape, however far its SKU prices lie apart.
  expect(viewOf(69, { specMode: 'single' }).skuPriceShape).toBe('none')
})

// The pack price is 59 × 6 = 354. A preferred fallback of 8 beats the SKU's 59, and a product
// without SKUs is labelled ¥0.
it.each([
  [{ '黑/M': { retailPrice: 59 } }, true, {}, '¥354/包'],
  [{ '黑/M': { retailPrice: 59 }, '黑/L': { retailPrice: 69 } }, false, {}, '¥59-69'],
  [{ '黑/M': { retailPrice: 59 } }, false, { fallbackPrice: 8, preferFallbackPrice: true }, '¥8'],
  [{}, false, {}, '¥0'],
])('labels a found product %o', (skus, isPackPrice, options, label) => {
  const readPack = { isPackPrice, packRatio: 6, packUnitName: '包' }
  const product = refreshPurchasePriceSummaries({ skus: skusOf(skus), readPack })
  expect(formatProductSearchDisplayPriceLabel({ scene: 'sales', product, ...options })).toBe(label)
})
