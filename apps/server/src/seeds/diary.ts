/** Three months of trade, one thing after the other: nobody sells what isn't there yet. */

import { DAY_MS, formatBusinessCalendarDay, startOfBusinessDay } from '@corvane/shared/catalog'
import type { Business, Product, Shop } from './business'
import { openCounter } from './counter'
import type { Partner } from './money'
import { type Bill, collectDebts, openDebts, payBill, payDebts } from './office'
import { openStockroom } from './stockroom'

/**
 * Today is one of them, so days run from 0 to 91.
 */
const DAYS = 92
const MINUTE = 60_000

export interface Arrival {
  readonly at: number
  readonly supplier: Partner
}

/**
 * Something to be done at a certain time. The time is handed to keep when its turn comes, so the
 * rows carry that moment and not the clock's.
 */
interface Appointment {
  readonly at: number
  readonly keep: (at: number) => void
}

/** When the day began on which the business opened its books. */
export function firstDayBefore(now: number): number {
  // Goes through the calendar day to reach the start of the business day, whatever the server's
  // own time zone. From there it is 91 days back, not 92, because today counts.
  const today = startOfBusinessDay(formatBusinessCalendarDay(now))
  return today.getTime() - (DAYS - 1) * DAY_MS
}

export function openingTime(firstDay: number): number {
  return timeOn(firstDay, 8)
}

/** Each supplier comes every three weeks. */
export function planArrivals(
  suppliers: readonly Partner[],
  { firstDay, now }: Period,
): readonly Arrival[] {
  // The place in the list sets suppliers apart by a day: the first comes on days 1, 22, 43, 64 and
  // 85, the second a day later each time. Five rounds cover the 92 days, and visits that aren't
  // due yet are dropped.
  return suppliers
    .flatMap((supplier, place) =>
      Array.from({ length: Math.ceil(DAYS / 21) }, (_, round) => ({
        at: timeOn(firstDay + (1 + place + round * 21) * DAY_MS, 8.5),
        supplier,
      })),
    )
    .filter(({ at }) => at < now)
}

export interface Period {
  readonly firstDay: number
  readonly now: number
}

export interface Season extends Period {
  readonly arrivals: readonly (Arrival & { readonly brought: readonly Product[] })[]
}

/**
 * Plans all appointments first, then keeps them in order of time. Stock, debts and the unpaid
 * lists therefore stand at each moment as the earlier appointments left them.
 */
export function trade(business: Business, { firstDay, now, arrivals }: Season): void {
  const { random, main, branch, suppliers } = business
  const counter = openCounter(business)
  const stockroom = openStockroom(business)
  // Opening stock and old debts are written before the loop, at eight o'clock, ahead of any
  // appointment.
  stockroom.open(openingTime(firstDay))
  openDebts(business, openingTime(firstDay))

  const deliveries = arrivals.map(({ at, supplier, brought }) => ({
    at,
    keep: () => stockroom.receive(supplier, brought, at),
  }))
  // How many customers come, when they come and the small bills are drawn here, for all days at
  // once. What a customer buys is drawn only in the loop, since it depends on the stock of that
  // moment.
  const days = Array.from({ length: DAYS }, (_, day) => [
    ...sales(main, day, 13),
    ...sales(branch, day, 8),
    ...weekly(day),
    ...monthly(day),
  ])
  const appointments: readonly Appointment[] = [...deliveries, ...days.flat()]
  // Sorting is stable, so appointments at the same minute keep the order of the list, with
  // deliveries in front.
  for (const { at, keep } of [...appointments].sort((a, b) => a.at - b.at)) {
    // On the last day, whatever lies at or after now is left undone, so no document has a date in
    // the future.
    if (at < now) keep(at)
  }

  /** More on the two last days of the week. */
  function sales(shop: Shop, day: number, usual: number): readonly Appointment[] {
    // For a usual 13 this gives 9 to 17 customers, and 15 to 23 on days 5 and 6 of each week,
    // counted from the first day.
    const customers = random.between(usual - 4, usual + 4) + (day % 7 > 4 ? 6 : 0)
    // Customers arrive at any moment between 10:00 and 21:00, in no order; the sort in trade puts
    // them in line.
    const served = Array.from({ length: customers }, () => ({
      at: on(day, 10 + random.next() * 11),
      keep: (at: number) => counter.serve(shop, at),
    }))
    const hasReturn = random.happens(0.4)
    const back = { at: on(day, 20.5), keep: (at: number) => counter.takeBack(shop, at) }
    return hasReturn ? [...served, back] : served
  }

  function weekly(day: number): readonly Appointment[] {
    // The function is handed over as it is and gets the time as its argument, so it can't depend
    // on being called on the stockroom.
    if (day % 7 === 2) return [{ at: on(day, 9), keep: stockroom.refillBranch }]
    if (day % 7 !== 5) return []
    // Drawn in tenths, which gives 30 to 150 with one decimal: 755 becomes 75.5.
    const bill = { ...random.pick(SMALL_BILLS), amount: random.between(300, 1500) / 10 }
    // The unpaid maps are looked up when the appointment is kept, so that day's sales until then
    // are included.
    return [
      { at: on(day, 17), keep: (at) => collectDebts(business, counter.unpaid, at) },
      { at: on(day, 18), keep: (at) => payDebts(business, stockroom.unpaid, at) },
      { at: on(day, 18.5), keep: (at) => payBill(business, main, bill, at) },
    ]
  }

  function monthly(day: number): readonly Appointment[] {
    const shops = [main, branch]
    // Days 3, 33 and 63. Both shops pay the full list of bills, each under its own entry.
    if (day % 30 === 3) {
      return shops.flatMap((shop) =>
        MONTHLY_BILLS.map((bill) => ({
          at: on(day, 11),
          keep: (at: number) => payBill(business, shop, bill, at),
        })),
      )
    }
    // Stocktaking comes on days 20, 50 and 80 at 21:30, after the last customer, so no sale falls
    // between the count and the books.
    if (day % 30 === 20) {
      return shops.map((shop) => ({
        at: on(day, 21.5),
        keep: (at: number) => stockroom.count(shop, at),
      }))
    }
    // Days 10, 25, 40 and so on. These never meet the two cases above, so returning early there
    // skips nothing.
    if (day % 15 !== 10) return []
    const supplier = random.pick(suppliers)
    return [{ at: on(day, 9.5), keep: (at) => stockroom.returnFaulty(supplier, at) }]
  }

  function on(day: number, hour: number): number {
    return timeOn(firstDay + day * DAY_MS, hour)
  }
}

const MONTHLY_BILLS: readonly Bill[] = [
  { type: 'rent', amount: 6800, payee: '房东', description: '店铺租金' },
  { type: 'utilities', amount: 486.5, payee: '物业', description: '水电费' },
  { type: 'salary', amount: 4500, payee: '店员', description: '工资' },
]

const SMALL_BILLS: readonly Omit<Bill, 'amount'>[] = [
  { type: 'office', payee: '文具店', description: '吊牌和购物袋' },
  { type: 'transportation', payee: '货运部', description: '拿货运费' },
  { type: 'marketing', payee: '广告店', description: '橱窗海报' },
]

/**
 * Takes hours with fractions: 8.5 is 510 minutes after the day began. Random hours rarely give
 * whole milliseconds, so the rest is cut off.
 */
function timeOn(day: number, hour: number): number {
  return day + Math.floor(hour * 60 * MINUTE)
}
