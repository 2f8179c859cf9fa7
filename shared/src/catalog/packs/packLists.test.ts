/*
 * Checks when two pack unit names count as the same, and the texts and keys that lists of packed
 * goods are built from. The glosses are compared as whole strings, the keys including their
 * separators.
 */
import { describe, expect, it } from 'vitest'
import {
  EMPTY_READ_PACK,
  formatCountedGlossMultiline,
  inventoryMetricGloss,
  isSamePackUnitName,
  readPackDisplayMapExtraData,
  scopedCountedMetricGloss,
  stableProductBusinessIdsKey,
  toReadPackDisplayContext,
} from './packLists'

describe('pack units', () => {
  // Blanks and case are ignored, and 合 matches 盒 by its pinyin. An empty name equals nothing, not
  // even another empty one.
  it.each([
    ['盒', '盒', true],
    [' B o x ', 'box', true],
    ['盒', '合', true],
    ['盒', '箱', false],
    ['盒', ' ', false],
    [undefined, undefined, false],
  ])('%j and %j are the same: %s', (a, b, same) => {
    expect(isSamePackUnitName(a, b)).toBe(same)
  })
})

describe('packs in lists', () => {
  const boxes = { isPackPrice: true, packRatio: 6, packUnitName: '箱' }

  it('tell stock and sales in packs', () => {
    // 13 = 2 × 6 + 1, hence two packs and one piece.
    expect(scopedCountedMetricGloss('inventory', 13, boxes)).toBe('存2箱+1个')
    expect(scopedCountedMetricGloss('netSales', 13, boxes)).toBe('净2箱+1个')
    expect(scopedCountedMetricGloss('inventory', 13, undefined)).toBeUndefined()
    expect(scopedCountedMetricGloss('inventory', -13, boxes)).toBeUndefined()
    expect(inventoryMetricGloss(13, boxes, false)).toBeUndefined()
    expect(formatCountedGlossMultiline('(=2箱+1个)')).toBe('(=2箱\n+1个)')
    expect(toReadPackDisplayContext(undefined)).toBe(EMPTY_READ_PACK)
  })

  it('change the key of a list with any pack text, not with the order of rows', () => {
    // Rows are sorted, so p1 comes first; an absent ratio or unit leaves its place empty.
    expect(readPackDisplayMapExtraData({ p2: EMPTY_READ_PACK, p1: boxes })).toBe('p1:6:箱:1|p2:::0')
    expect(stableProductBusinessIdsKey(['b', 'a', '', 'b'])).toBe('a\0b')
  })
})
