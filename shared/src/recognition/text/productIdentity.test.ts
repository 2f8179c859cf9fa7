/*
 * Checks that different spellings of a product code or barcode fall together and that different
 * products stay apart. Fixed spellings show the stored form, and generated codes test that this
 * form no longer changes when normalized again and is among the values used for lookup. The
 * barcode cases do the same for scanner readings.
 */
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import {
  canonicalizeProductBarcodeIdentity,
  canonicalizeProductBarcodeIdentityKey,
  canonicalizeProductCodeIdentityKey,
  extractProductChineseName,
  isExactProductBarcodeIdentityMatch,
  isSameStoredProductCode,
  normalizeStoredProductCode,
  productCodeEqualityProbeValues,
} from './productIdentity'

describe('product codes', () => {
  it.each(['K318__连衣裙', 'k318/连衣裙', 'Ｋ３１８ ／ 连衣裙', ' K 318 连衣裙', 'K318/连衣裙/'])(
    'takes %s for K318/连衣裙',
    (code) => {
      expect(normalizeStoredProductCode(code)).toBe('K318__连衣裙')
      expect(isSameStoredProductCode('K318__连衣裙', code)).toBe(true)
      expect(productCodeEqualityProbeValues(code)[0]).toBe('K318__连衣裙')
    },
  )

  it('takes a name that begins with a letter for a name', () => {
    expect(isSameStoredProductCode('K318__T恤', 'K318 T恤')).toBe(true)
  })

  it.each([
    ['K318', 'K3181'],
    ['K318', 'K-318'],
    ['K318', 'K318__连衣裙'],
    ['', ''],
  ])('keeps "%s" and "%s" apart', (a, b) => {
    expect(isSameStoredProductCode(a, b)).toBe(false)
  })

  it('keeps the spaces between words', () => {
    expect(normalizeStoredProductCode('K318__wide  leg')).toBe('K318__WIDE LEG')
  })

  it('gives every code that is not blank one lasting form, which its probes hold', () => {
    // These are characters the rules act on: both widths of space, separators, dashes, letters, a
    // digit and Chinese.
    const character = fc.constantFrom(...'aB1 /_-裙—恤　')
    // The first example shows why one pass is not enough: 1 A 恤 loses its loose space and becomes
    // 1 A恤, and only then does 1 stand before a name, giving 1__A恤.
    fc.assert(
      fc.property(fc.string({ unit: character }), (code) => {
        const key = canonicalizeProductCodeIdentityKey(code)
        expect(key === '').toBe(code.trim() === '')
        expect(canonicalizeProductCodeIdentityKey(key)).toBe(key)
        expect(productCodeEqualityProbeValues(code).includes(key)).toBe(key !== '')
      }),
      { examples: [['1 a 恤'], ['- 1 a裙']] },
    )
  })

  it.each([
    ['A123红色连衣裙', '红色连衣裙'],
    ['女A款B连衣裙C连衣裙', '连衣裙'],
    [undefined, ''],
  ])('finds the Chinese name in %s', (code, name) => {
    expect(extractProductChineseName(code)).toBe(name)
  })
})

describe('barcodes', () => {
  it('reads one UPC-A with 12, 13 or 14 digits as one product', () => {
    const readings = ['036000291452', '0036000291452', '00036000291452', '0360 0029 1452']
    for (const reading of readings) {
      expect(canonicalizeProductBarcodeIdentity(reading)).toBe('0036000291452')
    }
  })

  it("leaves the shop's own numbers alone", () => {
    // The weighted digits of 036000291453 add up to 61, no multiple of ten, so it gets no leading
    // 0.
    for (const own of ['036000291453', 'k318-A', '12345']) {
      expect(canonicalizeProductBarcodeIdentity(own)).toBe(own)
    }
  })

  it('takes neither a name nor a missing barcode for a match', () => {
    expect(canonicalizeProductBarcodeIdentityKey('红色连衣裙')).toBe('')
    expect(isExactProductBarcodeIdentityMatch('', null)).toBe(false)
  })
})
