/*
 * Checks the price header of a line, the handing of a row price to cells, and the price shown with
 * a product on offer. Matrices are built by matrixOf, and the prices entered in their cells are
 * read back in the order in which the cells were given. Cases in which nothing should happen
 * compare by toBe, because the same state object has to come back.
 */
import { describe, expect, it } from 'vitest'
import type { MatrixSkuState } from '../matrix/skuState'
import { matrixOf } from '../matrix/testMatrix'
import {
  buildDecisionOptionPriceDisplayMeta,
  resolveCartLineDealPriceChrome,
  type SeedOptions,
  seedUnpricedAllocationsFromRowEntered,
  stampUniformDealPriceOnMatrix,
} from './dealPrice'

const filled = (entered: number) => ({ quantity: 1, entered })

describe('the price header of a line', () => {
  const mixed = matrixOf({ '黑/M': filled(10), '黑/L': filled(12) })
  // The cell at 99 holds no pieces, so it must not make the line look mixed.
  const uniform = matrixOf({ '黑/M': filled(10), '黑/L': filled(10), '白/M': { entered: 99 } })

  // The pack row has 10 a piece × 120 = 1200, expected without a thousands comma. The stock-taking
  // row still reports a mixed shape although its header shows the line's own price: the shape
  // describes the cells, the kind describes the header.
  it.each([
    [
      'warns where filled cells differ',
      { scene: 'sales', skuState: mixed },
      { kind: 'session-range', editable: true, warnMixed: true, displayedTopPriceText: '10-12' },
    ],
    [
      'shows one price per pack, as it is typed',
      { scene: 'purchase', skuState: uniform, displayRatio: 120 },
      {
        kind: 'session-scalar',
        uniformPrice: 1200,
        displayedTopPriceText: '1200',
        warnMixed: false,
      },
    ],
    [
      "shows the line's own price where nothing is traded",
      { scene: 'inventoryCheck', skuState: mixed },
      {
        kind: 'line-scalar',
        editable: false,
        sessionShape: 'mixed',
        displayedTopPriceText: null,
      },
    ],
    [
      "shows the line's own price before a cell is priced",
      { scene: 'sales', skuState: matrixOf({ '黑/M': 1 }) },
      { kind: 'line-scalar', editable: true, sessionShape: 'none' },
    ],
  ])('%s', (_rule, line, header) => {
    expect(resolveCartLineDealPriceChrome({ ...line, enablePriceEdit: true })).toMatchObject(header)
  })
})

describe('handing the price of a row to its cells', () => {
  const enteredPrices = (matrix: MatrixSkuState) =>
    Object.values(matrix.allocations).map((cell) => cell.entered)
  const seeded = (matrix: MatrixSkuState, options?: SeedOptions) =>
    seedUnpricedAllocationsFromRowEntered(matrix, 15, options)

  it('fills those without one, but not those that the catalogue prices otherwise', () => {
    const matrix = matrixOf({
      '黑/M': { entered: 15 },
      '黑/L': 0,
      '白/M': { catalog: 18 },
      '白/L': { history: 15 },
    })
    // With a row price of 15, the empty cell takes it and so does the one whose history price is
    // 15 as well. The cell at a catalogue price of 18 would change its price, so it is left alone.
    expect(enteredPrices(seeded(matrix))).toEqual([15, 15, undefined, 15])
    const onlyNew = { onlyAllocationKeys: ['白__M'] }
    // Naming the cell overrides its 18, and the cells that are not named stay empty even where
    // they would otherwise qualify.
    expect(enteredPrices(seeded(matrix, onlyNew))).toEqual([15, undefined, 15, undefined])
  })

  // An empty list of new cells is not the same as no list: it allows no cell, where leaving it out
  // lets the usual rule decide.
  it.each([
    ['another cell was given another price', { '黑/M': { entered: 16 }, '黑/L': 0 }, {}],
    ['no cell was given a price', { '黑/M': 0 }, {}],
    ['no cell is new', { '黑/M': { entered: 15 }, '黑/L': 0 }, { onlyAllocationKeys: [] }],
    ['every cell has one', { '黑/M': { entered: 15 } }, {}],
  ])('changes nothing when %s', (_case, cells, options) => {
    const matrix = matrixOf(cells)
    expect(seeded(matrix, options)).toBe(matrix)
  })

  it('prices the first cells of a line when asked to', () => {
    const options = { seedWhenNoExistingEntered: true }
    expect(enteredPrices(seeded(matrixOf({ '黑/M': 0 }), options))).toEqual([15])
  })

  it('stamps one price on all cells, 0 included, but none that could not be stored', () => {
    const matrix = matrixOf({ '黑/M': { entered: 16 }, '黑/L': 0 })
    // The cell at 16 is overwritten too, unlike with seeding, which would stop at a price that
    // differs.
    expect(enteredPrices(stampUniformDealPriceOnMatrix(matrix, 0))).toEqual([0, 0])
    expect(stampUniformDealPriceOnMatrix(matrix, -1)).toBe(matrix)
  })
})

// A uniform price of 0 must win over the fallback of 25, which serves only when the summary holds
// no price. With no summary and a fallback of NaN there is nothing to show, so the result is
// undefined.
it.each([
  [
    { shape: 'mixed', minPrice: 10, maxPrice: 12.5 },
    1,
    { priceRangeLabel: '¥10-12.5', priceRange: { min: 10, max: 12.5 } },
  ],
  [{ shape: 'uniform', uniformPrice: 0 }, 25, { price: 0 }],
  [{ shape: 'uniform' }, 25, { price: 25 }],
  [undefined, Number.NaN, undefined],
] as const)('offers a product priced %j or else %d with %j', (summary, fallbackPrice, meta) => {
  const priceLabel = '售价'
  expect(buildDecisionOptionPriceDisplayMeta({ summary, priceLabel, fallbackPrice })).toEqual(
    meta && { priceLabel, ...meta },
  )
})
