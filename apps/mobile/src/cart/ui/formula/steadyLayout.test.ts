/*
 * Drives one layout function through several widths and texts in turn, because each answer depends
 * on the ones before it. Where the fields must stand still, toBe asks for the very same object.
 */
import { expect, test } from 'vitest'
import { createSteadyLayout } from './steadyLayout'

const row = {
  quantityText: '2',
  priceText: '30',
  subtotalText: '¥60',
  fontSize: 14,
  showSubtotal: true,
  hasQuantity: true,
  hasQuantityStepper: true,
  qtyStepperChromeWidth: 64,
}

test('a stacked row keeps its fields still while only the amount changes, and unstacks with room to spare', () => {
  const layoutOf = createSteadyLayout()
  expect(layoutOf({ ...row, rowWidth: 264 }).stacked).toBe(false)
  const stacked = layoutOf({ ...row, rowWidth: 240 })
  expect(stacked).toEqual({ stacked: true, quantityInputWidth: 56, priceInputWidth: 72 })
  expect(layoutOf({ ...row, rowWidth: 240, quantityText: '9', subtotalText: '¥270' })).toBe(stacked)
  expect(layoutOf({ ...row, rowWidth: 240, quantityUnitWidth: 24 })).toBe(stacked)
  expect(layoutOf({ ...row, rowWidth: 250 })).not.toBe(stacked)
  // A row that was not stacked stood on one line at 264, but one that is stacked stays so up to
  // 275.
  expect(layoutOf({ ...row, rowWidth: 275 }).stacked).toBe(true)
  expect(layoutOf({ ...row, rowWidth: 276 }).stacked).toBe(false)
})
