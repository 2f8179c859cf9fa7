import { expect, it } from 'vitest'
import {
  centerText,
  padRight,
  truncate,
  wrapDeletedPartnerText,
  wrapFooterText,
  wrapTextToLineWidth,
} from './texts'
import { getDisplayWidth, normalizeThermalPrintText } from './width'

it.each([
  ['AB中文', 'AB中文', 6],
  ['¥12', '￥12', 4],
  ['😀🚀', '^_^?', 4],
  ['❤\ufe0f½', '心?1/2', 6],
  // A character that only newer tables have.
  ['𠮷', '?', 1],
  ['a\x1b@\x1dV\u0085\tb\n', 'a?@?V?\tb\n', 9],
])('%j stands on paper as %j', (text, printed, width) => {
  expect(normalizeThermalPrintText(text)).toBe(printed)
  expect(getDisplayWidth(text)).toBe(width)
})

it('keeps to its columns with characters of two', () => {
  expect(truncate('中文A', 3)).toBe('中')
  expect(padRight('中', 3)).toBe('中 ')
  expect(centerText('AB', 5)).toBe(' AB  ')
})

it('breaks a line where it reads on well, and never in the mark of a deleted partner', () => {
  const text = '北门 一号楼; 电话 123'
  expect(wrapFooterText(text, 10)).toEqual(['北门 ', '一号楼; ', '电话 123'])
  expect(wrapTextToLineWidth(text, 10)).toEqual(['北门 一号', '楼; 电话 1', '23'])
  expect(wrapTextToLineWidth('中文', 1)).toEqual([])
  expect(wrapDeletedPartnerText('广州十三行韩版 (已删除)', 16)).toEqual([
    '广州十三行韩版',
    '(已删除)',
  ])
})
