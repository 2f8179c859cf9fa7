/*
 * Fixes how money is rounded, with examples at the edges: halves of a cent, negative values,
 * infinite input and products too large for plain numbers. toBe tells 0 from -0, so a negative
 * zero would fail too.
 */
import { describe, expect, it } from 'vitest'
import {
  applyDiscount,
  lineAmount,
  lineAmountCents,
  parseMoney,
  safeAdd,
  safeDivide,
  safeSubtract,
  sumLineAmounts,
  toCents,
  withoutOddChange,
} from './cents'

describe('sums and differences', () => {
  it('never show the dust of binary fractions', () => {
    expect(safeAdd(0.1, 0.2)).toBe(0.3)
    expect(safeAdd()).toBe(0)
    expect(safeSubtract(0.3, 0.1)).toBe(0.2)
  })

  it('round halves of a cent up, and never to a negative zero', () => {
    // 1.005 * 100 is slightly below 100.5 in binary and gives 100, whereas 2.675 * 100 comes to
    // 267.5 and gives 268.
    expect([1.005, 1.015, 2.675, 0.005, -0.005].map(toCents)).toEqual([100, 101, 268, 1, 0])
  })
})

// Here 1.005 does give 101, because the price is first scaled to a whole number of its eight
// decimals. Halves move away from zero, unlike in toCents.
describe('a line amount', () => {
  it.each([
    { unitPrice: 1.005, quantity: 1, cents: 101 },
    { unitPrice: -1.005, quantity: 1, cents: -101 },
    { unitPrice: 0.005, quantity: -1, cents: -1 },
    { unitPrice: 0.125, quantity: 1, cents: 13 },
    { unitPrice: 33.333333, quantity: 3, cents: 10000 },
    { unitPrice: 0.01, quantity: 0.5, cents: 1 },
    { unitPrice: 99999.99, quantity: 99999, cents: 999989900001 },
    { unitPrice: Number.POSITIVE_INFINITY, quantity: 1, cents: 0 },
    { unitPrice: 5, quantity: Number.NaN, cents: 0 },
    { unitPrice: 1e305, quantity: 1, cents: 0 },
    { unitPrice: 0, quantity: -3, cents: 0 },
  ])('of $unitPrice × $quantity is $cents cents', ({ unitPrice, quantity, cents }) => {
    expect(lineAmountCents(unitPrice, quantity)).toBe(cents)
  })

  it('is summed in cents', () => {
    // Each line rounds to 34 cents before adding, which makes 102; rounding only the total of
    // 1.005 would give 1.01.
    const third = { unitPrice: 0.335, quantity: 1 }
    expect(lineAmount(0.335, 1)).toBe(0.34)
    expect(sumLineAmounts([third, third, third])).toBe(1.02)
  })
})

it('a division rounds halves up and by zero gives 0', () => {
  // -0.125 goes up to -0.12, not away from zero.
  expect([safeDivide(1, 8), safeDivide(-1, 8), safeDivide(5, 0)]).toEqual([0.13, -0.12, 0])
  expect(safeDivide(1, 3, 8)).toBe(0.33333333)
})

it('a discount keeps its rate of the amount', () => {
  expect(applyDiscount(99.99, 0.85)).toBe(84.99)
})

it('no more than small change is let off', () => {
  // 160.2 loses only its cents, 109 drops to the ten below, and 49 is under the limit of 50 and
  // stays.
  const sums = [218, 210, 160.2, 109, 89, 49, 19, 8, 8.5]
  expect(sums.map(withoutOddChange)).toEqual([210, 210, 160, 100, 80, 49, 19, 8, 8])
})

it('typed money reads as far as it is a number', () => {
  const typed = ['', undefined, 'abc', ' 12.5元', '1,234', '1e2']
  expect(typed.map(parseMoney)).toEqual([0, 0, 0, 12.5, 1, 100])
})
