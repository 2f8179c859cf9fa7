/** Sends what this device has written. Only after a pull: the server judges it by what the device could know. */

import {
  isLWWTable,
  type RowIdsByTable,
  readSyncRecordField,
  SYNC_BATCH_SIZE,
  type SyncChanges,
  type SyncRecord,
  sendInParts,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { getLastPulledAt } from '@nozbe/watermelondb/sync/impl'
import { isChangeSetEmpty } from '@nozbe/watermelondb/sync/impl/helpers'
import { fetchUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import {
  addToRefetchList,
  forgetRefetched,
  listByTable,
  type NamedRow,
  refetchNameOf,
} from '../mutations/refetchList'
import { runSyncMutationWrite } from '../mutations/writer'
import { headerEventExistsByAnchor } from '../settlement/ledger'
import { readSeenStamp, rememberSeenStamp } from './seenStamp'

export interface LocalPush {
  readonly database: Database
  /** Called for each part, if there is much. */
  readonly pushChanges: (request: {
    readonly changes: SyncChanges
    readonly lastPulledAt: number
  }) => Promise<PushedPart>
}

export interface PushedPart {
  /** The rows that the server has not stored. */
  readonly rejectedIds: RowIdsByTable
  /** Of which it doesn't have an earlier state either. */
  readonly missingIds: RowIdsByTable
  /** What the server has stored the others under. Unknown, as 0, to older servers. */
  readonly stamp: number
}

/** Rows that were changed again on the way, and those that the server has not stored, stay unsent. */
export async function pushLocalChangesAfterPull({
  database,
  pushChanges,
}: LocalPush): Promise<void> {
  const lastPulledAt = await getLastPulledAt(database)
  if (lastPulledAt === null) {
    throw new Error('[Sync] Cannot push local changes before first pull')
  }
  const { changes: unsent, affectedRecords } = await fetchUnsentChanges(database)
  if (isChangeSetEmpty(unsent)) return
  const changes = await excludeOrphanSettlementLedgerRows(database, unsent)
  const records = new Map(affectedRecords.map((record) => [`${record.table}:${record.id}`, record]))
  // A bad connection then costs no more than a part of what has gathered.
  await sendInParts(changes, SYNC_BATCH_SIZE, async (part) => {
    const newThings = listNewThings(part)
    // Should the answer get lost, the next pull begins with them: another customer may have the phone by now.
    await runSyncMutationWrite(database, () => addToRefetchList(database, newThings))
    const seenStamp = Math.max(lastPulledAt, await readSeenStamp(database))
    const { rejectedIds, missingIds, stamp } = await pushChanges({
      changes: part,
      lastPulledAt: seenStamp,
    })
    await runSyncMutationWrite(database, async () => {
      await rememberSeenStamp(database, stamp)
      await markAsSynced(database, records, { stored: withoutRejected(part, rejectedIds), stamp })
      await forgetRefetched(database, listByTable(newThings))
    })
    return { heldIds: rejectedIds, missingIds }
  })
}

function listNewThings(changes: SyncChanges): readonly NamedRow[] {
  return Object.entries(changes)
    .filter(([table]) => isLWWTable(table))
    .flatMap(([table, { created }]) =>
      created.map((row) => ({ table, name: refetchNameOf(table, row) })),
    )
}

/** Money counted towards a version that is gone waits until it is counted towards the order as it is now. */
async function excludeOrphanSettlementLedgerRows(
  database: Database,
  changes: SyncChanges,
): Promise<SyncChanges> {
  const { settlement_allocations: ledger } = changes
  if (!ledger) return changes
  const [created, updated] = await Promise.all(
    [ledger.created, ledger.updated].map(async (rows) => {
      const isAnchored = await Promise.all(rows.map((row) => hasAnchor(database, row)))
      return rows.filter((_, index) => isAnchored[index])
    }),
  )
  const anchored = { created: created ?? [], updated: updated ?? [], deleted: ledger.deleted }
  return { ...changes, settlement_allocations: anchored }
}

function hasAnchor(database: Database, row: SyncRecord): Promise<boolean> {
  return headerEventExistsByAnchor(database, {
    table: readSyncRecordField(row, 'order_table'),
    tenantId: readSyncRecordField(row, 'tenant_id'),
    billNo: readSyncRecordField(row, 'order_bill_no'),
    eventId: readSyncRecordField(row, 'order_event_id'),
  })
}

function withoutRejected(changes: SyncChanges, rejectedIds: RowIdsByTable): SyncChanges {
  return Object.fromEntries(
    Object.entries(changes).map(([table, { created, updated, deleted }]) => {
      const rejected = new Set(rejectedIds[table])
      const isStored = ({ id }: SyncRecord) => !rejected.has(id)
      return [
        table,
        {
          created: created.filter(isStored),
          updated: updated.filter(isStored),
          deleted: deleted.filter((id) => !rejected.has(id)),
        },
      ]
    }),
  )
}

/** The object layer does the same, but looks for each row among all others: a second for 20,000. */
async function markAsSynced(
  database: Database,
  records: ReadonlyMap<string, Model>,
  { stored, stamp }: { readonly stored: SyncChanges; readonly stamp: number },
): Promise<void> {
  const unchanged = Object.entries(stored).flatMap(([table, { created, updated }]) =>
    [...created, ...updated].flatMap((row) => {
      const record = records.get(`${table}:${row.id}`)
      return record && isUnchanged(record, row) ? record : []
    }),
  )
  await database.batch(unchanged.map((record) => prepareMarkAsSynced(record, stamp)))
  for (const [table, { deleted }] of Object.entries(stored)) {
    if (deleted.length > 0) await database.adapter.destroyDeletedRecords(table, deleted)
  }
}

function isUnchanged({ _raw }: Model, sent: SyncRecord): boolean {
  return Object.entries(_raw).every(([column, value]) => sent[column] === value)
}

/** With the server's time in place of the device's, or nobody could tell what a restored server lacks. */
function prepareMarkAsSynced(record: Model, stamp: number): Model {
  return record.prepareUpdate(({ _raw }) =>
    Object.assign(_raw, {
      _status: 'synced',
      _changed: '',
      ...(stamp > 0 && 'last_modified' in _raw && { last_modified: stamp }),
    }),
  )
}
