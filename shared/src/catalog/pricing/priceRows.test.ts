import { describe, expect, it } from 'vitest'
import { matrixOf } from '../matrix/testMatrix'
import {
  deriveRowUnitPriceSummary,
  formatAllocationUnitPriceRangeLabel,
  materializeGroupedSkuPriceRows,
  resolveAllocationDisplayUnitPrice,
  summarizeAllocationUnitPrices,
  syncRowUnitPriceFromAllocations,
} from './priceRows'

const filled = (entered: number, archiveRetailPrice?: number) => ({
  quantity: 1,
  entered,
  archiveRetailPrice,
})

describe('the price range of a line', () => {
  it('is judged as shown: alike by the piece may differ by the pack', () => {
    const skuState = matrixOf({ '黑/M': filled(10), '黑/L': filled(10.004) })
    expect(summarizeAllocationUnitPrices(skuState, null)).toMatchObject({ uniformPrice: 10 })
    expect(formatAllocationUnitPriceRangeLabel(skuState, 12)).toBe('¥120-120.05')
  })

  it('counts cells without pieces only when asked to', () => {
    const skuState = matrixOf({ '黑/M': 1, '黑/L': { entered: 10 } })
    const options = { includeZeroQuantityPriced: true }
    expect(formatAllocationUnitPriceRangeLabel(skuState, null)).toBeNull()
    expect(formatAllocationUnitPriceRangeLabel(skuState, null, options)).toBe('¥10')
  })
})

describe('the one price of a row', () => {
  it.each([
    ['the mean of its pieces', { '黑/M': { quantity: 2, entered: 10 }, '黑/L': 1 }, 6.67],
    ['what all cells share before any is filled', { '黑/M': { entered: 9.9 }, '黑/L': 0 }, 9.9],
    ['0 where they share none', { '黑/M': { entered: 9.9 }, '黑/L': { entered: 10.5 } }, 0],
  ])('is %s', (_rule, cells, price) => {
    expect(deriveRowUnitPriceSummary({ skuState: matrixOf(cells), quantity: 0 })).toBe(price)
  })

  it('is missing on a row of different prices and stays on a line of one SKU', () => {
    const row = { quantity: 1, currentRowUnitPrice: 8 }
    expect(syncRowUnitPriceFromAllocations({ ...row, skuPriceShape: 'mixed' })).toBeUndefined()
    expect(syncRowUnitPriceFromAllocations({ ...row, skuPriceShape: 'none' })).toBe(8)
  })
})

it("shows the catalogue's price on a cell only where the line brings no prices of its own", () => {
  const allocation = matrixOf({ '黑/M': 1 }).allocations.黑__M
  const cell = { allocation, catalogUnitPrice: 5, displayRatio: 6 }
  expect(resolveAllocationDisplayUnitPrice(cell)).toBe(30)
  expect(resolveAllocationDisplayUnitPrice({ ...cell, allocationPriceContext: {} })).toBe(0)
})

describe('rows by price', () => {
  it('gather cells of one price and name the single ones', () => {
    const skuState = matrixOf({ '黑/M': filled(10), '黑/L': filled(10), '白/M': filled(12) })
    expect(materializeGroupedSkuPriceRows({ skuState })).toMatchObject([
      { key: '10|', label: '其余', quantity: 2, unitPrice: 10, allocationKeys: ['黑__M', '黑__L'] },
      { key: '白__M', label: '白 M', colorName: '白', unitPrice: 12, allocationCount: 1 },
    ])
  })

  it.each([
    ['one price covers the line', { '黑/M': filled(10), '黑/L': filled(10) }, 0],
    ['retail prices differ', { '黑/M': filled(10, 20), '黑/L': filled(10, 25) }, 2],
    ['a colour is not in the catalogue yet', { 'temp_红/M': filled(10) }, 1],
  ])('when %s', (_case, cells, count) => {
    expect(materializeGroupedSkuPriceRows({ skuState: matrixOf(cells) })).toHaveLength(count)
  })
})
