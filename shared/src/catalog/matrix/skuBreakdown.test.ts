/*
 * Checks how the cells of a matrix turn into colour rows with totals, and how size names are
 * ranked. States are built from short tuples, grouped by the visible or the editable builder, and
 * flattened to strings, so one expectation covers row order, size order and quantities together.
 * The size order is then tested by itself on bare names.
 */
import { describe, expect, it } from 'vitest'
import {
  buildEditableSkuBreakdown,
  buildVisibleSkuBreakdown,
  calculateAllocatedQuantity,
  compareSizeNamesForDisplay,
  isBreakdownValid,
  sortSizeQuantitiesForDisplay,
} from './skuBreakdown'
import { createMatrixSkuState, createSingleSkuState, createSkuAllocation } from './skuState'

/**
 * Id and name are equal, so a cell and a catalogue entry made from the same word meet under one
 * id.
 */
const named = (name: string) => ({ id: name, name, sortOrder: 0 })

/**
 * Cells may name a colour or size that the catalogue lists leave out; the editing test relies on
 * that.
 */
function matrix(colors: string[], sizes: string[], cells: [string, string, number][]) {
  const allocations = cells.map(([color, size, quantity]) =>
    createSkuAllocation(named(color), named(size), quantity),
  )
  return createMatrixSkuState({
    catalog: { colors: colors.map(named), sizes: sizes.map(named) },
    allocations: Object.fromEntries(allocations.map((cell) => [cell.key, cell])),
  })
}

/** "黑 3: S0 M3" for each colour. */
function read(breakdown: ReturnType<typeof buildVisibleSkuBreakdown>) {
  return breakdown.map(({ colorName, colorTotalQty, sizes }) =>
    [`${colorName} ${colorTotalQty}:`, ...sizes.map((s) => s.sizeName + s.quantity)].join(' '),
  )
}

describe('SKU breakdown', () => {
  it('shows the cells there are, colours as they came, sizes in order', () => {
    const state = matrix(
      ['黑', '白', '红'],
      ['S', 'M'],
      [
        ['白', 'M', 1],
        ['黑', 'S', 2],
        ['白', 'S', 0],
      ],
    )
    const breakdown = buildVisibleSkuBreakdown(state)
    // 白 leads because its cell was made first, although the catalogue starts with 黑. Its S of 0 is
    // listed since the cell exists; 红 has no cell and no row.
    expect(read(breakdown)).toEqual(['白 1: S0 M1', '黑 2: S2'])
    expect(calculateAllocatedQuantity(breakdown)).toBe(3)
  })

  it('offers the whole catalogue for editing and hides no cell outside it', () => {
    const state = matrix(
      ['黑', '白'],
      ['M', 'S'],
      [
        ['红', 'S', 1],
        ['黑', 'M', 3],
        ['黑', 'L', 2],
      ],
    )
    // L was never in the catalogue, so it shows up only under 黑, which has a cell for it.
    expect(read(buildEditableSkuBreakdown(state))).toEqual([
      '黑 5: S0 M3 L2',
      '白 0: S0 M0',
      '红 1: S1 M0',
    ])
  })

  it('is empty for a line of one SKU', () => {
    const single = createSingleSkuState('sku')
    expect(buildVisibleSkuBreakdown(single)).toEqual([])
    expect(buildEditableSkuBreakdown(single)).toEqual([])
    // No breakdown counts as 0 pieces, which matches a quantity of 0.
    expect(isBreakdownValid(0, undefined)).toBe(true)
  })
})

describe('size order', () => {
  it.each([
    ['S 2XL XL 160/84A 均码 M 38 F', 'S M XL 38 2XL 160/84A 均码 F'],
    ['36.5 36 37 xs', 'xs 36 36.5 37'],
  ])('%s', (sizes, sorted) => {
    const entries = sizes.split(' ').map((sizeName) => ({ sizeName }))
    expect(
      sortSizeQuantitiesForDisplay(entries)
        .map((entry) => entry.sizeName)
        .join(' '),
    ).toBe(sorted)
  })

  it('knows one-size names however they are spaced', () => {
    expect(compareSizeNamesForDisplay('free  size', 'FREE SIZE')).toBe(0)
    // The ideographic space is whitespace too, so this is a one-size name and comes before
    // unranked words.
    expect(compareSizeNamesForDisplay('free\u3000size', '大号')).toBeLessThan(0)
  })
})
