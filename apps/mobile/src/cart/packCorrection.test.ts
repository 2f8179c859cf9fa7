/*
 * Checks that a corrected pack size keeps the number of packs and the price per pack, while pieces
 * and piece prices move. The same example runs through the purchase draft's reducer and through a
 * sales line with cells.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import { correctLine, findPackCorrection } from './packCorrection'
import { createEmptyPurchaseProductDraft } from './purchaseDraft/draft'
import { purchaseProductDraftReducer } from './purchaseDraft/reducer'
import { cellsOf, lineOf } from './testLines'

const BOXES = { isPackPrice: true, packRatio: 10, packUnitName: '盒' }

// Each row yields undefined for another reason: an equal ratio, no valid new ratio, or a line
// entered in pieces.
it.each([
  ['the same pack', BOXES, 10],
  ['no pack any more', BOXES, null],
  ['pieces were entered', { ...BOXES, isPackPrice: false }, 12],
])('corrects nothing: %s', (_, before, packRatio) => {
  expect(findPackCorrection(before, packRatio)).toBeUndefined()
})

describe('five boxes at ¥50, of which each holds 12 pieces and not 10', () => {
  it('are bought as five boxes at ¥50', () => {
    const draft = {
      ...createEmptyPurchaseProductDraft({ productBusinessId: 'new', spuCostPrice: 5 }),
      ...BOXES,
      lineQuantity: 50,
    }
    const action = { type: 'SET_PACK_CONVERSION', packUnitName: '盒', packRatio: 12 } as const
    // 50 pieces are 5 boxes, so 60 pieces; ¥5 × 10 / 12 gives 4.16666667, and the unknown retail
    // price stays null.
    expect(purchaseProductDraftReducer(draft, action)).toMatchObject({
      lineQuantity: 60,
      spuCostPrice: 4.16666667,
      spuRetailPrice: null,
    })
  })

  it('are sold as five boxes at ¥50, of each colour', () => {
    const skuState = matrixOf({ '红/M': { quantity: 50, entered: 5 }, '蓝/M': 5 })
    const line = lineOf({ ...BOXES, quantity: 55, linePricing: { entered: 5 }, skuState })
    const corrected = correctLine(line, findPackCorrection(line, 12))
    expect(corrected).toMatchObject({ quantity: 66, linePricing: { entered: 4.16666667 } })
    // Blue's 5 pieces are half a box of 10, so they become half a box of 12.
    expect(cellsOf(corrected.skuState, 'quantity')).toEqual({ '红/M': 60, '蓝/M': 6 })
    expect(cellsOf(corrected.skuState, 'entered')).toEqual({ '红/M': 4.16666667 })
  })
})
