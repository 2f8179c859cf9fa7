/*
 * Checks that spoken days are read against a fixed now, and that impossible dates and other words
 * give nothing.
 */
import { expect, it } from 'vitest'
import { formatDate } from '../../ui/dates'
import { readSpokenDay } from './documentDay'

/**
 * Months count from 0, so this is 15 January: "20号" would lie ahead and falls back to December.
 */
const NOW = new Date(2026, 0, 15, 10)

it.each([
  ['今天', '2026-01-15'],
  ['昨天', '2026-01-14'],
  ['十号', '2026-01-10'],
  ['20号', '2025-12-20'],
  ['十二月二十日', '2025-12-20'],
  ['1月3日', '2026-01-03'],
  ['2025-11-30', '2025-11-30'],
  ['2025年2月30日', undefined],
  ['加急', undefined],
])('takes %s for %s', (text, expected) => {
  const day = readSpokenDay(text, NOW)
  expect(day && formatDate(day)).toBe(expected)
})
