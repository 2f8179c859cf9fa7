/*
 * Checks what a spoken sale may do to a product that exists already. The resolver gets an intent
 * together with the mode 'single' and its whole result is compared, so a left-over
 * archiveRetailPrice fails a case as surely as a wrong price. The rest covers the text by which a
 * product is looked up and the match that is taken without a question.
 */
import { describe, expect, it } from 'vitest'
import {
  findUniqueExactSalesProductMatch,
  resolveExistingSalesProductIntent,
  salesProductIntentIdentity,
} from './salesIntent'

describe('selling a product that the shop has', () => {
  it.each([
    ['one price said once', { archiveRetailPrice: 99 }, { salePrice: 99 }],
    ['one price said twice', { salePrice: 99, archiveRetailPrice: 99 }, { salePrice: 99 }],
    [
      'prices of single cells',
      { matrixQuantities: [{ quantity: 2, archiveRetailPrice: 99 }] },
      { matrixQuantities: [{ quantity: 2, salePrice: 99 }] },
    ],
    ['a quantity whatever the mode', { specMode: 'multi', quantity: 3 }, { quantity: 3 }],
  ] as const)('takes %s for this order', (_, intent, sale) => {
    expect(resolveExistingSalesProductIntent(intent, 'single')).toEqual({ ok: true, intent: sale })
  })

  // A zero stock and a plan with one empty entry count as said, since the resolver tests for
  // undefined and for length.
  it.each([
    [{ catalogCostPrice: 50 }],
    [{ openingStock: 0 }],
    [{ pricingPlan: [{}] }],
    [{ salePrice: 80, archiveRetailPrice: 99 }],
    [{ matrixQuantities: [{ salePrice: 80, archiveRetailPrice: 99 }] }],
  ])('refuses what would change its record: %j', (intent) => {
    expect(resolveExistingSalesProductIntent(intent, 'single')).toEqual({
      ok: false,
      error: 'catalog_fields_require_new_product',
    })
  })

  // With a quantity, as in the last case of the first table, the same mode is dropped instead of
  // refused.
  it('refuses to change its mode when nothing is sold', () => {
    expect(resolveExistingSalesProductIntent({ specMode: 'multi' }, 'single')).toEqual({
      ok: false,
      error: 'matrix_required:existing_single_product_mode_locked',
    })
  })

  it('goes by the code when one was given, even a blank one', () => {
    expect(salesProductIntentIdentity({ productCode: ' T1003 ' })).toBe('T1003')
    expect(salesProductIntentIdentity({ productCode: ' ', productName: '连衣裙' })).toBe('')
    expect(salesProductIntentIdentity({ productName: ' 连衣裙 ' })).toBe('连衣裙')
  })

  it('takes a product without asking only when code or barcode names it alone', () => {
    // The shirt's code is the dress's barcode with a zero in front. The third lookup therefore
    // hits the dress by barcode and the shirt by code, and two hits give no product.
    const dress = { productCode: 'K318__连衣裙', barcode: '036000291452' }
    const shirt = { productCode: '0036000291452' }
    expect(findUniqueExactSalesProductMatch('k318/连衣裙', [dress, shirt])).toBe(dress)
    expect(findUniqueExactSalesProductMatch('0036000291452', [dress])).toBe(dress)
    expect(findUniqueExactSalesProductMatch('0036000291452', [dress, shirt])).toBeUndefined()
    expect(findUniqueExactSalesProductMatch(' ', [dress])).toBeUndefined()
  })
})
