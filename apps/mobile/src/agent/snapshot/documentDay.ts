/** The day of a document, as a control that takes what people call a day. */

import { chineseToArabic } from '@corvane/shared/recognition'
import { formatDate } from '../../ui/dates'
import type { SnapshotBundle } from './bundle'
import { registerInputField } from './operables'

export interface DocumentDay {
  /** Null for today. */
  readonly day: number | null
  readonly setDay: (day: number) => void
}

export function registerDocumentDay(bundle: SnapshotBundle, { day, setDay }: DocumentDay): void {
  const shown = formatDate(day ?? Date.now())
  const onSetValue = (spoken: unknown) => {
    const named = readSpokenDay(String(spoken), new Date())
    return named ? setDay(named.getTime()) : { ok: false, error: 'invalid_day' }
  }
  registerInputField(bundle, 'document/businessDate', '单据日期', shown, onSetValue, {
    aliases: ['日期'],
  })
}

const DAYS_AGO: Readonly<Record<string, number>> = { 今天: 0, 昨天: 1, 前天: 2 }

/** "昨天", "二十号", "12月20日", "2026-12-20". Where the month or the year is left out, the last such day is meant. */
export function readSpokenDay(text: string, now: Date): Date | undefined {
  const said = text.trim()
  const daysAgo = DAYS_AGO[said]
  if (daysAgo !== undefined) {
    return new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo)
  }
  const digits = said.replace(/[一二三四五六七八九十]+/g, (number) => chineseToArabic(number))
  const [, year, month, day] =
    /^(?:(?:(\d{4})[-年/])?(\d{1,2})[-月/])?(\d{1,2})[日号]?$/.exec(digits) ?? []
  if (!day) return undefined
  const named = (back: number) =>
    month
      ? dateOf(Number(year ?? now.getFullYear() - back), Number(month), Number(day))
      : dateOf(now.getFullYear(), now.getMonth() + 1 - back, Number(day))
  const latest = named(0)
  return !year && latest && latest > now ? named(1) : latest
}

/** Nothing for the 30th of February. */
function dateOf(year: number, month: number, day: number): Date | undefined {
  const date = new Date(year, month - 1, day)
  return date.getDate() === day ? date : undefined
}
