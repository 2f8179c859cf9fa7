/*
 * Checks by counting calls that the store tells a listener of its own product alone, and no longer
 * after it has left.
 */
import { expect, it, vi } from 'vitest'
import { EMPTY_PRODUCT_SKU_DATA, ProductSkuBatchStore } from './skuBatchStore'

it('tells a line of its own product only, and until it leaves', () => {
  const shirt = { ...EMPTY_PRODUCT_SKU_DATA, hasRefinedSkus: true }
  const store = new ProductSkuBatchStore(new Map([['shirt', shirt]]))
  const [shirtHears, beltHears] = [vi.fn(), vi.fn()]
  const leave = store.subscribe('belt', beltHears)
  store.subscribe('shirt', shirtHears)
  // Unknown products share one snapshot object.
  expect(store.getSnapshot('belt')).toBe(store.getSnapshot('hat'))

  // A copy equal to the empty data still counts as a change.
  const belt = { ...EMPTY_PRODUCT_SKU_DATA }
  store.update(
    new Map([
      ['shirt', shirt],
      ['belt', belt],
    ]),
  )
  expect([shirtHears, beltHears].map(({ mock }) => mock.calls.length)).toEqual([0, 1])
  expect(store.getSnapshot('belt')).toBe(belt)
  leave()
  store.update(new Map())
  // Losing its entry is news for the shirt.
  expect([shirtHears, beltHears].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})
