/**
 * A pull brings a product, SKU or supplier price that this device has under another row id. The server's row
 * takes the place of the local ones, with what was changed here and not yet sent laid over it.
 */

import type { Collection, Model } from '@nozbe/watermelondb'
import { type DirtyRaw, sanitizedRaw } from '@nozbe/watermelondb/RawRecord'
import type { DbMutationPlan } from '../mutations/plan'
import type { ConflictRow } from '../orders/conflictRows'
import { productHeadGroupKey, readIncomingHeadKey } from '../products/heads'
import { ownColumnsOf } from './ownColumns'

export interface IncomingHeads {
  /** Pulled rows of one table, by their column names. */
  readonly incoming: readonly ConflictRow[]
  /** The local heads by their group key. */
  readonly localGroups: ReadonlyMap<string, readonly Model[]>
  readonly collection: Collection<Model>
}

export interface HeadConvergence {
  /** Pulled rows that are not to be stored as they came. */
  readonly consumedRecords: ReadonlySet<ConflictRow>
  readonly plan: DbMutationPlan
  /** Ids of rows that go, and of those that replace them: SKUs name their product by its row. */
  readonly idReplacements: ReadonlyMap<string, string>
}

export function planProductHeadConvergence({
  incoming,
  localGroups,
  collection,
}: IncomingHeads): HeadConvergence {
  const latest = new Map(incoming.map((row) => [keyOf(row) ?? row, row]))
  const consumedRecords = new Set(incoming.filter((row) => latest.get(keyOf(row) ?? row) !== row))
  const idReplacements = new Map<string, string>()
  const destroyRecords: Model[] = []
  const restoreRaws: { readonly collection: Collection<Model>; readonly raw: DirtyRaw }[] = []

  for (const [key, row] of latest) {
    if (typeof key !== 'string') continue
    const local = localGroups.get(key) ?? []
    const others = local.filter(({ id }) => id !== row.id)
    if (isDeleted(row)) {
      // The removed row itself stays: a server that is put back to an earlier state has to hear of it again. Goods that
      // came in here may bring it back, and then what was changed counts.
      destroyRecords.push(...others)
      if (local.length === 0) consumedRecords.add(row)
    } else if (others.length > 0) {
      for (const { id } of others) idReplacements.set(id, String(row.id))
      const isEdited = local.some(({ syncStatus }) => syncStatus !== 'synced')
      destroyRecords.push(...(isEdited ? local : others))
      if (!isEdited) continue
      restoreRaws.push({ collection, raw: layEditsOver(row, local, collection) })
      consumedRecords.add(row)
    }
  }
  return { consumedRecords, plan: { destroyRecords, restoreRaws }, idReplacements }
}

/** The server has this row, so it never counts as new: a refusal would remove it from the device. */
function layEditsOver(
  row: ConflictRow,
  local: readonly Model[],
  { schema }: Collection<Model>,
): DirtyRaw {
  const pulled: DirtyRaw = sanitizedRaw({ ...row }, schema)
  const edits = local
    .filter(({ syncStatus }) => syncStatus !== 'synced')
    .sort((a, b) => lastModifiedOf(a) - lastModifiedOf(b))
    .map(ownColumnsOf)
  const edited: DirtyRaw = Object.assign({ ...pulled }, ...edits, { is_latest: true })
  const changed = Object.keys(schema.columns).filter(
    (column) => column !== 'is_latest' && edited[column] !== pulled[column],
  )
  const _status = changed.length > 0 ? 'updated' : 'synced'
  return { ...edited, _status, _changed: changed.join(',') }
}

function keyOf(row: ConflictRow): string | undefined {
  const key = readIncomingHeadKey(row)
  return key && productHeadGroupKey(key.tenantId, key.businessId)
}

function isDeleted(row: ConflictRow): boolean {
  return Boolean(row.is_deleted ?? row.isDeleted)
}

function lastModifiedOf(row: Model): number {
  return Number(row._getRaw('last_modified'))
}
