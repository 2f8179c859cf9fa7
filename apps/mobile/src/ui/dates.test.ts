/*
 * Checks how loose values become dates, and how dates become texts and keys by the local calendar.
 */
import { expect, test } from 'vitest'
import { formatDateTime, formatLocalDayChapterLabel, localDayKey, safeToDate } from './dates'

// The first time carries its own offset, so 09:07 at +08:00 is 01:07 UTC wherever the test runs.
// Zero counts as no date, not as the start of 1970.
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

// Calendar days count, not hours: 23:55 is only 12 hours and 5 minutes before this noon and yet
// yesterday. The year appears only when it differs from the current one.
test.each([
  [new Date(2024, 0, 1, 0, 5), '今天'],
  [new Date(2023, 11, 31, 23, 55), '昨天'],
  [new Date(2023, 11, 30), '2023年12月30日 周六'],
  [new Date(2024, 0, 8), '1月8日 周一'],
])('on New Year’s Day %s is headed %s', (day, label) => {
  expect(formatLocalDayChapterLabel(day, new Date(2024, 0, 1, 12))).toBe(label)
})

test('rows belong to the day of the shop, or to none', () => {
  const key = localDayKey(new Date(2024, 2, 5, 0, 1))
  expect(localDayKey(new Date(2024, 2, 5, 23, 59).getTime())).toBe(key)
  expect(localDayKey(new Date(2024, 2, 6))).not.toBe(key)
  expect(localDayKey(null)).toBe('')
})
