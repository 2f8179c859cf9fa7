/** The timeline as it is read: a heading above the documents of each day. */

import { formatDate, formatLocalDayChapterLabel, localDayKey } from '../../ui/dates'

export interface DayHeading {
  readonly kind: 'date'
  readonly id: string
  readonly dayKey: string
  readonly label: string
}

const NAMED_DAYS = ['今天', '昨天']

/**
 * The rows must come sorted by day. Each is compared only with the one before it, so a day that
 * came up again later would get a second heading with the same id.
 */
export function buildDocumentTimelineRows<Row extends { readonly businessDate: Date }>(
  rows: readonly Row[],
  now: Date = new Date(),
): readonly (Row | DayHeading)[] {
  return rows.flatMap((row, index) => {
    const dayKey = localDayKey(row.businessDate)
    if (dayKey === '') throw new Error('Invalid document business date')
    if (dayKey === localDayKey(rows[index - 1]?.businessDate)) return [row]
    const name = formatLocalDayChapterLabel(row.businessDate, now)
    // Any other name that the formatter gives is replaced by the full date.
    const label = NAMED_DAYS.includes(name) ? name : formatDate(row.businessDate)
    return [{ kind: 'date', id: `date:${dayKey}`, dayKey, label }, row]
  })
}
