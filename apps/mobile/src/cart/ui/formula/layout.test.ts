import { describe, expect, it, test } from 'vitest'
import {
  buildInlinePriceInputWidth,
  buildInlineQuantityInputWidth,
  estimateCartFormulaPriceInputWidth,
  estimateCartFormulaQuantityInputWidth,
  estimateCartFormulaSingleLineNeed,
  type FormulaRow,
  resolveCartFormulaLayout,
} from './layout'

test.each([
  ['', 56],
  ['**', 56],
  ['12.50', 56],
  ['12.', 56],
  ['234.56', 75],
  ['10-12', 64],
  ['12.345678', 64],
])('a field for the price "%s" is %s wide', (text, width) => {
  expect(buildInlinePriceInputWidth(text, 14)).toBe(width)
})

test.each([13, 16, 20])(
  'a price of a million shows all its digits in letters of %s',
  (fontSize) => {
    expect(buildInlinePriceInputWidth('1234567.89', fontSize)).toBe(
      estimateCartFormulaPriceInputWidth('1234567.89', fontSize),
    )
  },
)

it('gives quantities the room that they need, up to a limit', () => {
  const widths = ['', '123456', '9'.repeat(20)].map((text) =>
    buildInlineQuantityInputWidth(text, 14),
  )
  expect(widths).toEqual([44, 71, 120])
  expect(estimateCartFormulaQuantityInputWidth('9'.repeat(20), 14)).toBe(212)
})

describe('quantity × price = amount', () => {
  const row: FormulaRow = {
    quantityText: '2',
    priceText: '30',
    subtotalText: '¥60',
    fontSize: 14,
    showSubtotal: true,
    hasQuantity: true,
    hasQuantityStepper: true,
    qtyStepperChromeWidth: 64,
    rowWidth: 0,
  }
  const stacks = (rowWidth: number, fields: Partial<FormulaRow> = {}) =>
    resolveCartFormulaLayout({ ...row, rowWidth, ...fields }).stacked

  it('stands on one line while it fits, and doesn’t flicker at the limit', () => {
    expect(estimateCartFormulaSingleLineNeed(row)).toBe(264)
    expect([264, 263, 0].map((width) => stacks(width))).toEqual([false, true, false])
    const currentlyStacked = true
    expect([275, 276].map((width) => stacks(width, { currentlyStacked }))).toEqual([true, false])
    expect(stacks(50, { showSubtotal: false })).toBe(false)
  })

  test.each([
    [240, 56, 72],
    [180, 44, 56],
  ])('shares a row of %s when it is stacked', (rowWidth, quantityInputWidth, priceInputWidth) => {
    const widths = { stacked: true, quantityInputWidth, priceInputWidth }
    expect(resolveCartFormulaLayout({ ...row, rowWidth })).toEqual(widths)
  })
})
