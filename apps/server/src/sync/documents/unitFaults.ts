/** What keeps a document or a money row from being stored, apart from what other devices have written. */

import {
  isNumberedMoney,
  numbersOfMoney,
  resolveReferenceTypeForAction,
} from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES,
  isDocumentEventSourcedHeaderTable,
  isEventSourcedTable,
  SYNC_ERROR_CODES,
  type SyncRecord,
} from '@corvane/shared/sync'
import { type Fault, findFault, type PushRights, type RowFault } from '../faults'
import { findUnusualValue } from '../rows/contents'
import type { PushedRow } from '../rows/pushedRows'
import type { DocumentChain } from './documentChain'
import type { History } from './history'
import { findOpeningBalanceFault } from './openingBalances'
import { findSecondReturn } from './returns'
import { findSecondOpening } from './secondOpenings'
import { findSecondReopening } from './secondReopenings'
import { findUnfoundedRow, isTrusted, UNFOUNDED } from './unfoundedRows'
import { listVoided, numbersOf, type Unit } from './units'

interface Surroundings {
  readonly history: History
  readonly rights: PushRights
}

/** The new versions of each document, in their order. */
export function findChains(rows: Unit): readonly DocumentChain[] {
  const versions = rows.filter((row) => !row.stored && isDocumentEventSourcedHeaderTable(row.table))
  const inOrder = versions.sort((a, b) => Number(a.next.sequence) - Number(b.next.sequence))
  const chains = groupBy(inOrder, ({ table, next }) => `${table}/${next.billNo}`)
  return [...chains.values()].map((versions) => ({
    table: versions[0].table,
    billNo: String(versions[0].next.billNo),
    versions,
  }))
}

/** The server has the row as it is, or knows better which version is the latest. */
export function isUnchanged(row: PushedRow): boolean {
  if (row.operation === 'delete') return !row.ownerTenantId
  return row.changes.length === 0 || (isLatestFlagAlone(row) && row.next.isLatest === true)
}

export function findUnitFault(
  rows: Unit,
  chains: readonly DocumentChain[],
  { history, rights }: Surroundings,
): RowFault | undefined {
  const continued = new Set(chains.flatMap(({ versions }) => numbersOf(versions[0])))
  const successors = new Map(
    rows.flatMap((row) => (row.stored ? [] : [[headKey(row, row.next.prevEventId), row.next]])),
  )
  for (const row of rows) {
    const fault = row.stored
      ? findChangeFault(row, successors, rights)
      : (findFault(row, rights) ?? findNewFault(row, history))
    if (fault) return { row, fault }
    const isTied = numbersOf(row).some((number) => continued.has(number))
    if (!isTied && belongsToVersion(row)) return { row, fault: UNTIED }
  }
  const voided = listVoided(rows)
  const left: History = {
    ...history,
    followersOf: (table, versions) =>
      history.followersOf(table, versions).filter(({ billNo }) => !voided.has(billNo)),
  }
  return (
    findUnfoundedRow(rows, chains, history, rights) ??
    findSecondOpening(rows, history) ??
    findSecondReturn(rows, left) ??
    findSecondReopening(rows, left) ??
    findOpeningBalanceFault(rows, history)
  )
}

/**
 * Lines, goods and money of a document are written together with a version of it. What comes without one is left over
 * from a version that was refused, and would be counted twice.
 */
function belongsToVersion({ table, next }: PushedRow): boolean {
  return isEventSourcedTable(table) || DOCUMENT_EFFECTS.has(String(next.referenceType))
}

const DOCUMENT_EFFECTS: ReadonlySet<string> = new Set(
  Object.values(DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES)
    .flatMap((types) => Object.values(types).flat())
    .flatMap((type) => [type, resolveReferenceTypeForAction(type, 'create')]),
)

const UNTIED: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'No version of the document comes with this row',
}

const UNSIGNED: Fault = {
  code: SYNC_ERROR_CODES.REQUIRED_FIELD_MISSING,
  message: 'Nobody has signed this row',
}

/** Of a row that the server doesn't have yet. */
function findNewFault({ table, next, changes }: PushedRow, history: History): Fault | undefined {
  // A document is voided: a hidden one would keep its goods and money.
  if (isEventSourcedTable(table) && next.isDeleted === true) return UNFOUNDED
  const { operatedBy = next.createdBy } = next
  if (operatedBy === '') return UNSIGNED
  const billNo = String(next.billNo)
  const number = isNumberedMoney(table) ? numbersOfMoney(table, billNo).original : billNo
  return findUnusualValue(next, changes, (field) =>
    [...history.versionsOf(table, number), ...history.originalOf(table, next)].some(
      (earlier) => earlier[field] === next[field],
    ),
  )
}

/** What is written stays. Only the latest version of a document makes room for the next. */
function findChangeFault(
  row: PushedRow,
  successors: ReadonlyMap<string, SyncRecord>,
  rights: PushRights,
): Fault | undefined {
  if (row.operation === 'delete') return findFault(row, rights)
  if (!row.stored || !isLatestFlagAlone(row)) {
    const message = `Rows of ${row.table} are never rewritten`
    return { code: SYNC_ERROR_CODES.APPEND_ONLY_UPDATE, message, field: row.changes[0] }
  }
  const successor = successors.get(headKey(row, row.stored.eventId))
  if (successor)
    return findFault(row, rights, { storedRow: row.stored, acceptedRecords: [successor] })
  // A sale without its lines is as good as voided.
  return isTrusted(row, rights.caller.permissions) ? findFault(row, rights) : UNTIED
}

function headKey({ table, next }: PushedRow, eventId: unknown): string {
  return [table, next.billNo, eventId].join('/')
}

function isLatestFlagAlone({ table, stored, changes }: PushedRow): boolean {
  return isEventSourcedTable(table) && stored !== undefined && changes.join() === 'isLatest'
}
