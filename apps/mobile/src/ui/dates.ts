/** Dates as the shop sees them: by the calendar of the place where the device is. */

/** A date from whatever a row, a form or a peer holds; undefined when there is none in it. */
export function safeToDate(value: unknown): Date | undefined {
  if (!value) return undefined
  if (value instanceof Date) return validDate(value)
  if (typeof value === 'string' || typeof value === 'number') return validDate(new Date(value))
  return undefined
}

export function startOfLocalDay(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate())
}

/** "2024-03-05"; empty when there is no such date. */
export function formatDate(value: Date | number): string {
  const date = new Date(value)
  if (!validDate(date)) return ''
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')
}

/** "2024-03-05 09:07" */
export function formatDateTime(value: Date | number): string {
  const date = new Date(value)
  const day = formatDate(date)
  return day && `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

/** Equal for all moments of one local day; empty when there is no date in the value. */
export function localDayKey(value: unknown): string {
  const date = safeToDate(value)
  return date ? formatDate(date) : ''
}

/** Heads the entries of one day in a list: "今天", "昨天", "3月5日 周二", "2023年12月31日 周日". */
export function formatLocalDayChapterLabel(value: Date | number, now: Date | number): string {
  const day = startOfLocalDay(new Date(value))
  const today = startOfLocalDay(new Date(now))
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1)
  if (day.getTime() === today.getTime()) return '今天'
  if (day.getTime() === yesterday.getTime()) return '昨天'
  const year = day.getFullYear() === today.getFullYear() ? '' : `${day.getFullYear()}年`
  return `${year}${day.getMonth() + 1}月${day.getDate()}日 周${WEEKDAYS[day.getDay()]}`
}

/** By `getDay`. */
export const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六'] as const

function validDate(date: Date): Date | undefined {
  return Number.isNaN(date.getTime()) ? undefined : date
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
