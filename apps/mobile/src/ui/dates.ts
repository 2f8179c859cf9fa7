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

/** "2024-03-05" */
export function formatDate(value: Date | number): string {
  const date = new Date(value)
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')
}

/** "2024-03-05 09:07" */
export function formatDateTime(value: Date | number): string {
  const date = new Date(value)
  return `${formatDate(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

function validDate(date: Date): Date | undefined {
  return Number.isNaN(date.getTime()) ? undefined : date
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
