import { expect, test } from 'vitest'
import {
  resolveInventoryCheckLineFromCart,
  resolveInventoryCheckSizeMetrics,
  resolveInventoryCheckSkuMetrics,
} from './metrics'

test.each([
  [10, 12, '+2', 'surplus'],
  [10, 7, '-3', 'shortage'],
  [5, 5, '0', 'even'],
  [undefined, 4, '+4', 'surplus'],
  [Number.NaN, 0, '0', 'even'],
  [0.1 + 0.2, 0.3, '0', 'even'],
])('books of %s and a count of %s differ by %s', (book, actual, diffStr, tone) => {
  expect(resolveInventoryCheckSkuMetrics({ book, actual })).toMatchObject({ diffStr, tone })
})

test.each([
  [{ isPackPrice: true, ratio: 12 }, 30, 2, 2.5, '-0.5'],
  [{ isPackPrice: true, ratio: 6 }, 7, 1, 7 / 6, '-0.1667'],
  [{ isPackPrice: true, ratio: 1 }, 30, 2, 30, '-28'],
  [{ isPackPrice: false, ratio: 12 }, 30, 2, 30, '-28'],
])('in packs of %o', (packCtx, bookBase, effectiveQuantity, book, diffStr) => {
  const line = { bookBase, effectiveQuantity, packCtx }
  expect(resolveInventoryCheckLineFromCart(line)).toMatchObject({
    book,
    actual: effectiveQuantity,
    diffStr,
  })
  expect(resolveInventoryCheckSizeMetrics({ inventory: 3, quantity: 0 }).diff).toBe(-3)
})
