/** What the columns of the date wheel offer, and the day that a turn of one of them leads to. */

import { startOfLocalDay } from '../dates'

export type DatePart = 'year' | 'month' | 'day'

const YEARS_BACK = 10

export interface WheelColumnContent {
  readonly part: DatePart
  readonly unit: string
  readonly values: readonly number[]
  readonly value: number
}

export function dateWheelColumns(date: Date, latestDay: Date): readonly WheelColumnContent[] {
  const year = date.getFullYear()
  const latestYear = Math.max(latestDay.getFullYear(), year)
  const firstYear = Math.min(latestYear - YEARS_BACK, year)
  const month = date.getMonth() + 1
  return [
    { part: 'year', unit: '年', values: range(firstYear, latestYear), value: year },
    { part: 'month', unit: '月', values: range(1, 12), value: month },
    { part: 'day', unit: '日', values: range(1, daysInMonth(year, month)), value: date.getDate() },
  ]
}

/** 31 January turned to February is its last day; a day after the latest one springs back to that. */
export function turnDateWheel(date: Date, part: DatePart, value: number, latestDay: Date): Date {
  const parts = {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    [part]: value,
  }
  const day = Math.min(parts.day, daysInMonth(parts.year, parts.month))
  const turned = new Date(parts.year, parts.month - 1, day)
  return turned > latestDay ? startOfLocalDay(latestDay) : turned
}

function daysInMonth(year: number, month: number): number {
  return new Date(year, month, 0).getDate()
}

function range(first: number, last: number): readonly number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}
