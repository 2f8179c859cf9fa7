/** Days as somebody chooses them in a filter: whole ones, by the calendar of the place where the device is. */

import { startOfLocalDay } from '../../ui/dates'

/** From the first millisecond of one day to the last of the other; an end that isn't chosen is open. */
export function buildInclusiveLocalDayRange(
  startDate: Date | undefined,
  endDate: Date | undefined,
): { readonly startMs?: number | undefined; readonly endMs?: number | undefined } {
  return {
    startMs: startDate && startOfLocalDay(startDate).getTime(),
    endMs: endDate && endOfDay(endDate),
  }
}

export function endOfDay(date: Date): number {
  const nextDay = new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1)
  return nextDay.getTime() - 1
}
