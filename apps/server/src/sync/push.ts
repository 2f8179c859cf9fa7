/** Takes in what a device has written: in one transaction, and the same push twice changes nothing. */

import {
  collectDeleteInducedBatchEvidence,
  isSyncTable,
  type SyncChanges,
  type SyncPushAnswer,
  type SyncPushRequest,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Database, Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { noteAbsentWork, readAbsentWriters } from './absentWriters'
import { judgeRows } from './judgeRows'
import { findProductFates, joinFates, NO_FATES, type ProductFates } from './productFates'
import { withProductHeads } from './productHeads'
import { type PushedRow, readPushedRows } from './pushedRows'
import { findLeftParts } from './removedParts'
import { bringBack } from './returningProducts'
import type { Write } from './rows'
import { lookAgain, type SyncLog } from './secondLook'
import { groupByTable, store } from './store'
import type { Verdict } from './verdicts'

export async function pushChanges(
  database: Database,
  caller: Caller,
  { changes }: SyncPushRequest,
  log?: SyncLog,
): Promise<SyncPushAnswer> {
  const identify = async () => [caller]
  const [answer] = await pushTogether(database, caller.tenantId, [changes], { identify, log })
  if (!answer) throw new Error('Each push has an answer')
  return answer
}

export interface PushOptions {
  /** Who pushes, in the order of the pushes. Whoever waits for others may be dismissed or signed out meanwhile. */
  readonly identify: (sql: Sql) => Promise<readonly (Caller | undefined)[]>
  readonly log?: SyncLog | undefined
}

/** What several devices of one business have written, in this order. */
export async function pushTogether(
  database: Database,
  tenantId: string,
  pushes: readonly SyncChanges[],
  { identify, log }: PushOptions,
): Promise<readonly SyncPushAnswer[]> {
  const outcomes = await database.transaction(async (sql) => {
    // Nobody else writes for the tenant from here on: what is judged now still holds when it is stored.
    await takeStamps(sql, tenantId, 0)
    const callers = await identify(sql)
    const taken: Outcome[] = []
    for (const [place, changes] of pushes.entries()) {
      const caller = callers[place]
      taken.push(caller ? await takeIn(sql, caller, changes, log) : refuseAll(changes))
    }
    return taken
  })
  const writes = outcomes.flatMap((outcome) => outcome.writes)
  if (log) await lookAgain(database, tenantId, writes, log)
  return outcomes.map(({ answer }) => answer)
}

interface Outcome {
  readonly answer: SyncPushAnswer
  readonly writes: readonly Write[]
}

async function takeIn(
  sql: Sql,
  caller: Caller,
  changes: SyncChanges,
  log?: SyncLog,
): Promise<Outcome> {
  const { tenantId } = caller
  const { rows, absentWriters, verdicts, fates } = await judge(sql, caller, changes)
  const units = verdicts.map(({ writes: own = [] }) => own)
  const leftParts = await findLeftParts(sql, tenantId, rows, units.flat())
  const writes = await store(sql, tenantId, [...units, leftParts])
  if (log) noteAbsentWork(log, caller, absentWriters, writes)
  const conflicts = verdicts.flatMap((verdict) => verdict.conflicts ?? [])
  const answer = {
    conflicts: await withProductHeads(sql, tenantId, conflicts),
    replays: verdicts.flatMap(({ replays = [] }) => replays),
    heldIds: { ...listIds(changes, isUnknown), ...listHeldIds(verdicts) },
    errorDetails: {},
    hasNews: leftParts.length > 0 || fates.returning.size > 0,
  }
  return { answer, writes }
}

interface Judgement {
  readonly rows: readonly PushedRow[]
  readonly absentWriters: ReadonlySet<string>
  readonly verdicts: readonly Verdict[]
  readonly fates: ProductFates
}

async function judge(
  sql: Sql,
  caller: Caller,
  changes: SyncChanges,
  fates: ProductFates = NO_FATES,
): Promise<Judgement> {
  const rows = await readPushedRows(sql, caller.tenantId, changes)
  const absentWriters = await readAbsentWriters(sql, caller, rows)
  const newIds = new Set(rows.filter(({ stored }) => !stored).map(({ id }) => id))
  const rights = { caller, absentWriters, newIds, batchEvidence: readEvidence(rows), fates }
  const verdicts = await judgeRows(sql, rows, rights)
  const writes = verdicts.flatMap(({ writes: own = [] }) => own)
  const found = await findProductFates(sql, caller.tenantId, rows, writes)
  const next = joinFates(fates, found)
  if (!next) return { rows, absentWriters, verdicts, fates }
  // With the products in place, everything about them is judged as if they had never been gone.
  await bringBack(sql, caller, found.returning)
  return judge(sql, caller, changes, next)
}

/** The rows wait on the device, whose next request is told why. */
function refuseAll(changes: SyncChanges): Outcome {
  const heldIds = listIds(changes)
  const answer = { conflicts: [], replays: [], heldIds, errorDetails: {}, hasNews: false }
  return { answer, writes: [] }
}

function readEvidence(rows: readonly PushedRow[]) {
  const batch: Record<string, { updated: SyncRecord[] }> = {}
  for (const { table, next } of rows) {
    batch[table] ??= { updated: [] }
    batch[table].updated.push(next)
  }
  return collectDeleteInducedBatchEvidence(batch)
}

function listHeldIds(verdicts: readonly Verdict[]): Readonly<Record<string, string[]>> {
  const held = groupByTable(verdicts.flatMap((verdict) => verdict.held ?? []))
  return Object.fromEntries([...held].map(([table, rows]) => [table, rows.map(({ id }) => id)]))
}

/** A newer device may write tables that this server doesn't have yet: their rows wait on the device. */
const isUnknown = (table: string) => !isSyncTable(table)

export function listIds(
  changes: SyncChanges,
  isWanted: (table: string) => boolean = () => true,
): Readonly<Record<string, string[]>> {
  const wanted = Object.entries(changes).filter(([table]) => isWanted(table))
  return Object.fromEntries(
    wanted.map(([table, { created, updated, deleted }]) => [
      table,
      [...[...created, ...updated].map(({ id }) => id), ...deleted],
    ]),
  )
}
