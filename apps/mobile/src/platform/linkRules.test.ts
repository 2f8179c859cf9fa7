/*
 * Each address is tried with `appmarket` and `javascript` as extra schemes, so the rows also show
 * that listing `javascript` doesn't let it through. A scheme with nothing after its colon gives
 * null as well.
 */
import { expect, test } from 'vitest'
import { allowedScheme } from './linkRules'

test.each([
  ['https://example.com/a?b=c', 'https'],
  ['HTTP://example.com', 'http'],
  ['tel:13800000000', 'tel'],
  ['mailto:a@example.com', 'mailto'],
  ['appmarket://details?id=com.corvane.shop', 'appmarket'],
  ['weixin://dl/chat', null],
  ['javascript:alert(1)', null],
  ['JavaScript:alert(1)', null],
  // Browsers ignore these characters and would read "javascript:".
  ['java\nscript:alert(1)', null],
  [' javascript:alert(1)', null],
  ['\u0001javascript:alert(1)', null],
  ['/settings', null],
  ['https:', null],
  ['', null],
])('%j leaves the application as %j', (url, scheme) => {
  expect(allowedScheme(url, ['appmarket', 'javascript'])).toBe(scheme)
})
