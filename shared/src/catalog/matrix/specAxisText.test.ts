/*
 * Pins down how the shop's words for colour and size reach the user. Labels are resolved first,
 * then put into whole messages, into the names of unsplit values and into fixed texts. The table
 * in the middle covers which names of a SKU are shown, which are dropped and when the fallback
 * speaks.
 */
import { describe, expect, it } from 'vitest'
import {
  formatVisibleSkuSpecText,
  inSpecAxisWords,
  resolveSpecAxisLabels,
  specAxisAddSizePickColorTitle,
  specAxisBatchFillHint,
  specAxisReduceCountMessage,
  specAxisSkuColumnHeader,
  specAxisValueDisplayName,
} from './specAxisText'

/**
 * The outer spaces show that labels are trimmed before use.
 */
const ownWords = { color: ' 款式 ', size: ' 规格 ' }

describe('spec axis texts', () => {
  it("use the shop's words for both axes or for none", () => {
    expect(resolveSpecAxisLabels(ownWords)).toEqual({ color: '款式', size: '规格' })
    expect(resolveSpecAxisLabels({ color: '款式', size: ' ' })).toEqual({
      color: '颜色',
      size: '尺码',
    })
    expect(resolveSpecAxisLabels({ size: '规格' })).toEqual({ color: '颜色', size: '尺码' })
    expect(specAxisSkuColumnHeader(undefined)).toBe('货号·颜色·尺码')
    expect(specAxisAddSizePickColorTitle(ownWords)).toBe('请选择要加规格的款式')
    expect(specAxisBatchFillHint(ownWords)).toBe('点击后输入数字，将复制到当前款式全部规格')
    expect(specAxisReduceCountMessage(undefined, 120, 100)).toBe(
      'SKU 组合数量 120 超过上限 100，请减少颜色或尺码数量',
    )
    expect(specAxisValueDisplayName(undefined, 'color', '不分码')).toBe('不分色')
  })

  // 均色 and 均码 say nothing and vanish even with the fallback on, while 不分色 and 不分码 are hidden only
  // as long as another name is visible or the fallback is off.
  it.each([
    ['黑', 'M', {}, '黑 M'],
    ['黑', ' M ', { separator: '·' }, '黑·M'],
    ['均色', '均码', {}, undefined],
    ['不分色', 'M', {}, 'M'],
    ['不分色', '不分码', {}, '不分色 / 不分码'],
    ['不分色', '不分码', { labels: ownWords }, '默认款式 / 默认规格'],
    ['不分色', '不分码', { fallbackWhenAllSkip: false }, undefined],
    ['不分色', '均码', {}, '不分色'],
    [undefined, '', {}, undefined],
  ])('a SKU %s/%s with %j reads %s', (colorName, sizeName, options, text) => {
    expect(formatVisibleSkuSpecText({ colorName, sizeName }, options)).toBe(text)
  })
})

it('a fixed text takes the words of the shop, also when they are ours the other way round', () => {
  const text = '每个颜色的尺码'
  expect(inSpecAxisWords({ color: '款式', size: '规格' }, text)).toBe('每个款式的规格')
  // Needs a single pass: replacing 颜色 first and 尺码 afterwards would turn both words into 颜色.
  expect(inSpecAxisWords({ color: '尺码', size: '颜色' }, text)).toBe('每个尺码的颜色')
  expect(inSpecAxisWords(undefined, text)).toBe(text)
})
