/** The shop's calendar: days of China Standard Time over timestamps stored in UTC. */

export const BUSINESS_TIME_ZONE = 'Asia/Shanghai'
export const BUSINESS_TIME_ZONE_OFFSET = '+08:00'
export const BUSINESS_DATE_ONLY_PATTERN = /^\d{4}-\d{2}-\d{2}$/

export type BusinessDateBoundary = 'start' | 'exclusiveEnd'

/** Queries compare start ≤ timestamp < endExclusive. */
export interface SqlDateRange {
  readonly start?: string
  readonly endExclusive?: string
}

const HOUR_MS = 3_600_000
export const DAY_MS = 24 * HOUR_MS
/** Fixed arithmetic: time-zone data would bring back the summer time of 1986 to 1991. */
const OFFSET_MS = 8 * HOUR_MS

export function formatBusinessCalendarDay(instant: Date | number): string {
  return new Date(Number(instant) + OFFSET_MS).toISOString().slice(0, 10)
}

/** The midnight with which a business day, as 2024-03-05, begins. */
export function startOfBusinessDay(day: string): Date {
  return new Date(`${day}T00:00:00${BUSINESS_TIME_ZONE_OFFSET}`)
}

/**
 * The chosen day at the present time of day, so that documents of one day stay in the order of their writing. Both by the
 * calendar of the device, which shows the document under that day again.
 */
export function atPresentTime(day?: Date, now = new Date()): Date {
  const moment = new Date(now)
  if (day) moment.setFullYear(day.getFullYear(), day.getMonth(), day.getDate())
  return moment
}

export function isBusinessDateOnly(text: string): boolean {
  return BUSINESS_DATE_ONLY_PATTERN.test(text)
}

export function assertValidBusinessCalendarDate(text: string): void {
  if (!isBusinessDateOnly(text)) throw new Error(`Expected YYYY-MM-DD business date, got: ${text}`)
  if (!isCalendarDay(text)) throw new Error(`Invalid business calendar date: ${text}`)
}

/** The UTC instant at which the day begins, or ends, as PostgreSQL writes it. */
export function normalizeBusinessDateOnlyForSql(
  date: string,
  boundary: BusinessDateBoundary,
): string {
  assertValidBusinessCalendarDate(date)
  const start = startOfBusinessDay(date).getTime()
  return postgresTimestamp(boundary === 'start' ? start : start + DAY_MS)
}

export function resolveBusinessSqlDateBoundary(parameterName: string): BusinessDateBoundary {
  return /end(?:date|at)$/i.test(parameterName) ? 'exclusiveEnd' : 'start'
}

export function normalizeBusinessDateParamForSql(parameterName: string, value: string): string {
  return sqlDateBound(value, resolveBusinessSqlDateBoundary(parameterName))
}

/** `endDate` includes its whole day, `endDateExclusive` stops before it. */
export function buildBusinessSqlDateRange(filter: {
  readonly startDate?: string | null | undefined
  readonly endDate?: string | null | undefined
  readonly endDateExclusive?: string | null | undefined
}): SqlDateRange {
  const { startDate, endDate, endDateExclusive } = filter
  if (endDate && endDateExclusive) {
    throw new Error('endDate and endDateExclusive cannot be used together')
  }
  return {
    ...(startDate && { start: sqlDateBound(startDate, 'start') }),
    ...(endDate && { endExclusive: sqlDateBound(endDate, 'exclusiveEnd') }),
    ...(endDateExclusive && { endExclusive: sqlDateBound(endDateExclusive, 'start') }),
  }
}

const SQL_COLUMN = /^[a-z_][a-z0-9_]*(?:\.[a-z_][a-z0-9_]*)?$/i

/** PostgreSQL text; the column holds UTC without a zone. */
export function sqlBusinessCalendarDayExpr(column: string): string {
  if (!SQL_COLUMN.test(column)) throw new Error(`Expected a SQL column ref, got: ${column}`)
  return `TO_CHAR((${column} AT TIME ZONE 'UTC') AT TIME ZONE '${BUSINESS_TIME_ZONE}', 'YYYY-MM-DD')`
}

function sqlDateBound(value: string, boundary: BusinessDateBoundary): string {
  if (isBusinessDateOnly(value)) return normalizeBusinessDateOnlyForSql(value, boundary)
  if (!/^\d{4}-\d{2}-\d{2}T/.test(value)) return value
  const instant = isCalendarDay(value.slice(0, 10)) ? Date.parse(value) : Number.NaN
  if (Number.isNaN(instant)) throw new Error(`Invalid ISO timestamp: ${value}`)
  return postgresTimestamp(instant)
}

/** Some engines read 30 February as 2 March, so the day must come back as it went in. */
function isCalendarDay(date: string): boolean {
  const midnight = new Date(`${date}T00:00:00Z`)
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(date)
}

function postgresTimestamp(instant: number): string {
  return new Date(instant).toISOString().replace('T', ' ').replace('Z', '')
}
