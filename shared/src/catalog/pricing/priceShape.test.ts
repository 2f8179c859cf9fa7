/*
 * Checks when prices count as none, uniform or mixed, first for a product's SKUs, then for a cart
 * line and for the lines of a recognised slip. The cart cases start from a catalogue that is
 * uniform, so a mixed result has to come from the cells or the slip. The last test turns summaries
 * into the label for a scene.
 */
import { describe, expect, it } from 'vitest'
import { matrixOf } from '../matrix/testMatrix'
import {
  type CartLineShapeInput,
  deriveProductPriceShape,
  resolveArchivePriceLabelForScene,
  resolveEffectiveSkuPriceShape,
  resolveEffectiveSkuPriceShapeBundle,
  resolveSkuPriceShapeModeFromLines,
  shouldStickyOcrPurchaseMixedPrice,
} from './priceShape'

const costs = (...prices: (number | null)[]) => prices.map((costPrice) => ({ costPrice }))
/**
 * A quantity of 1 makes the cell count on a line of an existing product; a cell with only
 * `entered` counts on a new product's line alone.
 */
const filled = (entered: number) => ({ quantity: 1, entered })

describe('the price shape of a product', () => {
  it.each([
    ['no SKU', [], undefined, 'none'],
    ['one SKU without a price', costs(null), undefined, 'uniform'],
    ['no price at all', costs(null, null), undefined, 'uniform'],
    ['different costs', costs(10, 10, 12), undefined, 'mixed'],
    ['a cost missing beside another', costs(10, null), undefined, 'mixed'],
    ["a missing cost that is the product's", costs(10, null), 10, 'uniform'],
  ])('with %s', (_case, skus, defaultCostPrice, shape) => {
    expect(deriveProductPriceShape({ skus, defaultCostPrice }).shape).toBe(shape)
  })
})

describe('the price shape of a cart line', () => {
  const catalogSkus = costs(10, 10)
  const differing = matrixOf({ '黑/M': filled(10), '黑/L': filled(11) })
  // One cell lacks a quantity. On a catalogue line that leaves a single cell, too few to compare,
  // so 12 beside 10 changes nothing; on a draft both cells count and differ.
  const halfFilled = matrixOf({ '黑/M': filled(10), '黑/L': { entered: 12 } })

  it.each<[string, Omit<CartLineShapeInput, 'specMode'>, string]>([
    ['that was priced cell by cell', { catalogSkus, skuState: differing }, 'mixed'],
    ['priced as in the catalogue', { catalogSkus, skuState: matrixOf({}) }, 'uniform'],
    ['from a slip with different prices', { catalogSkus, forceSessionMixed: true }, 'mixed'],
    ['with an unfilled price', { catalogSkus, skuState: halfFilled }, 'uniform'],
    ['of a new product', { isNewProductDraft: true, skuState: halfFilled }, 'mixed'],
    ['of a new product without cells', { isNewProductDraft: true }, 'uniform'],
  ])('%s', (_case, line, shape) => {
    expect(resolveEffectiveSkuPriceShape({ ...line, specMode: 'multi' })).toBe(shape)
  })

  it('has summaries of its cells once they differ, and none on a line of one SKU', () => {
    const line = { catalogSkus, skuState: differing }
    // The range 10 to 11 can only come from the cells, as both catalogue SKUs cost 10.
    expect(resolveEffectiveSkuPriceShapeBundle({ ...line, specMode: 'multi' })).toMatchObject({
      costSummary: { minPrice: 10, maxPrice: 11 },
    })
    expect(resolveEffectiveSkuPriceShape({ ...line, specMode: 'single' })).toBe('none')
  })
})

// In the first row the fallback fills the gap, giving 10, 10, 12. In the second nothing fills it,
// so the line drops out and 10 alone is uniform.
it.each([
  [[10, null, 12], 10, 'mixed'],
  [[10, null], undefined, 'uniform'],
  [[null], undefined, 'none'],
])('reads a slip priced %j, else %s, as %s', (prices, fallbackUnitPrice, shape) => {
  const lines = prices.map((unitPrice) => ({ unitPrice }))
  expect(resolveSkuPriceShapeModeFromLines(lines, { fallbackUnitPrice })).toBe(shape)
  // Both SKUs cost 8, so the catalogue is uniform and stickiness depends on the slip's prices
  // alone.
  const line = { specMode: 'multi', catalogSkus: costs(8, 8), ocrLines: lines } as const
  const isSticky = shouldStickyOcrPurchaseMixedPrice({ ...line, ocrUnitPrice: fallbackUnitPrice })
  expect(isSticky).toBe(shape === 'mixed')
})

it('labels a line with the catalogue prices of its scene, per pack where it is shown so', () => {
  const summaries = {
    costSummary: { shape: 'mixed', minPrice: 5, maxPrice: 6 },
    retailSummary: { shape: 'none' },
  } as const
  const labelOf = (scene: string, displayRatio?: number) =>
    resolveArchivePriceLabelForScene({ scene, displayRatio, ...summaries })
  expect(labelOf('purchase')).toBe('¥5-6')
  expect(labelOf('purchase', 12)).toBe('¥60-72')
  // The sales scene reads the retail summary, which has no price here, so there is no label even
  // though costs are known.
  expect(labelOf('sales')).toBeNull()
})
