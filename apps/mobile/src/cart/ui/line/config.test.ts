/*
 * Checks the words and colours of badges, the config of scenes and the arithmetic of quantities by
 * plain calls, without a store or anything drawn.
 */
import { expect, it, test } from 'vitest'
import { getBadgeColors, getBadgeLabel, resolveProductItemSceneConfig } from './config'
import { clampCartBaseQuantity, scaleScreenColorTotalDeltaForCartItem } from './quantitySteps'

// 'constructor' and 'toString' are names that plain objects inherit; a bare lookup would find a
// function there instead of falling back.
test.each([
  [{ type: 'data_issue', issueType: 'invalid_price' }, '单价异常'],
  [{ type: 'data_issue', issueType: 'constructor' }, '数据异常'],
  [{ type: 'restock', label: '补' }, '补'],
  [{ type: 'toString' }, ''],
])('the badge %o reads %s', (badge, label) => {
  expect(getBadgeLabel(badge)).toBe(label)
})

it('draws badges that it doesn’t know in grey, and lines of such scenes by the defaults', () => {
  expect(getBadgeColors({ type: 'toString' }).text).toBe('#616161')
  expect(resolveProductItemSceneConfig(undefined, { showImage: false })).toEqual({
    showImage: false,
  })
})

test.each([
  ['a pack at least', 1, 12, 5, 12],
  ['whole pieces', 1, 1, 7.5, 8],
  ['any number of pieces above a pack', 1, 12, 30, 30],
  ['nothing where a count may find nothing', 0, 12, -3, 0],
])('a line holds %s', (_rule, minQuantity, step, typed, quantity) => {
  expect(clampCartBaseQuantity(minQuantity, step, typed)).toBe(quantity)
})

// With 6 to a pack, 1 and -1 count as taps and give 6 and -6, while 2 is taken as typed and stays
// 2 pieces. A ratio of 1 leaves even a tap at one piece.
it('moves a colour by packs, but takes a typed difference as pieces', () => {
  const box = { isPackPrice: true, packRatio: 6 }
  const scale = (delta: number) => scaleScreenColorTotalDeltaForCartItem(box, delta)
  expect([1, -1, 2].map(scale)).toEqual([6, -6, 2])
  expect(scaleScreenColorTotalDeltaForCartItem({ ...box, packRatio: 1 }, 1)).toBe(1)
})
