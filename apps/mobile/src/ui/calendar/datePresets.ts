/** The spans of time that figures are asked for, in whole days of the shop's calendar. */

import { startOfLocalDay } from '../dates'

export interface DateRange {
  /** The first moment of the first day. */
  readonly startDate: Date
  /** The last moment of the last day: a sale made while its figures are on the screen belongs to them. */
  readonly endDate: Date
}

export const DATE_PRESETS = [
  { key: 'today', label: '今天' },
  { key: 'yesterday', label: '昨天' },
  { key: 'last7Days', label: '近7天' },
  { key: 'thisMonth', label: '本月' },
  { key: 'lastMonth', label: '上月' },
  { key: 'custom', label: '自定义' },
] as const

export type DatePreset = (typeof DATE_PRESETS)[number]['key']

/** "custom" without a range is today. */
export function getDateRangeForPreset(
  preset: DatePreset,
  customRange?: DateRange,
  today = startOfLocalDay(new Date()),
): DateRange {
  const [year, month] = [today.getFullYear(), today.getMonth()]
  switch (preset) {
    case 'today':
      return daysBetween(today, today)
    case 'yesterday':
      return daysBetween(addDays(today, -1), addDays(today, -1))
    case 'last7Days':
      return daysBetween(addDays(today, -6), today)
    case 'thisMonth':
      return daysBetween(new Date(year, month, 1), today)
    case 'lastMonth':
      return daysBetween(new Date(year, month - 1, 1), new Date(year, month, 0))
    case 'custom':
      return customRange ?? daysBetween(today, today)
  }
}

/** Both days whole, in whichever order they are given. */
export function daysBetween(one: Date, other: Date): DateRange {
  const [first, last] = one <= other ? [one, other] : [other, one]
  const afterLast = addDays(startOfLocalDay(last), 1)
  return { startDate: startOfLocalDay(first), endDate: new Date(afterLast.getTime() - 1) }
}

/** By the calendar: some days have 23 or 25 hours. */
export function addDays(day: Date, days: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days)
}
