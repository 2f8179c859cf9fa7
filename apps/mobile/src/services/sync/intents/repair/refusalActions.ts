/** Repairs of what the server refused to take in, to change or to delete. */

import { OPENING_BALANCE_ADJUSTMENT, OPENING_BALANCE_RESOURCE } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  type RejectedMutationConflict,
  readSyncRecordField,
  type SyncErrorCode,
} from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { resolveRejectedOpeningBalanceAdjustment } from '../../settlement/openingBalance'
import { isSecondOpening, withdrawSecondOpening } from '../../settlement/secondOpening'
import { applyScopedServerWins, FATAL_SCOPED_SERVER_WINS } from '../giveUp/cleanup'
import { rollBackProductEdits, rollBackRefusedProduct } from '../giveUp/rollBack'
import { buildConflictKey, type ConflictIntent } from '../group/records'
import { failed, handled, type IntentOutcome } from '../outcome'
import {
  type RowName,
  restoreRejectedDeletes,
  restoreRejectedUpdatesFromServer,
} from './restoreRejected'

export function cleanUpIntent(database: Database, intent: ConflictIntent): Promise<IntentOutcome> {
  return applyScopedServerWins(database, intent, FATAL_SCOPED_SERVER_WINS)
}

/**
 * Tries the special cases first, in a fixed order: second openings, then opening balance
 * adjustments, then the general clean-up or product rollback. The first group that is found ends
 * the search, and the outcome then carries the conflict keys of the whole intent, not just those
 * of the group.
 */
export async function discardRejectedCreate(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  const openings = refusalsOf(intent).filter(isSecondOpening)
  for (const opening of openings) await withdrawSecondOpening(database, opening)
  if (openings.length > 0) return handled(intent.conflictKeys)
  const adjustments = refusalsOf(intent).filter(isOpeningBalanceAdjustment)
  for (const adjustment of adjustments) {
    await resolveRejectedOpeningBalanceAdjustment(database, adjustment)
  }
  if (adjustments.length > 0) return handled(intent.conflictKeys)
  const { dirtyScope, conflictKeys } = intent
  // Only a product is rolled back by its business id; every other scope takes the general way.
  if (dirtyScope.kind !== 'product') return cleanUpIntent(database, intent)
  // A set, because several refusals may concern the same record.
  const refusedIds = new Set(refusalsOf(intent).map(({ recordId }) => recordId))
  await rollBackRefusedProduct(database, dirtyScope.localBusinessId, refusedIds)
  return handled(conflictKeys)
}

/** All rows or none: half of a refused change would be a state that nobody has entered. */
export async function restoreRejectedUpdate(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  const refused = refusalsOf(intent).filter(({ operation }) => operation === 'update')
  // A refusal without a server record drops out here, so the two lists differ in length exactly
  // when a snapshot is missing.
  const updates = refused.flatMap(({ table, recordId, serverRecord }) =>
    serverRecord ? { tableName: table, id: recordId, serverRecord } : [],
  )
  // With three refused updates and two snapshots, 2 < 3 fails the intent before anything is
  // written, and the error names the third. An intent without any refused update fails here too,
  // with no keys to list.
  if (updates.length === 0 || updates.length < refused.length) {
    const missing = refused.filter(({ serverRecord }) => !serverRecord).map(buildConflictKey)
    const error = `rejected update missing server snapshot: ${missing.join(', ')}`
    return failed('rejected_update_requires_server_snapshot', error)
  }
  const { failures } = await restoreRejectedUpdatesFromServer(database, updates)
  if (failures.length === 0) return handled(intent.conflictKeys)
  const error = `failed to restore rejected update(s): ${listRows(failures)}`
  return failed('rejected_update_restore_failed', error)
}

/**
 * Takes back the edits of the whole product by its business id, so unlike restoreRejectedUpdate it
 * needs no server record in the conflicts.
 */
export async function rollBackRejectedProductUpdate(
  database: Database,
  { dirtyScope, conflictKeys }: ConflictIntent,
): Promise<IntentOutcome> {
  const reason = 'rejected_product_rollback_failed'
  if (dirtyScope.kind !== 'product') {
    return failed(reason, 'product rejected update intent missing product dirty scope')
  }
  // Trimmed first, so that an id made of spaces fails like an empty one instead of starting a
  // rollback that has no product.
  const businessId = dirtyScope.localBusinessId.trim()
  if (businessId === '') return failed(reason, 'product rejected update intent missing business id')
  await rollBackProductEdits(database, businessId)
  return handled(conflictKeys)
}

/**
 * Needs only table and id of each refused row, no server record: the deletion is undone here and
 * the row itself is fetched again.
 */
export async function restoreRejectedDelete(
  database: Database,
  intent: ConflictIntent,
): Promise<IntentOutcome> {
  const refused = refusalsOf(intent).filter(({ operation }) => operation === 'delete')
  if (refused.length === 0) {
    const error = 'rejected delete intent did not include delete mutations'
    return failed('rejected_delete_restore_failed', error)
  }
  // Refused deletes of p1 and p2 in products and c1 in colors become products with [p1, p2] and
  // colors with [c1].
  const byTable = [...groupBy(refused, ({ table }) => table)].map(
    ([table, ofTable]) => [table, ofTable.map(({ recordId }) => recordId)] as const,
  )
  const { failures } = await restoreRejectedDeletes(database, new Map(byTable))
  if (failures.length === 0) return handled(intent.conflictKeys)
  const error = `failed to restore rejected delete(s): ${listRows(failures)}`
  return failed('rejected_delete_restore_failed', error)
}

/**
 * Narrows the conflicts to refusals, so that the callers can read operation, code and records.
 * Conflicts of another type are left out, though their keys remain in the intent's conflictKeys.
 */
function refusalsOf({ conflicts }: ConflictIntent): readonly RejectedMutationConflict[] {
  return conflicts.flatMap((conflict) => (conflict.type === 'rejected_mutation' ? conflict : []))
}

const OPENING_BALANCE_CODES: ReadonlySet<SyncErrorCode> = new Set([
  'E_SYNC_OPENING_BALANCE_STALE',
  'E_SYNC_OPENING_BALANCE_INVALID',
])

/** Its flow and its log entry go together, and only if the server has neither. */
function isOpeningBalanceAdjustment({ code, localRecord }: RejectedMutationConflict): boolean {
  // One sign of the three is enough. The code settles it whatever the local record holds;
  // otherwise the reference type or the resource type has to match, and each is looked up under
  // its camelCase and its snake_case name.
  return (
    OPENING_BALANCE_CODES.has(code) ||
    readSyncRecordField(localRecord, 'referenceType', 'reference_type') ===
      OPENING_BALANCE_ADJUSTMENT ||
    readSyncRecordField(localRecord, 'resourceType', 'resource_type') === OPENING_BALANCE_RESOURCE
  )
}

function listRows(rows: readonly RowName[]): string {
  return rows.map(({ tableName, id }) => `${tableName}/${id}`).join(', ')
}
