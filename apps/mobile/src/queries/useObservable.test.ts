/*
 * Runs the hook on a stream that fails at once and expects the initial value kept, the thrown
 * string wrapped in an Error, and a line in the exported log.
 */
import { throwError } from 'rxjs'
import { expect, it } from 'vitest'
import { LogCollector } from '../log/logCollector'
import { openTestScreen } from '../platform/testScreen'
import { useObservable } from './useObservable'

it('tells the screen and the run log of a read that failed', async () => {
  LogCollector.init()
  const screen = openTestScreen(() => useObservable(() => throwError(() => 'disk'), [], 0))
  const { value, error } = await screen.until((observed) => observed.error !== undefined)
  expect([value, error]).toEqual([0, new Error('disk')])
  expect((await LogCollector.exportAsText()).text).toMatch(/ERROR \[LocalData\] .*disk/)
})
