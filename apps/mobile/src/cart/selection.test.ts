/*
 * Checks two things that are read from cart lines: how a product appears in a selection list, and
 * what the lines add up to. The first is a table of cases run through one derivation; the others
 * compare totals and look for lines whose quantity disagrees with their cells.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import type { CartItem } from './line'
import {
  deriveCartItemSelectionState,
  resolveProductSelectionLineMode,
  type SelectedRow,
} from './selection'
import { calculateCartStats, validateCartSkuConsistency } from './stats'
import { lineOf } from './testLines'

const MATRIX = matrixOf({ '黑/M': 2 })
/**
 * The same cell as in MATRIX but with 0 pieces: the grid is there, yet nothing has been counted.
 */
const EMPTY = matrixOf({ '黑/M': 0 })

describe('a product in a selection list', () => {
  // After its name, each case gives the fields of the line, changes to the row, the expected
  // status, the expected action, and whether refinement is on. Undefined fields mean that there is
  // no line at all, whereas {} is a plain one.
  it.each<[string, Partial<CartItem> | undefined, Partial<SelectedRow>, string, string, boolean]>([
    ['not in the cart', undefined, {}, 'unselected', 'add', false],
    ['counted', {}, {}, 'selected', 'stepper', true],
    [
      'on two lines',
      {},
      { lineMode: resolveProductSelectionLineMode(2) },
      'selected',
      'readonly',
      true,
    ],
    [
      'by colour and size',
      { specMode: 'multi', skuState: MATRIX, quantity: 2 },
      {},
      'selected',
      'readonly',
      true,
    ],
    [
      'without pieces yet',
      { specMode: 'multi', skuState: EMPTY, quantity: 0 },
      {},
      'pendingRefinement',
      'readonly',
      true,
    ],
    ['that contradicts itself', { skuState: MATRIX }, {}, 'pendingRefinement', 'removeOnly', false],
    ['of a list for one', {}, { selectionMode: 'single' }, 'selected', 'add', false],
    [
      'in an inventory check',
      {},
      { scene: 'inventoryCheck' },
      'selected',
      'inventoryToggle',
      false,
    ],
  ])('%s', (_case, fields, row, status, action, refines) => {
    // Undefined is passed on as it is, so that the product is seen as not in the cart.
    const item = fields && lineOf(fields)
    // The row is spread last so that a case can replace the sales scene, as the inventory check
    // does.
    const state = deriveCartItemSelectionState({ item, scene: 'sales', ...row })
    expect(state).toMatchObject({
      selectionStatus: status,
      selectionActionMode: action,
      shouldEnableSelectionRefinement: refines,
    })
  })
})

it('sums a cart in whole cents, and an inventory check by its differences too', () => {
  // In floating point 0.1 + 0.2 is slightly more than 0.3, so the exact 0.3 below shows the
  // rounding to cents.
  const lines = [0.1, 0.2].map((entered) => lineOf({ quantity: 1, linePricing: { entered } }))
  const packs = lineOf({ quantity: 12, isPackPrice: true, packRatio: 6 })
  // 1 + 1 + 12 pieces make 14. The 12 pieces show as 2 packs of 6, which makes the display
  // quantity 1 + 1 + 2 = 4.
  expect(calculateCartStats([...lines, packs], 'sales')).toEqual({
    totalAmount: 0.3,
    totalItems: 3,
    totalQuantity: 14,
    displayQuantity: 4,
  })
  const counted = lineOf({
    scene: 'inventoryCheck',
    quantity: 3,
    bookQuantitySnapshot: 5,
    linePricing: { catalog: 12.5 },
  })
  // Counted 3 against 5 in the books gives -2, and at the catalogue price of 12.5 that is -25.
  expect(calculateCartStats([counted], 'inventoryCheck')).toMatchObject({
    totalBookQuantity: 5,
    totalDiffQuantity: -2,
    totalDiffAmount: -25,
  })
})

it('finds lines whose quantity is not that of their cells', () => {
  // The cells hold 2 pieces while the line says 5. The plain line with 9 isn't reported.
  const torn = lineOf({ specMode: 'multi', skuState: MATRIX, quantity: 5 })
  expect(validateCartSkuConsistency([lineOf({ quantity: 9 }), torn])).toEqual([
    { productCode: 'K1', outerQty: 5, innerQty: 2 },
  ])
})
