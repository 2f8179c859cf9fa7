/** Decides about products, partners and dictionaries: the last writer wins, but no two rows become one thing twice. */

import {
  buildDeletedCustomerMemberNo,
  buildDeletedCustomerPhone,
  buildDeletedSupplierName,
  buildIdentityConflict,
  hasIdentity,
  readSoldAs,
  SYNC_ERROR_CODES,
  type SyncConflict,
  type SyncRecord,
  withSoldAs,
} from '@corvane/shared/sync'
import { type Fault, findFault, type PushRights } from './faults'
import { mapInTurns } from './pauseAfterMany'
import { findRemovalFault } from './removals/removalFaults'
import { findUnusualValue } from './rows/contents'
import type { PushedRow } from './rows/pushedRows'
import type { Rival, ValueOwners } from './rows/uniqueValues'
import { createHeldThings, type HeldThings, NOTHING_NEW, rejectRow, type Verdict } from './verdicts'

export interface MasterTable {
  readonly rows: readonly PushedRow[]
  /** As the server holds them before any of the rows is stored. */
  readonly createOwners: () => ValueOwners
  readonly rights: PushRights
  /** Of the tables before. */
  readonly heldThings: HeldThings
}

/**
 * Two customers may swap their phone numbers, so all rows give up their old values before the first is judged. Whoever
 * is refused keeps them after all, and the rows are judged anew; at last one by one, each with what is free by then.
 */
export async function judgeMasterTable(table: MasterTable): Promise<readonly Verdict[]> {
  const known = table.rows.filter(({ stored }) => stored)
  let leaving = known
  for (;;) {
    const verdicts = await judgeInOrder(table, leaving)
    const refused = new Set(table.rows.filter((_, place) => verdicts[place]?.held))
    const left = leaving.filter((row) => !refused.has(row))
    if (left.length === leaving.length) return verdicts
    leaving = leaving === known ? left : []
  }
}

function judgeInOrder(
  { rows, createOwners, rights, heldThings }: MasterTable,
  leaving: readonly PushedRow[],
): Promise<readonly Verdict[]> {
  const owners = createOwners()
  for (const row of leaving) owners.release(row.stored, withTombstones(row))
  const held = createHeldThings(heldThings)
  return mapInTurns(rows, (row) => {
    const verdict = judgeMasterRow(row, owners, rights, held)
    held.add(verdict.held ?? [])
    return verdict
  })
}

function judgeMasterRow(
  row: PushedRow,
  owners: ValueOwners,
  rights: PushRights,
  heldThings: HeldThings,
): Verdict {
  if (row.isTooLate) return refuse(row, rejectRow(row, REMOVED))
  if (row.changes.length === 0 || isGone(row)) return NOTHING_NEW
  if (heldThings.isNamedBy(row)) return { held: [row] }
  const next = withTombstones(row)
  const rival = owners.findRival(row.stored, next)
  const fault =
    findFault(row, rights) ?? findUnusualValue(next, row.changes) ?? findRemovalFault(row, rights)
  // What somebody else has entered is there for all: a new row joins it, whoever may enter such.
  const joins = rival && !row.stored && fault?.code === SYNC_ERROR_CODES.PERMISSION_DENIED
  if (fault && !joins) return refuse(row, rejectRow(row, fault))

  if (rival) return refuse(row, describeRivalry(row, rival))
  owners.replace(row.stored, next)
  return { writes: [{ table: row.table, row: next }] }
}

const REMOVED: Fault = {
  code: SYNC_ERROR_CODES.FK_VIOLATION,
  message: 'Somebody has removed what this row changes',
}

/** Removed here before the server ever had it. */
function isGone({ operation, stored, ownerTenantId }: PushedRow): boolean {
  return operation === 'delete' && !stored && !ownerTenantId
}

function refuse(row: PushedRow, conflict: SyncConflict): Verdict {
  return { held: [row], conflicts: [conflict] }
}

/**
 * A deleted partner gives up the phone or name that a new one may want. A parked sale keeps the numbers of all sales
 * that it has become.
 */
function withTombstones({ table, stored, next }: PushedRow): SyncRecord {
  if (table === 'sales_drafts' && stored) {
    return { ...next, summaryJson: withSoldAs(next.summaryJson, readSoldAs(stored.summaryJson)) }
  }
  if (next.isDeleted !== true || stored?.isDeleted === true) return next
  if (table === 'suppliers') return { ...next, name: buildDeletedSupplierName(next.id) }
  if (table !== 'customers') return next
  const { id } = next
  return {
    ...next,
    phone: buildDeletedCustomerPhone(id),
    memberNo: buildDeletedCustomerMemberNo(id),
  }
}

/** Only a new row joins the one that was there. Two that the server knows are two partners or products. */
function describeRivalry(row: PushedRow, rival: Rival): SyncConflict {
  if (row.stored) return rejectRow(row, takenFault(row, rival))
  if (hasIdentity(row.table)) return buildIdentityConflict(row.table, row.next, rival.row)
  return {
    type: 'unique_constraint_merge',
    table: row.table,
    localId: row.id,
    serverId: rival.row.id,
    conflictField: rival.field,
    conflictValue: rival.value,
    serverRecord: rival.row,
  }
}

function takenFault({ table }: PushedRow, { field, value }: Rival): Fault {
  const message = `Another row of ${table} has the ${field} ${value}`
  return { code: SYNC_ERROR_CODES.UNIQUE_VIOLATION, message, field }
}
