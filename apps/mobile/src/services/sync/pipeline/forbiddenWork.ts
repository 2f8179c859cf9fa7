/**
 * A sale was made while its clerk had the right to it and worked in that shop. If that has changed before it could be
 * sent, it waits on this device for somebody who may send it.
 */

import { FINANCIAL_REVERSE_HEADER_TABLES } from '@corvane/shared/ledger'
import {
  isDeleteInducedInventoryZeroingWrite,
  isDocumentEventSourcedHeaderTable,
  listParcels,
  SYNC_ERROR_CODES,
  type SyncConflict,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { fetchUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { createLogger } from '../../../log/logger'
import { setAside } from '../../session/leftWork/leftWork'
import { buildPurgeMutationPlan, uniqueRecords } from '../intents/purgePlan'
import { readRecordId } from '../intents/records'
import { applyDbMutationPlan } from '../mutations/commit'
import type { DbMutationPlan } from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { readColumn } from '../orders/keys'

const log = createLogger('ForbiddenWork')

/** The user lacks the right, or works in another shop. */
export const IS_FOR_OTHERS: ReadonlySet<string> = new Set([
  SYNC_ERROR_CODES.PERMISSION_DENIED,
  SYNC_ERROR_CODES.SHOP_MISMATCH,
])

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
  const codeOf = (row: NamedRow) => codes.get(keyOf(row))
  const forbidden = listParcels(changes).filter((parcel) => {
    const own = parcel.flatMap((row) => codeOf(row) ?? [])
    // Nobody has counted a deleted product: its stocktake goes with the deletion.
    const entered = parcel.filter(
      ({ table, record }) => !isDeleteInducedInventoryZeroingWrite(table, record),
    )
    const isWork = entered.some(
      (row) => isDocument(row) || codeOf(row) === SYNC_ERROR_CODES.SHOP_MISMATCH,
    )
    return isWork && own.length > 0 && own.every((code) => IS_FOR_OTHERS.has(code))
  })
  const keys = new Set(forbidden.flat().map(keyOf))
  const records = affectedRecords.filter((record) => keys.has(keyOf(record)))
  if (records.length === 0) return conflicts
  await runSyncMutationWrite(database, () => leaveRecords(database, records, userId))
  return conflicts.filter((conflict) => !keys.has(keyOfConflict(conflict)))
}

async function leaveRecords(
  database: Database,
  records: readonly Model[],
  userId: string,
): Promise<void> {
  const plan = await buildPurgeMutationPlan(database, records)
  const left = uniqueRecords([...records, ...listTakenBack(plan)])
  // Whoever sends a colleague's work may lack the right as well.
  const author = left.map((record) => readColumn(record, 'operated_by')).find(Boolean)
  await setAside(database, left, author ?? userId)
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

/** Customers and products alone are entered again sooner than the owner comes. */
function isDocument({ table }: NamedRow): boolean {
  return FINANCIAL_REVERSE_HEADER_TABLES.has(table) || isDocumentEventSourcedHeaderTable(table)
}

const keyOf = ({ table, id }: NamedRow) => `${table}/${id}`

function keyOfConflict(conflict: SyncConflict): string {
  return keyOf({ table: conflict.table, id: readRecordId(conflict) })
}
