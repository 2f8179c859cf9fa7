import { formatBusinessCalendarDay } from '../../catalog/businessDates'
import { safeAdd } from '../../money/cents'

/** A date-only text is midnight UTC: eight in the morning of that business day. */
export type Instant = Date | string | number

export type TrendGrouping = 'day' | 'month' | 'year'

export interface TrendOrder {
  readonly billDate: Instant
  readonly totalAmount: number
  readonly finalAmount: number
}

/** Both bounds are inclusive instants: a whole last day ends with its last millisecond. */
export interface TrendOptions {
  readonly startDate?: Instant | undefined
  readonly endDate?: Instant | undefined
  readonly groupBy?: TrendGrouping | '' | undefined
}

export interface TrendBucket {
  readonly date: string
  readonly orderCount: number
  readonly totalAmount: number
  readonly finalAmount: number
}

/** Orders and their amounts for each day, or longer period, of the business calendar; oldest first. */
export function calculateSalesTrend(
  orders: readonly TrendOrder[],
  { startDate, endDate, groupBy }: TrendOptions = {},
): readonly TrendBucket[] {
  const start = startDate === undefined ? Number.NEGATIVE_INFINITY : timeOf(startDate)
  const end = endDate === undefined ? Number.POSITIVE_INFINITY : timeOf(endDate)
  const buckets = new Map<string, TrendBucket>()
  for (const order of orders) {
    const time = timeOf(order.billDate)
    if (Number.isNaN(time) || time < start || time > end) continue
    const date = businessTrendGroupKey(order.billDate, groupBy || 'day')
    const bucket = buckets.get(date)
    buckets.set(date, {
      date,
      orderCount: (bucket?.orderCount ?? 0) + 1,
      totalAmount: safeAdd(bucket?.totalAmount ?? 0, order.totalAmount),
      finalAmount: safeAdd(bucket?.finalAmount ?? 0, order.finalAmount),
    })
  }
  return [...buckets.values()].sort((a, b) => a.date.localeCompare(b.date))
}

/** "2024-03-05", "2024-03" or "2024". */
export function businessTrendGroupKey(billDate: Instant, grouping: TrendGrouping): string {
  const day = formatBusinessCalendarDay(timeOf(billDate))
  return day.slice(0, KEY_LENGTHS[grouping])
}

const KEY_LENGTHS: Readonly<Record<TrendGrouping, number>> = { day: 10, month: 7, year: 4 }

function timeOf(instant: Instant): number {
  return new Date(instant).getTime()
}
