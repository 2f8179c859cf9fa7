/*
 * Checks that greetings and closing words are cut from an order, while shop names and whatever may
 * concern goods or money stay.
 */
import { expect, it } from 'vitest'
import { withoutSmallTalk } from './smallTalk'

const names = ['老板娘服饰', '好的制衣', 'OK女装']

it.each([
  ['嗯，老板，帮我记一下26011两件，微信，没了，谢谢老板', '26011两件，微信'],
  ['26011两件，周六来拿，备注一下，就这些', '26011两件，周六来拿，备注一下'],
  ['你好，老板娘服饰拿26011两件', '老板娘服饰拿26011两件'],
  ['26011两件，备注周六来拿，就这些，行了', '26011两件，备注周六来拿'],
  ['OK女装送来26011两件，好了', 'OK女装送来26011两件'],
])('takes off what is said around it: %s', (said, rest) => {
  expect(withoutSmallTalk(said, names, 'listed')).toBe(rest)
})

it.each([
  '林老板拿26011两件',
  '来个单肩包',
  '记下账，王霞',
  '26011黑色M，就这两件',
  '黑色M两件，L一件没有',
  'M八件，别的没有',
  '一共三百行了',
  '备注别弄错',
  '备注一下，别弄错',
  '不要三件，就这两件',
  '记个单肩包',
])('leaves what may be about goods or money: %s', (said) => {
  expect(withoutSmallTalk(said, names, 'listed')).toBe(said)
})

it('takes no time for texts that somebody made up to hold up the server', () => {
  // The x at the end keeps the closing pattern from matching, so a pattern that backtracks without
  // bound would run past the test's time limit.
  const made = ['麻烦你', '谢谢', '，', '嗯，', '帮我'].map((words) => words.repeat(30))
  for (const text of made) expect(withoutSmallTalk(`${text}x`, names, 'nothing')).toMatch(/x$/)
})
