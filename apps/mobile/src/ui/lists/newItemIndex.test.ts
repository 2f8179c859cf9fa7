/*
 * Checks which row is shown after a cart changes: the first whose id was not there before, so a
 * mere change of order shows none.
 */
import { expect, it } from 'vitest'
import { findNewSceneItemIndex, resolvePrefillHandoffScrollIndex } from './newItemIndex'

it.each([
  { before: '', after: '', row: -1 },
  { before: '', after: 'a', row: 0 },
  { before: 'a', after: 'abc', row: 1 },
  { before: 'ab', after: 'ba', row: -1 },
  { before: 'b', after: 'cbd', row: 0 },
])('a cart that goes from "$before" to "$after" shows row $row', ({ before, after, row }) => {
  expect(findNewSceneItemIndex([...before], [...after])).toBe(row)
})

it('a document that replaces the cart is shown from its first line', () => {
  // Replacing compares with an empty cart, so "a" counts as new although it was there.
  expect(resolvePrefillHandoffScrollIndex('replace', ['a'], ['a'])).toBe(0)
  expect(resolvePrefillHandoffScrollIndex('replace', ['a'], [])).toBe(-1)
  expect(resolvePrefillHandoffScrollIndex('append', ['a'], ['a', 'b'])).toBe(1)
})
