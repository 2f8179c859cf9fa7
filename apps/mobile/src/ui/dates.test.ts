import { expect, test } from 'vitest'
import { formatDateTime, safeToDate } from './dates'

test.each([
  ['2024-03-05T09:07:00+08:00', Date.UTC(2024, 2, 5, 1, 7)],
  [1_700_000_000_000, 1_700_000_000_000],
  ['', undefined],
  [0, undefined],
  ['明天', undefined],
  [new Date(Number.NaN), undefined],
  [{ year: 2024 }, undefined],
])('%j is a date only when it can be one', (value, time) => {
  expect(safeToDate(value)?.getTime()).toBe(time)
})

test('a time of day is cut to its minute, not rounded into the next year', () => {
  expect(formatDateTime(new Date(2024, 11, 31, 23, 59, 59))).toBe('2024-12-31 23:59')
})
