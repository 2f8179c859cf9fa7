/*
 * Checks the conversions between the pieces that a line holds and the packs in which it is shown
 * or typed. The first tests go from pieces to the screen, including ratios that don't count as a
 * pack. The later ones go the other way, for quantities, units and whole matrices that come in.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { describe, expect, it } from 'vitest'
import {
  convertMatrixSkuStateScreenToBase,
  getPackQuantityStepDelta,
  resolveCartDisplayRatio,
  resolveIncomingCartBaseQuantity,
  resolveIncomingCartPackFields,
  seedCartItemPackFields,
  sumCartScreenQuantities,
  toggleCartItemViewUnit,
  withColorChipScreenTotals,
} from './packs'
import { getCartLineDisplayUnitPrice } from './pricing/amounts'
import { lineOf } from './testLines'

it('shows a line in packs only when a pack holds at least two pieces', () => {
  const line = lineOf({
    quantity: 12,
    isPackPrice: true,
    packRatio: 6,
    linePricing: { entered: 9.9 },
  })
  // 12 pieces in packs of 6 count as 2, and the line in pieces adds its 5.
  expect(sumCartScreenQuantities([line, lineOf({ quantity: 5 })])).toBe(7)
  expect(getCartLineDisplayUnitPrice(line)).toBe(59.4)
  expect(getPackQuantityStepDelta(true, 6)).toBe(6)
  // With none of these ratios is there a pack, so the line falls back to pieces although
  // isPackPrice is still true.
  for (const packRatio of [1, 1.5, null, undefined]) {
    expect(sumCartScreenQuantities([{ ...line, packRatio }])).toBe(12)
    expect(resolveCartDisplayRatio({ ...line, packRatio })).toBeNull()
    expect(getPackQuantityStepDelta(true, packRatio)).toBe(1)
  }
  // The product asks for packs and so does the toggle, but a ratio of 1 overrules both.
  seedCartItemPackFields(line, { packRatio: 1, productIsPackPrice: true })
  toggleCartItemViewUnit(line, true)
  expect(line).toMatchObject({ isPackPrice: false, packRatio: 1, packUnitName: null })
})

it('totals a colour as its sizes are shown', () => {
  const size = (id: string, quantity: number) => ({
    sizeId: id,
    sizeName: id,
    quantity,
    inventory: 0,
  })
  const chip = {
    colorId: '黑',
    colorName: '黑',
    colorTotalQty: 18,
    sizes: [size('M', 12), size('L', 6)],
  }
  const toPacks = (quantity: number) => quantity / 6
  // 12 / 6 and 6 / 6 give 3, in place of the 18 pieces that the chip came with.
  expect(withColorChipScreenTotals([chip], toPacks)).toEqual([{ ...chip, colorTotalQty: 3 }])
  expect(withColorChipScreenTotals([chip])).toEqual([chip])
})

describe('what comes in', () => {
  const PACK = { isPackPrice: true, packRatio: 12 }
  // A scan in packs counts as one pack of 12 whatever the quantity says, unless it is 0 or already
  // in pieces.
  it.each([
    [{ quantity: 2, ...PACK }, 24],
    [{ quantity: 5, fromBarcode: true, ...PACK }, 12],
    [{ quantity: 5, fromBarcode: true, denomination: 'base', ...PACK } as const, 5],
    [{ quantity: 5, fromBarcode: true, ...PACK, isPackPrice: false }, 5],
    [{ quantity: 0, fromBarcode: true, ...PACK }, 0],
  ])('%o is %s pieces', (incoming, pieces) => {
    expect(resolveIncomingCartBaseQuantity(incoming)).toBe(pieces)
  })

  // 合 is accepted for 盒, while 箱 is another unit and so means pieces even though packs were
  // requested. A blank unit counts as not spoken.
  it.each([
    [{ spokenUnit: '箱', requestedIsPackPrice: true }, false],
    [{ spokenUnit: '合', requestedIsPackPrice: false }, true],
    [{ spokenUnit: ' ', requestedIsPackPrice: false }, false],
    [{}, true],
  ])('%o is shown in packs: %s', (request, isPackPrice) => {
    const catalog = { packRatio: 12, packUnitName: '盒', productIsPackPrice: true }
    const fields = { packRatio: 12, packUnitName: '盒' }
    expect(resolveIncomingCartPackFields({ catalog, ...request })).toEqual({
      ...fields,
      isPackPrice,
    })
  })

  it('a matrix in packs becomes pieces, but for prices that are per piece already', () => {
    const packs = matrixOf({
      '黑/M': { quantity: 2, entered: 59.4, history: 9, archiveRetailPrice: null },
    })
    // 59.4 for a pack of 6 is 9.9 a piece. The history price of 9 is left alone, and a null retail
    // price stays null.
    expect(convertMatrixSkuStateScreenToBase(packs, true, 6)).toEqual(
      matrixOf({ '黑/M': { quantity: 12, entered: 9.9, history: 9, archiveRetailPrice: null } }),
    )
    // Expects the very same object, since nothing had to be converted.
    expect(convertMatrixSkuStateScreenToBase(packs, true, 6, 'base')).toBe(packs)
  })
})
