/*
 * Checks the way of a colour and size hint from raw names to a matrix cell. The names are first
 * trimmed and classified, then the parsed hint is placed into a state, where names are matched to
 * the tenant's attributes and to the rows already there. Several tests feed one placement's result
 * into the next, because what matters is which row a repeated name lands in. The last test looks
 * at stored SKUs instead and tells refined products from unrefined ones.
 */
import { describe, expect, it } from 'vitest'
import {
  analyzeSkuRefinement,
  applySkuHintToMatrixState,
  normalizeSkuRefinementHint,
  parseSkuRefinementHint,
  type SkuHint,
  type SkuHintPlacement,
} from './skuHint'
import { createSingleSkuState, type MatrixSkuState } from './skuState'
import { matrixOf, quantitiesOf } from './testMatrix'

describe('reading a hint', () => {
  it.each([
    { hint: { colorName: ' 均色 ', sizeName: '均码' }, kind: 'none', names: null },
    { hint: { sizeName: ' M ' }, kind: 'partial_single', names: { sizeName: 'M' } },
    {
      hint: { colorName: '黑', sizeName: '不分码' },
      kind: 'partial_skip',
      names: { colorName: '黑', sizeName: '不分码' },
    },
    {
      hint: { colorName: '黑', sizeName: 'M' },
      kind: 'tag_ocr_complete',
      names: { colorName: '黑', sizeName: 'M' },
    },
  ])('$hint.colorName and $hint.sizeName are "$kind"', ({ hint, kind, names }) => {
    const normalized = normalizeSkuRefinementHint(hint)
    expect(normalized.kind).toBe(kind)
    expect(normalized.hint).toEqual(names)
    expect(normalized.hasHint).toBe(names !== null)
  })
})

describe('placing a hint', () => {
  // The colour is stored as 黑色 while the hints say 黑, so the tests depend on a match that ignores
  // the colour suffix.
  const attributes = {
    colors: [{ id: 'c-black', name: '黑色' }],
    sizes: [
      { id: 's-m', name: 'M' },
      { id: 's-none', name: '不分码', sortOrder: 9 },
    ],
  }
  // Places 2 pieces into a single SKU unless `placement` overrides a field. The throw also narrows
  // the result to a matrix for the callers.
  const place = (hint: SkuHint, placement: Partial<SkuHintPlacement> = {}): MatrixSkuState => {
    const placed = applySkuHintToMatrixState({
      baseState: createSingleSkuState('sku'),
      specMode: 'multi',
      parsed: parseSkuRefinementHint(hint),
      quantity: 2,
      attributes,
      ...placement,
    })
    if (placed.mode !== 'matrix') throw new Error('no matrix was made')
    return placed
  }

  it("turns a single SKU into one cell named by the tenant's own attributes", () => {
    const placed = place({ colorName: '黑', sizeName: '不分码' })
    expect(placed.policy).toBe('required')
    expect(quantitiesOf(placed)).toEqual({ '黑色/不分码': 2 })
    // The size takes its id and its sortOrder of 9 from the tenant's attribute, not from the hint.
    expect(placed.catalog.sizes).toEqual([{ id: 's-none', name: '不分码', sortOrder: 9 }])
    expect(place({ colorName: '黑', sizeName: 'M' }, { specMode: 'single' }).policy).toBe(
      'optional',
    )
  })

  it('keeps stock and prices of a cell, so that a count is compared with the book', () => {
    const baseState = matrixOf({
      '黑/M': { quantity: 3, inventory: 5, entered: 12, archiveRetailPrice: null },
      '黑/L': 1,
    })
    const hint = { colorName: '黑', sizeName: 'M' }
    // Without tenant attributes the names can only be matched to the matrix's own catalogue, so
    // its existing ids are used.
    const own = { attributes: { colors: [], sizes: [] }, baseState }
    // Adding gives 3 + 2 = 5 and leaves inventory and prices alone. Without a mode, as in the last
    // expectation, the 2 replaces the 3.
    expect(place(hint, { ...own, quantityMode: 'add' }).allocations.黑__M).toMatchObject({
      quantity: 5,
      inventory: 5,
      entered: 12,
      archiveRetailPrice: null,
    })
    expect(quantitiesOf(place(hint, own))).toEqual({ '黑/M': 2, '黑/L': 1 })
  })

  it('keeps one row for an unknown colour, whoever made it up first', () => {
    const first = place({ colorName: '酒红', sizeName: 'M' })
    expect(first.catalog.colors).toEqual([{ id: 'temp_酒红', name: '酒红' }])
    // The same name under another made-up id: the row has to be found by its name, as the id built
    // from the name would not match.
    const colors = [{ id: 'temp_酒红_a1b2c3', name: '酒红' }]
    const baseState = { ...first, catalog: { ...first.catalog, colors }, allocations: {} }
    const second = place({ colorName: '酒红', sizeName: 'M' }, { baseState })
    expect(second.catalog.colors).toEqual(colors)
  })

  it('keeps that row once the tenant has created the colour and the size', () => {
    // Neither name is among the attributes at this point, so both rows start with made-up ids.
    const baseState = place({ colorName: '酒红', sizeName: '加大' })
    const created = {
      colors: [{ id: 'c-wine', name: '酒红' }],
      sizes: [{ id: 's-large', name: '加大' }],
    }
    const again = place(
      { colorName: '酒红', sizeName: '加大' },
      { baseState, attributes: created, quantityMode: 'add' },
    )
    // 2 + 2 in one cell: had the tenant's new ids been used, a second row would have appeared with
    // 2 in each.
    expect(quantitiesOf(again)).toEqual({ '酒红/加大': 4 })
    expect(again.catalog).toEqual(baseState.catalog)
  })

  it('never gives the pieces of a renamed colour or size to what it was called before', () => {
    const black = { colorName: '黑', sizeName: 'M' }
    const counted = place(black, { quantity: 5 })
    // Only the name changes, so the row now called 白 still carries the id c-black.
    const baseState = {
      ...counted,
      catalog: {
        ...counted.catalog,
        colors: counted.catalog.colors.map((color) => ({ ...color, name: '白' })),
      },
    }
    // 黑 resolves to c-black, which the renamed row holds, so this placement opens a row under a
    // fresh id with 2 pieces.
    const scanned = place(black, { baseState })
    const twice = place(black, { baseState: scanned, quantityMode: 'add' })
    // The second scan finds the new row by name and adds to it, 2 + 2 = 4, while the renamed row
    // keeps its 5.
    expect(Object.values(twice.allocations).map((cell) => cell.quantity)).toEqual([5, 4])
    expect(twice.catalog.colors.map(({ name }) => name)).toEqual(['白', '黑色'])
  })

  it('needs both axes: one alone changes nothing, a "not split" alone is an error', () => {
    const baseState = matrixOf({ '黑/M': 1 })
    expect(place({ sizeName: 'M' }, { baseState })).toBe(baseState)
    // A skip name makes the hint applicable to a matrix, so it gets past the early return and
    // fails when the size is looked up.
    expect(() => place({ colorName: '不分色' })).toThrow('SKU hint is missing size dimension')
  })
})

it('a product is refined once it has any SKU beside the default one', () => {
  const defaultSku = { businessId: 'd1', colorName: '均色', sizeName: '均码' }
  const black = { businessId: 'b1', colorName: '黑', sizeName: 'M' }
  // The default SKU is found wherever it stands in the list. A SKU without an inventory entry
  // counts as 0, as the second expectation shows.
  expect(analyzeSkuRefinement([black, defaultSku], { d1: 7, b1: 2 })).toEqual({
    hasRefinedSkus: true,
    defaultSkuBusinessId: 'd1',
    defaultSkuInventory: 7,
  })
  expect(analyzeSkuRefinement([defaultSku], {})).toMatchObject({
    hasRefinedSkus: false,
    defaultSkuInventory: 0,
  })
})
