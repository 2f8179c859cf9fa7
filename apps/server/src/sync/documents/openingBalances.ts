/** An opening balance is corrected from what a device knew of it; another device may have been first. */

import {
  buildOpeningBalanceSnapshot,
  OPENING_BALANCE_ADJUSTMENT,
  OPENING_BALANCE_RESOURCE,
  OPENING_BALANCE_STALE_MESSAGE,
  type PartnerFlow,
  validateOpeningBalanceAdjustment,
} from '@corvane/shared/ledger'
import { SYNC_ERROR_CODES, type SyncRecord } from '@corvane/shared/sync'
import type { Fault, RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import type { Unit } from './units'

/** A correction is one flow and the log entry that tells what it was based on. */
export function findOpeningBalanceFault(rows: Unit, history: History): RowFault | undefined {
  const flows = rows.filter(isCorrection)
  const logs = rows.filter(({ next }) => next.resourceType === OPENING_BALANCE_RESOURCE)
  // Without a flow the first log entry stands in, so that a log entry sent alone is judged too and
  // not passed over.
  const [row = logs[0]] = flows
  if (!row) return undefined
  // A correction refers to itself: its reference number is its own id. With exactly one flow,
  // `row` is that flow and not the log entry.
  const isPair = flows.length === 1 && logs.length === 1 && row.next.referenceNo === row.next.id
  const fault = isPair ? checkBasis(row.next, logs[0]?.next.changes, history) : INVALID
  // Both branches give the flow's id, as a log entry keeps it in `resourceId`.
  const openingBalanceAdjustmentId = isCorrection(row) ? row.id : row.next.resourceId
  return fault && { row, fault, context: { openingBalanceAdjustmentId } }
}

/**
 * Also asked by `isOpening`, since a correction must not fall under the rule that an opening is
 * entered once.
 */
export function isCorrection({ table, next }: PushedRow): boolean {
  return table === 'partner_ar_flows' && next.referenceType === OPENING_BALANCE_ADJUSTMENT
}

const INVALID: Fault = {
  code: SYNC_ERROR_CODES.OPENING_BALANCE_INVALID,
  message: 'The correction contradicts itself',
}

const STALE: Fault = {
  code: SYNC_ERROR_CODES.OPENING_BALANCE_STALE,
  message: OPENING_BALANCE_STALE_MESSAGE,
}

/**
 * Builds the snapshot anew from the openings that the history holds now and has it compared with
 * the one logged in `changes`. An opening that arrived in between makes the verdict stale.
 */
function checkBasis(row: SyncRecord, changes: unknown, history: History): Fault | undefined {
  const flow = readFlow(row)
  const known = history.openingsOf('partner_ar_flows', flow.partnerId).map(readFlow)
  const { tenantId, shopId, partnerType, partnerId } = flow
  const snapshot = buildOpeningBalanceSnapshot({ tenantId, shopId, partnerType, partnerId }, known)
  const verdict = validateOpeningBalanceAdjustment(
    snapshot,
    { ...flow, flowType: String(row.flowType) },
    changes,
  )
  // Any verdict other than these two counts as a contradiction.
  if (verdict === 'accept') return undefined
  return verdict === 'stale' ? STALE : INVALID
}

/**
 * Conversion doesn't throw on missing fields: an absent text becomes 'undefined' and an absent
 * amount NaN. Any partner type but 'supplier' is read as a customer.
 */
export function readFlow(row: SyncRecord): PartnerFlow & { readonly amount: number } {
  return {
    id: row.id,
    tenantId: String(row.tenantId),
    shopId: String(row.shopId),
    partnerType: row.partnerType === 'supplier' ? 'supplier' : 'customer',
    partnerId: String(row.partnerId),
    amount: Number(row.amount),
    referenceType: String(row.referenceType),
    referenceNo: String(row.referenceNo),
  }
}
