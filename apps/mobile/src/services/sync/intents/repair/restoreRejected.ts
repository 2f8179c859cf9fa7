/** Puts rows back that the server refused to change or to delete. */

import type { Database } from '@nozbe/watermelondb'
import { fetchStoredRows } from '../../../../database/objectLayer/storedRows'
import { findOptionalById } from '../../../../database/queries/versionedRows'
import { createLogger } from '../../../../log/logger'
import { describeWithdrawal } from '../../describeWithdrawal'
import { rememberDiscardedWork } from '../../discardedWork'
import { commitPreparedMutationBatch } from '../../mutations/commit'
import { emptyDbMutationPlan } from '../../mutations/plan'
import { applyServerRecordToRaw } from '../../mutations/rawFields'
import { addToRefetchList, refetchNameOf } from '../../mutations/refetchList'
import { runSyncMutationWrite } from '../../mutations/writer'

export interface RowName {
  readonly tableName: string
  readonly id: string
}

export interface RejectedUpdate extends RowName {
  readonly serverRecord: Readonly<Record<string, unknown>>
}

/**
 * Names the rows that could not be put back; an empty list means that every restore went through.
 */
export interface Restoration {
  readonly failures: readonly RowName[]
}

const log = createLogger('RestoreRejected')

export function restoreRejectedUpdatesFromServer(
  database: Database,
  updates: readonly RejectedUpdate[],
): Promise<Restoration> {
  return restoreEach(database, updates, (update) => restoreUpdate(database, update))
}

export function restoreRejectedDeletes(
  database: Database,
  idsByTable: ReadonlyMap<string, readonly string[]>,
): Promise<Restoration> {
  // Flattens the map into one entry for each row, so that p1 and p2 of one table get separate
  // writes and one can fail without the other.
  const rows = [...idsByTable].flatMap(([tableName, ids]) => ids.map((id) => ({ tableName, id })))
  return restoreEach(database, rows, ({ tableName, id }) =>
    takeBackDeletions(database, tableName, [id]),
  )
}

/**
 * To be called in a sync mutation write. The rows come back with the next pull, as the server has them: others
 * may have changed them since they were deleted here.
 */
export async function takeBackDeletions(
  database: Database,
  table: string,
  ids: readonly string[],
): Promise<void> {
  const rows = await fetchStoredRows(database, table, ids)
  // Ids without a stored row, or whose row is no longer marked as deleted, are passed over, so a
  // live row is never destroyed here.
  const deleted = [...rows.values()].filter((row) => row._status === 'deleted')
  const names = deleted.map((row) => ({ table, name: refetchNameOf(table, row) }))
  // The names go on the list before the rows are destroyed. The other way round, a failure in
  // between would leave the device without the row and without a note to fetch it.
  await addToRefetchList(database, names)
  const deletedIds = deleted.map(({ id }) => String(id))
  await database.adapter.destroyDeletedRecords(table, deletedIds)
}

/** One write for each row: a row that can't be stored doesn't keep the others from it. */
async function restoreEach<Row extends RowName>(
  database: Database,
  rows: readonly Row[],
  restore: (row: Row) => Promise<void>,
): Promise<Restoration> {
  const failures: RowName[] = []
  for (const row of rows) {
    const { tableName, id } = row
    try {
      // The rows take their turn: each write is awaited before the next begins. An error is logged
      // and noted by row, and the loop goes on.
      await runSyncMutationWrite(database, () => restore(row))
    } catch (error) {
      log.error('A refused row could not be put back', { tableName, id, error })
      failures.push({ tableName, id })
    }
  }
  return { failures }
}

async function restoreUpdate(
  database: Database,
  { tableName, id, serverRecord }: RejectedUpdate,
): Promise<void> {
  const record = await findOptionalById(database.get(tableName), id)
  // There is nothing here to write on, so the row is asked for again by its id. This counts as a
  // success, not as a failure.
  if (!record) return addToRefetchList(database, [{ table: tableName, name: id }])
  // This plan is never applied. It only tells describeWithdrawal which record is about to lose its
  // local changes.
  const takenBack = { ...emptyDbMutationPlan(), syncStatusRestores: [{ record }] }
  // Has to come before prepareUpdate, which runs its callback at once: after that the record holds
  // the server's values, and what the user had entered could no longer be described.
  await rememberDiscardedWork(database, await describeWithdrawal(database, takenBack))
  const restored = record.prepareUpdate(() => {
    applyServerRecordToRaw(record, serverRecord)
    // Set last in the callback, because writing fields through the model marks them as changed.
    // With both marks cleared the row counts as the server's own and isn't pushed again.
    record._raw._status = 'synced'
    record._raw._changed = ''
  })
  await commitPreparedMutationBatch(database, [restored])
}
