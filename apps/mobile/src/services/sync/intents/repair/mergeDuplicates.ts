/**
 * Two devices have entered the same customer, supplier or colour. The server's row stays, and what this
 * device has written for its own goes over to it.
 */

import { keysToSnakePlain } from '@corvane/shared/records'
import { isLWWTable, type UniqueConstraintMerge } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import type { DirtyRaw } from '@nozbe/watermelondb/RawRecord'
import { normalizeError } from '../../../../database/normalizeError'
import { findOptionalById } from '../../../../database/queries/versionedRows'
import { rememberDiscardedWork, withdrawWork } from '../../discardedWork'
import { applyDbMutationPlan } from '../../mutations/commit'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
  planTakingBack,
} from '../../mutations/plan'
import { runSyncMutationWrite } from '../../mutations/writer'
import { describeMerge } from '../../replacedValues'
import { planParkedSales } from './followIds'
import { hasGivenUpValue } from './givenUpValue'
import { announceMergedRow } from './mergedRows'
import { fetchReferences } from './references'

export type DuplicateRow = Pick<
  UniqueConstraintMerge,
  'type' | 'table' | 'localId' | 'serverRecord' | 'conflictField' | 'conflictValue'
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
    if (!local || hasGivenUpValue(local, duplicate)) return false
    // Two that the server knows are two. This one only took a name or phone that is in use.
    if (local.syncStatus !== 'created') {
      await withdrawWork(database, planTakingBack([local]))
      return false
    }
    const known = await findOptionalById(database.get(table), serverId)
    const filledIn = listFilledIn(local, known, duplicate.serverRecord)
    const works = await describeMerge(database, local, duplicate.serverRecord, filledIn)
    await rememberDiscardedWork(database, works)
    const references = await planReferences(database, local, serverId)
    const row = planServerRow({ local, known, serverId, filledIn, ...duplicate })
    const parked = await planParkedSales(database, new Map([[localId, serverId]]))
    await applyDbMutationPlan(database, mergeDbMutationPlans(references, parked, row))
    return true
  })
  if (isMerged) announceMergedRow({ table, localId, serverId })
}

/** What names this device's row follows, and the row goes. */
async function planReferences(
  database: Database,
  local: Model,
  serverId: string,
): Promise<DbMutationPlan> {
  const references = await fetchReferences(database, local.table, local.id)
  const updates = references.map(({ record, field }) => ({
    record,
    assignments: { [field]: serverId },
  }))
  // Documents and ledgers are never rewritten on the server; new rows travel whole in any case.
  const isPushed = ({ record }: { readonly record: Model }) => isLWWTable(record.table)
  return {
    ...emptyDbMutationPlan(),
    destroyRecords: [local],
    fieldUpdates: updates.filter(isPushed),
    invisibleFieldUpdates: updates.filter((update) => !isPushed(update)),
  }
}

/** What was entered here fills in what the server's row leaves empty, now and as far as this device knew it. */
function listFilledIn(
  local: Model,
  known: Model | undefined,
  serverRecord: DuplicateRow['serverRecord'],
): readonly string[] {
  const server: DirtyRaw = keysToSnakePlain(serverRecord)
  return Object.keys(local.collection.schema.columns).filter(
    (column) =>
      !OWN_COLUMNS.has(column) &&
      isBlank(server[column]) &&
      isBlank(known?._getRaw(column)) &&
      !isBlank(local._getRaw(column)),
  )
}

interface MergedRows extends Pick<DuplicateRow, 'serverRecord'> {
  readonly local: Model
  /** The server's row, if it is here already. */
  readonly known: Model | undefined
  readonly serverId: string
  readonly filledIn: readonly string[]
}

function planServerRow({
  local,
  known,
  serverId,
  serverRecord,
  filledIn,
}: MergedRows): DbMutationPlan {
  const additions = Object.fromEntries(filledIn.map((column) => [column, local._getRaw(column)]))
  const plan = emptyDbMutationPlan()
  if (known) {
    const updates = filledIn.length > 0 ? [{ record: known, assignments: additions }] : []
    return { ...plan, fieldUpdates: updates }
  }
  const raw = {
    ...keysToSnakePlain(serverRecord),
    ...additions,
    id: serverId,
    _status: filledIn.length > 0 ? 'updated' : 'synced',
    _changed: filledIn.join(','),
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
