/** The days that a question is about, in the shop's calendar. */

import { DAY_MS, formatBusinessCalendarDay } from '@corvane/shared/catalog'
import { readNumber } from '../reading/spokenNumbers'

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
  const [, said] = /(?:最近|近|过去)\s*([\d一二两三四五六七八九十]+)个月/.exec(question) ?? []
  const months = readNumber(said)
  if (months) return days(Math.min(months * 30, MOST_DAYS), `近${said}个月`)
  if (/昨[天日]/.test(question)) return dayOf(addDays(today, -1), '昨天')
  if (/前天/.test(question)) return dayOf(addDays(today, -2), '前天')
  if (/(?<!比)上个?月/.test(question)) return monthOf(today, -1, '上月')
  if (/[本这当]个?月|比上个?月|环比/.test(question)) {
    const before = monthOf(today, -1, '上月同期')
    const [sameDay = before.to] = [before.from.slice(0, 8) + today.slice(8), before.to].sort()
    return {
      ...monthOf(today, 0, '本月'),
      to: today,
      before: { ...before, to: sameDay },
    }
  }
  if (/上个?(?:周|星期|礼拜)/.test(question)) {
    const sunday = addDays(today, -(new Date(today).getUTCDay() || 7))
    return { name: '上周', from: addDays(sunday, -6), to: sunday }
  }
  if (/去年/.test(question)) {
    const year = Number(today.slice(0, 4)) - 1
    return { name: '去年', from: `${year}-01-01`, to: `${year}-12-31` }
  }
  const named = readNamedDays(question, today)
  if (named) return named
  if (/[本这]周|一周|[本这]个?星期/.test(question)) return days(7, '近7天')
  if (/今年|全年|一年/.test(question))
    return { name: '今年', from: `${today.slice(0, 4)}-01-01`, to: today }
  if (/今[天日]|当天/.test(question)) return dayOf(today, '今天')
  return undefined
}

/** "十一月", "12月20号": the last that there has been. */
function readNamedDays(question: string, today: string): Period | undefined {
  const [, said, date] =
    /(?<![\d个])([\d一二三四五六七八九十]{1,2})月份?(?:([\d一二三四五六七八九十]{1,3})[日号])?/.exec(
      question,
    ) ?? []
  const month = readNumber(said)
  if (!month || month > 12) return undefined
  const offset = month - Number(today.slice(5, 7))
  const whole = monthOf(today, offset > 0 ? offset - 12 : offset, `${month}月`)
  const dayOfMonth = readNumber(date)
  if (!dayOfMonth) return whole
  const day = `${whole.from.slice(0, 8)}${String(dayOfMonth).padStart(2, '0')}`
  return day <= whole.to ? dayOf(day, `${month}月${dayOfMonth}日`) : whole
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
  return isoDay(new Date(Date.parse(day) + days * DAY_MS))
}

function isoDay(date: Date): string {
  return date.toISOString().slice(0, 10)
}
