/*
 * Measures one step that succeeds and one that rejects, then reads the run log to see that each
 * start is paired with its own end.
 */
import { expect, it } from 'vitest'
import { LogCollector } from './logCollector'
import { measureSessionDiagnostic } from './sessionDiagnostics'

it('a step keeps its result and its failure, and both are in the run log under one operation', async () => {
  LogCollector.init()
  const failure = new Error('locked')
  const name = 'session.reset.database'
  // The recorder writes its own processId after the caller's fields, so the forged one is
  // overwritten.
  expect(await measureSessionDiagnostic(name, { processId: 'forged' }, async () => 5)).toBe(5)
  const failing = measureSessionDiagnostic(name, {}, () => Promise.reject(failure))
  await expect(failing).rejects.toBe(failure)

  const { text } = await LogCollector.exportAsText()
  // The operation count lives in the module, so the numbers 1 and 2 hold only while nothing is
  // measured before this.
  const steps = [...text.matchAll(/database\.(\w+) .*"operationId":"[^"]*:(\d+)"/g)]
  expect(steps.map(([, step, operation]) => `${operation} ${step}`)).toEqual([
    '1 started',
    '1 finished',
    '2 started',
    '2 failed',
  ])
  expect(text).toContain('"error":"locked"')
  expect(text).not.toContain('forged')
})
