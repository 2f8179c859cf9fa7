/*
 * Checks that a price of 0 stays a price wherever prices are read, compared, chosen or written,
 * and that a missing one is passed over or reported. The first group covers single prices and the
 * order in which sources are asked; the second builds summaries over several SKUs and reads the
 * label made from each.
 */
import { describe, expect, it } from 'vitest'
import {
  areCatalogPricesEqual,
  buildPriceSummary,
  buildSkuPriceSummary,
  firstPriced,
  formatSkuPriceRangeLabel,
  isWritableUnitPrice,
  priced,
  resolveCatalogCostUnitPrice,
  resolvePriceKindForCartScene,
  resolveRetailUnitPrice,
  resolveSupplierHistoryUnitPrice,
  UNPRICED,
  unitPriceFrom,
  unitPriceOrZeroForWrite,
  unitPriceToPersisted,
  unitPriceValue,
} from './unitPrice'

describe('unit prices', () => {
  it('keeps a price of 0 apart from no price', () => {
    expect(unitPriceFrom(0)).toEqual(priced(0))
    for (const nothing of [null, undefined, Number.NaN, Number.POSITIVE_INFINITY, '5']) {
      // Compared by identity: whatever isn't a finite number gives the one shared object. The text
      // '5' is among them because nothing is converted.
      expect(unitPriceFrom(nothing)).toBe(UNPRICED)
    }
    expect(firstPriced(UNPRICED, priced(0), priced(5))).toEqual(priced(0))
    expect(unitPriceValue(firstPriced())).toBeUndefined()
    expect(unitPriceOrZeroForWrite(UNPRICED)).toBe(0)
    expect(unitPriceToPersisted(UNPRICED)).toBeNull()
    expect(areCatalogPricesEqual(null, undefined)).toBe(true)
    expect(areCatalogPricesEqual(0, null)).toBe(false)
    expect(() => priced(Number.NaN)).toThrow('priced() requires a finite number, got NaN')
  })

  it('takes the price nearest to the sale', () => {
    // The SKU has no retail price, so the product's 59 is taken; it does have a cost, so its 21
    // goes before the product's 20.
    const sku = { retailPrice: null, costPrice: 21 }
    expect(resolveRetailUnitPrice({ sku, productRetailPrice: 59 })).toEqual(priced(59))
    expect(resolveRetailUnitPrice({ explicitUnitPrice: 0, productRetailPrice: 59 })).toEqual(
      priced(0),
    )
    expect(resolveCatalogCostUnitPrice({ sku, productCostPrice: 20 })).toEqual(priced(21))
    expect(
      resolveSupplierHistoryUnitPrice({ lastDeal: null, skuRegistered: 8, spuRegistered: 9 }),
    ).toEqual(priced(8))
  })

  it.each([
    [0, true],
    [99999999999.99, true],
    [100000000000, false],
    [-0.01, false],
    [null, false],
    [undefined, false],
    [Number.NaN, false],
  ])('a price of %s may be written: %s', (price, writable) => {
    expect(isWritableUnitPrice(price)).toBe(writable)
  })

  // Only the scenes listed as cost scenes give 'cost'. 'constructor' is a name that plain objects
  // inherit, so a lookup in an object would find something there; the list doesn't.
  it.each([
    ['purchase', 'cost'],
    ['purchaseReturn', 'cost'],
    ['inventoryCheck', 'cost'],
    ['sales', 'retail'],
    ['stockTransfer', 'retail'],
    ['constructor', 'retail'],
  ])('the scene %s works with the %s price', (scene, kind) => {
    expect(resolvePriceKindForCartScene(scene)).toBe(kind)
  })
})

describe('price summary', () => {
  // The ids count from sku1 in the order of the prices, so the expected default and missing ids
  // can be read off the positions.
  const skusAt = (...prices: readonly (number | null)[]) =>
    prices.map((retailPrice, index) => ({ skuBusinessId: `sku${index + 1}`, retailPrice }))

  it.each([
    [[], { shape: 'none' }, undefined],
    [
      [12.5, 12.5],
      {
        shape: 'uniform',
        uniformPrice: 12.5,
        minPrice: 12.5,
        maxPrice: 12.5,
        defaultSkuBusinessId: 'sku1',
      },
      '¥12.5',
    ],
    [
      [12.5, 10],
      { shape: 'mixed', minPrice: 10, maxPrice: 12.5, defaultSkuBusinessId: 'sku1' },
      '¥10-12.5',
    ],
    [
      [10, null, 12],
      { shape: 'none', missingSkuBusinessId: 'sku2', defaultSkuBusinessId: 'sku2' },
      undefined,
    ],
  ])('of SKUs at %j', (prices, summary, label) => {
    const built = buildSkuPriceSummary(skusAt(...prices), 'retail')
    expect(built).toEqual(summary)
    expect(formatSkuPriceRangeLabel(built)).toBe(label)
  })

  it("prefers the supplier's price for costs, where there is one", () => {
    // With the supplier's prices, a counts 9 and b falls back to its cost of 11; without them the
    // costs of 10 and 11 remain.
    const skus = [
      { skuBusinessId: 'a', costPrice: 10, supplierPrice: 9 },
      { skuBusinessId: 'b', costPrice: 11, supplierPrice: null },
    ]
    expect(buildPriceSummary(skus, 'cost', { includeSupplier: true })).toMatchObject({
      minPrice: 9,
      maxPrice: 11,
    })
    expect(buildPriceSummary(skus, 'cost')).toMatchObject({ minPrice: 10, maxPrice: 11 })
  })
})
