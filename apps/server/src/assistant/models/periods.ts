/** The days that a question is about, in the shop's calendar. */

import { formatBusinessCalendarDay } from '@corvane/shared/catalog'

export interface Period {
  readonly name: string
  /** Like "2026-12-23", both included. */
  readonly from: string
  readonly to: string
  /** The same days of the month before, to compare with. */
  readonly before?: Period
}

/** Nothing when the question names no time. */
export function readPeriod(question: string, now: Date): Period | undefined {
  const today = formatBusinessCalendarDay(now)
  const days = (count: number, name: string) => ({
    name,
    from: addDays(today, 1 - count),
    to: today,
  })
  const span = /(?:最近|近|过去)\s*(\d{1,3})\s*天/.exec(question)
  if (span) return days(Math.min(Math.max(Number(span[1]), 1), MOST_DAYS), `近${span[1]}天`)
  if (/昨[天日]/.test(question)) return dayOf(addDays(today, -1), '昨天')
  if (/前天/.test(question)) return dayOf(addDays(today, -2), '前天')
  if (/上个?月/.test(question)) return monthOf(today, -1, '上月')
  if (/[本这当]个?月/.test(question)) {
    const before = monthOf(today, -1, '上月同期')
    const [sameDay = before.to] = [before.from.slice(0, 8) + today.slice(8), before.to].sort()
    return {
      ...monthOf(today, 0, '本月'),
      to: today,
      before: { ...before, to: sameDay },
    }
  }
  if (/[本这]周|一周|[本这]个?星期/.test(question)) return days(7, '近7天')
  if (/今年|全年|一年/.test(question))
    return { name: '今年', from: `${today.slice(0, 4)}-01-01`, to: today }
  if (/今[天日]|当天/.test(question)) return dayOf(today, '今天')
  return undefined
}

export function lastDays(now: Date, count: number): Period {
  const to = formatBusinessCalendarDay(now)
  return { name: `近${count}天`, from: addDays(to, 1 - count), to }
}

const MOST_DAYS = 366

function dayOf(day: string, name: string): Period {
  return { name, from: day, to: day }
}

function monthOf(today: string, offset: number, name: string): Period {
  const [year = 0, month = 1] = today.split('-').map(Number)
  const first = new Date(Date.UTC(year, month - 1 + offset, 1))
  const last = new Date(Date.UTC(year, month + offset, 0))
  return { name, from: isoDay(first), to: isoDay(last) }
}

function addDays(day: string, days: number): string {
  return isoDay(new Date(Date.parse(day) + days * 86_400_000))
}

function isoDay(date: Date): string {
  return date.toISOString().slice(0, 10)
}
