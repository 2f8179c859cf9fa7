/** The days that a question is about, in the shop's calendar. */

import { DAY_MS, formatBusinessCalendarDay } from '@corvane/shared/catalog'
import { rememberByText } from '@corvane/shared/recognition'
import { readNumber } from '../words/spokenNumbers'
import { KNOWN, readPattern } from '../words/tokens'

export interface Period {
  readonly name: string
  /** Like "2026-12-23", both included. */
  readonly from: string
  readonly to: string
  /** The same days of the time before, to compare with. */
  readonly before?: Period
  /** What it was found in: 上个月, of "上个月15号". */
  readonly whole?: Period
}

/** Of days that come again and again: each month has a 15th. */
export type IsMeant = (day: string) => boolean

const MOST_DAYS = 366
const NUMERAL = '(\\d{1,3}|[一二两三四五六七八九十]{1,3})'
const WEEKDAYS = ['日天末', '一', '二', '三', '四', '五', '六末']

/** Each by the form in which it is said, with the number that was. */
const FORMS: readonly (readonly [RegExp, (today: string, by?: number) => Period | undefined])[] = [
  // None that were asked about before. "这周六", said on a Monday, was two days ago.
  [/现在|目前|[本这]个?(?=周.|星期.|礼拜.)/, () => undefined],
  [/今[天日](?:到现在)?|当天/, (today) => dayOf(today, '今天')],
  [/昨[天日]/, (today) => dayOf(addDays(today, -1), '昨天')],
  [/前[天日]/, (today) => dayOf(addDays(today, -2), '前天')],
  [/大前[天日]/, (today) => dayOf(addDays(today, -3), '大前天')],
  [/[本这]个?(?:周|星期|礼拜)/, (today) => ({ name: '本周', ...weekOf(today) })],
  [/上个?(?:周|星期|礼拜)/, (today) => ({ name: '上周', ...weekOf(today, -1) })],
  [/上上个?(?:周|星期|礼拜)/, (today) => ({ name: '上上周', ...weekOf(today, -2) })],
  [/[本这当]个?月(?:到现在)?/, thisMonth],
  [/上个?月/, (today) => monthOf(today, -1, '上月')],
  [/上上个?月/, (today) => monthOf(today, -2, '上上月')],
  [/[本这]个?季度?/, (today) => quarterOf(today, 0, '本季度')],
  [/上个?季度?/, (today) => quarterOf(today, -1, '上季度')],
  [/今年|本年/, (today) => monthOf(`${today.slice(0, 4)}-01`, 0, '今年', 12)],
  [/去年/, (today) => monthOf(`${Number(today.slice(0, 4)) - 1}-01`, 0, '去年', 12)],
  [new RegExp(`(?:最?近|过去|这)${NUMERAL}天`), lastDays],
  [/(?:最?近|过去)?一周|近期|最近(?:几天)?|这几天/, (today) => lastDays(today, 7)],
  [new RegExp(`(?:最?近|过去)${NUMERAL}个?月`), (today, count = 1) => lastDays(today, count * 30)],
  [/(?:最?近|过去)?半个月/, (today) => lastDays(today, 15)],
  [/(?:最?近|过去|这)半年/, (today) => lastDays(today, 183)],
  [/(?:最?近|过去)?一年|全年/, (today) => lastDays(today, MOST_DAYS - 1)],
]

/** Behind 上周, 三 will do. */
const PARTS: readonly (readonly [RegExp, (number: number, said: string) => IsMeant])[] = [
  [/[上下]半年/, (_, said) => (day) => monthIn(day) > 6 === said.startsWith('下')],
  [new RegExp(`${NUMERAL}月份?`), (month) => (day) => monthIn(day) === month],
  [new RegExp(`${NUMERAL}[日号]`), (date) => (day) => Number(day.slice(8)) === date],
  [
    /(?:周|星期|礼拜|(?<=周|星期|礼拜))[一二三四五六日天末]/,
    (_, said) => (day) => WEEKDAYS[new Date(day).getUTCDay()]?.includes(said.slice(-1)) ?? false,
  ],
]

export function readDays(now: Date) {
  const today = formatBusinessCalendarDay(now)
  return [
    ...FORMS.map(([form, read]) =>
      readPattern(form, KNOWN, ([, count]) => {
        return { kind: 'days', period: read(today, readNumber(count)) } as const
      }),
    ),
    ...PARTS.map(([form, choose]) =>
      readPattern(form, KNOWN, ([said, number]) => {
        const isMeant = choose(readNumber(number) ?? 0, said)
        if (findDays(said, isMeant, today).from) return { kind: 'days', isMeant } as const
      }),
    ),
  ]
}

/** The 15th of a month that was asked about, also where it was another day of that month. A year has many: the last. */
export function findDays(said: string, isMeant: IsMeant, today: string, asked?: Period): Period {
  const days = asked ? daysOf(asked) : daysAround(today)
  const meant = days.filter(isMeant)
  const starts = meant.filter((day) => !isMeant(addDays(day, -1)))
  const from = starts.filter((day) => asked || day <= today).at(-1) ?? ''
  const to = meant.find((day) => day >= from && !isMeant(addDays(day, 1))) ?? ''
  // Whoever says 10月 means all of it, also after 近90天.
  const isPart = starts.length === 1 && to !== '' && meant.length < days.length
  if (asked && !isPart) return findDays(said, isMeant, today, asked.whole)
  const isDate = !asked?.name.includes('月') && /[^周期拜][日号]$/.test(said)
  const name = isDate ? `${monthIn(from)}月${Number(from.slice(8))}号` : (asked?.name ?? '') + said
  return { name, from, to, ...(asked && { whole: asked }) }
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
  return { ...monthOf(today, 0, '本月'), before: { ...before, to: sameDay } }
}

function dayOf(day: string, name: string): Period {
  return { name, from: day, to: day }
}

function weekOf(today: string, weeks = 0): Omit<Period, 'name'> {
  const monday = addDays(today, 1 - (new Date(today).getUTCDay() || 7) + 7 * weeks)
  return { from: monday, to: addDays(monday, 6) }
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

function monthIn(day: string): number {
  return Number(day.slice(5, 7))
}

/** Each question would name the same hundreds. */
const daysAround = rememberByText((today) =>
  daysOf({ from: addDays(today, -MOST_DAYS), to: addDays(today, MOST_DAYS) }),
)

function daysOf({ from, to }: Omit<Period, 'name'>): readonly string[] {
  const count = (Date.parse(to) - Date.parse(from)) / DAY_MS + 1
  return Array.from({ length: count }, (_, by) => addDays(from, by))
}

/** Midnight in UTC is the same day in the shop's calendar. */
function addDays(day: string, days: number): string {
  return formatBusinessCalendarDay(Date.parse(day) + days * DAY_MS)
}
