/*
 * Pins how orders fall into business days that begin at 16:00 UTC, and which of them a range lets
 * in.
 */
import { expect, it } from 'vitest'
import { calculateSalesTrend } from './trend'

const order = (billDate: string, amount: number) => ({
  billDate,
  totalAmount: amount,
  finalAmount: amount,
})

it('the trend follows the business day, with both bounds inclusive', () => {
  const orders = [
    order('2024-03-06T15:59:59.999Z', 0.1),
    order('2024-03-05T16:00:00.000Z', 0.2),
    order('2024-03-05T15:59:59.999Z', 5),
    order('2024-03-06T16:00:00.000Z', 7),
    order('no date', 9),
  ]
  const range = { startDate: '2024-03-05T15:59:59.999Z', endDate: '2024-03-06T15:59:59.999Z' }
  // The comparison is exact, so 0.1 + 0.2 must come out as 0.3 without the usual floating-point
  // remainder.
  const bucket = { orderCount: 2, totalAmount: 0.3, finalAmount: 0.3 }
  expect(calculateSalesTrend(orders, range)).toEqual([
    { date: '2024-03-05', orderCount: 1, totalAmount: 5, finalAmount: 5 },
    { date: '2024-03-06', ...bucket },
  ])
  // Without bounds only the unreadable date drops out: 0.1 + 0.2 + 5 + 7 = 12.3.
  expect(calculateSalesTrend(orders, { groupBy: 'month' })).toEqual([
    { date: '2024-03', orderCount: 4, totalAmount: 12.3, finalAmount: 12.3 },
  ])
})
