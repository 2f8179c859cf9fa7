/** The stored rows that a statement is made of. */

import { groupRecords } from '../../sync/rows/recordFields'
import type { CancellableHeader } from '../referenceTypes'
import { type RowNumber, type RowTime, toDebtSnapshotDate } from '../rowValues'
import type { MaybeText } from './item'

/** One version of a document's header. */
export interface DocumentHeaderRow extends CancellableHeader {
  readonly billNo: string
  readonly billDate: RowTime
  readonly eventType?: MaybeText
  readonly sequence?: number | null | undefined
  readonly isLatest?: boolean | null | undefined
  readonly totalQuantity?: RowNumber
  readonly totalAmount?: RowNumber
  readonly finalAmount?: RowNumber
  readonly paidAmount?: RowNumber
  readonly remark?: MaybeText
}

export interface SalesOrderRow extends DocumentHeaderRow {
  readonly customerName?: MaybeText
}

export interface SalesExchangeRow extends SalesOrderRow {
  /** Positive when the customer owes more after the exchange. */
  readonly netAmount?: RowNumber
  readonly returnTotalAmount?: RowNumber
  readonly outTotalAmount?: RowNumber
  readonly isExchange?: boolean | null | undefined
  readonly isReturnOnly?: boolean | null | undefined
  readonly isSalesOnly?: boolean | null | undefined
}

/** A purchase order or a purchase return. */
export interface PurchaseRow extends DocumentHeaderRow {
  readonly supplierName?: MaybeText
}

interface MoneyRow {
  readonly id: string
  /** Signed. */
  readonly amount: RowNumber
  readonly referenceType?: MaybeText
  readonly referenceNo?: MaybeText
  readonly remark?: MaybeText
  readonly isDeleted?: boolean | null | undefined
}

export interface ReceiptRow extends MoneyRow {
  readonly billNo: string
  readonly receiptDate: RowTime
}

export interface PaymentRow extends MoneyRow {
  readonly billNo: string
  readonly paymentDate: RowTime
}

/** A wallet flow, or a flow of what a customer owes or a supplier is owed. */
export interface FlowRow extends MoneyRow {
  readonly flowType?: MaybeText
  readonly occurredAt?: RowTime
  readonly createdAt?: RowTime
}

/** The first version of a document says what it was; the latest says how far it is settled. */
export interface DocumentSnapshot<Row extends DocumentHeaderRow> {
  readonly created: Row
  readonly current: Row
}

/** One snapshot for each document among the header rows, in the order in which they first appear. */
export function buildSnapshots<Row extends DocumentHeaderRow>(
  rows: readonly Row[],
): readonly DocumentSnapshot<Row>[] {
  return Object.values(groupRecords(rows, (row) => row.billNo)).map((document) => ({
    created: document.find((row) => row.eventType === 'created') ?? document.reduce(earlier),
    current: document.find((row) => row.isLatest) ?? document.reduce(later),
  }))
}

/** When a flow took effect; old rows may only know when they were written. */
export function resolveFlowEventDate(flow: Pick<FlowRow, 'occurredAt' | 'createdAt'>): Date {
  const times = [toDebtSnapshotDate(flow.occurredAt), toDebtSnapshotDate(flow.createdAt)]
  return times.find((time) => time && time.getTime() > 0) ?? START_OF_TIME
}

export function readEventDate(time: RowTime): Date {
  return toDebtSnapshotDate(time) ?? START_OF_TIME
}

/** What receipts, payments and flows refer to, as their items carry it. */
export function readReferences(row: MoneyRow) {
  return {
    referenceType: row.referenceType ?? undefined,
    referenceNo: row.referenceNo ?? undefined,
    remark: row.remark ?? undefined,
  }
}

const START_OF_TIME = new Date(0)

function earlier<Row extends DocumentHeaderRow>(a: Row, b: Row): Row {
  return (b.sequence ?? 0) < (a.sequence ?? 0) ? b : a
}

function later<Row extends DocumentHeaderRow>(a: Row, b: Row): Row {
  return (b.sequence ?? 0) > (a.sequence ?? 0) ? b : a
}
