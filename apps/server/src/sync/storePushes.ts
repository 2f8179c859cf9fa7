/** Judges what one device has pushed, stores it and tells the device what became of it. */

import {
  collectDeleteInducedBatchEvidence,
  isDocumentEventSourcedDetailTable,
  isSyncTable,
  listRowIds,
  type SyncChanges,
  type SyncPushAnswer,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { Sql } from '../database/database'
import { type AbsentWriters, noteAbsentWork, readAbsentWriters } from './absentWriters'
import { type History, loadHistory } from './documents/history'
import { correctLineGoods } from './documents/lineGoods'
import { isTrusted } from './documents/unfoundedRows'
import { findNewPartners } from './faults'
import { judgeRows } from './judgeRows'
import type { SyncLog } from './oddRows'
import { pauseAfterMany } from './pauseAfterMany'
import { countLateSalesOnce } from './removals/lateSales'
import { findOrphanedParts } from './removals/orphanedParts'
import { findOwing, findReturningPartners } from './removals/partnerRemovals'
import {
  findProductRemovals,
  isRemovedSku,
  type JudgedRows,
  joinRemovals,
  NO_REMOVALS,
  type ProductRemovals,
} from './removals/productRemovals'
import { bringBack } from './removals/returningProducts'
import { findStrandedPieces } from './removals/strandedPieces'
import { findReturningWords, findUsedWords, withPresentWords } from './removals/wordRemovals'
import { withProductHeads } from './rows/productHeads'
import { type PushedRow, readPushedRows, type SentRow } from './rows/pushedRows'
import { groupByTable, store } from './rows/store'
import type { Write } from './rows/storedRows'
import type { Verdict } from './verdicts'

/**
 * The judging goes by `sent`; `changes` is read only for the ids of tables that this server
 * doesn't know.
 */
export interface Push {
  readonly caller: Caller
  readonly changes: SyncChanges
  readonly sent: readonly SentRow[]
  /** The latest stamp that the device has seen. */
  readonly lastPulledAt: number
}

/**
 * `writes` holds what this push wrote and what came along with it. Its rows lack the new stamp,
 * since `store` puts that on copies.
 */
export interface Outcome {
  readonly answer: SyncPushAnswer
  readonly writes: readonly Write[]
}

/** Takes pushes of one business that share no row: one look at the database and one write serve them all. */
export async function storePushes(
  sql: Sql,
  tenantId: string,
  pushes: readonly Push[],
  log?: SyncLog,
): Promise<readonly Outcome[]> {
  // The verdicts are those of the last pass, as judging may start over. `returned` belongs to the
  // whole batch: if it holds anything, every push is told that there is news.
  const [judgements, returned] = await judge(sql, tenantId, pushes)
  const units: (readonly Write[])[] = []
  const taken: TakenPush[] = []
  for (const { push, rows, isCorrected, absentWriters, verdicts } of judgements) {
    await pauseAfterMany(rows)
    const own = verdicts.map((verdict) => verdict.writes ?? [])
    const orphanedParts = await findOrphanedParts(sql, tenantId, rows, own.flat())
    const partners = await findReturningPartners(sql, push.caller, own.flat())
    const words = await findReturningWords(sql, tenantId, own.flat())
    const others = [...orphanedParts, ...partners, ...words]
    const writes = [...own.flat(), ...others]
    // A removal has counted all that comes with it, and shares its stamp: what has a later one came later.
    const isRemoval = own.flat().some(isRemovedSku)
    // Each list that is added here gets one stamp. Three verdicts with writes and one list of
    // partners make four units: if the first stamp is 101, the partners get 104. With a removal
    // among the writes, the three verdicts become one unit, and the partners get 102. Empty lists
    // take no stamp.
    units.push(...(isRemoval ? [own.flat()] : own), orphanedParts, partners, words)
    if (log) noteAbsentWork(log, push.caller, absentWriters, writes)
    taken.push({
      push,
      verdicts,
      writes,
      hasNews: isCorrected || others.length + returned.length > 0,
    })
  }
  // One call stores the units of all pushes, so every outcome carries the same last stamp, even
  // that of a push which wrote nothing. It is 0 if no push wrote anything.
  const lastStamp = await store(sql, tenantId, units)
  await countLateSalesOnce(sql, tenantId, returned)
  // The lines of all pushes are corrected together, but a corrected row is news only to the push
  // that wrote it: its id is looked up in each push's own writes below.
  const corrected = new Set(await correctLineGoods(sql, tenantId, taken.flatMap(listGuardedLines)))
  const outcomes: Outcome[] = []
  for (const one of taken) {
    // Unlike the products that come back in `judge`, what returns here leads to no new judging. It
    // only sets `hasNews`, so that the device learns of it.
    const returning = await findStrandedPieces(sql, tenantId, one.verdicts)
    await bringBack(sql, one.push.caller, returning)
    const isCorrected = one.writes.some(({ row }) => corrected.has(row.id))
    const hasNews = one.hasNews || returning.size > 0 || isCorrected
    const answer = await describe(sql, tenantId, { ...one, hasNews })
    outcomes.push({ writes: one.writes, answer: { ...answer, lastStamp } })
  }
  return outcomes
}

interface TakenPush {
  readonly push: Push
  readonly verdicts: readonly Verdict[]
  readonly writes: readonly Write[]
  /** Something changed that the device didn't ask for. */
  readonly hasNews: boolean
}

/** Those of people who may not void the document anyway. */
function listGuardedLines({ push, writes }: TakenPush): readonly Write[] {
  const { permissions } = push.caller
  return writes.filter(
    ({ table, row: next }) =>
      isDocumentEventSourcedDetailTable(table) && !isTrusted({ table, next }, permissions),
  )
}

/**
 * Gathers the verdicts of one push into the answer for its device. The last stamp is left to the
 * caller, because it belongs to the whole batch.
 */
async function describe(
  sql: Sql,
  tenantId: string,
  { push, verdicts, hasNews }: TakenPush,
): Promise<Omit<SyncPushAnswer, 'lastStamp'>> {
  const conflicts = verdicts.flatMap((verdict) => verdict.conflicts ?? [])
  const held = verdicts.flatMap((verdict) => verdict.held ?? [])
  // A held row is missing too if nothing is stored under it. Of two held orders, one stored and
  // one new, both ids stand in `heldIds` and only the new one in `missingIds`.
  return {
    conflicts: await withProductHeads(sql, tenantId, conflicts),
    replays: verdicts.flatMap(({ replays = [] }) => replays),
    heldIds: { ...listUnknown(push.changes), ...idsByTable(held) },
    missingIds: idsByTable(held.filter(({ stored }) => !stored)),
    errorDetails: {},
    hasNews,
  }
}

interface Judgement {
  readonly push: Push
  readonly rows: readonly PushedRow[]
  /** They are not quite as the device has sent them. */
  readonly isCorrected: boolean
  readonly absentWriters: AbsentWriters
  readonly verdicts: readonly Verdict[]
}

/** Answers also what had to come back, as it was until then. */
async function judge(
  sql: Sql,
  tenantId: string,
  pushes: readonly Push[],
  removals: ProductRemovals = NO_REMOVALS,
): Promise<readonly [judgements: readonly Judgement[], returned: readonly SyncRecord[]]> {
  // Read anew on each pass, since `bringBack` has run in between. The lists are matched to the
  // pushes by their place, so the order must stay the same.
  const rowsOfEach = await readPushedRows(
    sql,
    tenantId,
    pushes.map(({ sent }) => sent),
  )
  const history = await loadHistory(sql, tenantId, rowsOfEach.flat())
  const judgements: Judgement[] = []
  const returned: SyncRecord[] = []
  // `known` grows during the loop, but each push of this pass is judged with `removals` as it was
  // at the start. What one push adds therefore counts from the next pass on, for the pushes before
  // it as well as for those after it.
  let known = removals
  for (const [place, push] of pushes.entries()) {
    await pauseAfterMany(push.sent)
    const judgement = await judgeOne(sql, push, rowsOfEach[place] ?? [], { history, removals })
    judgements.push(judgement)
    const judged = sortOut(judgement.verdicts)
    const found = await findProductRemovals(sql, tenantId, judgement.rows, judged)
    const next = joinRemovals(known, found)
    if (!next) continue
    returned.push(...(await bringBack(sql, push.caller, found.returning)))
    known = next
  }
  // Comparing the objects is enough, as `known` is replaced only when a join found something. The
  // recursion ends with the first pass that adds nothing: if the first finds one product, the
  // second another and the third none, the verdicts of the third hold.
  if (known === removals) return [judgements, returned]
  // With the products in place, everything about them is judged as if they had never been gone.
  const [last, others] = await judge(sql, tenantId, pushes, known)
  // Judgements of earlier passes are dropped, but what they brought back stays in the list: it has
  // really returned and still has to be counted and announced.
  return [last, [...returned, ...others]]
}

/**
 * Held rows count as waiting only if their verdict has no conflict. Writes are taken from every
 * verdict, with a conflict or without.
 */
function sortOut(verdicts: readonly Verdict[]): JudgedRows {
  const waiting = verdicts.filter(({ conflicts = [] }) => conflicts.length === 0)
  return {
    writes: verdicts.flatMap(({ writes = [] }) => writes),
    waiting: waiting.flatMap(({ held = [] }) =>
      held.map(({ table, next: row }) => ({ table, row })),
    ),
  }
}

/**
 * Collects what the rules have to know about one push before `judgeRows` decides.
 * `withPresentWords` must come first: all later steps work on its rows, not on the sent ones.
 */
async function judgeOne(
  sql: Sql,
  push: Push,
  sent: readonly PushedRow[],
  { history, removals }: { readonly history: History; readonly removals: ProductRemovals },
): Promise<Judgement> {
  const { caller } = push
  const rows = await withPresentWords(sql, caller.tenantId, sent)
  const absentWriters = await readAbsentWriters(sql, caller, rows)
  const newPartners = findNewPartners(rows)
  const owing = await findOwing(sql, caller.tenantId, rows)
  const usedWords = await findUsedWords(sql, caller.tenantId, rows)
  const batchEvidence = readEvidence(rows)
  const rights = { caller, absentWriters, newPartners, batchEvidence, removals, owing, usedWords }
  const verdicts = await judgeRows(sql, rows, history, rights)
  // The arrays are compared, not their contents: a new array counts as a correction, even with
  // equal rows, and the device would be told of news.
  return { push, rows, isCorrected: rows !== sent, absentWriters, verdicts }
}

/** The rows wait on the device, whose next request is told why. */
export function refuseAll(changes: SyncChanges): Outcome {
  const heldIds = listRowIds(changes)
  // Nothing was looked up, so no row is called missing, not even one that was never stored.
  const answer = { conflicts: [], replays: [], heldIds, missingIds: {}, errorDetails: {} }
  return { answer: { ...answer, hasNews: false, lastStamp: 0 }, writes: [] }
}

/**
 * New rows are put under `updated` as well, in the order in which they were pushed.
 */
function readEvidence(rows: readonly PushedRow[]) {
  const batch: Record<string, { updated: SyncRecord[] }> = {}
  for (const { table, next } of rows) {
    batch[table] ??= { updated: [] }
    batch[table].updated.push(next)
  }
  return collectDeleteInducedBatchEvidence(batch)
}

/**
 * A table without rows gets no key, so that no rows at all give an empty object.
 */
function idsByTable(rows: readonly PushedRow[]): Readonly<Record<string, string[]>> {
  const tables = [...groupByTable(rows)]
  return Object.fromEntries(tables.map(([table, own]) => [table, own.map(({ id }) => id)]))
}

/** A newer device may write tables that this server doesn't have yet: their rows wait on the device. */
function listUnknown(changes: SyncChanges): Record<string, string[]> {
  const unknown = Object.entries(changes).filter(([table]) => !isSyncTable(table))
  return listRowIds(Object.fromEntries(unknown))
}
