import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { formatDate } from '../dates'
import { daysBetween, getDateRangeForPreset } from './datePresets'
import { addMonths, clampDay, weeksOf } from './month'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 23, 59, 59) })
})
afterEach(() => {
  vi.useRealTimers()
})

describe('the days of a preset', () => {
  it.each([
    ['today', '2024-03-05', '2024-03-05'],
    ['yesterday', '2024-03-04', '2024-03-04'],
    ['last7Days', '2024-02-28', '2024-03-05'],
    ['thisMonth', '2024-03-01', '2024-03-05'],
    ['lastMonth', '2024-02-01', '2024-02-29'],
  ] as const)('%s', (preset, first, last) => {
    const { startDate, endDate } = getDateRangeForPreset(preset)
    expect([formatDate(startDate), formatDate(endDate)]).toEqual([first, last])
    expect(startDate.getTime()).toBe(new Date(`${first}T00:00:00.000`).getTime())
    expect(endDate.getTime()).toBe(new Date(`${last}T23:59:59.999`).getTime())
  })

  it('of the user are whole, in whichever order they were chosen', () => {
    const chosen = daysBetween(new Date(2024, 2, 3, 18), new Date(2024, 1, 1, 9))
    expect(getDateRangeForPreset('custom', chosen)).toEqual({
      startDate: new Date(2024, 1, 1),
      endDate: new Date(2024, 2, 3, 23, 59, 59, 999),
    })
  })
})

describe('the calendar', () => {
  it('shows each day of a month once, under its weekday', () => {
    const days = weeksOf(new Date(2024, 1, 14)).flat()
    expect(days.flatMap((day) => day?.getDate() ?? [])).toEqual(
      Array.from({ length: 29 }, (_, index) => index + 1),
    )
    for (const [place, day] of days.entries()) expect(day?.getDay() ?? place % 7).toBe(place % 7)
  })

  it('turned to a shorter month stays in it, and within its bounds', () => {
    expect(addMonths(new Date(2024, 0, 31), 1)).toEqual(new Date(2024, 1, 29))
    expect(addMonths(new Date(2024, 0, 31), -1)).toEqual(new Date(2023, 11, 31))
    const bounds = { minimumDate: new Date(2024, 0, 10, 12), maximumDate: new Date() }
    expect(clampDay(new Date(2024, 5, 1), bounds)).toEqual(new Date(2024, 2, 5))
    expect(clampDay(new Date(2023, 5, 1), bounds)).toEqual(new Date(2024, 0, 10))
  })
})
