/*
 * Checks how spoken colours and sizes become the cells of a new product. One entry can be
 * normalised alone, or a whole list can go through the planner, which also settles whether two
 * entries mean the same cell. The last test takes finished cells and collects the names for the
 * two dimensions.
 */
import { describe, expect, it } from 'vitest'
import {
  collectAddProductMatrixDimensionNames,
  normalizeAddProductMatrixQuantities,
  normalizeAddProductMatrixQuantityEntry,
} from './matrixEntries'

describe('spoken colours and sizes of a new product', () => {
  it('an entry counts one piece and takes the not-split name of what was not said', () => {
    expect(normalizeAddProductMatrixQuantityEntry({ axis2Value: ' M ' })).toStrictEqual({
      colorName: '不分色',
      sizeName: 'M',
      quantity: 1,
    })
  })

  it('prices stay with their cell, and a said 0 is a quantity', () => {
    const matrixQuantities = [
      { axis1Value: '红', axis2Value: 'M', quantity: 0, costPrice: 45 },
      { axis1Value: '黑', axis2Value: 'M', retailPrice: 99 },
    ]
    // Strict equality also proves that a price nobody gave is absent, not present as undefined.
    expect(normalizeAddProductMatrixQuantities({ matrixQuantities })).toStrictEqual([
      { colorName: '红', sizeName: 'M', quantity: 0, costPrice: 45 },
      { colorName: '黑', sizeName: 'M', quantity: 1, retailPrice: 99 },
    ])
  })

  // Neither entry names a size, so both mean the same red cell, once at 45 and once at 46.
  it('two prices for one cell are never settled by guessing', () => {
    const matrixQuantities = [
      { axis1Value: '红', costPrice: 45 },
      { axis1Value: '红', costPrice: 46 },
    ]
    expect(() => normalizeAddProductMatrixQuantities({ matrixQuantities })).toThrow(
      'conflicting_cell_prices',
    )
  })

  // Missing, empty and malformed lists all give an empty array; none of them throws.
  it.each([[undefined], [[]], [[{ axis1Value: '红', quantity: 1.5 }]]])(
    '%j adds no cells',
    (matrixQuantities) => {
      expect(normalizeAddProductMatrixQuantities({ matrixQuantities })).toEqual([])
    },
  )

  it('names each real colour and size once', () => {
    const cells = [
      { colorName: '红', sizeName: 'S' },
      { colorName: '红', sizeName: 'M' },
      { colorName: '不分色', sizeName: 'L' },
    ]
    // 红 was said twice but is listed once, and 不分色 is dropped because it means that colours aren't
    // split.
    expect(collectAddProductMatrixDimensionNames(cells)).toEqual({
      colorNames: ['红'],
      sizeNames: ['S', 'M', 'L'],
    })
  })
})
