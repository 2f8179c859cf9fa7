/*
 * Checks that business days run from midnight to midnight in China while timestamps are kept in
 * UTC. Most cases sit on the edge of a day, where an error of eight hours or one millisecond
 * shows. The day computed in TypeScript is also compared with the one PostgreSQL computes from the
 * generated SQL, using an in-process database shared by the suite.
 */
import { PGlite } from '@electric-sql/pglite'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import {
  assertValidBusinessCalendarDate,
  atPresentTime,
  buildBusinessSqlDateRange,
  formatBusinessCalendarDay,
  isBusinessDateOnly,
  normalizeBusinessDateOnlyForSql,
  normalizeBusinessDateParamForSql,
  resolveBusinessSqlDateBoundary,
  sqlBusinessCalendarDayExpr,
} from './businessDates'

describe('business dates', () => {
  let postgres: PGlite
  beforeAll(async () => {
    postgres = await PGlite.create()
  })
  afterAll(() => postgres.close())

  it('accept days of the calendar only', () => {
    // The trailing line break matters: in JavaScript, $ without the m flag matches only at the
    // very end, so it is refused.
    for (const text of ['2024-3-5', '2024-03-05T00:00:00Z', '2024-03-05 ', '2024-03-05\n']) {
      expect(isBusinessDateOnly(text)).toBe(false)
      expect(() => assertValidBusinessCalendarDate(text)).toThrow('Expected YYYY-MM-DD')
    }
    expect(() => assertValidBusinessCalendarDate('2024-02-29')).not.toThrow()
    for (const text of ['2023-02-29', '2024-13-01', '2024-04-31', '2024-01-00']) {
      expect(() => assertValidBusinessCalendarDate(text)).toThrow(
        `Invalid business calendar date: ${text}`,
      )
    }
  })

  it('begin at midnight in China', () => {
    // Adding eight hours gives 23:59:59.999 on the 4th; one millisecond later the 5th begins.
    expect(formatBusinessCalendarDay(new Date('2024-03-04T15:59:59.999Z'))).toBe('2024-03-04')
    expect(formatBusinessCalendarDay(new Date('2024-03-04T16:00:00Z'))).toBe('2024-03-05')
    expect(normalizeBusinessDateOnlyForSql('2024-03-05', 'start')).toBe('2024-03-04 16:00:00.000')
    // The day starts at 16:00 UTC on the 30th, and 24 hours later is midnight of New Year's Day in
    // China.
    expect(normalizeBusinessDateOnlyForSql('2024-12-31', 'exclusiveEnd')).toBe(
      '2024-12-31 16:00:00.000',
    )
  })

  it('know an end by the name of its parameter', () => {
    expect(['endDate', 'createdEndAt', 'ENDDATE'].map(resolveBusinessSqlDateBoundary)).toEqual(
      Array(3).fill('exclusiveEnd'),
    )
    // "endDateExclusive" does not end in "date" or "at", so it counts as a start: the midnight
    // that opens the named day already leaves that day out.
    expect(['startDate', 'endDateExclusive'].map(resolveBusinessSqlDateBoundary)).toEqual(
      Array(2).fill('start'),
    )
  })

  // Only a bare day is moved to its end. An ISO instant is rewritten in UTC at the same moment,
  // and text of any other form passes through unchanged.
  it.each([
    ['2024-03-05', '2024-03-05 16:00:00.000'],
    ['2024-03-05T10:00:00Z', '2024-03-05 10:00:00.000'],
    ['2024-03-05 10:00:00', '2024-03-05 10:00:00'],
    ['today', 'today'],
  ])('as an end, %s becomes %s', (value, bound) => {
    expect(normalizeBusinessDateParamForSql('endDate', value)).toBe(bound)
  })

  it('refuse instants on days that do not exist', () => {
    // The first names a day that February lacks, the second a real day with an hour that cannot be
    // parsed; each takes a different path to the same error.
    for (const value of ['2024-02-30T10:00:00Z', '2024-03-05T25:00:00Z']) {
      expect(() => normalizeBusinessDateParamForSql('endAt', value)).toThrow(
        `Invalid ISO timestamp: ${value}`,
      )
    }
  })

  it('form ranges with or without their last day', () => {
    expect(buildBusinessSqlDateRange({ startDate: '2024-03-05', endDate: '2024-03-07' })).toEqual({
      start: '2024-03-04 16:00:00.000',
      endExclusive: '2024-03-07 16:00:00.000',
    })
    // An empty string counts as no date, so the start key is missing altogether.
    expect(buildBusinessSqlDateRange({ startDate: '', endDateExclusive: '2024-03-08' })).toEqual({
      endExclusive: '2024-03-07 16:00:00.000',
    })
    expect(() =>
      buildBusinessSqlDateRange({ endDate: '2024-03-07', endDateExclusive: '2024-03-08' }),
    ).toThrow('endDate and endDateExclusive cannot be used together')
  })

  it('are the same days inside PostgreSQL', async () => {
    // One millisecond apart on either side of midnight in China, so the two rows must fall on
    // different days.
    const instants = ['2024-03-04T15:59:59.999Z', '2024-03-04T16:00:00.000Z']
    const values = instants.map(
      (instant) => `(TIMESTAMP '${normalizeBusinessDateParamForSql('at', instant)}')`,
    )
    const { rows } = await postgres.query<{ day: string }>(
      `SELECT ${sqlBusinessCalendarDayExpr('o.created_at')} AS day
       FROM (VALUES ${values.join(',')}) AS o(created_at)`,
    )
    expect(rows.map(({ day }) => day)).toEqual(
      instants.map((instant) => formatBusinessCalendarDay(new Date(instant))),
    )
  })

  it.each(['Asia/Shanghai', 'Pacific/Auckland', 'America/Los_Angeles'])(
    'take what was yesterday in %s for a day ago',
    (place) => {
      vi.stubEnv('TZ', place)
      const now = new Date('2026-07-18T00:30:05+08:00')
      // Built from the local calendar, as a date picker would do. In Los Angeles now is 09:30:05
      // on the 17th, so yesterday is the 16th; at the same time of day that is 00:30:05 on the
      // 17th in China, exactly 24 hours back.
      const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
      const chosen = atPresentTime(yesterday, now)
      // Restored before the assertions, so that a failing one does not leave the zone changed for
      // later tests.
      vi.unstubAllEnvs()
      expect(chosen).toEqual(new Date('2026-07-17T00:30:05+08:00'))
      expect(atPresentTime(undefined, now)).toEqual(now)
    },
  )

  // The column name is pasted into the SQL text, so anything but a name with at most one qualifier
  // must throw.
  it.each(['o.created_at + 1', '1col', 'a.b.c', 'created_at\n', 'x); DROP TABLE orders'])(
    'take %j for no column',
    (column) => {
      expect(() => sqlBusinessCalendarDayExpr(column)).toThrow('Expected a SQL column ref')
    },
  )
})
