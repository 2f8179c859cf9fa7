/** A month as a calendar shows it. */

import { startOfLocalDay, WEEKDAYS } from '../dates'
import { addDays } from './datePresets'

export interface DayBounds {
  readonly minimumDate?: Date | undefined
  readonly maximumDate?: Date | undefined
}

/** Devices take no bound that is undefined. */
export function boundsOf({ minimumDate, maximumDate }: DayBounds) {
  return { ...(minimumDate && { minimumDate }), ...(maximumDate && { maximumDate }) }
}

/** No month touches more weeks. With fewer, what stands below would jump as months are turned. */
const WEEKS = 6

/** From Sunday to Saturday; undefined for the days of other months. */
export function weeksOf(month: Date): readonly (readonly (Date | undefined)[])[] {
  const first = new Date(month.getFullYear(), month.getMonth(), 1)
  const days = new Date(month.getFullYear(), month.getMonth() + 1, 0).getDate()
  return Array.from({ length: WEEKS }, (_, week) =>
    WEEKDAYS.map((_name, weekday) => {
      const offset = week * 7 + weekday - first.getDay()
      return offset >= 0 && offset < days ? addDays(first, offset) : undefined
    }),
  )
}

/** The same day of another month, or the last one of a shorter month. */
export function addMonths(day: Date, months: number): Date {
  const lastDay = new Date(day.getFullYear(), day.getMonth() + months + 1, 0)
  const date = Math.min(day.getDate(), lastDay.getDate())
  return new Date(lastDay.getFullYear(), lastDay.getMonth(), date)
}

export function isWithin(day: Date, { minimumDate, maximumDate }: DayBounds): boolean {
  return clampDay(day, { minimumDate, maximumDate }).getTime() === startOfLocalDay(day).getTime()
}

export function clampDay(day: Date, { minimumDate, maximumDate }: DayBounds): Date {
  const asked = startOfLocalDay(day)
  const [first, last] = [minimumDate, maximumDate].map((bound) => bound && startOfLocalDay(bound))
  if (last && asked > last) return last
  return first && asked < first ? first : asked
}
