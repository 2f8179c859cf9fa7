/** Says in the run log how a synchronisation went, and when somebody should look at it. */

import {
  checkSyncAlerts,
  createSyncMetrics,
  finalizeSyncMetrics,
  type SyncPullReason,
} from '@corvane/shared/sync'
import { createLogger } from '../../log/logger'

/** What a run has moved and met so far. */
export interface SyncCounts {
  recordCount: number
  conflictCount: number
  /** Conflicts that could not be settled. */
  errorCount: number
}

export interface ReportedRun {
  readonly reason: SyncPullReason
  readonly tenantId: string
  readonly shopId: string | undefined
}

const log = createLogger('SyncPerf')

export async function reportRun(
  { reason, tenantId, shopId }: ReportedRun,
  synchronize: (counts: SyncCounts) => Promise<void>,
): Promise<void> {
  const started = createSyncMetrics(reason, tenantId, shopId)
  const counts: SyncCounts = { recordCount: 0, conflictCount: 0, errorCount: 0 }
  const report = (outcome: { readonly success: boolean; readonly error?: unknown }) => {
    const metrics = finalizeSyncMetrics(started, { ...counts, ...outcome })
    log.info('[SYNC-PERF] sync', metrics)
    for (const { condition, message } of checkSyncAlerts(metrics)) {
      log[condition.level === 'error' ? 'error' : 'warn'](message)
    }
  }
  try {
    await synchronize(counts)
  } catch (error) {
    report({ success: false, error })
    throw error
  }
  report({ success: true })
}
