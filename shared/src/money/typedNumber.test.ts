import { expect, it } from 'vitest'
import { readTypedNumber, readTypedWholeNumber } from './typedNumber'

it.each<[typed: string, number: number | undefined, whole: number | undefined]>([
  ['1,280', 1280, 1280],
  ['1，280。5', 1280.5, undefined],
  ['１０', 10, 10],
  ['12。5', 12.5, undefined],
  [' 007 ', 7, 7],
  ['12.', 12, undefined],
  ['.5', 0.5, undefined],
  ['72,5', 72.5, undefined],
  ['1,28', 1.28, undefined],
  ['12,000,000', 12_000_000, 12_000_000],
  ['6901234567892', undefined, undefined],
  ['６９０１２３４５', undefined, undefined],
  ...['', '.', '1,2800', '1.2.3', '12件', '¥12', '-1', '1e3', '十'].map(
    (typed): [string, undefined, undefined] => [typed, undefined, undefined],
  ),
])('"%s" is the number %s, and counted %s', (typed, number, whole) => {
  expect(readTypedNumber(typed)).toBe(number)
  expect(readTypedWholeNumber(typed)).toBe(whole)
})
