import { expect, it } from 'vitest'
import { formatRetailPriceLabel, inventoryToneStyle } from './barcodeCandidate'
import { Colors } from './tokens'

it('a price that nobody knows is a dash, never a number', () => {
  const boxed = { readPack: { isPackPrice: true, packRatio: 12, packUnitName: '盒' } }
  expect(formatRetailPriceLabel(undefined, {})).toBe('售价 —')
  expect(formatRetailPriceLabel(Number.NaN, {})).toBe('售价 —')
  expect(formatRetailPriceLabel(0, {})).toBe('售价 ¥0')
  expect(formatRetailPriceLabel(5, boxed)).toBe('售价 ¥60/盒')
})

it('low stock stands out only for those who may see it', () => {
  const tones = [-3, 0, 1, 5, 6].map((quantity) => inventoryToneStyle(quantity, true)?.color)
  const { error, warning } = Colors
  expect(tones).toEqual([error.main, error.main, warning.main, warning.main, undefined])
  expect(inventoryToneStyle(0, false)).toBeUndefined()
})
