import { expect, test } from 'vitest'
import { formatDate } from '../dates'
import { type DateTurns, turnDateWheel } from './dateWheel'

const latestDay = new Date(2024, 2, 15)

test.each<[Date, DateTurns, string]>([
  [new Date(2024, 0, 31), { month: 2 }, '2024-02-29'],
  [new Date(2024, 1, 29), { year: 2023 }, '2023-02-28'],
  [new Date(2024, 2, 1), { day: 20 }, '2024-03-15'],
  [new Date(2023, 11, 25), { year: 2024 }, '2024-03-15'],
])('%s turned to %j is a real day, and none after the latest one', (from, turns, day) => {
  expect(formatDate(turnDateWheel(from, turns, latestDay))).toBe(day)
})
