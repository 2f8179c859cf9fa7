import { describe, expect, it } from 'vitest'
import {
  formatAmountCompact,
  formatAmountFixed,
  formatCurrencyCompact,
  formatCurrencyFixed,
  formatLabeledImpactAmount,
  formatQuantityDisplay,
  formatSalesExchangePieceSummary,
  formatSignedAmount,
} from './amountText'

describe('amount texts', () => {
  it.each([
    [formatAmountCompact(12.5), '12.5'],
    [formatAmountCompact(12), '12'],
    [formatAmountCompact(12.345), '12.35'],
    [formatAmountCompact(-3), '-3'],
    [formatAmountCompact(-0), '0'],
    [formatAmountCompact(-0.004), '0'],
    [formatAmountCompact(1234567.891), '1234567.89'],
    [formatAmountCompact(1234567.891, { grouping: true }), '1,234,567.89'],
    [formatAmountFixed(12), '12.00'],
    [formatAmountFixed(-0.001, { currency: true }), '¥0.00'],
    [formatCurrencyCompact(-3), '¥-3'],
    [formatCurrencyFixed(1234.5, { grouping: true }), '¥1,234.50'],
    [formatQuantityDisplay(3, { currency: true }), '3'],
    [formatLabeledImpactAmount(-20), '¥20'],
    [formatSalesExchangePieceSummary({ returnQuantity: 2, outQuantity: 3 }), '退2件 换3件'],
  ])('%s', (text, expected) => {
    expect(text).toBe(expected)
  })

  it('shows the direction of money only when there is money', () => {
    expect(formatSignedAmount(5)).toEqual({ text: '+¥5.00', sign: 'positive', color: '#34C759' })
    expect(formatSignedAmount(-1234.5)).toMatchObject({ text: '-¥1,234.50', sign: 'negative' })
    for (const nothing of [0, -0, 0.004, -0.004]) {
      expect(formatSignedAmount(nothing)).toMatchObject({ text: '¥0.00', sign: 'zero' })
    }
    expect(formatSignedAmount(-1234.5, { mode: 'compact', grouping: false }).text).toBe('-¥1234.5')
  })

  it('shows the same texts after more numbers than the cache holds', () => {
    const numbers = Array.from({ length: 600 }, (_, index) => index + 0.5)
    expect(numbers.map((number) => formatAmountCompact(number))).toEqual(numbers.map(String))
    expect(formatAmountCompact(0.5)).toBe('0.5')
  })
})
