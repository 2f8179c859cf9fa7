/*
 * Checks which SKUs the product details show and how the prices of several SKUs are summed up and
 * split. The price cases run the summary and the display text together, so a change in either can
 * break them.
 */
import { describe, expect, it } from 'vitest'
import { buildSummaryPriceDisplay } from '../../cart/pricing/searchLabels'
import { splitSummaryPriceRange } from './priceTexts'
import { buildMultiSpecPriceSummaries, resolveProductDetailVisibleSkus } from './visibleSkus'

const colors = [
  { id: 'one', name: '均色', sortOrder: 0 },
  { id: 'red', name: '红', sortOrder: 0 },
]
const sizes = [{ id: 'one', name: '均码', sortOrder: 0 }]
/**
 * Prices are null unless given, as for a SKU without a price of its own.
 */
const skuOf = (businessId: string, colorId: string, retailPrice: number | null = null) => ({
  businessId,
  colorId,
  sizeId: 'one',
  retailPrice,
  costPrice: null,
})

it('shows of a product without colours none that it had before', () => {
  // One SKU has the default colour, one a real colour, and one a colour that isn't in the
  // catalogue.
  const skus = [skuOf('plain', 'one'), skuOf('old', 'red'), skuOf('lost', 'gone')]
  const shownOf = (specMode: string, attributesLoading: boolean) =>
    resolveProductDetailVisibleSkus({ specMode, skus, colors, sizes, attributesLoading }).map(
      ({ businessId }) => businessId,
    )
  expect(shownOf('single', false)).toEqual(['plain'])
  // While the attributes are loading nothing is left out, even for a single-spec product.
  expect(shownOf('single', true)).toHaveLength(3)
  expect(shownOf('multi', false)).toHaveLength(3)
})

describe('the price of a product with colours', () => {
  const pieces = { isPackPrice: false, packRatio: 6, packUnitName: null }
  // Prices are per piece, so 10 and 12 in packs of 6 read 60 and 72.
  const packs = { ...pieces, isPackPrice: true }
  it.each([
    { prices: [100, 100, 120], pack: pieces, shown: '¥100-120' },
    { prices: [100, 100], pack: pieces, shown: '¥100' },
    { prices: [10, 12], pack: packs, shown: '¥60-72' },
    { prices: [10, null], pack: pieces, shown: '¥0' },
  ])('of $prices reads $shown', ({ prices, pack, shown }) => {
    // No default retail price is given, so the case with a null price has nothing to fall back on
    // and reads ¥0.
    const summaries = buildMultiSpecPriceSummaries({
      skus: prices.map((price, index) => skuOf(String(index), 'red', price)),
      isMultiSpec: true,
      defaultCostPrice: 5,
      defaultRetailPrice: null,
    })
    expect(buildSummaryPriceDisplay(summaries?.retailPriceSummary, 0, pack)).toBe(shown)
  })

  it('takes two lines when it is a range', () => {
    expect(splitSummaryPriceRange('¥100-120')).toEqual({ top: '¥100-', bottom: '120' })
    expect(splitSummaryPriceRange('¥100')).toBeUndefined()
  })
})
