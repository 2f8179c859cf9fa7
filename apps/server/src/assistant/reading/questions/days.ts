/** The days that a question is about, in the shop's calendar. */

import { DAY_MS, formatBusinessCalendarDay } from '@corvane/shared/catalog'
import { readNumber } from '../words/spokenNumbers'
import { KNOWN, readPattern } from '../words/tokens'

export interface Period {
  readonly name: string
  /** Like "2026-12-23", both included. */
  readonly from: string
  readonly to: string
  /** The same days of the time before, to compare with. */
  readonly before?: Period
}

const MOST_DAYS = 366
const NUMERAL = '(\\d{1,3}|[一二两三四五六七八九十]{1,3})'
const WEEKDAYS = '一二三四五六'

/** With the numbers that were said. */
type ReadPeriod = (today: string, one?: number, two?: number, said?: string) => Period | undefined

/** Each by the form in which it is said: 上周六 is longer than 上周, and so it is never the whole week. */
const FORMS: readonly (readonly [RegExp, ReadPeriod])[] = [
  [/今[天日](?:到现在)?|当天/, (today) => dayOf(today, '今天')],
  [/昨[天日]/, (today) => dayOf(addDays(today, -1), '昨天')],
  [/前[天日]/, (today) => dayOf(addDays(today, -2), '前天')],
  [/大前[天日]/, (today) => dayOf(addDays(today, -3), '大前天')],
  [/[本这]个?(?:周|星期|礼拜)/, (today) => ({ name: '本周', ...weekOf(today), to: today })],
  [/上个?(?:周|星期|礼拜)/, (today) => ({ name: '上周', ...weekOf(today, -1) })],
  [/上上个?(?:周|星期|礼拜)/, (today) => ({ name: '上上周', ...weekOf(today, -2) })],
  [
    /[上本这]?个?(?:周|星期|礼拜)[一二三四五六日天末]/,
    (today, _one, _two, said = '') => weekdayOf(today, said.startsWith('上'), said.slice(-1)),
  ],
  [/[本这当]个?月(?:到现在)?/, thisMonth],
  [
    new RegExp(`[上本这当]个?月的?${NUMERAL}[日号]`),
    (today, day = 0, _two, said = '') =>
      dayIn(said.startsWith('上') ? monthOf(today, -1, '上月') : monthOf(today, 0, '本月'), day),
  ],
  [/上个?月/, (today) => monthOf(today, -1, '上月')],
  [/上上个?月/, (today) => monthOf(today, -2, '上上月')],
  [/[本这]个?季度?/, (today) => ({ ...quarterOf(today, 0, '本季度'), to: today })],
  [/上个?季度?/, (today) => quarterOf(today, -1, '上季度')],
  [/今年|本年/, (today) => ({ name: '今年', from: `${today.slice(0, 4)}-01-01`, to: today })],
  [/去年/, (today) => monthOf(`${Number(today.slice(0, 4)) - 1}-01`, 0, '去年', 12)],
  [new RegExp(`(?:最?近|过去|这)${NUMERAL}天`), lastDays],
  [/(?:最?近|过去)?一周|近期|最近(?:几天)?|这几天/, (today) => lastDays(today, 7)],
  [new RegExp(`(?:最?近|过去)${NUMERAL}个?月`), (today, count = 1) => lastDays(today, count * 30)],
  [/(?:今年)?上半年/, (today) => monthOf(`${today.slice(0, 4)}-01`, 0, '上半年', 6)],
  [/(?:最?近|过去)?半个月/, (today) => lastDays(today, 15)],
  [/(?:最?近|过去|这)半年/, (today) => lastDays(today, 183)],
  [/(?:最?近|过去)?一年|全年/, (today) => lastDays(today, MOST_DAYS - 1)],
  [new RegExp(`${NUMERAL}月份?(?:${NUMERAL}[日号])?`), namedDays],
  [new RegExp(`${NUMERAL}[日号]`), lastSuchDay],
  [
    new RegExp(`去年${NUMERAL}月份?`),
    (today, month = 0) => monthOf(`${Number(today.slice(0, 4)) - 1}-${month}`, 0, `去年${month}月`),
  ],
]

export function readDays(now: Date) {
  const today = formatBusinessCalendarDay(now)
  return FORMS.map(([form, read]) =>
    readPattern(form, KNOWN, ([said, one, two]) => {
      const period = read(today, readNumber(one), readNumber(two), said)
      return period && ({ kind: 'days', period } as const)
    }),
  )
}

export function lastDays(today: string, count = 1): Period {
  const days = Math.min(Math.max(count, 1), MOST_DAYS)
  const name = days === 1 ? '今天' : `近${days}天`
  return { name, from: addDays(today, 1 - days), to: today }
}

/** The books are younger than that. */
export function ever(today: string): Period {
  return { name: '至今', from: '2000-01-01', to: today }
}

/** With the same days of the month before: a whole month beside half of one would always win. */
export function thisMonth(today: string): Period {
  const before = monthOf(today, -1, '上月同期')
  const [sameDay = before.to] = [before.from.slice(0, 8) + today.slice(8), before.to].sort()
  return { ...monthOf(today, 0, '本月'), to: today, before: { ...before, to: sameDay } }
}

function dayOf(day: string, name: string): Period {
  return { name, from: day, to: day }
}

function weekOf(today: string, weeks = 0): Omit<Period, 'name'> {
  const monday = addDays(today, 1 - (new Date(today).getUTCDay() || 7) + 7 * weeks)
  return { from: monday, to: addDays(monday, 6) }
}

/** 周六 said on a Thursday was that of last week. */
function weekdayOf(today: string, isOfLastWeek: boolean, said: string): Period | undefined {
  const place = WEEKDAYS.indexOf(said)
  const monday = weekOf(today, isOfLastWeek ? -1 : 0).from
  const first = addDays(monday, said === '末' ? 5 : place < 0 ? 6 : place)
  const from = first > today ? addDays(first, -7) : first
  const to = said === '末' ? addDays(from, 1) : from
  return { name: `${isOfLastWeek ? '上' : ''}周${said}`, from, to: to > today ? today : to }
}

function namedDays(today: string, month = 0, day?: number): Period | undefined {
  if (month < 1 || month > 12) return undefined
  const offset = month - Number(today.slice(5, 7))
  const whole = monthOf(today, offset > 0 ? offset - 12 : offset, `${month}月`)
  return day === undefined ? whole : dayIn(whole, day)
}

function lastSuchDay(today: string, day = 0): Period | undefined {
  const isOfLastMonth = day > Number(today.slice(8))
  return dayIn(monthOf(today, isOfLastMonth ? -1 : 0, ''), day)
}

/** Nothing for the 30th of February. */
function dayIn({ name, from, to }: Period, day: number): Period | undefined {
  const date = `${from.slice(0, 8)}${String(day).padStart(2, '0')}`
  return day > 0 && date <= to ? dayOf(date, `${name}${day}日`) : undefined
}

function quarterOf(today: string, offset: number, name: string): Period {
  const month = Number(today.slice(5, 7)) - 1
  return monthOf(today, offset * 3 - (month % 3), name, 3)
}

/** Or several months, from that one on. */
function monthOf(today: string, offset: number, name: string, count = 1): Period {
  const [year = 0, month = 1] = today.split('-').map(Number)
  const first = Date.UTC(year, month - 1 + offset, 1)
  const last = Date.UTC(year, month - 1 + offset + count, 0)
  return { name, from: formatBusinessCalendarDay(first), to: formatBusinessCalendarDay(last) }
}

/** Midnight in UTC is the same day in the shop's calendar. */
function addDays(day: string, days: number): string {
  return formatBusinessCalendarDay(Date.parse(day) + days * DAY_MS)
}
