/*
 * Checks the pricing state of a product matrix: cells with prices, product-level prices behind
 * them, and override flags that say which cell prices product-level edits must respect. Edits take
 * a state and return a new one, or the same object when they refuse or change nothing, which is
 * why several checks compare identity. Results are read back through the product rows, so the
 * tests see the price that finally applies and not where it is stored. Later groups cover what
 * happens to flags when the catalogue shrinks, and the way from rows to state and back.
 */
import { describe, expect, it } from 'vitest'
import { matrixOf, quantitiesOf } from '../matrix/testMatrix'
import {
  applyCellPrice,
  applySuggestedRetailAfterCost,
  applyUniformDefaults,
  broadcastMatrixFieldToColorCells,
  overwriteUniformField,
  patchAllocationPricesWithoutOverride,
  setMatrixQuantityForColor,
} from './matrixPriceEdits'
import {
  createMatrixPricingState,
  type MatrixPricingState,
  reconcileMatrixPricingCatalog,
  resolveCellCost,
  resolveCellRetail,
  resolveMatrixPricingRetailPriceShape,
} from './matrixPricing'
import {
  type MatrixPricingSkuRow,
  matrixPricingToSkuRows,
  skuRowsToMatrixPricing,
} from './matrixPricingRows'

const uniform = { cost: 30, archiveRetail: 60 }

/**
 * Lists prices in the order of the matrix cells, so each position in an expected array stands for
 * one cell.
 */
const costs = (state: MatrixPricingState) =>
  matrixPricingToSkuRows(state, 'P1').map((row) => row.costPrice)
const retails = (state: MatrixPricingState) =>
  matrixPricingToSkuRows(state, 'P1').map((row) => row.retailPrice)

describe('the price of a cell', () => {
  // A cost of 0 counts, and a catalogue 25 beats the product's 30. The last cell is flagged as
  // overridden but holds no cost, which reads as "no price" and does not fall back to 30. A null
  // retail price blocks the product's 60 in the same way. Cells outside the matrix get the
  // product's prices.
  it('is its own, else the one of the product, else none', () => {
    const matrix = matrixOf({
      '黑/S': { entered: 0, catalog: 25 },
      '黑/M': { catalog: 25, archiveRetailPrice: null },
      '黑/L': { archiveRetailPrice: 70 },
      '黑/XL': 0,
    })
    const state = createMatrixPricingState(matrix, uniform, { 黑__XL: { cost: true } })
    expect(costs(state)).toEqual([0, 25, 30, null])
    expect(retails(state)).toEqual([60, null, 70, 60])
    expect(resolveCellCost(state, '白', 'S')).toBe(30)
    expect(resolveCellRetail(state, '白', 'S')).toBe(60)
  })
})

describe('price edits', () => {
  const start = createMatrixPricingState(matrixOf({ '黑/S': 0, '黑/M': 0, '白/S': 0, '白/M': 0 }))
  const edited = applyCellPrice(start, '黑', 'S', 'cost', 10)

  it.each([null, undefined, -1, Number.NaN, 1e11])('refuse the price %s', (price) => {
    expect(applyCellPrice(edited, '黑', 'S', 'cost', price)).toBe(edited)
    expect(broadcastMatrixFieldToColorCells(edited, '黑', 'cost', price)).toBe(edited)
    expect(overwriteUniformField(edited, 'cost', price)).toBe(edited)
  })

  // The flagged cell keeps its 10 throughout. The colour edit puts 15 on the other black cell and
  // leaves the product at 12. Clearing needs the flag beside the null, since a null alone does not
  // touch cells.
  it('of the product leave alone what was set on a cell', () => {
    const whole = applyUniformDefaults(edited, { cost: 12 })
    expect(whole.uniform.cost).toBe(12)
    expect(costs(whole)).toEqual([10, 12, 12, 12])
    const oneColor = applyUniformDefaults(whole, { cost: 15, colorId: '黑' })
    expect(oneColor.uniform.cost).toBe(12)
    expect(costs(oneColor)).toEqual([10, 15, 12, 12])
    expect(costs(applyUniformDefaults(whole, { cost: null, applyCost: true }))).toEqual([
      10,
      null,
      null,
      null,
    ])
  })

  it('of a whole colour hold against later edits of the product', () => {
    const state = broadcastMatrixFieldToColorCells(edited, '白', 'cost', 8)
    expect(costs(applyUniformDefaults(state, { cost: 12 }))).toEqual([10, 12, 8, 8])
  })

  // The black S cell is flagged for both fields beforehand; only its cost flag survives, and its
  // 88 gives way to 99.
  it('that overwrite reach every cell and forget only the overrides of that field', () => {
    const both = applyCellPrice(edited, '黑', 'S', 'archiveRetail', 88)
    const state = overwriteUniformField(both, 'archiveRetail', 99)
    expect(retails(state)).toEqual([99, 99, 99, 99])
    expect(state.overrides).toEqual({ 黑__S: { cost: true } })
  })

  // Twenty is written without flags. Repeating it returns the same object, and so does erasing a
  // cost that was never there.
  it('in passing bind nobody and change nothing when the price is there already', () => {
    const keys = ['黑__S', '黑__M']
    const patched = patchAllocationPricesWithoutOverride(start, keys, 'cost', 20)
    expect(costs(patched)).toEqual([20, 20, null, null])
    expect(patched.overrides).toEqual({})
    expect(patchAllocationPricesWithoutOverride(patched, keys, 'cost', 20)).toBe(patched)
    expect(costs(patchAllocationPricesWithoutOverride(patched, keys, 'cost', null))).toEqual(
      costs(start),
    )
    expect(patchAllocationPricesWithoutOverride(start, keys, 'cost', null)).toBe(start)
  })

  it('suggest a retail price only where the user set none', () => {
    const own = applyCellPrice(start, '黑', 'S', 'archiveRetail', 50)
    const state = applySuggestedRetailAfterCost(own, ['黑__S', '黑__M'], 45)
    expect(retails(state)).toEqual([50, 45, null, null])
  })

  it('count a colour in whole pieces', () => {
    const state = setMatrixQuantityForColor(start, '黑', 3.9)
    expect(quantitiesOf(state.matrix)).toEqual({ '黑/S': 3, '黑/M': 3, '白/S': 0, '白/M': 0 })
    expect(quantitiesOf(setMatrixQuantityForColor(state, '黑', -1).matrix)['黑/S']).toBe(0)
  })
})

describe('overrides after a catalogue edit', () => {
  const sizeS = [{ id: 'S', name: 'S', sortOrder: 0 }]

  // With size M gone, black's flags move to black S, but only for cost, because that cell has no
  // retail price of its own. White S has no price at all, so white's flag is dropped.
  it('move to the one cell that is left of their colour, if it has a price of its own', () => {
    const matrix = matrixOf({
      '黑/S': { entered: 10 },
      '黑/M': { entered: 10 },
      '白/S': 0,
      '白/M': { entered: 9 },
    })
    const state = createMatrixPricingState(matrix, uniform, {
      黑__M: { cost: true, archiveRetail: true },
      白__M: { cost: true },
    })
    // Only the catalogue is cut down here; the allocations still hold the M cells when reconciling
    // starts.
    const catalog = { ...matrix.catalog, sizes: sizeS }
    const reduced = reconcileMatrixPricingCatalog({ ...state, matrix: { ...matrix, catalog } })
    expect(reduced.overrides).toEqual({ 黑__S: { cost: true } })
    expect(reduced.uniform).toEqual(uniform)
  })

  // The flag's key names a size that has no cell in the matrix, so the move must not depend on
  // finding the old cell.
  it('move from a placeholder whose cell has already been taken over', () => {
    const matrix = matrixOf({ '黑/S': { entered: 10 } })
    const state = createMatrixPricingState(matrix, uniform, { 黑__不分码: { cost: true } })
    expect(reconcileMatrixPricingCatalog(state).overrides).toEqual({ 黑__S: { cost: true } })
  })

  // The key reads temp__x__M. Splitting it at the first separator would give the colour "temp",
  // which also exists here and would be the wrong owner.
  it('follow a made-up colour whose id holds the separator', () => {
    const matrix = matrixOf({ 'temp__x/S': { entered: 10 }, 'temp__x/M': 0, 'temp/S': 0 })
    const state = createMatrixPricingState(matrix, uniform, { temp__x__M: { cost: true } })
    const catalog = { ...matrix.catalog, sizes: sizeS }
    const reduced = reconcileMatrixPricingCatalog({
      ...state,
      matrix: { ...state.matrix, catalog },
    })
    expect(reduced.overrides).toEqual({ temp__x__S: { cost: true } })
  })
})

describe('rows of the product form', () => {
  const row = (sizeName: string, changes: Partial<MatrixPricingSkuRow>): MatrixPricingSkuRow => ({
    sku: '',
    colorId: '黑',
    colorName: '黑',
    sizeId: sizeName,
    sizeName,
    costPrice: 30,
    retailPrice: 60,
    inventory: 2,
    ...changes,
  })
  const { catalog } = matrixOf({ '黑/S': 0, '黑/M': 0, '黑/L': 0 })

  // Row S equals the product's 30 and 60 and gets no flag. A null retail price differs from 60, so
  // it is flagged and comes back as null. The SKU text is rebuilt from product, colour and size.
  it('come back as they went in; only prices that differ from the product are overrides', () => {
    const rows = [row('S', {}), row('M', { costPrice: 35 }), row('L', { retailPrice: null })]
    const state = skuRowsToMatrixPricing(rows, catalog, uniform)
    expect(state.overrides).toEqual({ 黑__M: { cost: true }, 黑__L: { archiveRetail: true } })
    expect(matrixPricingToSkuRows(state, 'P1')).toEqual(
      rows.map((given) => ({ ...given, sku: `P1__黑__${given.sizeName}` })),
    )
  })

  // The first row's null cost would show as a missing price if it won. Sizes without a row take
  // the product's 30.
  it('count once when two name the same cell: the later one', () => {
    const rows = [row('S', { costPrice: null }), row('S', {})]
    expect(costs(skuRowsToMatrixPricing(rows, catalog, uniform))).toEqual([30, 30, 30])
  })
})

// Prices that agree to the cent count as one, a cent apart they do not. A missing price beside a
// real one is mixed, while an empty matrix has nothing to disagree.
it.each([
  { prices: [10.001, 10.004], shape: 'uniform' },
  { prices: [10, 10.01], shape: 'mixed' },
  { prices: [10, null], shape: 'mixed' },
  { prices: [], shape: 'uniform' },
])('retail prices $prices read as $shape', ({ prices, shape }) => {
  const cells = prices.map((archiveRetailPrice, size) => [`黑/${size}`, { archiveRetailPrice }])
  const state = createMatrixPricingState(matrixOf(Object.fromEntries(cells)))
  expect(resolveMatrixPricingRetailPriceShape(state)).toBe(shape)
})
