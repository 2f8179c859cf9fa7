/*
 * Checks when two lines of one product may become one, and what a merged cell holds. Prices are
 * compared cell by cell, and only cells that are filled and priced on both sides can prevent the
 * merge.
 */
import { describe, expect, it } from 'vitest'
import {
  areCartMatrixAllocationPricesMergeCompatible,
  mergeSkuMatrixAllocations,
} from './lineMerge'
import { matrixOf } from './testMatrix'

const cell = (entered: number) => ({ quantity: 1, entered })

describe('two lines of one product', () => {
  const existing = { skuState: matrixOf({ '黑/M': cell(10), '黑/L': cell(12) }) }

  // A bare number is a quantity without a price, so it can't disagree. An entered price without
  // pieces doesn't count either.
  it.each([
    ['agree on the cells they share', { '黑/L': cell(12), '白/M': cell(9) }, true],
    ['disagree on one cell', { '黑/M': cell(10), '黑/L': cell(13) }, false],
    ['meet where one has no price yet', { '黑/L': 3 }, true],
    ['disagree only where nothing is filled', { '黑/L': { entered: 13 } }, true],
  ])('that %s: merge %s', (_case, cells, merges) => {
    const incoming = { skuState: matrixOf(cells) }
    expect(areCartMatrixAllocationPricesMergeCompatible(existing, incoming)).toBe(merges)
  })

  it('disagree by a catalogue price too', () => {
    // The catalogue price of 15 now stands in for the missing entered price and clashes with 12.
    // The context passed as an option replaces the line's own, and its 12 agrees.
    const incoming = {
      skuState: matrixOf({ '黑/L': 3 }),
      allocationPriceContext: { catalogUnitPriceByKey: { 黑__L: 15 } },
    }
    expect(areCartMatrixAllocationPricesMergeCompatible(existing, incoming)).toBe(false)
    const options = { incomingContext: { catalogUnitPriceByKey: { 黑__L: 12 } } }
    expect(areCartMatrixAllocationPricesMergeCompatible(existing, incoming, options)).toBe(true)
  })
})

// An entered 0 is a real price and beats the 9, while the missing history is filled from the
// second cell.
it('adds up the pieces of a merged cell and keeps a price of 0', () => {
  const { allocations: first } = matrixOf({ '黑/M': { quantity: 2, entered: 0 } })
  const { allocations: second } = matrixOf({ '黑/M': { quantity: 3, entered: 9, history: 8 } })
  if (!first.黑__M || !second.黑__M) throw new Error('both matrices have the cell')
  const merged = mergeSkuMatrixAllocations(first.黑__M, second.黑__M)
  expect(merged).toMatchObject({ quantity: 5, entered: 0, history: 8 })
})
