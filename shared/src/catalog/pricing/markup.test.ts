/*
 * Checks the suggested retail price, and how plans reveal a markup or an outdated setting.
 */
import { expect, it } from 'vitest'
import {
  calculateRetailPrice,
  hasProductLinePricingConfigChanged,
  hasProductLinePricingMarkup,
} from './markup'

// With digit 8, 60 goes to 58, two away, while 63 lies five from both 58 and 68 and takes the
// higher. Only a positive cost gets a digit.
it.each([
  [40, null, 60],
  [40, 8, 58],
  [43, null, 65],
  [43, 8, 68],
  [42, 8, 68],
  [46, 8, 68],
  [9.3, 9, 19],
  [2, 9, 9],
  [45.67, null, 69],
  [0.2, 8, 8],
  [0.2, null, 0],
  [0, 8, 0],
  [-5, 9, 0],
])('sells what cost %d, with last digit %s, for %d', (cost, tailDigit, retailPrice) => {
  expect(calculateRetailPrice(cost, 50, tailDigit)).toBe(retailPrice)
})

it('notices a markup in a single cell of a plan', () => {
  const cells = (kind: string) => [{ scope: 'cells' as const, cells: [{}, { price: { kind } }] }]
  expect(hasProductLinePricingMarkup(cells('markup'))).toBe(true)
  expect(hasProductLinePricingMarkup(cells('set'))).toBe(false)
})

it('holds a planned markup to the setting that it was planned with', () => {
  const setting = { markupRatePercent: 50, tailDigit: null }
  const configured = { ...setting, configured: true }
  // A plan that does not record whether the setting was configured is compared by rate and digit
  // alone.
  expect(hasProductLinePricingConfigChanged(configured, setting)).toBe(false)
  expect(hasProductLinePricingConfigChanged(setting, configured)).toBe(true)
  expect(hasProductLinePricingConfigChanged({ ...setting, tailDigit: 8 }, setting)).toBe(true)
})
