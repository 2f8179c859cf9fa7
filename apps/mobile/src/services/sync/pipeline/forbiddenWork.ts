/**
 * A sale was made while its clerk had the right to it and worked in that shop. If that has changed before it could be
 * sent, it waits on this device for somebody who may send it.
 */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { fetchUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { createLogger } from '../../../log/logger'
import { setAside } from '../../session/workSetAside/workSetAside'
import { buildPurgeMutationPlan, uniqueRecords } from '../intents/giveUp/purgePlan'
import { readRecordId } from '../intents/group/records'
import { applyDbMutationPlan } from '../mutations/commit'
import type { DbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { readColumn } from '../orders/keys'
import { findForbiddenRows, IS_FOR_OTHERS } from './forbiddenRows'

const log = createLogger('ForbiddenWork')

/** Sets documents aside with all that they stand on. Answers the conflicts that are left. */
export async function leaveForbiddenWork(
  database: Database,
  conflicts: readonly SyncConflict[],
  userId: string,
): Promise<readonly SyncConflict[]> {
  const codes = new Map(
    conflicts.flatMap((conflict) =>
      conflict.type === 'rejected_mutation' ? [[keyOfConflict(conflict), conflict.code]] : [],
    ),
  )
  if (![...codes.values()].some((code) => IS_FOR_OTHERS.has(code))) return conflicts
  const { changes, affectedRecords } = await fetchUnsentChanges(database)
  const { leaving, shared } = findForbiddenRows(changes, (row) => codes.get(keyOf(row)))
  const recordsOf = (rows: readonly NamedRow[]) => {
    const keys = new Set(rows.map(keyOf))
    return affectedRecords.filter((record) => keys.has(keyOf(record)))
  }
  const records = recordsOf(leaving)
  if (records.length === 0) return conflicts
  const work = { records, shared: recordsOf(shared), userId }
  await runSyncMutationWrite(database, () => leaveRecords(database, work))
  const keys = new Set(leaving.map(keyOf))
  return conflicts.filter((conflict) => !keys.has(keyOfConflict(conflict)))
}

interface ForbiddenWork {
  readonly records: readonly Model[]
  /** Kept with them, and here. */
  readonly shared: readonly Model[]
  readonly userId: string
}

async function leaveRecords(
  database: Database,
  { records, shared, userId }: ForbiddenWork,
): Promise<void> {
  const plan = await buildPurgeMutationPlan(database, records)
  const left = uniqueRecords([...records, ...listTakenBack(plan), ...shared])
  // Whoever sends a colleague's work may lack the right as well.
  const author = left.map((record) => readColumn(record, 'operated_by')).find(Boolean)
  await setAside(database, left, author ?? userId, author !== undefined && author !== userId)
  await applyDbMutationPlan(database, plan)
  log.warn('Work is left to others', { rows: left.length })
}

function listTakenBack({ destroyRecords, syncStatusRestores = [] }: DbMutationPlan) {
  return [...destroyRecords, ...syncStatusRestores.map(({ record }) => record)].filter(
    ({ syncStatus }) => syncStatus !== 'synced',
  )
}

interface NamedRow {
  readonly table: string
  readonly id: string
}

const keyOf = ({ table, id }: NamedRow) => `${table}/${id}`

function keyOfConflict(conflict: SyncConflict): string {
  return keyOf({ table: conflict.table, id: readRecordId(conflict) })
}
