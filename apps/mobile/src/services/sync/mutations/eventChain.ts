/**
 * A document and each of its lines is a chain of versions, the latest of which is in force. A change on this
 * device adds a version and retires the one before. Here is decided, version by version, what taking such
 * changes back means; nothing is written.
 */

import { groupBy } from '@corvane/shared/records'
import type { Model } from '@nozbe/watermelondb'
import { type DbMutationPlan, emptyDbMutationPlan, mergeDbMutationPlans } from './plan'

export type DesRowClass =
  | 'historicalSynced'
  | 'demotedPredecessor'
  | 'rejectedTail'
  /** Changed in place, which versions never are. */
  | 'updatedLatestAnomaly'

/** Versions of one chain. Synced ones may be among them: they stay as they are. */
export interface ChainPartition {
  /** To be taken back. */
  readonly rejectedTailRows: readonly Model[]
  /** The versions that those retired. */
  readonly demotedPredecessorRows: readonly Model[]
}

export type ChainStrategy =
  /** The newest version left is in force again, whether the server has it or not. */
  | 'promoteToLatest'
  /** The server has a later version: what this one retired is history. */
  | 'restoreAsHistorical'
  /** Nothing of this device is left. */
  | 'serverWinsDiscard'

export type ChainKeyColumn = 'business_id' | 'line_business_id'

export function readRawIsLatest(record: Model): boolean {
  return record._getRaw('is_latest') === true
}

export function classifyDesRow(record: Model): DesRowClass {
  const status = record.syncStatus
  const isLatest = readRawIsLatest(record)
  if (status === 'synced') return 'historicalSynced'
  if (status === 'created') return isLatest ? 'rejectedTail' : 'demotedPredecessor'
  if (status === 'updated') return isLatest ? 'updatedLatestAnomaly' : 'demotedPredecessor'
  const tag = '[DesEventChainRollback]'
  if (status === 'deleted') {
    throw new Error(`${tag} unexpected deleted sync status in ${record.id}`)
  }
  throw new Error(`${tag} unknown sync status "${status}" in ${record.id}`)
}

export function isDemotedPredecessor(record: Model): boolean {
  const status = record.syncStatus
  return !readRawIsLatest(record) && (status === 'updated' || status === 'created')
}

export function planServerWinsDiscardRows(
  rows: readonly Model[],
  label: string,
  tag = '[OrderAggregate]',
): DbMutationPlan {
  const isDemoted = (row: Model) => classifyDesRow(row) === 'demotedPredecessor'
  const partition = {
    rejectedTailRows: rows.filter((row) => !isDemoted(row)),
    demotedPredecessorRows: rows.filter(isDemoted),
  }
  return planDesEventChainConvergence(partition, label, tag, 'serverWinsDiscard')
}

/** For rows of several chains, such as the lines of a document. */
export function planServerWinsDiscardRowsByDesChainKey(
  rows: readonly Model[],
  column: ChainKeyColumn,
  label: string,
  tag?: string,
): DbMutationPlan {
  const plans = [...groupRowsByChainKey(rows, column)].map(([key, chain]) =>
    planServerWinsDiscardRows(chain, `${label}:${key}`, tag),
  )
  return mergeDbMutationPlans(...plans)
}

export function groupRowsByChainKey(
  rows: readonly Model[],
  column: ChainKeyColumn,
): ReadonlyMap<string, readonly Model[]> {
  return groupBy(rows, (row) => {
    const key = row._getRaw(column)
    if (key) return String(key)
    throw new Error(`[SyncStatusRollback] missing ${column} on ${row.id}`)
  })
}

/** Of the versions in force here, only the rejected ones are taken back. */
export function partitionPartialIntentRows(
  rows: readonly Model[],
  isRejected: (row: Model) => boolean,
): ChainPartition {
  const isSynced = (row: Model) => row.syncStatus === 'synced'
  const others = rows.filter((row) => !isDemotedPredecessor(row))
  return {
    rejectedTailRows: others.filter((row) => isSynced(row) || isRejected(row)),
    demotedPredecessorRows: rows.filter(isDemotedPredecessor),
  }
}

export function mergePartialIntentRollbackPartitions(
  rejectedTailRows: readonly Model[],
  demotedPredecessorRows: readonly Model[],
  label: string,
  tag: string,
  strategy: Exclude<ChainStrategy, 'serverWinsDiscard'> = 'promoteToLatest',
): DbMutationPlan {
  const partition = { rejectedTailRows, demotedPredecessorRows }
  return planDesEventChainConvergence(partition, label, tag, strategy)
}

export function planDesEventChainConvergence(
  { rejectedTailRows, demotedPredecessorRows }: ChainPartition,
  label: string,
  tag: string,
  strategy: ChainStrategy,
): DbMutationPlan {
  const fates: readonly (readonly [Model, RowFate])[] = [
    ...rejectedTailRows.map((row) => [row, tailFate(row, `${label}:tail`, tag, strategy)] as const),
    ...demotedPredecessorRows.map(
      (row) => [row, demotedFate(row, `${label}:demoted-predecessor`, tag, strategy)] as const,
    ),
  ]
  const rowsWith = (fate: RowFate) => fates.flatMap(([row, its]) => (its === fate ? [row] : []))
  const head = electHead(rowsWith('candidate'), rowsWith('skip').filter(readRawIsLatest))
  return mergeDbMutationPlans(...fates.map(([row, fate]) => planRow(row, fate, row === head)))
}

/** Ledger rows that turned out to repeat what the server holds. The server hears nothing of their removal. */
export function planAppendOnlyOrphanConvergence(
  rows: readonly Model[],
  label: string,
  tag = '[AppendOnlyOrphanConvergence]',
): DbMutationPlan {
  const plans = rows.map((record): DbMutationPlan => {
    const status = record.syncStatus
    if (status === 'created') return destroy(record)
    if (status !== 'synced') {
      throw new Error(`${tag} unexpected ${status} append-only orphan in ${label}/${record.id}`)
    }
    return {
      ...emptyDbMutationPlan(),
      fieldUpdates: [{ record, assignments: { isDeleted: true } }],
      syncStatusRestores: [{ record }],
    }
  })
  return mergeDbMutationPlans(...plans)
}

/** The stock and money that a document's change moved on this device. */
export function planDestroyCreatedRows(
  rows: readonly Model[],
  label: string,
  tag = '[SyncStatusRollback]',
): DbMutationPlan {
  const plans = rows.map((record) => {
    const status = record.syncStatus
    if (status === 'updated' || status === 'deleted') {
      throw new Error(`${tag} unexpected ${status} side-effect row in ${label}/${record.id}`)
    }
    return status === 'created' ? destroy(record) : emptyDbMutationPlan()
  })
  return mergeDbMutationPlans(...plans)
}

type RowFate = 'skip' | 'destroy' | 'candidate' | 'forcedHistorical'

function tailFate(row: Model, label: string, tag: string, strategy: ChainStrategy): RowFate {
  const status = row.syncStatus
  if (status === 'synced') return 'skip'
  if (strategy === 'serverWinsDiscard' || status === 'created') return 'destroy'
  if (status !== 'updated') {
    throw new Error(`${tag} unknown sync status "${status}" in ${label}/${row.id}`)
  }
  if (readRawIsLatest(row)) {
    throw new Error(`${tag} unexpected updated latest row in ${label}/${row.id}`)
  }
  return 'candidate'
}

function demotedFate(row: Model, label: string, tag: string, strategy: ChainStrategy): RowFate {
  const rowClass = classifyDesRow(row)
  if (rowClass === 'historicalSynced') return 'skip'
  if (rowClass !== 'demotedPredecessor') {
    throw new Error(`${tag} unhandled role "${rowClass}" in ${label}/${row.id}`)
  }
  if (strategy === 'promoteToLatest') return 'candidate'
  if (row.syncStatus === 'created') return 'destroy'
  return strategy === 'restoreAsHistorical' ? 'forcedHistorical' : 'candidate'
}

/** None when the server's own latest version is here already: a chain has one version in force. */
function electHead(candidates: readonly Model[], syncedHeads: readonly Model[]): Model | undefined {
  const newest = candidates.reduce<Model | undefined>(newerRow, undefined)
  if (!newest) return undefined
  return syncedHeads.some((row) => sequenceOf(row) >= sequenceOf(newest)) ? undefined : newest
}

function newerRow(newest: Model | undefined, row: Model): Model {
  if (!newest) return row
  const difference = sequenceOf(row) - sequenceOf(newest)
  return difference > 0 || (difference === 0 && row.id > newest.id) ? row : newest
}

function sequenceOf(row: Model): number {
  return Number(row._getRaw('sequence') ?? 0)
}

function planRow(record: Model, fate: RowFate, isHead: boolean): DbMutationPlan {
  if (fate === 'skip') return emptyDbMutationPlan()
  if (fate === 'destroy') return destroy(record)
  if (record.syncStatus === 'updated') {
    return { ...emptyDbMutationPlan(), syncStatusRestores: [{ record, isLatest: isHead }] }
  }
  if (!isHead) return destroy(record)
  return { ...emptyDbMutationPlan(), fieldUpdates: [{ record, assignments: { isLatest: true } }] }
}

function destroy(record: Model): DbMutationPlan {
  return { ...emptyDbMutationPlan(), destroyRecords: [record] }
}
