/*
 * Fixes how a line's total cost is chosen, kept per piece, read back and averaged. The table
 * expects the original line's cost to come first, then the value of the stock, then the piece
 * cost, and 0 when none is known.
 */
import { describe, expect, it } from 'vitest'
import {
  buildLineCostWriteFields,
  calculateMovingAverageCost,
  resolveLineTotalCost,
  resolveWriteBoundaryTotalCost,
} from './lineCost'

describe('the cost of a line', () => {
  // 52.5 over 5 pieces is 10.5 each, so 2 pieces cost 21 and the stored minus sign is dropped. The
  // stock gives 1000 / 30 × 7 = 233.33.
  const originalLine = { baseQty: 5, totalCost: -52.5 }
  const precise = { inventoryQty: 30, inventoryValue: 1000 }
  it.each([
    [
      'goods that come back cost what they cost when they left',
      { baseQty: 2, originalLine, precise, pieceCost: 9 },
      21,
    ],
    [
      'also where that was nothing',
      { baseQty: 2, originalLine: { baseQty: 5, totalCost: 0 }, pieceCost: 9 },
      0,
    ],
    [
      'but for old lines that do not tell',
      { baseQty: 2, originalLine: { baseQty: 5, totalCost: null }, pieceCost: 9 },
      18,
    ],
    ['others cost what the stock is worth', { baseQty: 7, precise, pieceCost: 9 }, 233.33],
    [
      'worthless stock has no say',
      { baseQty: -4, precise: { ...precise, inventoryValue: 0 }, pieceCost: 9 },
      36,
    ],
    ['nothing moved costs nothing', { baseQty: 0, originalLine, pieceCost: 9 }, 0],
    ['an unknown cost is 0', { baseQty: 3 }, 0],
  ])('%s', (_rule, input, totalCost) => {
    expect(resolveWriteBoundaryTotalCost(input)).toBe(totalCost)
  })

  it('is kept per piece too', () => {
    // 3 × 10.005 = 30.015 is rounded to 30.02, and the cost per piece is taken from that rounded
    // total: 30.02 / 3 = 10.00666667, not 10.005.
    expect(buildLineCostWriteFields({ baseQty: 3, pieceCost: 10.005 })).toEqual({
      totalCost: 30.02,
      unitCostSnapshot: 10.00666667,
    })
    expect(buildLineCostWriteFields({ baseQty: 0, pieceCost: 5 }).unitCostSnapshot).toBe(0)
  })

  it('is read back as stored, 0 included, and else from the unit cost', () => {
    expect(resolveLineTotalCost({ totalCost: 0, unitCost: 2.5, quantity: 3 })).toBe(0)
    // Reading keeps the sign of the quantity, whereas the write cases above give 36 for -4 pieces
    // at 9.
    expect(resolveLineTotalCost({ totalCost: null, unitCost: 2.5, quantity: -3 })).toBe(-7.5)
    expect(resolveLineTotalCost({ quantity: 3 })).toBe(0)
  })

  it('averages what was held with what arrived, starting afresh after overselling', () => {
    const arrivals = [{ quantity: 10, totalCost: 200 }]
    // (100 + 200) / 20 = 15. The oversold -3 pieces are left out altogether, giving 200 / 10 = 20.
    expect(calculateMovingAverageCost({ quantity: 10, totalCost: 100 }, arrivals)).toBe(15)
    expect(calculateMovingAverageCost({ quantity: -3, totalCost: -30 }, arrivals)).toBe(20)
  })
})
