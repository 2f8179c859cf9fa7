import { expect, it } from 'vitest'
import {
  computeCellFontSize,
  computeSettlementRowFontSize,
  resolveLayoutTextWidth,
} from './fitting'

it.each([
  { text: 80, cell: 100, size: 18 },
  { text: 100, cell: 110, size: 15 },
  { text: 120, cell: 100, size: 10 },
  { text: 300, cell: 60, size: 8 },
  { text: 20, cell: 14, size: 8 },
  { text: 100, cell: 0, size: 18 },
])('an amount $text wide gets size $size in a cell of $cell', ({ text, cell, size }) => {
  expect(computeCellFontSize(text, cell, 18, 8, 10)).toBe(size)
})

it('all amounts of a row have the size of the tightest', () => {
  expect(computeSettlementRowFontSize([15, 12, 18], 18, 8)).toBe(12)
  expect(computeSettlementRowFontSize([15, 6], 18, 8)).toBe(8)
  expect(computeSettlementRowFontSize([], 18, 8)).toBe(18)
})

it('an amount is never taken for narrower than its number of digits suggests', () => {
  expect(resolveLayoutTextWidth(80, '¥12345.67', 18)).toBeCloseTo(100.44)
  expect(resolveLayoutTextWidth(120, '¥12345.67', 18)).toBe(120)
  expect(resolveLayoutTextWidth(0, '', 18)).toBe(0)
})
