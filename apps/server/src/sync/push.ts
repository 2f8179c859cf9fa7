/** Takes in what a device has written: in one transaction, and the same push twice changes nothing. */

import {
  collectDeleteInducedBatchEvidence,
  getSyncStrategy,
  isSyncTable,
  type SyncChanges,
  type SyncPushAnswer,
  type SyncPushRequest,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Database, Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import { noteAbsentWork, readAbsentWriters } from './absentWriters'
import type { PushRights } from './faults'
import { type History, loadHistory } from './history'
import { judgeUnit } from './judgeUnit'
import { judgeMasterTable } from './masterData'
import { findNeededIds } from './neededRows'
import { isCorrection } from './openingBalances'
import { withProductHeads } from './productHeads'
import { type PushedRow, readPushedRows } from './pushedRows'
import { type Write, writeRows } from './rows'
import { lookAgain, type SyncLog } from './secondLook'
import { loadValueOwners } from './uniqueValues'
import { groupUnits, type Unit } from './units'
import { createHeldThings, type HeldThings, type Verdict } from './verdicts'

export interface PushOptions {
  readonly log?: SyncLog
  /** Asks once more who pushes: whoever waits for others may be dismissed or signed out meanwhile. */
  readonly identifyAgain?: (sql: Sql) => Promise<Caller | undefined>
}

export async function pushChanges(
  database: Database,
  knownCaller: Caller,
  { changes }: SyncPushRequest,
  { log, identifyAgain = async () => knownCaller }: PushOptions = {},
): Promise<SyncPushAnswer> {
  const { tenantId } = knownCaller
  const { answer, writes } = await database.transaction(async (sql) => {
    // Nobody else writes for the tenant from here on: what is judged now still holds when it is stored.
    await takeStamps(sql, tenantId, 0)
    const caller = await identifyAgain(sql)
    return caller ? takeIn(sql, caller, changes, log) : refuseAll(changes)
  })
  if (log) await lookAgain(database, tenantId, writes, log)
  return answer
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
  const rows = await readPushedRows(sql, tenantId, changes)
  const absentWriters = await readAbsentWriters(sql, caller, rows)
  const rights = { caller, absentWriters, batchEvidence: readEvidence(rows) }
  const verdicts = await judgeRows(sql, rows, rights)
  const writes = await store(sql, tenantId, verdicts)
  if (log) noteAbsentWork(log, caller, absentWriters, writes)
  const conflicts = verdicts.flatMap((verdict) => verdict.conflicts ?? [])
  const answer = {
    conflicts: await withProductHeads(sql, tenantId, conflicts),
    replays: verdicts.flatMap(({ replays = [] }) => replays),
    heldIds: { ...listIds(changes, isUnknown), ...listHeldIds(verdicts) },
    errorDetails: {},
  }
  return { answer, writes }
}

/** The rows wait on the device, whose next request is told why. */
function refuseAll(changes: SyncChanges): Outcome {
  const answer = { conflicts: [], replays: [], heldIds: listIds(changes), errorDetails: {} }
  return { answer, writes: [] }
}

async function judgeRows(
  sql: Sql,
  rows: readonly PushedRow[],
  rights: PushRights,
): Promise<readonly Verdict[]> {
  const history = await loadHistory(sql, rights.caller.tenantId, rows)
  const granted = { ...rights, neededIds: findNeededIds(rows, history, rights) }
  const heldThings = createHeldThings()
  const isMasterData = ({ table }: PushedRow) => getSyncStrategy(table) === 'LWW'
  const isPack = ({ table }: PushedRow) => table === 'product_unit_conversions'
  const masterData = rows.filter(isMasterData)
  const documents = rows.filter((row) => !isMasterData(row))
  // Documents stand on partners and products, and pack sizes on products, so these are decided first.
  const inOrder = [...masterData.filter((row) => !isPack(row)), ...masterData.filter(isPack)]
  return [
    ...(await judgeMasterData(sql, inOrder, granted, heldThings)),
    ...judgeDocuments(documents, history, granted, heldThings),
  ]
}

async function judgeMasterData(
  sql: Sql,
  rows: readonly PushedRow[],
  rights: PushRights,
  heldThings: HeldThings,
): Promise<readonly Verdict[]> {
  const verdicts: (readonly Verdict[])[] = []
  for (const [table, tableRows] of groupByTable(rows)) {
    const createOwners = await loadValueOwners(sql, rights.caller.tenantId, table, tableRows)
    const judged = judgeMasterTable({ rows: tableRows, createOwners, rights, heldThings })
    heldThings.add(judged.flatMap(({ held = [] }) => held))
    verdicts.push(judged)
  }
  return verdicts.flat()
}

function judgeDocuments(
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
  heldThings: HeldThings,
): readonly Verdict[] {
  // A correction names the opening flows that were there before it, some of them perhaps in this push.
  const units = groupUnits(rows)
  const corrects = (unit: Unit) => unit.some(isCorrection)
  const inOrder = [...units.filter((unit) => !corrects(unit)), ...units.filter(corrects)]
  return inOrder.map((unit) => {
    const verdict = judgeUnit(unit, history, rights, heldThings)
    history.add(verdict.writes ?? [])
    heldThings.add(verdict.held ?? [])
    return verdict
  })
}

/** A document's rows get one stamp: on their way to other devices they stay together. */
async function store(
  sql: Sql,
  tenantId: string,
  verdicts: readonly Verdict[],
): Promise<readonly Write[]> {
  const units = verdicts.flatMap(({ writes = [] }) => (writes.length > 0 ? [writes] : []))
  if (units.length === 0) return []
  const first = await takeStamps(sql, tenantId, units.length)
  const stamped = units.flatMap((writes, index) =>
    writes.map(({ table, row }) => ({ table, row: { ...row, lastModified: first + index } })),
  )
  for (const [table, tableWrites] of groupByTable(stamped)) {
    // The database takes each row once; what was decided last holds.
    const rows = new Map(tableWrites.map(({ row }) => [row.id, row]))
    await writeRows(sql, table, [...rows.values()])
  }
  return stamped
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

function listIds(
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

function groupByTable<Row extends { readonly table: SyncTableName }>(
  rows: readonly Row[],
): ReadonlyMap<SyncTableName, readonly Row[]> {
  const groups = new Map<SyncTableName, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.table)
    if (group) group.push(row)
    else groups.set(row.table, [row])
  }
  return groups
}
