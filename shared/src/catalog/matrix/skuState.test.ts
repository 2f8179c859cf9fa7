/*
 * Pins down how a SKU state reacts to edits and how many pieces a line holds. Matrices are written
 * as "colour/size" keys with quantities and read back in the same form, so each expectation shows
 * the whole matrix. Where nothing changes, the tests ask for the same object and not merely an
 * equal one, so handing back a copy would fail them.
 */
import { describe, expect, it } from 'vitest'
import {
  applyColorTotalDelta,
  calculateSkuStateQuantity,
  canMutateMatrixCatalogEntry,
  createSingleSkuState,
  finalizeMatrixSkuState,
  getPendingSkuCatalogEntries,
  reconcileMatrixSkuCatalog,
  resolveCartItemQuantity,
} from './skuState'
import { matrixOf, quantitiesOf } from './testMatrix'

const named = (name: string) => ({ id: name, name })

describe('completing a matrix after a catalogue edit', () => {
  it('renames cells, drops those of a removed size and keeps stock and prices of the rest', () => {
    const cell = { quantity: 3, inventory: 7, entered: 12, archiveRetailPrice: null }
    const before = matrixOf({ '黑/M': cell, '黑/L': 5 })
    // Three edits at once: 黑 is renamed, 白 is new and L is gone. The renamed colour keeps its id,
    // and the new one gets a cell of 0.
    const after = reconcileMatrixSkuCatalog({
      ...before,
      catalog: {
        ...before.catalog,
        colors: [{ id: '黑', name: '墨黑' }, named('白')],
        sizes: [{ ...named('M'), sortOrder: 0 }],
      },
    })
    expect(quantitiesOf(after)).toEqual({ '墨黑/M': 3, '白/M': 0 })
    // The key is built from ids, so it still says 黑 after the rename.
    expect(after.allocations.黑__M).toMatchObject(cell)
    // The earlier state must stay as it was, with its old name and its L cell.
    expect(quantitiesOf(before)).toEqual({ '黑/M': 3, '黑/L': 5 })
  })

  it('leaves a matrix alone that still lacks an axis', () => {
    const unfinished = matrixOf({ '黑/M': 1 }, { sizes: [] })
    expect(finalizeMatrixSkuState(unfinished)).toBe(unfinished)
  })
})

describe('plus and minus of a colour row', () => {
  // L is in the catalogue but has no cell in the matrix, which shows what a change does to a size
  // not counted yet.
  const sizes = ['S', 'M', 'L'].map((name) => ({ ...named(name), sortOrder: 0 }))
  const matrix = matrixOf({ '黑/S': 2, '黑/M': 5, '白/S': 1 }, { sizes })

  it.each([
    { delta: 2, cells: { '黑/S': 4, '黑/M': 7, '白/S': 1, '黑/L': 2 } },
    { delta: -3, cells: { '黑/S': 0, '黑/M': 2, '白/S': 1 } },
  ])('changes every size by $delta, never below 0', ({ delta, cells }) => {
    expect(quantitiesOf(applyColorTotalDelta(matrix, '黑', delta))).toEqual(cells)
  })

  it('gives back the same record when nothing changes', () => {
    expect(applyColorTotalDelta(matrix, '黑', 0)).toBe(matrix)
    expect(applyColorTotalDelta(matrix, '红', 2)).toBe(matrix)
  })
})

describe('colours and sizes that still need a quantity', () => {
  // All quantities are 0, so whatever is absent from the pending list was left out for another
  // reason: 红 is locked and 不分色 stands for a colour that isn't split.
  const cells = { '黑/M': 0, '不分色/M': 0, '红/M': 0 }

  it('lists neither locked nor unsplit ones, and only while every entry is required', () => {
    const pending = getPendingSkuCatalogEntries(matrixOf(cells, { lockedColorIds: ['红'] }))
    expect(pending.map(({ kind, name }) => [kind, name])).toEqual([
      ['color', '黑'],
      ['size', 'M'],
    ])
    expect(getPendingSkuCatalogEntries(matrixOf(cells, { policy: 'optional' }))).toEqual([])
    // One cell with a quantity settles both its colour and its size.
    expect(getPendingSkuCatalogEntries(matrixOf({ '黑/M': 1 }))).toEqual([])
  })
})

describe('quantity of a line', () => {
  const empty = matrixOf({ '黑/M': 0 })
  const filled = matrixOf({ '黑/M': 4 })
  const single = createSingleSkuState('sku')

  // A filled matrix outweighs the explicit quantity, 4 against 5. An empty one gives 0 for multi,
  // even when one piece is to be added by default, but lets the explicit 5 through for single. The
  // default of 1 applies when no quantity is given, and -2 comes back unclamped.
  it.each([
    { skuState: filled, specMode: 'single', explicit: 5, addsOne: false, quantity: 4 },
    { skuState: empty, specMode: 'multi', explicit: 5, addsOne: true, quantity: 0 },
    { skuState: empty, specMode: 'single', explicit: 5, addsOne: false, quantity: 5 },
    { skuState: single, specMode: 'single', explicit: undefined, addsOne: true, quantity: 1 },
    { skuState: single, specMode: 'single', explicit: -2, addsOne: false, quantity: -2 },
  ] as const)('is $quantity for $specMode with $explicit given', (line) => {
    const { skuState, specMode, explicit, addsOne, quantity } = line
    expect(calculateSkuStateQuantity(single)).toBe(0)
    expect(
      resolveCartItemQuantity({
        skuState,
        specMode,
        explicitQuantity: explicit,
        defaultSingleWhenEmpty: addsOne,
      }),
    ).toBe(quantity)
  })
})

it('a colour that the stored product has can be neither renamed nor deleted', () => {
  expect(canMutateMatrixCatalogEntry(['黑'], '黑', 'rename')).toBe(false)
  expect(canMutateMatrixCatalogEntry(['黑'], '黑', 'delete')).toBe(false)
  expect(canMutateMatrixCatalogEntry(['黑'], '白', 'rename')).toBe(true)
  // Without a list of locked ids nothing is locked.
  expect(canMutateMatrixCatalogEntry(undefined, '黑', 'delete')).toBe(true)
})
