/*
 * Checks the helpers that turn a series of labelled amounts into filled days, line points, bar
 * heights and short labels. Each test feeds literal input to one or more of them and compares
 * exact numbers or texts, so a changed margin, gap or minimum shows up here.
 */
import { expect, test } from 'vitest'
import {
  buildTrendLinePoints,
  fillContinuousDailyPoints,
  formatTrendAxisLabel,
  formatTrendValue,
  getSparseLabelIndices,
  getTrendBarHeightPercent,
  getTrendChartContentWidth,
  tellLabelsApart,
} from './trend'

const series = (points: Readonly<Record<string, number>>) =>
  Object.entries(points).map(([label, value]) => ({ label, value }))

test('days without sales are there with 0, over the end of a month too', () => {
  // The later day comes first on purpose: the result follows the calendar, not the input, and 2024
  // has a 29 February.
  const filled = fillContinuousDailyPoints(series({ '2024-03-02': 40, '2024-02-28': 100 }))
  expect(filled.map(({ label }) => formatTrendAxisLabel(label))).toEqual([
    ...['02-28', '02-29', '03-01', '03-02'],
  ])
  expect(filled.map(({ value }) => value)).toEqual([100, 0, 0, 40])
})

test.each([
  ['months', { '2024-07': 1, '2024-08': 2 }],
  ['a single day', { '2024-07-01': 1, 其他: 2 }],
  ['a date that went wrong', { '1970-01-01': 1, '2024-07-01': 2 }],
])('%s stay as they are', (_, points) => {
  // With toBe the very same array must come back. 其他 is no date, which leaves one dated point, too
  // few to fill between.
  const given = series(points)
  expect(fillContinuousDailyPoints(given)).toBe(given)
})

test('a line fills its plot, with one point as with many', () => {
  const at = (values: readonly number[]) =>
    buildTrendLinePoints(
      values.map((value) => ({ label: '', value })),
      240,
      160,
    ).map(({ x, y }) => [x, y])
  // The plot is 240 - 2 × 8 = 224 wide and 160 - 12 - 28 = 120 high, so 50 of 100 lies at 12 + 120
  // - 60 = 72.
  expect(at([0, 50, 100])).toEqual([
    [8, 132],
    [120, 72],
    [232, 12],
  ])
  expect(at([7])).toEqual([[8, 12]])
})

test('columns of ten days need more than a phone has, and little is still seen', () => {
  // Ten columns take 10 × 44 + 9 × 6 = 494.
  expect([0, 5, 10].map((count) => getTrendChartContentWidth(count))).toEqual([0, 244, 494])
  expect([0, 1, 50].map((value) => getTrendBarHeightPercent(value, 100))).toEqual([
    '0%',
    '8%',
    '50%',
  ])
  expect([5, 6, 7].map(getSparseLabelIndices)).toEqual([
    [0, 1, 2, 3, 4],
    [0, 2, 5],
    [0, 3, 6],
  ])
  expect([12_000, -3, Number.NaN].map(formatTrendValue)).toEqual(['¥12,000', '¥-3', '—'])
})

test.each([
  [
    ['A1002/雪纺 红 S', 'A1002/雪纺 红 M', 'A1002/雪纺 蓝 M'],
    ['红 S', '红 M', '蓝 M'],
  ],
  [
    ['26011 红', '26012 红'],
    ['26011 红', '26012 红'],
  ],
  [
    ['A1002 红', 'A1002'],
    ['A1002 红', 'A1002'],
  ],
  [['A1002 红 S'], ['A1002 红 S']],
])('%j are labelled %j', (labels, shown) => {
  expect(tellLabelsApart(labels)).toEqual(shown)
})
