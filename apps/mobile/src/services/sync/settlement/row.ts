/*
 * Prepares the ledger row that ties an amount from a receipt or payment to one version of an
 * order. The direction is derived from the order's table, and sequence and event id are read from
 * the version itself, so a caller cannot pass values that disagree with them. Input that breaks a
 * rule throws before a row is prepared. The row is not saved here: the caller has to put it into a
 * batch together with the version.
 */
import {
  isSettlementAllocationAmountSignValid,
  SETTLEMENT_ALLOCATION_CLIENT_ORIGIN,
  type SettlementAllocationAction,
} from '@corvane/shared/ledger'
import { getSettlementAllocationDirectionForOrderTable } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { recordsOf, type SettlementAllocation } from '../../../database/models'
import { setFields } from '../../../database/recordClass'

export interface SettlementAllocationInput {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly orderTable: string
  readonly orderBillNo: string
  /** The version of the order that the money counts towards, prepared in the same batch. */
  readonly orderEvent: Model
  /** The receipt's or payment's. */
  readonly sourceBillNo: string
  /**
   * Decides which sign the amount must have: 'allocate' goes with an amount above 0, 'cancel' with
   * one below.
   */
  readonly action: SettlementAllocationAction
  /** Below 0 when an allocation is taken back. */
  readonly amount: number
  /**
   * Stored as null when left out.
   */
  readonly operatedBy?: string | undefined
  /**
   * The current time when left out.
   */
  readonly occurredAt?: Date | undefined
}

/** Records that a receipt or payment settles a part of an order, or no longer does. */
export function prepareSettlementAllocationRow(
  input: SettlementAllocationInput,
): SettlementAllocation {
  const { database, tenantId, shopId, orderTable, orderBillNo, action, amount } = input
  const direction = getSettlementAllocationDirectionForOrderTable(orderTable)
  // refuse returns never, so from here on the compiler knows that direction is set.
  if (!direction) refuse(`${orderTable} does not carry linked settlement allocations`)
  // Zero is refused for 'allocate' as well, so a settlement without effect has to be dropped by
  // the caller beforehand.
  if (!isSettlementAllocationAmountSignValid(action, amount)) {
    const sign = action === 'allocate' ? 'positive' : 'negative'
    refuse(`${action} amount must be ${sign}, got ${amount}`)
  }
  const anchor = readAnchor(input)
  // Trimmed before the check and before storing, because rows are later matched to their source by
  // this exact number.
  const sourceBillNo = input.sourceBillNo.trim()
  if (sourceBillNo === '') refuse(`sourceBillNo is required for ${orderBillNo}`)
  return recordsOf(database, 'settlement_allocations').prepareCreate((row) => {
    setFields(row, {
      tenantId,
      shopId,
      direction,
      sourceBillNo,
      orderTable,
      orderBillNo,
      ...anchor,
      action,
      amount,
      origin: SETTLEMENT_ALLOCATION_CLIENT_ORIGIN,
      operatedBy: input.operatedBy ?? null,
      occurredAt: input.occurredAt ?? new Date(),
      isDeleted: false,
    })
  })
}

/**
 * Takes the position from the version and makes sure that it belongs to the order named in the
 * input. Raw columns are read because orderEvent is typed as a plain Model, without the fields of
 * an order.
 */
function readAnchor({ orderEvent, orderBillNo }: SettlementAllocationInput) {
  const orderSequence = Number(orderEvent._getRaw('sequence'))
  // A sequence of null becomes 0 through Number and is refused here, as are fractions and text
  // that is not a number.
  if (!Number.isInteger(orderSequence) || orderSequence < 1) {
    refuse(`header event for ${orderBillNo} has no valid sequence`)
  }
  const billNo = orderEvent._getRaw('bill_no')
  // Only a bill number that is present and different is refused; a version without one passes.
  if (billNo && billNo !== orderBillNo) {
    refuse(`header event bill ${billNo} does not match ${orderBillNo}`)
  }
  // A missing or empty event id is stored as null, not as an empty text.
  return { orderSequence, orderEventId: String(orderEvent._getRaw('event_id') ?? '') || null }
}

/**
 * Puts the table's name in front of the reason, so that the error can be traced to this ledger.
 */
function refuse(reason: string): never {
  throw new Error(`[settlement_allocations] ${reason}`)
}
