import { expect, it } from 'vitest'
import { openTestScreen } from '../../platform/testScreen'
import { formatDate } from '../dates'
import { useDateTurns } from './useDateTurns'

it('reaches the day that all columns show, when 确定 stops several at once', async () => {
  const days: string[] = []
  const { until } = openTestScreen(() =>
    useDateTurns({
      value: new Date(2023, 11, 25),
      latestDay: new Date(2024, 2, 15),
      onChange: (day) => days.push(formatDate(day)),
    }),
  )
  const turn = await until(() => true)
  turn('year', 2024)
  turn('month', 2)
  turn('day', 26)
  expect(days.at(-1)).toBe('2024-02-26')
})
