/*
 * Checks which amounts a DECIMAL column takes and which it refuses. The first group reads the
 * limits and asks fitsDecimalBounds for a yes or no; the last test runs the asserts that throw,
 * where sums and products are rounded before they meet the limit.
 */
import { describe, expect, it } from 'vitest'
import {
  assertDecimalMultiplyFits,
  assertDecimalSumFits,
  assertFitsDecimalBounds,
  DECIMAL_MAX,
  DecimalBoundsError,
  fitsDecimalBounds,
  getDecimalMax,
} from './decimalBounds'

describe('a column', () => {
  it('holds what its precision allows, of either sign', () => {
    // Doubles near 10 ** 11 lie about 0.000015 apart, so taking 10 ** -8 away changes nothing and
    // the limit reads as 10 ** 11 itself.
    expect(DECIMAL_MAX['19_8']).toBe(100000000000)
    expect(fitsDecimalBounds(9999999999999.99, 15, 2)).toBe(true)
    expect(fitsDecimalBounds(-9999999999999.99, 15, 2)).toBe(true)
    expect(fitsDecimalBounds(10000000000000, 15, 2)).toBe(false)
    expect(fitsDecimalBounds(Number.NaN, 15, 2)).toBe(false)
    expect(() => getDecimalMax(19, 9)).toThrow('Unsupported DECIMAL(19,9)')
  })

  it('refuses decimals beyond its scale, but not the dust of a sum', () => {
    expect(fitsDecimalBounds(1.00001, 15, 4)).toBe(false)
    expect(fitsDecimalBounds(1.005, 15, 2)).toBe(false)
    expect(fitsDecimalBounds(10.1 + 0.2, 15, 2)).toBe(true)
    expect(fitsDecimalBounds(33.33333333, 19, 8)).toBe(true)
  })
})

it('sums and products are judged by the amount that is written', () => {
  expect(() => assertDecimalMultiplyFits(33.333333, 3, 15, 2)).not.toThrow()
  expect(() => assertDecimalMultiplyFits(1e10, 1e4, 15, 2)).toThrow(DecimalBoundsError)
  expect(() => assertDecimalMultiplyFits(1e305, 1, 15, 2)).toThrow(DecimalBoundsError)
  expect(() => assertDecimalSumFits([0.1, 0.2], 15, 2, '金额')).not.toThrow()
  // Each value fits alone; only their total of 1.8e13 passes the limit of just under 1e13.
  expect(() => assertDecimalSumFits([9e12, 9e12], 15, 2, '金额')).toThrow(DecimalBoundsError)
  expect(() => assertFitsDecimalBounds(1e9, 10, 2, '运费')).toThrow(/运费/)
})
