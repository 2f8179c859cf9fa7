/*
 * Checks the conversions between packs and pieces, for quantities and for prices, and the rules on
 * when a pack ratio applies at all. Most cases are rows of a table that pair a converted value
 * with the exact number expected, because rounding is what matters there. The rest cover price
 * summaries, the conversion stored with a record and the quantity a product joins the cart with.
 */
import { describe, expect, it } from 'vitest'
import {
  displayReadPriceSummary,
  displayUnitPrice,
  isValidPackRatio,
  mapPriceInDisplayDenomination,
  PACK_PRICE_REQUIRES_CONVERSION_MESSAGE,
  packQuantityFromBase,
  resolveCartAddQuantity,
  resolvePackRatioForPackPriceGuard,
  resolvePersistConversionInput,
  screenQtyFromBase,
  toBaseQty,
  toPiecePrice,
} from './pack'

describe('pack conversions', () => {
  it('knows packs of two pieces and more', () => {
    expect([2, 12].every(isValidPackRatio)).toBe(true)
    // A pack of 1 is no pack, and '6' is not read as a number.
    const invalid = [1, 0, -6, 2.5, Number.NaN, Number.POSITIVE_INFINITY, null, '6']
    expect(invalid.some(isValidPackRatio)).toBe(false)
  })

  // 100 ÷ 3 is kept as 33.33333333; times 3 that is 99.99999999, which shows as 100. One yuan more
  // on 10 a piece in packs of 6 is 60 + 1 = 61, and 61 ÷ 6 gives 10.16666667.
  it.each([
    ['3 packs of 6 in pieces', toBaseQty(3, 6), 18],
    ['1.5 packs of 6 in pieces', toBaseQty(1.5, 6), 9],
    ['3 pieces without packs', toBaseQty(3, 1), 3],
    ['a pack of 3 added to 4 pieces', toBaseQty(screenQtyFromBase(4, 3) + 1, 3), 7],
    ['9 pieces in packs of 6', screenQtyFromBase(9, 6), 1.5],
    ['12 pieces in whole packs', packQuantityFromBase(12, 6), 2],
    ['12 returned pieces in whole packs', packQuantityFromBase(-12, 6), -2],
    ['13 pieces in whole packs', packQuantityFromBase(13, 6), undefined],
    ['100 a pack of 3, per piece', toPiecePrice(100, 3), 33.33333333],
    ['33.33333333 a piece, per pack of 3', displayUnitPrice(33.33333333, 3), 100],
    ['a piece price to the cent', displayUnitPrice(-1.005, null), -1],
    [
      'one yuan more a pack of 6',
      mapPriceInDisplayDenomination(10, 6, (price) => price + 1),
      10.16666667,
    ],
  ])('%s', (_, converted, expected) => {
    expect(converted).toBe(expected)
  })

  it('shows price summaries per pack where the product is priced so', () => {
    const summary = { shape: 'mixed', minPrice: 5, maxPrice: 6 } as const
    const pack = { isPackPrice: true, packRatio: 6 }
    expect(displayReadPriceSummary(summary, pack)).toEqual({
      ...summary,
      minPrice: 30,
      maxPrice: 36,
    })
    // toBe expects the very same object: without pack prices nothing is copied.
    expect(displayReadPriceSummary(summary, { ...pack, isPackPrice: false })).toBe(summary)
    expect(displayReadPriceSummary(undefined, pack)).toBeUndefined()
  })

  it('stores no pack price without a conversion', () => {
    expect(() => resolvePersistConversionInput({ isPackPrice: true, packRatio: 1 })).toThrow(
      PACK_PRICE_REQUIRES_CONVERSION_MESSAGE,
    )
    expect(resolvePersistConversionInput({ isPackPrice: true, packRatio: 6 })).toEqual({
      packUnitName: '盒',
      packRatio: 6,
    })
    // The ratio of 1 is no error here, since only pack-priced records need a valid one.
    expect(resolvePersistConversionInput({ isPackPrice: false, packRatio: 1 })).toBeUndefined()
  })

  it('tells a conversion that is cleared from one that is left alone', () => {
    expect(resolvePackRatioForPackPriceGuard(null, 6)).toBeNull()
    expect(resolvePackRatioForPackPriceGuard(undefined, 6)).toBe(6)
    // A conversion that is given but invalid counts as cleared; it does not fall back on the old
    // 6.
    expect(resolvePackRatioForPackPriceGuard({ packRatio: 1 }, 6)).toBeNull()
  })

  it('adds one piece unless the cells of a matrix are still to be filled', () => {
    expect(resolveCartAddQuantity(undefined, false)).toBe(1)
    expect(resolveCartAddQuantity(undefined, true)).toBe(0)
    // An explicit 0 is kept; only an absent quantity gets a default.
    expect(resolveCartAddQuantity(0, false)).toBe(0)
  })
})
