/*
 * Holds the rules that match a line read from a slip to a product, and those that bring lines
 * together. The first group turns agreement in code, name and price into a verdict and checks the
 * comparisons of names and codes. The second checks the grouping key and the test for one shared
 * row, both of which tell a missing price from a price of zero.
 */
import { describe, expect, it } from 'vitest'
import {
  classifyOcrResolutionFromHnp,
  parsePurchaseOcrLineIdentity,
  purchaseOcrNameOnlyIdentityMatches,
  purchaseOcrWholeCodesEqual,
  resolvePurchaseOcrCollapseKey,
  shouldCollapsePurchaseOcrConfirmGroup,
} from './slipIdentity'

describe('a recognised line and a product of the catalogue', () => {
  it.each([
    ['hnp', 'matched'],
    ['hn', 'attention'],
    ['hp', 'attention'],
    ['h', 'new_product'],
    ['np', 'new_product'],
  ])('agreeing in %s are %s', (signs, resolution) => {
    const signals = { h: signs.includes('h'), n: signs.includes('n'), p: signs.includes('p') }
    expect(classifyOcrResolutionFromHnp(signals)).toBe(resolution)
  })

  it('are known by item number and Chinese name', () => {
    expect(parsePurchaseOcrLineIdentity('K318__连衣裙')).toEqual({
      itemNos: ['K318'],
      chineseName: '连衣裙',
    })
    expect(parsePurchaseOcrLineIdentity(undefined)).toEqual({ itemNos: [], chineseName: '' })
  })

  it('match by name alone only when the product has no item number', () => {
    expect(purchaseOcrNameOnlyIdentityMatches('连衣裙', '连衣裙')).toBe(true)
    expect(purchaseOcrNameOnlyIdentityMatches('K318__连衣裙', '连衣裙')).toBe(false)
    // Two empty names are equal, yet must not match, or every nameless line would fit every
    // nameless product.
    expect(purchaseOcrNameOnlyIdentityMatches('', '')).toBe(false)
  })

  it('have one code only if it is written alike', () => {
    expect(purchaseOcrWholeCodesEqual(' K12 ', 'K12')).toBe(true)
    expect(purchaseOcrWholeCodesEqual('k12', 'K12')).toBe(false)
  })
})

describe('lines of one product', () => {
  const keyOf = (unitPrice: number | undefined, hasSkuGranularity = false) =>
    resolvePurchaseOcrCollapseKey({ productIdentifier: 'K12', unitPrice, hasSkuGranularity })

  it('come together at any price when they name colour and size, otherwise only at the same price', () => {
    expect(keyOf(50, true)).toBe(keyOf(48, true))
    expect(keyOf(50)).toBe('K12::50')
    // The four keys end in 50, 48, none and 0; a fallback that took zero for missing would leave
    // three.
    expect(new Set([keyOf(50), keyOf(48), keyOf(undefined), keyOf(0)]).size).toBe(4)
  })

  it.each([
    [[50, 50], true],
    [[undefined, undefined], true],
    [[50, 48], false],
    [[0, undefined], false],
    [[50], false],
  ])('show as one row when there are several at one price: %o', (prices, collapses) => {
    // A single line has a uniform price too, but there is nothing to bring together, hence false
    // for [50].
    const groupItems = prices.map((unitPrice) => ({ unitPrice }))
    expect(shouldCollapsePurchaseOcrConfirmGroup({ groupItems })).toBe(collapses)
  })
})
