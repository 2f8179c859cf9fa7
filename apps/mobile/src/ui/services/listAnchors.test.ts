import { expect, test } from 'vitest'
import {
  clampAnchorIndex,
  resolveIndexAfterBatchRemoval,
  resolveLoadedPageCount,
  resolveViewportFirstVisibleIndex,
} from './listAnchors'

test.each([
  [7, 5, 4],
  [2.7, 5, 2],
  [-1, 5, 0],
  [3, 0, 0],
  [Number.NaN, 5, 0],
])('row %d of a list of %d is row %d', (index, count, clamped) => {
  expect(clampAnchorIndex(index, count)).toBe(clamped)
})

test.each([
  [5, [1, 3, 5, 8], 3],
  [2, [0, 0, 1, 1], 0],
  [-2, [0], 0],
])('row %d is found again after rows %j are gone', (index, removed, found) => {
  expect(resolveIndexAfterBatchRemoval(index, removed)).toBe(found)
})

test('a list that shows nothing yet still asks for its first page', () => {
  const pages = [resolveLoadedPageCount(41, 20), resolveLoadedPageCount(0, 20)]
  expect(pages).toEqual([3, 1])
})

test('the first row in sight is the first that is not said to be hidden', () => {
  const rows = [{ index: null }, { index: 2, isViewable: false }, { index: 3 }, { index: 4 }]
  expect(resolveViewportFirstVisibleIndex(rows)).toBe(3)
  expect(resolveViewportFirstVisibleIndex([])).toBeUndefined()
})
