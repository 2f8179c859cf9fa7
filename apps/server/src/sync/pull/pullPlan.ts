/** Which rows a pull brings, and where its next page begins. */

import {
  buildSyncPullPlanKey,
  decodeSyncPullCursor,
  getSyncTablesForMobileSchemaVersion,
  isLWWTable,
  isSyncTable,
  resolveMigrationFullBackfillTables,
  SYNC_PUSH_DENY_TABLES,
  type SyncPullRequest,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Clock } from '../../database/lostStamps'

export interface Pull {
  /** The last stamp of the pull. */
  readonly until: number
  readonly schemaVersion: number
  readonly planKey: string
  /** What is left to send, in the order in which it is sent: what others refer to comes first. */
  readonly steps: readonly PullStep[]
}

/** Tables whose rows come together, in the order in which they were written. */
export type PullStep = readonly TableWindow[]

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
  { last, lost, starts }: Clock,
): Pull | undefined {
  const { schemaVersion } = request
  const tableGroups = groupTables(schemaVersion)
  const backfill = [
    ...resolveMigrationFullBackfillTables(request.migration, schemaVersion),
    // The device sends again what it knows better, and takes back what only the server may write.
    ...(lost ? SYNC_PUSH_DENY_TABLES : []),
  ]
  // The clock may be behind that of the server whose stamps the device has.
  const lastPulledAt =
    request.lastPulledAt && Math.min(request.lastPulledAt, lost?.after ?? Infinity)
  const planKey = buildSyncPullPlanKey([
    caller.tenantId,
    caller.userId,
    String(schemaVersion),
    String(lastPulledAt),
    // Lost rows are sent again to the server that has told of them, and to none that was put back since.
    ...(lost ? [String(starts[0])] : []),
    ...backfill,
    ...tableGroups.map((tables) => tables.join()),
  ])
  const planSteps = () =>
    tableGroups.map((tables) => tables.map((table) => windowOf(table, lastPulledAt, backfill)))
  if (request.cursor === null) {
    return { until: last, schemaVersion, planKey, steps: planSteps() }
  }

  const cursor = decodeSyncPullCursor(request.cursor)
  const isOwn =
    cursor?.tenantId === caller.tenantId &&
    cursor.planKey === planKey &&
    cursor.schemaVersion === schemaVersion &&
    cursor.until <= last
  if (!isOwn) return undefined
  const { until, table, afterLastModifiedMs } = cursor
  const steps = planSteps()
  const reached = steps.findIndex((step) => step.some((window) => window.table === table))
  const [current, ...next] = steps.slice(reached)
  if (reached < 0 || !current) return undefined
  const rest = current.map((window) => ({
    ...window,
    after: Math.max(window.after, afterLastModifiedMs ?? 0),
  }))
  return { until, schemaVersion, planKey, steps: [rest, ...next] }
}

/**
 * Partners, products and the like come table by table. Documents follow with their goods and money in the order in
 * which they were written: a device whose pull breaks off knows less of them, but none by half.
 */
function groupTables(schemaVersion: number): readonly (readonly SyncTableName[])[] {
  const tables = getSyncTablesForMobileSchemaVersion(schemaVersion).filter(isSyncTable)
  return [
    ...tables.filter(isLWWTable).map((table) => [table]),
    tables.filter((table) => !isLWWTable(table)),
  ]
}

function windowOf(
  table: SyncTableName,
  lastPulledAt: number | null,
  backfill: readonly string[],
): TableWindow {
  return {
    table,
    after: backfill.includes(table) ? 0 : (lastPulledAt ?? 0),
    // Old documents name people who have left.
    withDeleted: lastPulledAt !== null || table === 'users',
  }
}
