/*
 * Covers how the prices of single cells relate to the uniform price of their style: when a cell
 * counts as an override, which edits pass it by and which clear it. Each test builds a pricing
 * from form rows or a matrix, and most results are read back through the conversion to form SKUs,
 * so they are checked as the form gets them.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import {
  applyUniformField,
  formSkusToMatrixPricing,
  hydrateMatrixPricingFromMatrix,
  matrixPricingToFormSkus,
  overwriteProductDraftUniformField,
  setProductDraftAllocationPrice,
  setProductDraftAllocationPricesWithoutOverride,
} from './matrixPricing'

const row = (size: string, costPrice: number | null, retailPrice: number | null) => ({
  colorId: '红',
  colorName: '红',
  sizeId: size,
  sizeName: size,
  costPrice,
  retailPrice,
  inventory: 2,
})
/**
 * Gives cost and retail price for each cell, in that order.
 */
const pricesOf = (pricing: Parameters<typeof matrixPricingToFormSkus>[0]) =>
  matrixPricingToFormSkus(pricing, 'K1').map((sku) => [sku.costPrice, sku.retailPrice])

it('keeps only those prices of the form in cells that differ from the style', () => {
  const rows = [row('S', 50, 99), row('M', 55, 99), row('L', 50, null)]
  const prices = { costPrice: 50, retailPrice: 99 }
  const pricing = formSkusToMatrixPricing(
    rows,
    matrixOf({ '红/S': 0, '红/M': 0, '红/L': 0 }),
    prices,
  )
  // Against the style's 50 and 99, M differs in cost with 55 and L in retail with none. S agrees
  // in both and gets no mark.
  expect(pricing.overrides).toEqual({ 红__M: { cost: true }, 红__L: { archiveRetail: true } })
  expect(pricesOf(pricing)).toEqual([
    [50, 99],
    [55, 99],
    [50, null],
  ])

  // The new cost reaches S and L, while M keeps its own 55.
  const raised = applyUniformField(pricing, 'costPrice', 60)
  expect(pricesOf(raised).map(([cost]) => cost)).toEqual([60, 55, 60])
  // Overwriting reaches M as well. Here 0 is a real price, whereas null changes nothing and gives
  // back the same object.
  const levelled = overwriteProductDraftUniformField(pricing, 'costPrice', 0)
  expect(pricesOf(levelled).map(([cost]) => cost)).toEqual([0, 0, 0])
  expect(overwriteProductDraftUniformField(pricing, 'costPrice', null)).toBe(pricing)
})

it('lets a cell follow the style again unless its price was set by hand', () => {
  const matrix = matrixOf({ '红/S': { entered: 70 }, '红/M': { entered: 80 } })
  const overrides = { 红__M: { cost: true } } as const
  const costs = (costPrice: number | null) =>
    pricesOf(
      hydrateMatrixPricingFromMatrix(matrix, { costPrice, retailPrice: null }, overrides),
    ).map(([cost]) => cost)
  // S has no override and follows the style's 50 although 70 was entered. Without a style cost it
  // falls back to its 70, and M stays at 80 both times.
  expect(costs(50)).toEqual([50, 80])
  expect(costs(null)).toEqual([70, 80])
})

it('clears a price only for the application, never for an empty field', () => {
  const pricing = hydrateMatrixPricingFromMatrix(matrixOf({ '红/S': { archiveRetailPrice: 88 } }), {
    costPrice: null,
    retailPrice: null,
  })
  // Null from an input field leaves the very same object, while the call below clears the 88 with
  // it.
  const set = setProductDraftAllocationPrice(pricing, '红', 'S', 'archiveRetailPrice', null)
  expect(set).toBe(pricing)
  const cleared = setProductDraftAllocationPricesWithoutOverride(
    pricing,
    ['红__S'],
    'archiveRetailPrice',
    null,
  )
  expect(pricesOf(cleared)).toEqual([[null, null]])
})
