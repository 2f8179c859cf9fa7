/*
 * Checks how a colour and size breakdown is laid out, which entries it must refuse and which
 * colour row opens first. The layout and refusal cases build their breakdown from a small matrix,
 * while the row choice works on a plain list of colours.
 */
import { describe, expect, it } from 'vitest'
import {
  assertNoDefaultEntriesInBreakdown,
  resolveSelectedSkuColor,
  resolveSkuBreakdownAxisMode,
} from './breakdownAxes'
import { buildVisibleSkuBreakdown } from './skuBreakdown'
import { matrixOf } from './testMatrix'

/**
 * Takes cells written as colour/size and puts one piece in each.
 */
const breakdownOf = (...cells: string[]) =>
  buildVisibleSkuBreakdown(matrixOf(Object.fromEntries(cells.map((cell) => [cell, 1]))))

// In the last row 不分色 stands beside a real colour. That rules out colour only, and two rows rule
// out size only, so the full matrix remains.
it.each([
  { cells: [], mode: 'empty' },
  { cells: ['黑/不分码'], mode: 'color_only' },
  { cells: ['黑/不分码', '白/不分码'], mode: 'color_only' },
  { cells: ['不分色/S', '不分色/M'], mode: 'size_only' },
  { cells: ['不分色/S', '黑/S'], mode: 'matrix' },
])('$cells are shown as $mode', ({ cells, mode }) => {
  expect(resolveSkuBreakdownAxisMode(breakdownOf(...cells))).toBe(mode)
})

it('a breakdown never shows the default colour or size beside real ones', () => {
  const check = (cell: string, ids = {}) =>
    assertNoDefaultEntriesInBreakdown({ breakdown: breakdownOf('黑/M', cell), ...ids })
  expect(() => check('均色/M')).toThrow('默认颜色不允许进入可见细化矩阵')
  expect(() => check('黑/均码')).toThrow('默认尺码不允许进入可见细化矩阵')
  // 白 is an ordinary name, so here it is the matching id that makes the check throw.
  expect(() => check('白/M', { defaultColorId: '白' })).toThrow('默认颜色')
  expect(() => check('白/M')).not.toThrow()
})

describe('the colour row to open', () => {
  const colors = ['均色', '黑', '白'].map((name) => ({ colorId: name, colorName: name }))

  // A blank request is ignored. 红 has no row, yet it is kept when it is both chosen and asked for;
  // with 蓝 asked for instead, neither counts and the first real colour, 黑, opens.
  it.each([
    { selected: undefined, pending: undefined, color: '黑' },
    { selected: '白', pending: ' ', color: '白' },
    { selected: '白', pending: '均色', color: '均色' },
    { selected: '红', pending: '红', color: '红' },
    { selected: '红', pending: '蓝', color: '黑' },
  ])('is $color with $selected chosen and $pending asked for', (ids) => {
    const { selected: selectedColorId, pending: pendingFocusColorId } = ids
    expect(resolveSelectedSkuColor({ colors, selectedColorId, pendingFocusColorId })).toBe(
      ids.color,
    )
  })

  it('is the default one when there is no other, and none without rows', () => {
    expect(resolveSelectedSkuColor({ colors: colors.slice(0, 1) })).toBe('均色')
    expect(resolveSelectedSkuColor({ colors: [] })).toBeNull()
  })
})
