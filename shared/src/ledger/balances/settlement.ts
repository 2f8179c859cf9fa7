/** Which receipts and payments have settled an order. */

import { safeMultiply } from '../../money/cents'
import { ownValue } from '../../sync/rows/ownValue'
import {
  groupRecords,
  readRecordField,
  type SyncRow,
  trimmedRecordField,
} from '../../sync/rows/recordFields'
import type { SettlementDirection } from '../../sync/tables/manifest'
import {
  getSettlementAllocationDirectionForOrderTable,
  isSettlementAllocationOrderTable,
} from '../../sync/tables/tableSets'
import { type CancellableHeader, isDocumentTerminalCancelled } from '../referenceTypes'
import { type RowNumber, sumAmounts, toDebtSnapshotNumber } from '../rowValues'
import { getOrderUnpaid, type PaidDocument } from './orderTotals'

export const SETTLEMENT_ALLOCATIONS_TABLE = 'settlement_allocations'
/**
 * The types and guards below are derived from these lists, so a value added here is accepted by
 * both at once.
 */
export const SETTLEMENT_ALLOCATION_DIRECTIONS = ['receipt', 'payment'] as const
export const SETTLEMENT_ALLOCATION_ACTIONS = ['allocate', 'cancel'] as const
export const SETTLEMENT_ALLOCATION_ORIGINS = ['client', 'server_derived', 'backfill'] as const
export const SETTLEMENT_ALLOCATION_CLIENT_ORIGIN = 'client'

export type SettlementAllocationAction = (typeof SETTLEMENT_ALLOCATION_ACTIONS)[number]
export type SettlementAllocationOrigin = (typeof SETTLEMENT_ALLOCATION_ORIGINS)[number]

export function calculateSettlementDeltas(
  document: PaidDocument & { readonly isReturn?: boolean | undefined },
): {
  readonly deltaReceivable: number
  readonly deltaReceived: number
} {
  // A missing isReturn counts as no return. Both amounts flip together, so a return of 100.5 with
  // 20 paid gives -100.5 and -20.
  const sign = document.isReturn ? -1 : 1
  return {
    deltaReceivable: safeMultiply(document.finalAmount, sign),
    deltaReceived: safeMultiply(document.paidAmount, sign),
  }
}

export function hasUnsettledBalance(order: PaidDocument & CancellableHeader): boolean {
  // Cancellation outranks the amounts: a cancelled order with 50 of 100 unpaid is not open.
  return !isDocumentTerminalCancelled(order) && getOrderUnpaid(order) > 0
}

export function isSettlementAllocationDirection(value: unknown): value is SettlementDirection {
  // Compared one by one because includes on a list of literals would not accept an unknown value
  // in TypeScript.
  return SETTLEMENT_ALLOCATION_DIRECTIONS.some((direction) => direction === value)
}

export function isSettlementAllocationAction(value: unknown): value is SettlementAllocationAction {
  return SETTLEMENT_ALLOCATION_ACTIONS.some((action) => action === value)
}

export function isSettlementAllocationOrigin(value: unknown): value is SettlementAllocationOrigin {
  return SETTLEMENT_ALLOCATION_ORIGINS.some((origin) => origin === value)
}

export function isSettlementAllocationAmountSignValid(action: string, amount: number): boolean {
  // Infinity would pass the sign test below, so it is refused first, along with NaN.
  if (!Number.isFinite(amount)) return false
  // Any action other than 'allocate' is judged as a take-back and needs an amount below 0. Zero
  // fails either way.
  return action === 'allocate' ? amount > 0 : amount < 0
}

export function isSettlementAllocationDirectionConsistent(
  orderTable: string,
  direction: string,
): boolean {
  // Membership is tested first, so a table that takes no allocations is inconsistent with every
  // direction.
  return (
    isSettlementAllocationOrderTable(orderTable) &&
    getSettlementAllocationDirectionForOrderTable(orderTable) === direction
  )
}

export function resolveSettlementAllocationActionForDelta(
  delta: number,
): SettlementAllocationAction {
  // A delta of 0 comes out as 'allocate', yet isSettlementAllocationAmountSignValid refuses 0 for
  // that action. A caller has to drop unchanged amounts before it writes a row.
  return delta < 0 ? 'cancel' : 'allocate'
}

export interface SettlementAllocationIdempotencyKey {
  readonly orderTable: string
  readonly orderBillNo: string
  /**
   * The version of the order that the money was counted towards: a whole number from 1 up when it
   * comes from the reader below.
   */
  readonly orderSequence: number
}

export interface SettlementAllocationAnchor {
  readonly orderTable: string
  readonly orderBillNo: string
  readonly orderEventId: string
}

/** Money counted towards the same version of an order shares the key. */
export function buildSettlementAllocationReplayKey(key: SettlementAllocationIdempotencyKey): {
  readonly field: 'settlement_allocation_key'
  readonly value: string
} {
  // Sequence 2 of SO-1 in sales_orders gives 'sales_orders:SO-1:2'. Table and sequence are both
  // needed, since the bill number alone would make separate versions collide.
  return {
    field: 'settlement_allocation_key',
    value: `${key.orderTable}:${key.orderBillNo}:${key.orderSequence}`,
  }
}

export function readSettlementAllocationIdempotencyKey(
  row: SyncRow | null | undefined,
): SettlementAllocationIdempotencyKey | undefined {
  const order = row && readOrder(row)
  // Text such as '2' is converted, while a missing row or unreadable text becomes NaN. Null
  // converts to 0, which is why the next line also demands at least 1.
  const orderSequence = Number(row && readRecordField(row, 'orderSequence'))
  if (!order || !Number.isInteger(orderSequence) || orderSequence < 1) return undefined
  return { ...order, orderSequence }
}

export function readSettlementAllocationAnchor(
  row: SyncRow | null | undefined,
): SettlementAllocationAnchor | undefined {
  const order = row && readOrder(row)
  // The event id is optional here: without one the anchor still stands and carries an empty
  // string. Only a missing table or bill number gives undefined.
  return order ? { ...order, orderEventId: trimmedRecordField(row, 'orderEventId') } : undefined
}

function readOrder(row: SyncRow) {
  const orderTable = trimmedRecordField(row, 'orderTable')
  const orderBillNo = trimmedRecordField(row, 'orderBillNo')
  // Both parts are trimmed before this test, so a field of mere spaces counts as missing. The key
  // and the anchor share this rule by reading through here.
  return orderTable && orderBillNo ? { orderTable, orderBillNo } : undefined
}

export interface SettlementLedgerRow {
  readonly sourceBillNo: string
  /**
   * Negative on rows that take money back; may arrive as text, such as '30.00'.
   */
  readonly amount: RowNumber
  readonly direction?: string | null | undefined
  readonly orderSequence?: number | null | undefined
  readonly isDeleted?: boolean | null | undefined
}

export interface SettlementHeaderRow {
  readonly billNo: string
  readonly eventType: string
  readonly paidAmount: RowNumber
  readonly sequence?: number | null | undefined
  readonly isLatest?: boolean | null | undefined
}

export interface LinkedAllocation {
  /** The settling receipt or payment, by its source number. */
  readonly sourceBillNo: string
  /**
   * The net of all counted rows of this source, and above 0.
   */
  readonly amount: number
  readonly kind: SettlementDirection
}

export interface SettlementBreakdown {
  /** Paid with the document itself. */
  readonly embeddedAmount: number
  /** Paid later, net of what was taken back. */
  readonly linkedAllocations: readonly LinkedAllocation[]
  /**
   * Taken from the header, not added up from the other fields here.
   */
  readonly cumulativePaidAmount: number
  readonly linkedTotal: number
}

export function buildSettlementBreakdownFromLedger(
  rows: readonly SettlementLedgerRow[],
  kind: SettlementDirection,
  header: { readonly embeddedAmount: RowNumber; readonly cumulativePaidAmount: RowNumber },
): SettlementBreakdown {
  // A row without a direction counts as the kind asked for, so it shows up whether receipts or
  // payments are requested.
  const counted = rows.filter((row) => !row.isDeleted && (row.direction ?? kind) === kind)
  const inOrder = [...counted].sort((a, b) => (a.orderSequence ?? 0) - (b.orderSequence ?? 0))
  // Sums come before the filter because take-backs are negative rows: 100 and -100 from one
  // receipt must meet to give 0 and vanish. Filtering single rows by sign would leave the 100
  // standing.
  const linkedAllocations = Object.entries(groupRecords(inOrder, (row) => row.sourceBillNo))
    .map(([sourceBillNo, allocated]) => ({ sourceBillNo, amount: sumAmounts(allocated), kind }))
    .filter(({ amount }) => amount > 0)
  return {
    embeddedAmount: toDebtSnapshotNumber(header.embeddedAmount),
    linkedAllocations,
    cumulativePaidAmount: toDebtSnapshotNumber(header.cumulativePaidAmount),
    linkedTotal: sumAmounts(linkedAllocations),
  }
}

/** One breakdown for each document that has header rows: its creation and its latest version. */
export function buildSettlementBreakdownsFromRows(documents: {
  readonly ledgerRows: readonly (SettlementLedgerRow & { readonly orderBillNo: string })[]
  readonly headerRows: readonly SettlementHeaderRow[]
  readonly kind: SettlementDirection
}): Readonly<Record<string, SettlementBreakdown>> {
  const ledger = groupRecords(documents.ledgerRows, (row) => row.orderBillNo)
  const headers = groupRecords(documents.headerRows, (row) => row.billNo)
  // Walks the headers, not the ledger, so ledger rows whose order has no header row produce no
  // breakdown.
  return Object.fromEntries(
    Object.entries(headers).map(([billNo, rows]) => {
      // Ascending by sequence, with a missing one counted as 0. Both the fallback to the last
      // event below and the fallback to the first in resolveEmbeddedSettlementAmount depend on
      // this order.
      const events = [...rows].sort((a, b) => (a.sequence ?? 0) - (b.sequence ?? 0))
      // A row marked as latest wins even over a higher sequence; without a mark the last one in
      // sequence is used.
      const latest = events.find((event) => event.isLatest) ?? events.at(-1)
      const header = {
        embeddedAmount: resolveEmbeddedSettlementAmount(events),
        cumulativePaidAmount: latest?.paidAmount,
      }
      // No ledger rows is a normal case: the document still gets a breakdown, with an empty list
      // of linked allocations.
      const settled = ownValue(ledger, billNo) ?? []
      return [billNo, buildSettlementBreakdownFromLedger(settled, documents.kind, header)]
    }),
  )
}

/** Later versions carry what linked receipts have added, so only the first tells what came with the document. */
export function resolveEmbeddedSettlementAmount(
  events: readonly Pick<SettlementHeaderRow, 'eventType' | 'paidAmount'>[],
): number {
  // Without a 'created' event the first one given stands in, so callers should pass the events in
  // ascending sequence.
  const created = events.find((event) => event.eventType === 'created') ?? events[0]
  return toDebtSnapshotNumber(created?.paidAmount)
}

/** What one receipt or payment still settles; never below 0. */
export function netLinkedAllocationFromLedger(
  rows: readonly SettlementLedgerRow[],
  sourceBillNo: string,
): number {
  // Neither direction nor order is looked at, so the sum runs over every live row of this source
  // that is passed in. To learn the net for one order, pass only the rows of that order.
  const own = rows.filter((row) => !row.isDeleted && row.sourceBillNo === sourceBillNo)
  return Math.max(0, sumAmounts(own))
}
