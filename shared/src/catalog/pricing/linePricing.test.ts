/*
 * Checks how a cart line and its colour and size cells arrive at a unit price, and how single
 * price layers are written. The read tests go from the first usable layer of one record to the
 * price of a whole line, which depends on piece counts, policy and spec mode. The write tests
 * watch the result and also object identity, since some setters return their input when nothing
 * changes while the patch function copies. Matrices come from compact "colour/size" entries, where
 * a bare number is a quantity without a price.
 */
import { describe, expect, it } from 'vitest'
import { priced, UNPRICED } from '../../money/unitPrice'
import type { SkuAllocation } from '../matrix/skuState'
import { matrixOf } from '../matrix/testMatrix'
import {
  applyCartLinePricingPatch,
  applyCatalogUnitPricesToMatrixAllocations,
  applyEnteredUnitPriceToAllocation,
  applyHistoryUnitPriceToAllocation,
  calculateActiveLineAmount,
  calculateAdjustedUnitPrice,
  deriveLineUnitPrice,
  resolveActiveCartPriceLayer,
  resolveActivePrice,
  resolveLineUnitPrice,
  setEnteredUnitPrice,
  setHistoryUnitPrice,
} from './linePricing'

const UNWRITABLE = [-1, 100_000_000_000, Number.NaN]

describe('the active price', () => {
  // Zero is a real price, so it beats the layers below it. NaN counts as missing, so the search
  // moves on from history to the catalogue's 18.
  it.each([
    [{ entered: 0, history: 20, catalog: 25 }, 'entered', 0],
    [{ history: 20, catalog: 25 }, 'history', 20],
    [{ history: Number.NaN, catalog: 18 }, 'catalog', 18],
    [{}, null, null],
    [undefined, null, null],
  ])('of %j is the %s one', (pricing, layer, price) => {
    expect(resolveActiveCartPriceLayer(pricing)).toBe(layer)
    expect(resolveActivePrice(pricing)).toBe(price)
  })

  it('gives no amount when there is none, and 0 for a gift', () => {
    expect(calculateActiveLineAmount({ linePricing: {}, quantity: 3 })).toBeNull()
    expect(calculateActiveLineAmount({ linePricing: { entered: 0 }, quantity: 3 })).toBe(0)
  })
})

describe('writing a layer', () => {
  const pricing = { entered: 12, history: 20, catalog: 25 }

  it('clears, sets and keeps layers in one patch, on a copy', () => {
    const patched = applyCartLinePricingPatch(pricing, { entered: null, catalog: 30 })
    // The strict comparison also fails if the cleared layer stays behind as a key holding
    // undefined.
    expect(patched).toStrictEqual({ history: 20, catalog: 30 })
    expect(pricing.entered).toBe(12)
  })

  // The two setters differ on undefined: the entered one goes through the patch, where undefined
  // means "leave alone", while the history one treats it like null and deletes the layer.
  it('without a price keeps what was typed but drops what the last partner paid', () => {
    expect(setEnteredUnitPrice(pricing, undefined)).toStrictEqual(pricing)
    expect(setHistoryUnitPrice(pricing, undefined)).toStrictEqual({ entered: 12, catalog: 25 })
  })

  it.each(UNWRITABLE)('ignores %d, which no document could store', (price) => {
    expect(setEnteredUnitPrice(pricing, price)).toStrictEqual(pricing)
    // Identity holds here because the history setter hands back its input for an unwritable price;
    // the entered setter above returns an equal copy.
    expect(setHistoryUnitPrice(pricing, price)).toBe(pricing)
  })

  it('treats a cell in the same way', () => {
    const cell = cellOf({ entered: 12, history: 20 })
    expect(applyEnteredUnitPriceToAllocation(cell, undefined)).toBe(cell)
    expect(applyEnteredUnitPriceToAllocation(cell, -1)).toBe(cell)
    expect(applyEnteredUnitPriceToAllocation(cell, null)).not.toHaveProperty('entered')
    expect(applyHistoryUnitPriceToAllocation(cell, undefined)).not.toHaveProperty('history')
    expect(applyHistoryUnitPriceToAllocation(cell, 21)).toMatchObject({ entered: 12, history: 21 })
  })
})

describe('the unit price of a line with colours and sizes', () => {
  const linePricing = { entered: 99 }

  // (10 × 12.5 + 5 × 10) / 15 = 11.66666667. The cell priced 1000 has no pieces and so no weight,
  // and the line's own 99 is ignored once any cell is filled.
  it('is the mean of its filled cells, weighted by pieces', () => {
    const skuState = matrixOf({
      '黑/M': { quantity: 10, entered: 12.5 },
      '黑/L': { quantity: 5, history: 10 },
      '白/M': { quantity: 0, entered: 1000 },
    })
    expect(resolveLineUnitPrice({ linePricing, skuState })).toEqual(priced(11.66666667))
  })

  // Five pieces have no price, so averaging the other ten would understate what is unknown. The
  // display helper turns the missing price into 0.
  it('is missing as soon as one filled cell has no price', () => {
    const skuState = matrixOf({ '黑/M': { quantity: 10, entered: 12.5 }, '黑/L': 5 })
    expect(resolveLineUnitPrice({ linePricing, skuState })).toBe(UNPRICED)
    expect(deriveLineUnitPrice({ linePricing, skuState })).toBe(0)
  })

  // Cells without a price are left out of the comparison, and the layer a price comes from does
  // not matter: entered 20 and catalogue 20 agree, 20 and 22 do not.
  it('is the price that all cells share while none is filled', () => {
    const same = matrixOf({ '黑/M': { entered: 20 }, '黑/L': { catalog: 20 }, '白/M': 0 })
    const different = matrixOf({ '黑/M': { entered: 20 }, '黑/L': { catalog: 22 } })
    expect(resolveLineUnitPrice({ linePricing, skuState: same })).toEqual(priced(20))
    expect(resolveLineUnitPrice({ linePricing, skuState: different })).toBe(UNPRICED)
  })

  it("is the line's own while a single-spec line is not refined yet", () => {
    const skuState = matrixOf({ '黑/M': { entered: 20 } }, { policy: 'optional' })
    const line = { linePricing, skuState }
    expect(resolveLineUnitPrice({ ...line, specMode: 'single' })).toEqual(priced(99))
    expect(resolveLineUnitPrice({ ...line, specMode: 'multi' })).toEqual(priced(20))
  })
})

// The second SKU has a null cost and falls back to the product's 7, but its retail price of 0 is
// kept. The third cell has no SKU: with no product price either, its old catalogue price of 1 is
// removed.
it('takes the catalogue price of a cell from its SKU, else from the product', () => {
  const prices = {
    skuState: matrixOf({ '黑/M': { entered: 9, catalog: 1 }, '黑/L': 0, '白/M': { catalog: 1 } }),
    skuBusinessIdByAllocationKey: { 黑__M: 'sku-1', 黑__L: 'sku-2' },
    skuPricesByBusinessId: {
      'sku-1': { costPrice: 5, retailPrice: 50 },
      'sku-2': { costPrice: null, retailPrice: 0 },
    },
  }
  const catalogPrices = (more: { kind: 'cost' | 'retail'; productCostPrice?: number }) =>
    Object.values(
      applyCatalogUnitPricesToMatrixAllocations({ ...prices, ...more }).allocations,
    ).map((cell) => cell.catalog)
  expect(catalogPrices({ kind: 'cost', productCostPrice: 7 })).toEqual([5, 7, 7])
  expect(catalogPrices({ kind: 'cost' })).toEqual([5, undefined, undefined])
  expect(catalogPrices({ kind: 'retail', productCostPrice: 7 })).toEqual([50, 0, undefined])
})

it.each([
  [10, 'percent', 15, 11.5],
  [10, 'delta', -0.1, 9.9],
  [undefined, 'delta', 2, undefined],
  [null, 'percent', 2, undefined],
  [undefined, 'set', 7, 7],
] as const)('adjusts %s by %s %d to %s', (current, mode, value, adjusted) => {
  expect(calculateAdjustedUnitPrice(current, mode, value)).toBe(adjusted)
})

/**
 * Builds a cell through a real matrix so that it has its key and ids. The check narrows the type
 * and stops a test early if no cell came out.
 */
function cellOf(values: Partial<SkuAllocation>): SkuAllocation {
  const [cell] = Object.values(matrixOf({ '黑/M': values }).allocations)
  if (!cell) throw new Error('a matrix of one cell')
  return cell
}
