/*
 * Checks how query results become tables that people can read. The first half follows a column
 * header from key and model label to a Chinese name, with its alignment and the shop's own axis
 * names. The second half feeds malformed tables to the normaliser and expects it to drop or
 * rewrite what can't be shown without throwing.
 */
import { describe, expect, it } from 'vitest'
import {
  isRenderableTableCardPayload,
  normalizeTableCardPayload,
  remapAnalyticsAxisColumns,
  resolveAnalyticsDisplayLabel,
  resolveSqlDisplayColumns,
} from './columns'

describe('column headers', () => {
  // The model's Chinese label wins over the key, but its English one is looked up first:
  // 'Gross-Profit' is found despite the hyphen. 'constructor' must not pick up what plain objects
  // inherit.
  it.each([
    ['grossProfit', undefined, '毛利'],
    ['x', 'Gross-Profit', '毛利'],
    ['amount', '销售金额', '销售金额'],
    ['amount', 'Amount', '金额'],
    ['unit_cost_x', 'Unit', 'Unit'],
    ['constructor', ' ', 'constructor'],
  ])('%s, called %s by the model, reads %s', (key, label, header) => {
    expect(resolveAnalyticsDisplayLabel(key, label)).toBe(header)
  })

  it('say which keys have no Chinese name, and put figures on the right', () => {
    // A hint may set the alignment alone; the label then still comes from the key.
    const hints = [{ key: 'phone', align: 'center' as const }]
    // `id` has the label 'ID', which holds no Chinese and so counts as missing. `discount` goes
    // right because it contains 'count'.
    expect(resolveSqlDisplayColumns(['id', 'phone', 'discount', 'memberNo'], hints)).toEqual({
      columns: [
        { key: 'id', label: 'ID', align: 'left' },
        { key: 'phone', label: '手机号', align: 'center' },
        { key: 'discount', label: 'discount', align: 'right' },
        { key: 'memberNo', label: '会员号', align: 'left' },
      ],
      missingKeys: ['id', 'discount'],
    })
  })

  it("use the shop's own names of colour and size", () => {
    // The first two columns match by key and the third by label.
    const columns = [
      { key: 'color_name', label: 'Color' },
      { key: 'SIZE', label: '码数' },
      { key: 'x', label: '颜色' },
      { key: 'qty', label: '数量' },
    ]
    const labels = (axes?: { color: string; size: string }) =>
      remapAnalyticsAxisColumns(columns, axes).map(({ label }) => label)
    expect(labels({ color: '花色', size: '规格' })).toEqual(['花色', '规格', '花色', '数量'])
    // A blank name falls back to the default for that axis only.
    expect(labels({ color: '花色', size: ' ' })).toEqual(['颜色', '尺码', '颜色', '数量'])
  })
})

describe('tables of a card', () => {
  // Just the first column is usable: the second has no label and the third is no record. Its
  // unknown alignment 'middle' is dropped without costing the column.
  const columns = [{ key: ' paid ', label: 'x', align: 'middle' }, { key: 'qty' }, null]

  it('show every cell as text, figure or gap', () => {
    const row = { paid: true, qty: -1.5, note: '', none: undefined, list: [1], bad: Number.NaN }
    expect(normalizeTableCardPayload({ summary: '小结', columns, rows: [row, 7] })).toEqual({
      summary: '小结',
      columns: [{ key: 'paid', label: 'x' }],
      rows: [{ paid: '是', qty: -1.5, note: '', none: null, list: '[1]', bad: 'NaN' }, {}],
    })
  })

  it.each([
    { columns, rows: {} },
    { columns: [{ key: 'qty' }], rows: [{}] },
  ])('lose columns and rows together, never the summary: %j', (table) => {
    expect(normalizeTableCardPayload({ summary: '小结', ...table })).toEqual({ summary: '小结' })
  })

  it('survive a cell that is nested deeper than it can be written', () => {
    // Parsing copes with this depth, but writing it back fails, which is the case under test.
    const deep = JSON.parse('['.repeat(50_000) + ']'.repeat(50_000))
    const { rows } = normalizeTableCardPayload({ columns, rows: [{ paid: deep }] })
    expect(rows).toEqual([{ paid: '…' }])
  })

  it('need a row to be shown', () => {
    expect(isRenderableTableCardPayload({ columns, rows: [] })).toBe(false)
    expect(isRenderableTableCardPayload({ columns, rows: [{}] })).toBe(true)
  })

  it('take a column named like a part of the language for a plain name', () => {
    // `JSON.parse` creates an ordinary field named `__proto__`; an object literal would have set
    // the prototype instead.
    const rows = JSON.parse('[{"__proto__": {"admin": 1}}]')
    const [row] = normalizeTableCardPayload({ columns, rows }).rows ?? []
    expect(Object.getPrototypeOf(row)).toBe(Object.prototype)
  })
})
