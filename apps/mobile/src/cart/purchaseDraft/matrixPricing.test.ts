/*
 * Checks how cell prices relate to the price of the style: which cells follow it, which keep their
 * own, and what clears or overwrites them. Each case builds a small matrix, turns it into pricing
 * through one of the hydrating functions, applies an edit and reads the result back as form rows.
 * Edits return new pricing, so several can start from the same state without disturbing each
 * other. Suggested retail prices are covered too, as they are written without marking a cell as
 * set by hand.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import {
  applyProductDraftQuickPrice,
  applyUniformField,
  broadcastProductDraftFieldToColor,
  formSkusToMatrixPricing,
  hydrateMatrixPricingFromMatrix,
  hydrateMatrixPricingFromSkus,
  matrixPricingToFormSkus,
  overwriteProductDraftUniformField,
  setProductDraftAllocationPrice,
  setProductDraftAllocationPricesWithoutOverride,
  setProductDraftQuantityForColor,
} from './matrixPricing'
import { applyPurchaseSuggestedRetailAfterCost } from './suggestedRetail'

/**
 * The fixed 2 pieces let a test tell cells that came from a row from cells that were filled in
 * with 0.
 */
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
 * Pairs of cost and retail, one for each cell, in the order in which the matrix lists them.
 */
const pricesOf = (pricing: Parameters<typeof matrixPricingToFormSkus>[0]) =>
  matrixPricingToFormSkus(pricing, 'K1').map((sku) => [sku.costPrice, sku.retailPrice])

it('keeps only those prices of the form in cells that differ from the style', () => {
  // S matches the style in both prices, M differs in cost, and L has no retail where the style has
  // 99. An empty price counts as a difference too, so L gets an override and stays empty.
  const rows = [row('S', 50, 99), row('M', 55, 99), row('L', 50, null)]
  const prices = { costPrice: 50, retailPrice: 99 }
  const pricing = formSkusToMatrixPricing(
    rows,
    matrixOf({ '红/S': 0, '红/M': 0, '红/L': 0 }),
    prices,
  )
  expect(pricing.overrides).toEqual({ 红__M: { cost: true }, 红__L: { archiveRetail: true } })
  expect(pricesOf(pricing)).toEqual([
    [50, 99],
    [55, 99],
    [50, null],
  ])

  // S and L follow the style to 60, while M keeps 55 because of its cost override.
  const raised = applyUniformField(pricing, 'costPrice', 60)
  expect(pricesOf(raised).map(([cost]) => cost)).toEqual([60, 55, 60])
  // Overwriting ignores overrides, so M changes as well. Zero is a real price here, whereas null
  // below gives back the very same object.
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
  // With 50 for the style, S gives up its 70 because no override protects it, and M keeps 80.
  // Without a style price there is nothing to follow, so S keeps 70.
  expect(costs(50)).toEqual([50, 80])
  expect(costs(null)).toEqual([70, 80])
})

it('clears a price only for the application, never for an empty field', () => {
  const pricing = hydrateMatrixPricingFromMatrix(matrixOf({ '红/S': { archiveRetailPrice: 88 } }), {
    costPrice: null,
    retailPrice: null,
  })
  // An emptied field on a cell is no edit: the same object comes back and 88 stays. The function
  // without override, called next, takes null as an order to clear.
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

it('fills a colour, or all cells, from one figure', () => {
  const matrix = matrixOf({ '红/S': 0, '红/M': 0, '蓝/S': 0, '蓝/M': 0 })
  const prices = { costPrice: 50, retailPrice: null }
  // Only 红/S has a row; the other three cells come from the matrix's catalog and take the style's
  // 50, with 0 pieces.
  const pricing = hydrateMatrixPricingFromSkus([row('S', 50, null)], matrix, prices)
  const costsOf = (edited: typeof pricing) => pricesOf(edited).map(([cost]) => cost)
  expect(costsOf(pricing)).toEqual([50, 50, 50, 50])

  const ofRed = broadcastProductDraftFieldToColor(pricing, '红', 'costPrice', 60)
  expect(costsOf(ofRed)).toEqual([60, 60, 50, 50])
  const counted = setProductDraftQuantityForColor(ofRed, '蓝', 3)
  // The first two cells keep 2 and 0, since the count is set for 蓝 alone.
  expect(matrixPricingToFormSkus(counted, '').map((sku) => sku.inventory)).toEqual([2, 0, 3, 3])

  // The retail of 9 is passed but not switched on, so it must not show up; the cost of 70 replaces
  // even the 60 set for 红.
  const quick = { applyCost: true, costPrice: 70, applyArchiveRetail: false }
  expect(pricesOf(applyProductDraftQuickPrice(ofRed, { ...quick, archiveRetailPrice: 9 }))).toEqual(
    Array(4).fill([70, null]),
  )
})

it('suggests a retail price for cells with a new cost, but for those that have one of their own', () => {
  const matrix = matrixOf({ '红/S': 0, '红/M': 0 })
  const prices = { costPrice: null, retailPrice: null }
  const pricing = setProductDraftAllocationPrice(
    hydrateMatrixPricingFromMatrix(matrix, prices),
    '红',
    'M',
    'archiveRetailPrice',
    88,
  )
  // A cost of 40 with 50 percent on top gives 60 for S. M keeps its 88 throughout, and a cost of 0
  // or null yields no suggestion, so S stays empty.
  const markup = { markupRatePercent: 50, tailDigit: null }
  const retailsAt = (cost: number | null) =>
    pricesOf(
      applyPurchaseSuggestedRetailAfterCost(pricing, ['红__S', '红__M'], cost, markup, null),
    ).map(([, retail]) => retail)
  expect([retailsAt(40), retailsAt(0), retailsAt(null)]).toEqual([
    [60, 88],
    [null, 88],
    [null, 88],
  ])
})
