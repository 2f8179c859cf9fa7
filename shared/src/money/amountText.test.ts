/*
 * Pins down the exact texts of amounts, currency and pieces: rounding, signs, grouping and colors.
 * The formatters share a cache within the module, so the last test overfills it to show that
 * results do not depend on it.
 */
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
  it('round to the cent and drop needless zeros, or keep both decimals', () => {
    expect(formatAmountCompact(12)).toBe('12')
    expect(formatAmountCompact(12.5)).toBe('12.5')
    expect(formatAmountCompact(12.345)).toBe('12.35')
    expect(formatAmountFixed(12)).toBe('12.00')
  })

  // The sign is decided after rounding, so -0.004 shows no minus although it is below zero.
  it('lose their minus once they round to nothing', () => {
    expect(formatAmountCompact(-3)).toBe('-3')
    expect(formatAmountCompact(-0)).toBe('0')
    expect(formatAmountCompact(-0.004)).toBe('0')
    expect(formatAmountFixed(-0.001, { currency: true })).toBe('¥0.00')
  })

  it('group thousands only when asked to', () => {
    expect(formatAmountCompact(1234567.891)).toBe('1234567.89')
    expect(formatAmountCompact(1234567.891, { grouping: true })).toBe('1,234,567.89')
    expect(formatCurrencyFixed(1234.5, { grouping: true })).toBe('¥1,234.50')
  })

  // The minus stands behind the currency sign here, unlike in formatSignedAmount. Pieces stay bare
  // even when the caller asks for currency.
  it('carry the currency for money and never for pieces', () => {
    expect(formatCurrencyCompact(-3)).toBe('¥-3')
    expect(formatLabeledImpactAmount(-20)).toBe('¥20')
    expect(formatQuantityDisplay(3, { currency: true })).toBe('3')
    const pieces = { returnQuantity: 2, outQuantity: 3 }
    expect(formatSalesExchangePieceSummary(pieces)).toBe('退2件 换3件')
  })

  it('shows the direction of money only when there is money', () => {
    expect(formatSignedAmount(5)).toEqual({ text: '+¥5.00', sign: 'positive', color: '#34C759' })
    expect(formatSignedAmount(-1234.5)).toMatchObject({ text: '-¥1,234.50', sign: 'negative' })
    // Amounts on both sides of zero that round to 0.00 must lose sign and direction alike.
    for (const nothing of [0, -0, 0.004, -0.004]) {
      expect(formatSignedAmount(nothing)).toMatchObject({ text: '¥0.00', sign: 'zero' })
    }
    expect(formatSignedAmount(-1234.5, { mode: 'compact', grouping: false }).text).toBe('-¥1234.5')
  })

  // 600 different numbers exceed the limit of 512, so the cache is emptied on the way and 0.5 has
  // to be formatted afresh at the end.
  it('shows the same texts after more numbers than the cache holds', () => {
    const numbers = Array.from({ length: 600 }, (_, index) => index + 0.5)
    expect(numbers.map((number) => formatAmountCompact(number))).toEqual(numbers.map(String))
    expect(formatAmountCompact(0.5)).toBe('0.5')
  })
})
