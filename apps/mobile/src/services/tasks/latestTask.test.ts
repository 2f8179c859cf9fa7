import { expect, test } from 'vitest'
import { createLatestTask } from './latestTask'

test('only the newest load delivers, and none once its screen is closed', () => {
  const { task, open, close } = createLatestTask()
  const first = task.begin()
  const second = task.begin()
  expect([first, second].map(task.isCurrent)).toEqual([false, true])
  task.cancel()
  expect(task.isCurrent(second)).toBe(false)

  const last = task.begin()
  close()
  expect([last, task.begin()].map(task.isCurrent)).toEqual([false, false])
  open()
  expect(task.isCurrent(last)).toBe(false)
  expect(task.isCurrent(task.begin())).toBe(true)
})
