/*
 * Names that are empty, begin with a dot or hold either slash are refused; others come back
 * unchanged.
 */
import { expect, test } from 'vitest'
import { requireFileName } from './fileRules'

test.each(['', '.', '..', '../session.db', 'a/b.png', 'a\\b.png', '.draft'])(
  '%j is no plain file name',
  (name) => expect(() => requireFileName(name)).toThrow('Not a plain file name'),
)

test('Chinese names and dots inside are fine', () => {
  expect(requireFileName('销售单 12.5%.png')).toBe('销售单 12.5%.png')
})
