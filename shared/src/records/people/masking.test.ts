import { expect, it } from 'vitest'
import {
  formatSensitiveInventoryWithSkuCount,
  formatSensitiveValue,
  sensitivePositiveValueStyle,
} from './masking'

it.each([
  [{ kind: 'currency', allowed: true, value: 12345.5 }, '¥12,345.5'],
  [{ kind: 'percent', allowed: true, value: 12.345 }, '12.35%'],
  [{ kind: 'currency', allowed: true, value: '' }, ''],
  [{ kind: 'currency', allowed: false, value: 12 }, '¥**'],
  [{ kind: 'currency', allowed: false, value: 12, mask: '****' }, '****'],
  [{ kind: 'percent', allowed: false, value: 12 }, '**%'],
  [{ kind: 'phone', allowed: false, value: '13812345678' }, '138****5678'],
  [{ kind: 'phone', allowed: false, value: '1234567' }, '****'],
  [{ allowed: false, value: '秘密' }, '****'],
] as const)('%o reads %s', (value, text) => {
  expect(formatSensitiveValue(value)).toBe(text)
})

it('stock stays hidden with its colour, the number of variants does not', () => {
  expect(formatSensitiveInventoryWithSkuCount(12, 3, false)).toBe('****/3')
  expect(formatSensitiveInventoryWithSkuCount(undefined, 0, true)).toBe('0/1')
  expect(sensitivePositiveValueStyle(false, 3, 'green')).toBeUndefined()
  expect(sensitivePositiveValueStyle(true, 3, 'green')).toBe('green')
})
