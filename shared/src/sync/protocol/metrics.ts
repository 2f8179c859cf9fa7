/** How long a synchronisation took, what it moved, and when somebody should look at it. */

import { generateId } from '../../catalog/codes/ids'

export interface SyncFigures {
  readonly recordCount?: number | undefined
  readonly errorCount?: number | undefined
  readonly conflictCount?: number | undefined
  readonly tableBreakdown?: Readonly<Record<string, unknown>> | undefined
  readonly error?: unknown
}

/**
 * A run from createSyncMetrics has no endTime, durationMs or success until finalizeSyncMetrics
 * adds them, so checks must cope with their absence.
 */
export interface SyncMetrics extends SyncFigures {
  readonly traceId: string
  readonly operation: string
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly startTime: number
  readonly endTime?: number | undefined
  readonly durationMs?: number | undefined
  readonly success?: boolean | undefined
}

export interface SyncAlertCondition {
  readonly name: string
  readonly level: 'error' | 'warning'
  readonly check: (metrics: SyncMetrics) => boolean
  /** May name {traceId}, {durationMs}, {errorCount}, {recordCount} and {conflictCount}. */
  readonly messageTemplate: string
}

export interface SyncAlert {
  readonly condition: SyncAlertCondition
  readonly message: string
}

export const DEFAULT_SYNC_ALERT_CONDITIONS: readonly SyncAlertCondition[] = [
  {
    name: 'sync_failure',
    level: 'error',
    // Compared with false, not merely falsy: a run still under way has no success yet and must not
    // count as failed.
    check: ({ success }) => success === false,
    messageTemplate: 'Sync failed: {traceId}',
  },
  {
    name: 'sync_slow',
    level: 'warning',
    // Strictly above the limit: 30000 ms stays quiet, 30001 ms warns. A run without a duration
    // counts as 0.
    check: ({ durationMs = 0 }) => durationMs > 30_000,
    messageTemplate: 'Sync slow ({durationMs}ms): {traceId}',
  },
  {
    name: 'high_error_rate',
    level: 'error',
    // The rate is formed only when there are records, which avoids a division by zero. 10 errors
    // in 100 give 0.1 and stay quiet, 11 give 0.11 and alert.
    check: ({ recordCount = 0, errorCount = 0 }) =>
      recordCount !== 0 && errorCount / recordCount > 0.1,
    messageTemplate: 'High error rate ({errorCount}/{recordCount}): {traceId}',
  },
  {
    name: 'many_conflicts',
    level: 'warning',
    check: ({ conflictCount = 0 }) => conflictCount > 10,
    messageTemplate: 'Many conflicts ({conflictCount}): {traceId}',
  },
]

/** Sorts by time and tells runs of the same millisecond apart. */
export function generateSyncTraceId(): string {
  return `sync-${Date.now().toString(36)}-${generateId().slice(0, 8)}`
}

export function createSyncMetrics(
  operation: string,
  tenantId: string,
  shopId?: string | undefined,
): SyncMetrics {
  return { traceId: generateSyncTraceId(), operation, tenantId, shopId, startTime: Date.now() }
}

/**
 * Returns a new object and leaves the started one unchanged. Figures fall back with ??, so an
 * explicit 0 replaces an earlier count while undefined keeps it: 7 records and 1 error, ended with
 * errorCount 0, become 7 and 0.
 */
export function finalizeSyncMetrics(
  metrics: SyncMetrics,
  result: SyncFigures & { readonly success: boolean },
): SyncMetrics {
  // Read once, so that durationMs is exactly endTime minus startTime.
  const endTime = Date.now()
  return {
    ...metrics,
    endTime,
    durationMs: endTime - metrics.startTime,
    success: result.success,
    recordCount: result.recordCount ?? metrics.recordCount,
    errorCount: result.errorCount ?? metrics.errorCount,
    conflictCount: result.conflictCount ?? metrics.conflictCount,
    tableBreakdown: result.tableBreakdown ?? metrics.tableBreakdown,
    error: result.error ?? metrics.error,
  }
}

export function checkSyncAlerts(
  metrics: SyncMetrics,
  conditions: readonly SyncAlertCondition[] = DEFAULT_SYNC_ALERT_CONDITIONS,
): readonly SyncAlert[] {
  // Alerts keep the order of the conditions: with the defaults, a run both failed and slow reports
  // its failure first.
  return conditions
    .filter((condition) => condition.check(metrics))
    .map((condition) => ({ condition, message: alertMessage(condition, metrics) }))
}

function alertMessage(condition: SyncAlertCondition, metrics: SyncMetrics): string {
  // A missing figure is printed as 0, the same default the built-in checks use.
  const { traceId, durationMs = 0, errorCount = 0, recordCount = 0, conflictCount = 0 } = metrics
  const values = { traceId, durationMs, errorCount, recordCount, conflictCount }
  // Each name is replaced at its first place in the template only. The value comes from a function
  // because replace would read $ signs in a plain string as patterns.
  return Object.entries(values).reduce(
    (message, [name, value]) => message.replace(`{${name}}`, () => String(value)),
    condition.messageTemplate,
  )
}
