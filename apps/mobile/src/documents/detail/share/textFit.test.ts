import { expect, it } from 'vitest'
import { fitFontSize } from './textFit'

it.each([
  ['￥1234567', 12],
  ['￥12345678901.55', 10],
  ['6901234567890123456', 9],
])('%s stands in a quarter of the ticket in letters of %d', (text, fontSize) => {
  expect(fitFontSize(text, 0.26)).toBe(fontSize)
})
