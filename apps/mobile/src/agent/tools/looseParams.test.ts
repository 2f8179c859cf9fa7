/*
 * Checks how loose input is read and when the user is asked instead. The first test runs the small
 * readers over values of mixed types, the second puts words for a colour and a size through the
 * choice of a colour, and the third looks at how a line is picked from none, one or two.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { lineOf } from '../../cart/testLines'
import {
  normalizeMoneyInputValue,
  normalizeSizeToken,
  readFiniteNumber,
  readLineRef,
  readStringParam,
  resolveAddSizeColorContext,
  resolveEligibleLines,
  unwrapLineResolution,
} from './looseParams'

const invocation = { toolName: 'configureProductLine', baseParams: { lineRef: 'a' } } as const

it('reads figures and names as they were meant, and nothing else', () => {
  // True is refused although Number would make it 1, and 12.50 keeps its last zero because the
  // text itself is returned.
  expect([true, 12, ' 12.50 ', '', '12元', Number.NaN].map(normalizeMoneyInputValue)).toEqual([
    null,
    '12',
    '12.50',
    null,
    null,
    null,
  ])
  expect([' ', true, '3.5', Number.POSITIVE_INFINITY].map(readFiniteNumber)).toEqual([
    undefined,
    undefined,
    3.5,
    undefined,
  ])
  // Only tokens made of letters alone are put in capitals, so 2xl with its digit stays as it is.
  expect([' xl ', '2xl', ' 均码 '].map(normalizeSizeToken)).toEqual(['XL', '2xl', '均码'])
  expect([' 红 ', ' ', 3].map((name) => readStringParam({ name }, 'name'))).toEqual([
    '红',
    undefined,
    undefined,
  ])
  expect([' L1 ', '  '].map((lineRef) => readLineRef({ lineRef }))).toEqual([' L1 ', undefined])
})

it.each([
  ['XL', undefined, 'multi', '红 XL'],
  ['M', undefined, 'multi', 'missing_sizeName'],
  ['黑', 'l', 'multi', '黑 L'],
  ['xl', 'XL', 'multi', '红 XL'],
  ['白', 'XL', 'multi', 'color_not_found:白'],
  [undefined, 'XL', 'single', '请选择要加尺码的颜色：红、黑'],
] as const)(
  'adds a size to the colour that is meant: %s, %s on a %s line',
  (colorText, sizeText, specMode, answer) => {
    // The line has the colours 红 and 黑 and the one size M. A lone XL is unknown and so becomes the
    // size, while a lone M is already a size and leaves the new one missing.
    const line = lineOf({ specMode, skuState: matrixOf({ '红/M': 1, '黑/M': 1 }) })
    const result = resolveAddSizeColorContext(line, { colorText, sizeText }, invocation)
    // Success, error and question are flattened into one text so that the table can hold any of
    // them.
    const told = result.ok
      ? `${result.color.name} ${result.sizeName}`
      : 'error' in result
        ? result.error
        : `${result.needsLocalDecision.title}：${result.needsLocalDecision.options.map(({ label }) => label).join('、')}`
    expect(told).toBe(answer)
  },
)

it('asks which line is meant where there are several', () => {
  // The second line has no code, so its option is named by its place.
  const lines = [lineOf({ id: 'a', productCode: '2001' }), lineOf({ id: 'b', productCode: '' })]
  expect(unwrapLineResolution(resolveEligibleLines(lines), invocation)).toMatchObject({
    needsLocalDecision: { ...invocation, options: [{ label: '2001' }, { label: '第2行' }] },
  })
  expect(resolveEligibleLines(lines, 'b')).toMatchObject({ ok: true, item: { id: 'b' } })
  // A wrong reference fails even though only one line is left to mean.
  expect(resolveEligibleLines(lines.slice(0, 1), 'b')).toMatchObject({
    error: 'invalid_line_ref:b',
  })
  expect(resolveEligibleLines([])).toMatchObject({ error: 'no_eligible_line' })
})
