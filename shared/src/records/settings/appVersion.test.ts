import { expect, it } from 'vitest'
import { compareAppVersions, isAppVersionAtLeast } from './appVersion'

it.each([
  ['1.10', '1.9', 1],
  ['1.0', '1', 0],
  [' 1.2 ', '1.2.1', -1],
  ['02.1', '2.1.0', 0],
  ['1.2.3.4', '1', undefined],
  ['1..2', '1', undefined],
  ['v1', '1', undefined],
  ['', '1', undefined],
])('version %s against %s is %s', (first, second, order) => {
  expect(compareAppVersions(first, second)).toBe(order)
})

it('a broken policy blocks nobody, a broken installation is not trusted', () => {
  expect(isAppVersionAtLeast('1.0', 'latest')).toBe(true)
  expect(isAppVersionAtLeast('dev', '1.0')).toBe(false)
  expect(isAppVersionAtLeast('dev', '')).toBe(true)
})
