/** Which rows a pull brings, and where its next page begins. */

import {
  buildSyncPullPlanKey,
  decodeSyncPullCursor,
  getSyncTablesForMobileSchemaVersion,
  isSyncTable,
  resolveMigrationFullBackfillTables,
  type SyncPullRequest,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'

export interface Pull {
  /** The last stamp of the pull. */
  readonly until: number
  readonly schemaVersion: number
  readonly planKey: string
  /** What is left to send, in the order in which it is sent: what others refer to comes first. */
  readonly windows: readonly TableWindow[]
}

export interface TableWindow {
  readonly table: SyncTableName
  /** The last stamp of the table that the device has. */
  readonly after: number
  readonly withDeleted: boolean
}

/** Nothing when the cursor was not given out for this very pull. */
export function planPull(
  caller: Caller,
  request: SyncPullRequest,
  lastStamp: number,
): Pull | undefined {
  const { schemaVersion } = request
  const backfill = resolveMigrationFullBackfillTables(request.migration, schemaVersion)
  const planKey = buildSyncPullPlanKey([
    caller.tenantId,
    caller.userId,
    String(schemaVersion),
    String(request.lastPulledAt),
    ...backfill,
  ])
  if (request.cursor === null) {
    const windows = tableWindows(request, backfill, lastStamp)
    return { until: lastStamp, schemaVersion, planKey, windows }
  }

  const cursor = decodeSyncPullCursor(request.cursor)
  const isOwn =
    cursor?.tenantId === caller.tenantId &&
    cursor.planKey === planKey &&
    cursor.schemaVersion === schemaVersion &&
    cursor.until <= lastStamp
  if (!isOwn) return undefined
  const windows = tableWindows(request, backfill, cursor.until)
  const reached = windows.findIndex(({ table }) => table === cursor.table)
  const [current, ...next] = windows.slice(reached)
  if (reached < 0 || !current) return undefined
  const after = cursor.afterLastModifiedMs ?? current.after
  return { until: cursor.until, schemaVersion, planKey, windows: [{ ...current, after }, ...next] }
}

function tableWindows(
  { lastPulledAt, schemaVersion }: SyncPullRequest,
  backfill: readonly string[],
  until: number,
): readonly TableWindow[] {
  // A device ahead of the server has seen rows that a restored backup lacks: it gets everything anew.
  const isAhead = lastPulledAt !== null && lastPulledAt > until
  return getSyncTablesForMobileSchemaVersion(schemaVersion)
    .filter(isSyncTable)
    .map((table) => ({
      table,
      after: isAhead || backfill.includes(table) ? 0 : (lastPulledAt ?? 0),
      // Old documents name people who have left.
      withDeleted: lastPulledAt !== null || table === 'users',
    }))
    .filter(({ after }) => after < until)
}
