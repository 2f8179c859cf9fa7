/*
 * Checks that a run's failure is passed on to the caller and still leaves its report, counts
 * included, in the exported log.
 */
import { expect, it } from 'vitest'
import { LogCollector } from '../../log/logCollector'
import { reportRun } from './runReport'

it('finds a failed run with many conflicts in the run log, and fails as the run did', async () => {
  LogCollector.init()
  const run = { reason: 'manual', tenantId: 'T1', shopId: 'S1' } as const
  // The counts are written into the object handed in, so what was set before the error is still
  // reported: 40 records, 11 conflicts.
  const failing = reportRun(run, async (counts) => {
    counts.recordCount = 40
    counts.conflictCount = 11
    throw new Error('the line went dead')
  })
  await expect(failing).rejects.toThrow('the line went dead')
  const { text } = await LogCollector.exportAsText()
  expect(text).toMatch(
    /INFO \[SyncPerf\] \[SYNC-PERF\] sync .*"recordCount":40.*the line went dead/,
  )
  expect(text).toMatch(/ERROR \[SyncPerf\] Sync failed: sync-/)
  expect(text).toMatch(/WARN \[SyncPerf\] Many conflicts \(11\): sync-/)
})
