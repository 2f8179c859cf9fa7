/*
 * Asks whole questions through readQuestion at a fixed moment and compares the first and last day
 * of the period found, so results don't depend on the day of the run.
 */
import { expect, it } from 'vitest'
import { NO_WORDS } from '../words/words'
import { readQuestion } from './question'

function readPeriod(question: string, now: Date) {
  const asked = readQuestion([question], NO_WORDS, now)
  return typeof asked === 'string' ? asked : asked.period
}

// A Thursday.
const NOW = new Date('2026-12-24T12:00:00+08:00')

// Days yet to come give way to earlier ones: on Thursday the 24th, 周六 is the 19th and 28号 falls in
// November. 最近两个月 counts 60 days with today, hence 26 October.
it.each([
  ['上周卖了多少', '2026-12-14', '2026-12-20'],
  ['上上个星期卖了多少', '2026-12-07', '2026-12-13'],
  ['上上个月卖了多少', '2026-10-01', '2026-10-31'],
  ['大前天卖了多少', '2026-12-21', '2026-12-21'],
  ['去年卖了多少', '2025-01-01', '2025-12-31'],
  ['十一月卖了多少', '2026-11-01', '2026-11-30'],
  ['12月20号卖了多少', '2026-12-20', '2026-12-20'],
  ['上周六卖了多少', '2026-12-19', '2026-12-19'],
  ['周六卖了多少', '2026-12-19', '2026-12-19'],
  ['周三卖了多少', '2026-12-23', '2026-12-23'],
  ['上周末卖了多少', '2026-12-19', '2026-12-20'],
  ['本周卖了多少', '2026-12-21', '2026-12-24'],
  ['这个季度卖了多少', '2026-10-01', '2026-12-24'],
  ['上季度卖了多少', '2026-07-01', '2026-09-30'],
  ['28号卖了多少', '2026-11-28', '2026-11-28'],
  ['最近两个月卖了多少', '2026-10-26', '2026-12-24'],
])('%s is about %s to %s', (question, from, to) => {
  // A question answered with text instead of a period fails here, as a string has no from or to.
  expect(readPeriod(question, NOW)).toMatchObject({ from, to })
})

it('a month that has yet to come is that of last year', () => {
  expect(readPeriod('12月', new Date('2026-03-31T12:00:00+08:00'))).toMatchObject({
    from: '2025-12-01',
  })
})
