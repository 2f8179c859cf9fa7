import { expect, it } from 'vitest'
import { calculatePasswordStrength } from './passwordStrength'
import { beginCountdown, countdownLabel, IDLE_COUNTDOWN, tickCountdown } from './smsCountdown'

it('another code can be asked for after exactly the named seconds', () => {
  const labels = [countdownLabel(IDLE_COUNTDOWN)]
  for (let now = beginCountdown(3); ; now = tickCountdown(now)) {
    labels.push(countdownLabel(now))
    if (now.phase !== 'countingDown') break
  }
  expect(labels).toEqual(['获取验证码', '3s', '2s', '1s', '重新获取'])
  expect(tickCountdown(beginCountdown(0)).phase).toBe('cooldown')
})

it.each([
  ['aB1!xyz', 'weak'],
  ['abcdefg1', 'weak'],
  ['abcdefghijkl', 'weak'],
  ['Abcdefg1', 'medium'],
  ['Abcdefg1!', 'strong'],
  ['Abcdefghijk1', 'strong'],
])('%s is %s', (password, strength) => {
  expect(calculatePasswordStrength(password)).toBe(strength)
})
