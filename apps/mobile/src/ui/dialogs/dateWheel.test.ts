import { expect, test } from 'vitest'
import { formatDate } from '../dates'
import { type DatePart, turnDateWheel } from './dateWheel'

const latestDay = new Date(2024, 2, 15)

test.each<[Date, DatePart, number, string]>([
  [new Date(2024, 0, 31), 'month', 2, '2024-02-29'],
  [new Date(2024, 1, 29), 'year', 2023, '2023-02-28'],
  [new Date(2024, 2, 1), 'day', 20, '2024-03-15'],
  [new Date(2023, 11, 25), 'year', 2024, '2024-03-15'],
])('%s turned to %s %d is a real day, and none after the latest one', (from, part, value, day) => {
  expect(formatDate(turnDateWheel(from, part, value, latestDay))).toBe(day)
})
