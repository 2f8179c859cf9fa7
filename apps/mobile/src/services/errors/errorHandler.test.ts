/*
 * Checks which failures reach the user, with the alert replaced by a list whose entries the test
 * reads and closes by hand.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ErrorHandler } from './errorHandler'

const screen = vi.hoisted(() => ({ alerts: [] as { message: string; close(): void }[] }))

vi.mock('../../platform/alert', () => ({
  showAlert: ({ message }: { message: string }) =>
    new Promise<void>((close) => screen.alerts.push({ message, close })),
}))

beforeEach(() => {
  screen.alerts.length = 0
})

test('the same failure is told once until it has been read', async () => {
  const fail = (message: string) =>
    ErrorHandler.presentSceneError(new Error(message), '保存失败', '请稍后重试')
  fail('库存不足')
  fail('库存不足')
  fail('已经作废')
  expect(screen.alerts.map(({ message }) => message)).toEqual(['库存不足', '已经作废'])

  // Closing settles the alert's promise, but the handler forgets the message in a then callback,
  // so one microtask must pass before the same failure can be told again.
  screen.alerts[0]?.close()
  await Promise.resolve()
  fail('库存不足')
  expect(screen.alerts).toHaveLength(3)
})

test('a request that was given up and a silent failure disturb nobody', () => {
  ErrorHandler.handle(Object.assign(new Error('canceled'), { code: 'ERR_CANCELED' }))
  ErrorHandler.handleSilent(new Error('打印机离线'), 'Reconnect')
  expect(screen.alerts).toEqual([])
})
