/** What the columns of the date wheel offer, and the day that turns of them lead to. */

import { startOfLocalDay } from '../dates'

export type DatePart = 'year' | 'month' | 'day'

/** Where columns stand that the user has turned. */
export type DateTurns = Readonly<Partial<Record<DatePart, number>>>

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
export function turnDateWheel(date: Date, turns: DateTurns, latestDay: Date): Date {
  const parts = {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    ...turns,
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
