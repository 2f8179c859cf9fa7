/**
 * Two devices have entered the same customer, supplier or colour. The server's row stays, and what this
 * device has written for its own goes over to it.
 */

import { keysToSnakePlain } from '@corvane/shared/records'
import { isLWWTable, type UniqueConstraintMerge } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import type { DirtyRaw } from '@nozbe/watermelondb/RawRecord'
import { normalizeError } from '../../../database/normalizeError'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { withdrawWork } from '../discardedWork'
import { applyDbMutationPlan } from '../mutations/commit'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
  planTakingBack,
} from '../mutations/plan'
import { runSyncMutationWrite } from '../mutations/writer'
import { announceMergedRow } from './mergedRows'
import { fetchReferences } from './references'

export type DuplicateRow = Pick<
  UniqueConstraintMerge,
  'type' | 'table' | 'localId' | 'serverRecord'
>

export interface MergeReport {
  /** How many of the rows are settled. */
  readonly merged: number
  readonly errors: readonly string[]
}

export async function handleMergeConflicts(
  database: Database,
  duplicates: readonly DuplicateRow[],
): Promise<MergeReport> {
  const errors: string[] = []
  for (const duplicate of duplicates) {
    try {
      await mergeDuplicate(database, duplicate)
    } catch (error) {
      errors.push(normalizeError(error).message)
    }
  }
  return { merged: duplicates.length - errors.length, errors }
}

async function mergeDuplicate(database: Database, duplicate: DuplicateRow): Promise<void> {
  const { table, localId } = duplicate
  const serverId = String(duplicate.serverRecord.id ?? '')
  if (serverId === '') throw new Error(`The server's row of ${table} has no id`)
  const isMerged = await runSyncMutationWrite(database, async () => {
    const local = await findOptionalById(database.get(table), localId)
    if (!local) return false
    // Two that the server knows are two. This one only took a name or phone that is in use.
    if (local.syncStatus !== 'created') {
      await withdrawWork(database, planTakingBack([local]))
      return false
    }
    const plan = await planMerge(database, local, duplicate, serverId)
    await applyDbMutationPlan(database, plan)
    return true
  })
  if (isMerged) announceMergedRow({ table, localId, serverId })
}

async function planMerge(
  database: Database,
  local: Model,
  { table, serverRecord }: DuplicateRow,
  serverId: string,
): Promise<DbMutationPlan> {
  const references = await fetchReferences(database, table, local.id)
  const updates = references.map(({ record, field }) => ({
    record,
    assignments: { [field]: serverId },
  }))
  // Documents and ledgers are never rewritten on the server; new rows travel whole in any case.
  const isPushed = ({ record }: { readonly record: Model }) => isLWWTable(record.table)
  const rewired = {
    ...emptyDbMutationPlan(),
    destroyRecords: [local],
    fieldUpdates: updates.filter(isPushed),
    invisibleFieldUpdates: updates.filter((update) => !isPushed(update)),
  }
  const known = await findOptionalById(database.get(table), serverId)
  return mergeDbMutationPlans(rewired, planServerRow(local, known, serverRecord, serverId))
}

/** What was entered here fills in what the server's row leaves empty, now and as far as this device knew it. */
function planServerRow(
  local: Model,
  known: Model | undefined,
  serverRecord: DuplicateRow['serverRecord'],
  serverId: string,
): DbMutationPlan {
  const server: DirtyRaw = keysToSnakePlain(serverRecord)
  const added = Object.keys(local.collection.schema.columns).filter(
    (column) =>
      !OWN_COLUMNS.has(column) &&
      isBlank(server[column]) &&
      isBlank(known?._getRaw(column)) &&
      !isBlank(local._getRaw(column)),
  )
  const additions = Object.fromEntries(added.map((column) => [column, local._getRaw(column)]))
  const plan = emptyDbMutationPlan()
  if (known) {
    const updates = added.length > 0 ? [{ record: known, assignments: additions }] : []
    return { ...plan, fieldUpdates: updates }
  }
  const raw = {
    ...server,
    ...additions,
    id: serverId,
    _status: added.length > 0 ? 'updated' : 'synced',
    _changed: added.join(','),
  }
  return { ...plan, restoreRaws: [{ collection: local.collection, raw }] }
}

const OWN_COLUMNS: ReadonlySet<string> = new Set([
  'tenant_id',
  'created_at',
  'created_by',
  'last_modified',
  'is_deleted',
  'prev_event_id',
  // They explain a price, and belong to the one beside them.
  'pack_ratio',
  'pack_unit_name',
])

function isBlank(value: unknown): boolean {
  return value === undefined || value === null || value === ''
}
