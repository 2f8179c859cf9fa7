/** Reads the loosely typed values of stored rows: decimals may come as texts, times as texts or numbers. */

import { readNumber } from '../sync/rows/readNumber'
import { sumBy } from './sumBy'

export type RowNumber = number | string | null | undefined
export type RowTime = Date | number | string | null | undefined

/** What can't be read counts 0. */
export function toDebtSnapshotNumber(value: unknown): number {
  return readNumber(value) ?? 0
}

/** Texts are read as ISO 8601 and as both databases write times; engines disagree about all others. */
export function toDebtSnapshotDate(value: unknown): Date | undefined {
  const time = typeof value === 'string' ? isoText(value) : value
  const date = typeof time === 'number' || typeof time === 'string' ? new Date(time) : time
  return date instanceof Date && !Number.isNaN(date.getTime()) ? date : undefined
}

export function sumAmounts(rows: readonly { readonly amount: RowNumber }[]): number {
  return sumBy(rows, (row) => toDebtSnapshotNumber(row.amount))
}

/** "2024-03-01 10:00:00+08" is how PostgreSQL prints a time. */
function isoText(text: string): string | undefined {
  if (!/^\d{4}-\d{2}-\d{2}([T ]|$)/.test(text)) return undefined
  return text.replace(' ', 'T').replace(/(T.*[+-]\d{2})$/, '$1:00')
}
