/**
 * A repair is planned before anything is touched: plans are plain values that can be merged and dropped.
 * Only at the commit do they become prepared operations, all in one batch.
 */

import type { Collection, Model } from '@nozbe/watermelondb'
import type { DirtyRaw } from '@nozbe/watermelondb/RawRecord'
import { type StorableValue, writeModelRawField, writeModelRawFieldInvisibly } from './rawFields'

export type Assignments = Readonly<Record<string, StorableValue>>

export interface RecordAssignments {
  readonly record: Model
  /** By field name, in camelCase. */
  readonly assignments: Assignments
}

export interface DbMutationPlan {
  /** Removed for good, with nothing left to push. */
  readonly destroyRecords: readonly Model[]
  /** Created as they stand, with their own `_status`; the id may be that of a destroyed row. */
  readonly restoreRaws: readonly {
    readonly collection: Collection<Model>
    readonly raw: DirtyRaw
  }[]
  /** Changes that will be pushed. */
  readonly fieldUpdates?: readonly RecordAssignments[] | undefined
  /** Changes that the server must not hear of. */
  readonly invisibleFieldUpdates?: readonly RecordAssignments[] | undefined
  /** Rows with nothing left to push. */
  readonly syncStatusRestores?: readonly SyncStatusRestore[] | undefined
}

export interface SyncStatusRestore {
  readonly record: Model
  readonly isLatest?: boolean | undefined
}

export function emptyDbMutationPlan(): DbMutationPlan {
  return { destroyRecords: [], restoreRaws: [] }
}

export function mergeDbMutationPlans(...plans: readonly DbMutationPlan[]): DbMutationPlan {
  const destroyed = new Map<string, Model>()
  for (const record of plans.flatMap((plan) => plan.destroyRecords)) {
    if (!destroyed.has(rowKey(record))) destroyed.set(rowKey(record), record)
  }
  return {
    destroyRecords: [...destroyed.values()],
    restoreRaws: plans.flatMap((plan) => plan.restoreRaws),
    ...filled('fieldUpdates', plans),
    ...filled('invisibleFieldUpdates', plans),
    ...filled('syncStatusRestores', plans),
  }
}

/** Takes changes of single rows back: what the server never had goes, what it has counts as its own again. */
export function planTakingBack(rows: readonly Model[]): DbMutationPlan {
  return {
    destroyRecords: rows.filter(({ syncStatus }) => syncStatus === 'created'),
    restoreRaws: [],
    syncStatusRestores: rows
      .filter(({ syncStatus }) => syncStatus === 'updated')
      .map((record) => ({ record })),
  }
}

export function rollbackPlanHasWork(plan: DbMutationPlan): boolean {
  return Object.values(plan).some((entries) => entries.length > 0)
}

/** Rows that the plan writes fields of. */
export function rewrittenRecords(plan: DbMutationPlan): ReadonlySet<Model> {
  const updates = [...(plan.fieldUpdates ?? []), ...(plan.invisibleFieldUpdates ?? [])]
  return new Set(updates.map(({ record }) => record))
}

/**
 * Prepares the plan in the order destroy, update, create. The operations must reach the batch in the same
 * tick.
 */
export function prepareDbMutationPlanOps(plan: DbMutationPlan): readonly Model[] {
  return [
    ...plan.destroyRecords.map((record) => record.prepareDestroyPermanently()),
    ...prepareDbMutationPlanUpdateOps(plan),
    ...plan.restoreRaws.map(({ collection, raw }) => collection.prepareCreateFromDirtyRaw(raw)),
  ]
}

/** One update for each record, however many entries name it. A row that the plan destroys needs none. */
export function prepareDbMutationPlanUpdateOps(plan: DbMutationPlan): readonly Model[] {
  const destroyed = new Set(plan.destroyRecords.map(rowKey))
  return [...pendingUpdates(plan)]
    .filter(([record]) => !destroyed.has(rowKey(record)))
    .map(([record, update]) => record.prepareUpdate(() => writeUpdate(record, update)))
}

interface PendingUpdate {
  readonly visible: Assignments
  readonly invisible: Assignments
  readonly restore?: SyncStatusRestore | undefined
}

function pendingUpdates(plan: DbMutationPlan): ReadonlyMap<Model, PendingUpdate> {
  const updates = new Map<Model, PendingUpdate>()
  const change = (record: Model, changed: (update: PendingUpdate) => Partial<PendingUpdate>) => {
    const update = updates.get(record) ?? { visible: {}, invisible: {} }
    updates.set(record, { ...update, ...changed(update) })
  }
  for (const { record, assignments } of plan.fieldUpdates ?? []) {
    change(record, ({ visible }) => ({ visible: { ...visible, ...assignments } }))
  }
  for (const { record, assignments } of plan.invisibleFieldUpdates ?? []) {
    change(record, ({ invisible }) => ({ invisible: { ...invisible, ...assignments } }))
  }
  for (const restore of plan.syncStatusRestores ?? []) change(restore.record, () => ({ restore }))
  return updates
}

function writeUpdate(record: Model, { visible, invisible, restore }: PendingUpdate): void {
  for (const [field, value] of Object.entries(invisible)) {
    writeModelRawFieldInvisibly(record, field, value)
  }
  for (const [field, value] of Object.entries(visible)) writeModelRawField(record, field, value)
  if (!restore) return
  // Partners and other single rows have no versions.
  if (restore.isLatest !== undefined && 'is_latest' in record.collection.schema.columns) {
    writeModelRawField(record, 'isLatest', restore.isLatest)
  }
  record._raw._status = 'synced'
  record._raw._changed = ''
}

type OptionalList = 'fieldUpdates' | 'invisibleFieldUpdates' | 'syncStatusRestores'

function filled(list: OptionalList, plans: readonly DbMutationPlan[]): Partial<DbMutationPlan> {
  const entries = plans.flatMap((plan): readonly unknown[] => plan[list] ?? [])
  return entries.length > 0 ? { [list]: entries } : {}
}

function rowKey({ table, id }: Model): string {
  return `${table}:${id}`
}
