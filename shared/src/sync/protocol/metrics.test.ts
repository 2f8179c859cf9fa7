/*
 * Pins the limits at which a run raises alerts and the way closing figures merge with earlier
 * ones. Each alert case lays its figures over one successful run that has no duration or counts of
 * its own.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { checkSyncAlerts, createSyncMetrics, finalizeSyncMetrics } from './metrics'

afterEach(() => {
  vi.useRealTimers()
})

const run = { ...createSyncMetrics('pull', 'T1'), traceId: 'sync-1', success: true }

// The first row sits exactly on the limits and stays quiet. Fifty errors without a record count
// raise nothing either, because no rate can be formed.
it.each([
  [{ durationMs: 30_000, recordCount: 100, errorCount: 10, conflictCount: 10 }, []],
  [{ errorCount: 50 }, []],
  [{ durationMs: 30_001 }, ['Sync slow (30001ms): sync-1']],
  [{ recordCount: 100, errorCount: 11 }, ['High error rate (11/100): sync-1']],
  [{ conflictCount: 11 }, ['Many conflicts (11): sync-1']],
  [{ success: false, durationMs: 40_000 }, ['Sync failed: sync-1', 'Sync slow (40000ms): sync-1']],
])('a run with %o raises %j', (figures, messages) => {
  const alerts = checkSyncAlerts({ ...run, ...figures })
  expect(alerts.map((alert) => alert.message)).toEqual(messages)
})

it('a finished run keeps the figures that its end does not give', () => {
  vi.useFakeTimers({ now: 1000 })
  const started = { ...createSyncMetrics('push', 'T1', 'S1'), recordCount: 7, errorCount: 1 }
  vi.setSystemTime(1250)
  expect(finalizeSyncMetrics(started, { success: true, errorCount: 0 })).toMatchObject({
    operation: 'push',
    shopId: 'S1',
    startTime: 1000,
    endTime: 1250,
    durationMs: 250,
    recordCount: 7,
    errorCount: 0,
  })
  // The start time 1000 is "rs" in base 36 (27 × 36 + 28).
  expect(started.traceId).toMatch(/^sync-rs-[0-9a-z]{1,8}$/)
})
