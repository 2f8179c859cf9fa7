/** Brings the device up to date, page by page. The time of the last pull moves only when all pages are stored. */

import {
  filterMigrationForSyncPull,
  isLWWTable,
  SYNC_ERROR_CODES,
  type SyncChanges,
  type SyncPullAnswer,
  type SyncPullRequest,
} from '@corvane/shared/sync'
import {
  getLastPulledAt,
  getMigrationInfo,
  setLastPulledAt,
  setLastPulledSchemaVersion,
} from '@nozbe/watermelondb/sync/impl'
import { changeSetCount } from '@nozbe/watermelondb/sync/impl/helpers'
import { reloadLiveQueries } from '../../../database/objectLayer/liveQueries'
import { ensurePlannerStats } from '../../../database/plannerStats'
import { createLogger } from '../../../log/logger'
import { type RefetchList, readRefetchList } from '../mutations/refetchList'
import { runSyncMutationWrite } from '../mutations/writer'
import { rememberReturns } from '../returnedThings'
import { rememberSoldTwice } from '../soldTwice'
import { type SyncRun, settleInRun } from '../syncRun'
import {
  clearInitialPullCursor,
  holdInitialPullIndexes,
  readInitialPullCursor,
  releaseInitialPullIndexes,
  writeInitialPullCursor,
} from './initialPull'
import { sendLostRows } from './lostRows'
import { classifySyncError } from './outcome'
import { storePulledPage } from './page'
import { detectPullConflicts } from './pullConflicts'
import { confirmReturnedRows } from './returnedRows'
import { reconcileFromPull } from './reverseDedup'
import {
  readSeenStamp,
  readServerStarts,
  rememberSeenStamp,
  rememberServerStarts,
  replaceSeenStamp,
} from './seenStamp'
import { rememberOvertakenChecks } from './staleChecks'
import { beginUnfinishedPull, endUnfinishedPull } from './unfinishedPull'

type PullWindow = Pick<SyncPullRequest, 'lastPulledAt' | 'schemaVersion' | 'migration' | 'reason'>

interface Pages {
  /** Where a pull that was broken off goes on. */
  readonly cursor: string | null
  readonly store: (page: SyncPullAnswer, refetched: RefetchList) => Promise<void>
}

type PullEnd = Pick<SyncPullAnswer, 'until' | 'lost' | 'starts'>

const log = createLogger('SyncPull')

export async function pullChanges(run: SyncRun): Promise<void> {
  const { database, reason } = run
  const lastPulledAt = await getLastPulledAt(database)
  const known = lastPulledAt ?? undefined
  const info = await getMigrationInfo(database, undefined, known, FIRST_VERSION)
  const { schemaVersion, shouldSaveSchemaVersion } = info
  const migration = readMigration(info)
  const window = { lastPulledAt, schemaVersion, migration, reason }

  const isInitialPull = lastPulledAt === null
  let hasNewThings = false
  const { until, lost, starts } = isInitialPull
    ? await pullForTheFirstTime(run, window)
    : await pullPages(run, window, {
        cursor: null,
        store: (page, refetched) => {
          hasNewThings ||= Object.keys(page.changes).some(isLWWTable)
          return takeInChanges(run, page, refetched)
        },
      })
  await endUnfinishedPull(database)
  // Before the time of this pull is stored: the next one would not be told again.
  const sentStamp = lost || hasNewThings ? await sendLostRows(run, lost, until) : 0
  // Backwards, too: a server that was put back may have a clock that is behind.
  const hasMoved = until !== lastPulledAt
  if (!hasMoved && !shouldSaveSchemaVersion) return replaceSeenStamp(database, sentStamp)
  await runSyncMutationWrite(database, async () => {
    // In this order: a time without its version counts as one of the oldest, and everything would come again.
    await setLastPulledSchemaVersion(database, schemaVersion)
    if (hasMoved) await setLastPulledAt(database, until)
    await rememberServerStarts(database, starts)
    if (isInitialPull) await clearInitialPullCursor(database)
    await replaceSeenStamp(database, sentStamp)
  })
}

/** Without it the object layer reports no migrations, and what they made room for would never be pulled. */
const FIRST_VERSION = 1

function readMigration({
  migration,
  schemaVersion,
}: Awaited<ReturnType<typeof getMigrationInfo>>): SyncPullRequest['migration'] {
  const summary = filterMigrationForSyncPull(migration, schemaVersion)
  if (!summary) return null
  const columns = summary.columns.map(({ table, columns: added }) => ({
    table,
    columns: [...added],
  }))
  return { from: summary.from, tables: [...summary.tables], columns }
}

async function pullPages(
  run: SyncRun,
  window: PullWindow,
  { cursor: start, store }: Pages,
): Promise<PullEnd> {
  let cursor = start
  let mayBeginAgain = true
  for (;;) {
    const refetch = cursor === null ? await readRefetchList(run.database) : {}
    const seenStamp = await readSeenStamp(run.database)
    const starts = await readServerStarts(run.database)
    run.guard()
    try {
      const request = { ...window, seenStamp, starts, cursor, refetch: copy(refetch) }
      const page = await run.api.pull(request, run.session)
      run.counts.recordCount += changeSetCount(page.changes)
      if (page.cursor !== null) await beginUnfinishedPull(run.database)
      // A later stamp would hide from the next pull that the server has lost something.
      if (page.cursor !== null && !page.lost) {
        await rememberSeenStamp(run.database, page.until)
        await rememberServerStarts(run.database, page.starts)
      }
      await store(page, refetch)
      if (page.cursor === null) return page
      cursor = page.cursor
    } catch (error) {
      const isStale = classifySyncError(error).code === SYNC_ERROR_CODES.INVALID_PULL_CURSOR
      if (!isStale || !mayBeginAgain) throw error
      log.warn('The server refused the cursor; the pull begins again')
      mayBeginAgain = false
      cursor = null
    }
  }
}

async function takeInChanges(
  run: SyncRun,
  { changes }: SyncPullAnswer,
  refetched: RefetchList,
): Promise<void> {
  if (Object.keys({ ...changes, ...refetched }).length === 0) return
  await settlePullConflicts(run, changes)
  await rememberReturns(run.database, changes, run.userId)
  await rememberSoldTwice(run.database, changes, run.userId)
  await rememberOvertakenChecks(run.database, changes, run.userId)
  await storePulledPage(run.database, { changes, refetched, areIndexesHeld: false })
  await reconcileFromPull(run.database, changes)
}

/** Before the page is stored: afterwards nobody could tell which rows were here first. */
async function settlePullConflicts(run: SyncRun, changes: SyncChanges): Promise<void> {
  await confirmReturnedRows(run.database, changes)
  const conflicts = await detectPullConflicts(run.database, changes)
  const openConflicts = await settleInRun(run, 'pull', conflicts)
  if (openConflicts) throw openConflicts
}

/** Screens hear of it once: most of them would read everything anew for each page. */
async function pullForTheFirstTime(run: SyncRun, window: PullWindow): Promise<PullEnd> {
  const { database, onRowsStored } = run
  const { schemaVersion } = window
  let areIndexesHeld = false
  let storedRows = 0

  async function store(page: SyncPullAnswer, refetched: RefetchList): Promise<void> {
    const { changes, cursor } = page
    await settlePullConflicts(run, changes)
    run.guard()
    // The last page is stored sooner than all indexes are built anew, and a new shop has no other.
    if (!areIndexesHeld && cursor !== null) {
      await holdInitialPullIndexes(database)
      areIndexesHeld = true
    }
    await storePulledPage(database, { changes, refetched, areIndexesHeld })
    storedRows += changeSetCount(changes)
    onRowsStored?.(storedRows)
    if (cursor === null) return
    await runSyncMutationWrite(database, () =>
      writeInitialPullCursor(database, { cursor, schemaVersion, storedRows }),
    )
  }

  const stored = await readInitialPullCursor(database)
  const brokenOff = stored?.schemaVersion === schemaVersion ? stored : undefined
  storedRows = brokenOff?.storedRows ?? 0
  try {
    return await pullPages(run, window, { cursor: brokenOff?.cursor ?? null, store })
  } finally {
    // Even if no page came: an application that died in an earlier pull has left the database without them.
    await releaseInitialPullIndexes(database)
    await ensurePlannerStats(database, { reason: 'first_pull', log })
    if (areIndexesHeld) reloadLiveQueries(database)
  }
}

function copy(list: RefetchList): SyncPullRequest['refetch'] {
  return Object.fromEntries(Object.entries(list).map(([table, names]) => [table, [...names]]))
}
