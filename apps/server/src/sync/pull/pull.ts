/**
 * What has changed for a device since it last asked, page by page. The first page fixes the last stamp of the
 * pull: what is written while the device pulls comes with the next one.
 */

import {
  encodeSyncPullCursor,
  normalizeSyncPullPageSize,
  SYNC_PULL_CURSOR_VERSION,
  type SyncPullAnswer,
  type SyncPullRequest,
  type SyncRecord,
  type SyncTableChanges,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { readClock } from '../../database/lostStamps'
import { findChangedTables, findPageEnd, readWindow } from '../rows/storedRows'
import { readFormerMembers } from './formerMembers'
import { type Pull, planPull, type TableWindow } from './pullPlan'
import { refetchRows } from './refetch'

/** Nothing when the cursor belongs to another pull: the device has to begin anew. */
export async function pullChanges(
  sql: Sql,
  caller: Caller,
  request: SyncPullRequest,
): Promise<SyncPullAnswer | undefined> {
  // A device that has never pulled has null here, which counts as 0: null and a seenStamp of 40
  // give 40.
  const seen = Math.max(request.lastPulledAt ?? 0, request.seenStamp)
  const clock = await readClock(sql, caller.tenantId, seen, request.starts)
  const pull = planPull(caller, request, clock)
  if (!pull) return undefined

  // On later pages this is the cursor's stamp, not the clock's newer one, so that every page of a
  // pull reads up to the same end.
  const { until } = pull
  const { lost = null, starts } = clock
  // Refetched rows go out with the first page; a later page that read them again would send them
  // once more.
  const refetched =
    request.cursor === null ? await refetchRows(sql, caller.tenantId, request.refetch) : {}
  const changes: Record<string, SyncTableChanges> = { ...refetched }
  let room = normalizeSyncPullPageSize(request.pageSize)
  const changedTables = await findChangedTables(sql, caller.tenantId, until, pull.steps.flat())
  for (const step of pull.steps) {
    const windows = step.filter(({ table }) => changedTables.has(table))
    // Every table of the step may be unchanged, and then there is no page end to look for. The
    // first one left also stands for the step in the cursor.
    const [first] = windows
    if (!first) continue
    const { tenantId } = caller
    // One end for all tables of the step keeps their rows in the order of writing. Without an end
    // the rest of the step fits: it is read up to until, and the next step gets the room that is
    // left.
    const end = await findPageEnd(sql, { tenantId, until, windows }, room)
    for (const window of windows) {
      const { table } = window
      const rows = await readWindow(sql, table, { ...window, tenantId, until: end ?? until })
      const others = await readOthers(sql, caller, window)
      room -= rows.length
      if (rows.length + others.length === 0) continue
      changes[table] = addRows(refetched[table], [...others, ...rows])
    }
    if (end !== undefined) {
      // Any table of the step would do here: planPull looks for the step that holds it and raises
      // each of its windows to the stamp. With an end of 40, windows after 0 and 50 go on after 40
      // and 50.
      return { changes, until, lost, starts, cursor: cursorAfter(end, first.table, caller, pull) }
    }
  }
  return { changes, until, lost, starts, cursor: null }
}

/** Rows that a whole table brings along from outside the tenant. */
async function readOthers(
  sql: Sql,
  { tenantId }: Caller,
  { table, after }: TableWindow,
): Promise<readonly SyncRecord[]> {
  // Once a cursor has raised the window above 0, former members are not sent again.
  return table === 'users' && after === 0 ? readFormerMembers(sql, tenantId) : []
}

function addRows(
  refetched: SyncTableChanges | undefined,
  rows: readonly SyncRecord[],
): SyncTableChanges {
  const { updated = [], deleted = [] } = refetched ?? {}
  const sent = new Set(updated.map(({ id }) => id))
  // A refetched row wins over the page's copy of it: refetched a, with a and b from the page,
  // gives a and b.
  return { created: [], updated: [...updated, ...rows.filter(({ id }) => !sent.has(id))], deleted }
}

function cursorAfter(
  stamp: number,
  table: SyncTableName,
  { tenantId }: Caller,
  { until, schemaVersion, planKey }: Pull,
): string {
  return encodeSyncPullCursor({
    v: SYNC_PULL_CURSOR_VERSION,
    tenantId,
    until,
    schemaVersion,
    planKey,
    table,
    afterLastModifiedMs: stamp,
  })
}
