/*
 * Checks three outcomes of fitting: the base size, a reduced one and the smallest.
 */
import { expect, it } from 'vitest'
import { fitCellFontSize } from './textFit'

it.each([
  ['￥1234567', 12],
  ['￥12345678901.55', 10],
  ['6901234567890123456', 9],
])('%s stands in a quarter of the ticket in letters of %d', (text, fontSize) => {
  expect(fitCellFontSize(text, 0.26)).toBe(fontSize)
})
