/*
 * Checks which price a cell ends up with and what a line then comes to. Most cases build a matrix
 * with matrixOf, where a bare number is a quantity and an object also sets price layers such as
 * entered, history or catalog. From there they either compute an amount or apply a price and look
 * at the cells. Comparisons by toBe matter: they demand the same object back when nothing changes,
 * not merely an equal one.
 */
import { describe, expect, it } from 'vitest'
import { priced, UNPRICED } from '../../money/unitPrice'
import { createSingleSkuState } from '../matrix/skuState'
import { matrixOf } from '../matrix/testMatrix'
import {
  applyAllocationHistoryUnitPrice,
  applyAllocationUnitPrice,
  applyCatalogPricesToMatrixSkuState,
  buildMatrixAllocationPriceContextFromSkus,
  calculateCartItemLineAmount,
  resolveMaterializedUnitPriceForEntry,
} from './cellPrices'

describe('the amount of a cart line', () => {
  it('is exact to the cent over its filled cells, those without a price adding nothing', () => {
    // Two cells count: 3 × 0.1 + 3 × 0.2 = 0.9, though 3 × 0.1 alone already gives
    // 0.30000000000000004 in plain floating point. The 7 pieces without a price add 0, and the
    // price of 5 on an empty cell is ignored.
    const skuState = matrixOf({
      '黑/M': { quantity: 3, entered: 0.1 },
      '黑/L': { quantity: 3, catalog: 0.2 },
      '白/M': 7,
      '白/L': { quantity: 0, entered: 5 },
    })
    // The two 99s would show up in the result if the line's own quantity or price leaked in while
    // cells are filled.
    expect(calculateCartItemLineAmount({ skuState, quantity: 99, unitPrice: 99 })).toBe(0.9)
  })

  it('takes catalogue prices of the line for cells without a price of their own', () => {
    // A history price of 0 is a price, so the first cell costs 0 and does not take the 15 of its
    // SKU. The second takes it, 2 × 15 = 30, and the third finds only a null cost and adds
    // nothing.
    const skuState = matrixOf({ '黑/M': { quantity: 2, history: 0 }, '黑/L': 2, '白/M': 2 })
    const allocationPriceContext = buildMatrixAllocationPriceContextFromSkus({
      skuState,
      skus: [
        { id: '1', colorId: '黑', sizeId: 'M', costPrice: 15 },
        { id: '2', colorId: '黑', sizeId: 'L', costPrice: 15 },
        { id: '3', colorId: '白', sizeId: 'M', costPrice: null },
      ],
    })
    expect(calculateCartItemLineAmount({ skuState, quantity: 0, allocationPriceContext })).toBe(30)
  })

  it('is priced as a whole while no cell is filled', () => {
    const line = { skuState: matrixOf({ '黑/M': { entered: 5 } }), quantity: 2, unitPrice: 12 }
    expect(calculateCartItemLineAmount(line)).toBe(24)
    // An entered 0 must win over the unit price of 12, which a plain truthiness test would get
    // wrong.
    expect(calculateCartItemLineAmount({ ...line, linePricing: { entered: 0 } })).toBe(0)
  })
})

describe('pricing one cell', () => {
  const skuState = matrixOf({ '黑/M': { quantity: 1, history: 8 }, '黑/L': 1 })

  it('finds it by key or by colour and size, and leaves the others alone', () => {
    const byKey = applyAllocationUnitPrice({ skuState, allocationKey: '黑__M', unitPrice: 9 })
    const byIds = applyAllocationUnitPrice({ skuState, colorId: '黑', sizeId: 'M', unitPrice: 9 })
    expect(byKey).toEqual(byIds)
    expect(byKey.allocations).toMatchObject({ 黑__M: { entered: 9 }, 黑__L: { quantity: 1 } })
    // The untouched cell must be the very same object, not a copy.
    expect(byKey.allocations.黑__L).toBe(skuState.allocations.黑__L)
  })

  // A colour alone makes no key, and 红__M is not in the matrix. The key "toString" makes sure that
  // a lookup does not find what plain objects inherit.
  it.each([{ colorId: '黑' }, { allocationKey: '红__M' }, { allocationKey: 'toString' }])(
    'changes nothing for %j, which names no cell',
    (reference) => {
      expect(applyAllocationUnitPrice({ skuState, unitPrice: 9, ...reference })).toBe(skuState)
    },
  )

  it("clears the partner's price when there is none", () => {
    const cleared = applyAllocationHistoryUnitPrice({
      skuState,
      allocationKey: '黑__M',
      unitPrice: Number.NaN,
    })
    // The property itself must be gone; one that holds undefined would still fail this.
    expect(cleared.allocations.黑__M).not.toHaveProperty('history')
  })
})

describe('catalogue prices for a purchase', () => {
  // The two empty cases differ: sku-2 exists but has no prices, while the white cells have no SKU
  // at all. For cost both fall back to the product's 35; for retail only the cells without a SKU
  // take the product's 89.
  const pricing = {
    kind: 'cost' as const,
    skuBusinessIdByAllocationKey: { 黑__M: 'sku-1', 黑__L: 'sku-2' },
    skuPricesByBusinessId: { 'sku-1': { costPrice: 40, retailPrice: 99 }, 'sku-2': {} },
    productRetailPrice: 89,
    purchaseContext: { productCostPrice: 35 },
  }

  it('also note the retail price of cells that have none, unless their SKU has none either', () => {
    const skuState = matrixOf({
      '黑/M': 0,
      '黑/L': 0,
      '白/M': 0,
      '白/L': { archiveRetailPrice: 80 },
    })
    const stamped = applyCatalogPricesToMatrixSkuState({
      ...pricing,
      skuState,
      stampRetailPrice: true,
    })
    expect(stamped).toMatchObject({
      allocations: {
        黑__M: { catalog: 40, archiveRetailPrice: 99 },
        黑__L: { catalog: 35 },
        白__M: { catalog: 35, archiveRetailPrice: 89 },
        白__L: { catalog: 35, archiveRetailPrice: 80 },
      },
    })
    expect(stamped).not.toHaveProperty('allocations.黑__L.archiveRetailPrice')
  })

  it('leave a line of one SKU as it is', () => {
    const skuState = createSingleSkuState('sku-1')
    expect(applyCatalogPricesToMatrixSkuState({ ...pricing, skuState })).toBe(skuState)
  })
})

it('finds the price to store by colour and size name, however they are spaced', () => {
  const skuState = matrixOf({ '红/L': { quantity: 1, entered: 12 }, '红/M': 1 })
  const priceOf = (colorName: string, sizeName: string) =>
    resolveMaterializedUnitPriceForEntry({ skuState, colorName, sizeName })
  // The padded size name must still match. Below, a cell without a price and a cell that does not
  // exist both give the shared UNPRICED value.
  expect(priceOf('红', ' L ')).toEqual(priced(12))
  expect(priceOf('红', 'M')).toBe(UNPRICED)
  expect(priceOf('黑', 'L')).toBe(UNPRICED)
})
