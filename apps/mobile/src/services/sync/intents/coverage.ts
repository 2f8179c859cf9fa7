/** Repairs report the rows that they settled; here that becomes: which conflicts are done. */

import { readSyncRecordField, type SyncConflict } from '@corvane/shared/sync'
import { readLocalSnapshot } from '../orders/conflictRows'
import { buildConflictKey, type ConflictIntent } from './group/records'

export type IntentCoverage =
  { readonly ok: true } | { readonly ok: false; readonly unhandledKeys: readonly string[] }

export function assertFullIntentCoverage(
  { conflictKeys }: Pick<ConflictIntent, 'conflictKeys'>,
  handledKeys: readonly string[],
): IntentCoverage {
  // An intent without any keys counts as covered, whatever was handled.
  const unhandledKeys = conflictKeys.filter((key) => !handledKeys.includes(key))
  return unhandledKeys.length === 0 ? { ok: true } : { ok: false, unhandledKeys }
}

/** Of two conflicts with one key both have to be settled. */
export function buildHandledConflictKeys(
  conflicts: readonly SyncConflict[],
  handledIds: readonly string[],
): readonly string[] {
  // Subtracting the open keys makes twins wait for each other: if one of two conflicts with the
  // same key is open, the key is dropped for both. Once both are settled, it is returned twice.
  const open = filterHandledConflicts(conflicts, handledIds).map(buildConflictKey)
  return conflicts.map(buildConflictKey).filter((key) => !open.includes(key))
}

/** Those that are left. */
export function filterHandledConflicts(
  conflicts: readonly SyncConflict[],
  handledIds: readonly string[],
): readonly SyncConflict[] {
  // One matching id is enough, since a repair may report either the local row or the sent one.
  return conflicts.filter((conflict) => !idsOf(conflict).some((id) => handledIds.includes(id)))
}

function idsOf(conflict: SyncConflict): readonly string[] {
  const ids = [
    'recordId' in conflict ? conflict.recordId : '',
    readSyncRecordField(readLocalSnapshot(conflict), 'id'),
    'localId' in conflict ? conflict.localId : '',
  ]
  // Blank ids are dropped, so a conflict that lacks an id cannot be matched by a blank one among
  // the handled.
  return ids.map((id) => id.trim()).filter((id) => id !== '')
}
