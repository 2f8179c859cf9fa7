/** What a record of one particular table must fulfil beyond its fields. */

import { z } from 'zod'
import {
  isSettlementAllocationAction,
  isSettlementAllocationAmountSignValid,
  isSettlementAllocationDirection,
  isSettlementAllocationDirectionConsistent,
  SETTLEMENT_ALLOCATION_CLIENT_ORIGIN,
} from '../../ledger/balances/settlement'
import { INBOUND_TYPES, OUTBOUND_TYPES } from '../../ledger/enums'
import { findProductImageIssues } from '../../records/media/media'
import {
  isDocumentEventSourcedHeaderTable,
  isSettlementAllocationOrderTable,
  SETTLEMENT_ALLOCATION_ORDER_TABLE_LIST,
} from '../tables/tableSets'
import { readDecimal } from './fieldLimits'
import {
  isDocumentLineSnapshotDetailTable,
  validateDocumentLineSnapshotForDetailTable,
} from './lineSnapshots'
import type { SyncRow } from './recordFields'

export interface RecordIssue {
  readonly path: readonly PropertyKey[]
  readonly message: string
}

/**
 * An empty list means no objection. A table with rules of its own returns early, so the version
 * check below is reached by the remaining tables.
 */
export function findTableIssues(table: string, record: SyncRow): readonly RecordIssue[] {
  if (isDocumentLineSnapshotDetailTable(table)) return findLineIssues(table, record)
  if (table === 'products') return [...findImageIssues(record), ...findSpecModeIssues(record)]
  if (table === 'stock_movements') return findMovementIssues(record)
  if (table === 'settlement_allocations') return findAllocationIssues(record)
  // The next version of a document is known by its number.
  const isLateFirst = record.eventType === 'created' && Number(record.sequence) > 1
  // A missing sequence becomes NaN, which is not above 1, and passes here; "created" with sequence
  // 2 is reported.
  return isLateFirst && isDocumentEventSourcedHeaderTable(table)
    ? [issue('sequence', 'a document begins with version 1')]
    : []
}

/** A text of blanks says no more than a missing one. */
export function isMeaningful(value: unknown): boolean {
  // 0 and false count as saying something.
  return typeof value === 'string' ? value.trim() !== '' : value !== undefined && value !== null
}

/**
 * The snapshot check throws for tables without a schema, so findTableIssues must ask
 * isDocumentLineSnapshotDetailTable first. The line's own id is checked separately because the
 * snapshot schemas don't contain it.
 */
function findLineIssues(table: string, record: SyncRow): readonly RecordIssue[] {
  const snapshot = validateDocumentLineSnapshotForDetailTable(table, record)
  const snapshotIssues = snapshot.ok ? [] : snapshot.issues
  return [
    ...findLineIdIssues(table, record.lineBusinessId),
    ...snapshotIssues.map(({ path, message }) => ({
      path,
      message: `Invalid detail snapshot field for table ${table}: ${message}`,
    })),
  ]
}

function findLineIdIssues(table: string, lineBusinessId: unknown): readonly RecordIssue[] {
  if (isRecordId(lineBusinessId)) return []
  // null and "  " are reported as required, "abc" as no UUID.
  const rule = isMeaningful(lineBusinessId) ? 'must be a UUID' : 'is required'
  return [issue('lineBusinessId', `lineBusinessId ${rule} for detail table ${table}.`)]
}

/**
 * A product may have no images. Paths found inside the value get "images" in front, so that they
 * lead from the record: [0] becomes ["images", 0].
 */
function findImageIssues({ images }: SyncRow): readonly RecordIssue[] {
  if (images === undefined || images === null || images === '') return []
  return findProductImageIssues(images).map(({ path, message }) => ({
    path: ['images', ...path],
    message,
  }))
}

function findSpecModeIssues({ specMode, businessId }: SyncRow): readonly RecordIssue[] {
  // A missing mode is an issue too, and so is null, which gets the second message because it is a
  // value that can be shown.
  if (specMode === 'single' || specMode === 'multi') return []
  const product = `businessId=${businessId ?? 'unknown'}`
  const message =
    specMode === undefined
      ? `specMode 缺失（${product}）`
      : `specMode 必须为 single 或 multi（实际值: ${showValue(specMode)}, ${product}）`
  return [issue('specMode', message)]
}

/** Stock is the plain sum of movements, so a wrong sign would add what was sold. */
function findMovementIssues(record: SyncRow): readonly RecordIssue[] {
  const { type } = record
  if (typeof type !== 'string') return [issue('type', 'stock movement type is required')]
  const rule = 'stock_movements signed quantity must be'
  const quantity = readDecimal(record.quantity)
  // Zero and non-finite quantities end here, so the checks below need to look at the sign alone. A
  // quantity of -3 then passes for an outbound type and is reported for an inbound one.
  if (!Number.isFinite(quantity) || quantity === 0) {
    return [issue('quantity', `${rule} a non-zero number (type=${type})`)]
  }
  if (INBOUND_TYPES.some((known) => known === type)) {
    return quantity > 0 ? [] : [issue('quantity', `${rule} positive for inbound type ${type}`)]
  }
  if (OUTBOUND_TYPES.some((known) => known === type)) {
    return quantity < 0 ? [] : [issue('quantity', `${rule} negative for outbound type ${type}`)]
  }
  // A type in neither list has no known sign, so it is refused rather than added to the stock.
  return [issue('type', `unsupported stock movement type: ${type}`)]
}

/**
 * Unlike the check of movements, this one gathers its issues instead of stopping at the first, so
 * a single answer can name several fields.
 */
function findAllocationIssues(record: SyncRow): readonly RecordIssue[] {
  const { direction, action, orderSequence } = record
  const issues: RecordIssue[] = []
  if (!isSettlementAllocationDirection(direction)) {
    issues.push(issue('direction', 'direction must be one of receipt | payment'))
  }
  if (!isSettlementAllocationAction(action)) {
    issues.push(issue('action', 'action must be one of allocate | cancel'))
  }
  issues.push(...findOrderTableIssues(record), ...findAmountIssues(record))
  if (record.origin !== SETTLEMENT_ALLOCATION_CLIENT_ORIGIN) {
    issues.push(issue('origin', "client pushes must set origin = 'client'"))
  }
  // isInteger is false for text, so "1" is refused as well as 0 and 1.5.
  if (!Number.isInteger(orderSequence) || Number(orderSequence) < 1) {
    issues.push(issue('orderSequence', 'orderSequence must be a positive integer'))
  }
  for (const field of ['sourceBillNo', 'orderBillNo']) {
    if (!isMeaningful(record[field])) issues.push(issue(field, `${field} is required`))
  }
  if (!isRecordId(record.shopId)) issues.push(issue('shopId', 'shopId must be a UUID'))
  return issues
}

/** Customers settle sales with receipts, the shop settles purchases with payments. */
function findOrderTableIssues({ direction, orderTable }: SyncRow): readonly RecordIssue[] {
  if (typeof orderTable !== 'string' || !isSettlementAllocationOrderTable(orderTable)) {
    const tables = SETTLEMENT_ALLOCATION_ORDER_TABLE_LIST.join(' | ')
    return [issue('orderTable', `orderTable must be one of ${tables}`)]
  }
  // findAllocationIssues has already reported an unknown direction; comparing it with the table
  // would report the same field twice.
  if (!isSettlementAllocationDirection(direction)) return []
  if (isSettlementAllocationDirectionConsistent(orderTable, direction)) return []
  return [issue('direction', `direction ${direction} does not belong to order table ${orderTable}`)]
}

function findAmountIssues({ action, amount }: SyncRow): readonly RecordIssue[] {
  // The sign depends on the action, so without a known action there is nothing to hold the amount
  // against. An allocate row with -50 is told to carry a positive amount.
  if (!isSettlementAllocationAction(action)) return []
  if (isSettlementAllocationAmountSignValid(action, readDecimal(amount))) return []
  const sign = action === 'allocate' ? 'positive' : 'negative'
  return [issue('amount', `${action} rows must carry a ${sign} finite amount`)]
}

/**
 * The path is a list of one key, the same shape as the paths from the snapshot schemas, so callers
 * can treat both alike.
 */
function issue(field: string, message: string): RecordIssue {
  return { path: [field], message }
}

/**
 * guid() asks for the 8-4-4-4-12 hexadecimal form without checking the version digit, as uuid()
 * would.
 */
const recordIdSchema = z.guid()

function isRecordId(value: unknown): boolean {
  return recordIdSchema.safeParse(value).success
}

function showValue(value: unknown): string {
  // JSON.stringify keeps the quotes, which tells the text "1" from the number 1. For undefined it
  // returns undefined, and String steps in.
  return value === '' ? 'empty string' : (JSON.stringify(value) ?? String(value))
}
