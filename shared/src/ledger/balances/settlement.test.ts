/*
 * These cases cover the pure functions that judge and sum up settlements. They start with the
 * signs and the open state of an order, go on to the checks and key readers for a single
 * allocation row, and end with a small ledger from which the breakdown of a whole order is built.
 * That ledger holds a row for each reason not to count, so the expected result shows which rows
 * survive.
 */
import { describe, expect, it } from 'vitest'
import {
  buildSettlementBreakdownsFromRows,
  calculateSettlementDeltas,
  hasUnsettledBalance,
  isSettlementAllocationAmountSignValid,
  isSettlementAllocationDirectionConsistent,
  netLinkedAllocationFromLedger,
  readSettlementAllocationAnchor,
  readSettlementAllocationIdempotencyKey,
} from './settlement'

describe('an order', () => {
  it('raises what its customer owes, and a return lowers it', () => {
    expect(
      calculateSettlementDeltas({ finalAmount: 100.5, paidAmount: 20, isReturn: true }),
    ).toEqual({ deltaReceivable: -100.5, deltaReceived: -20 })
  })

  it('is open while something is owed on it and it stands', () => {
    expect(hasUnsettledBalance({ finalAmount: 100, paidAmount: 50 })).toBe(true)
    // Overpaid by 20, which is not a balance still to settle.
    expect(hasUnsettledBalance({ finalAmount: 100, paidAmount: 120 })).toBe(false)
    expect(hasUnsettledBalance({ finalAmount: 100, paidAmount: 50, status: 'cancelled' })).toBe(
      false,
    )
  })
})

describe('settlement allocations', () => {
  it('add to an order or take back, never the other way round', () => {
    expect(isSettlementAllocationAmountSignValid('cancel', -10)).toBe(true)
    expect(isSettlementAllocationAmountSignValid('cancel', 10)).toBe(false)
    // Zero is valid for neither action, since it would move no money.
    expect(isSettlementAllocationAmountSignValid('allocate', 0)).toBe(false)
    expect(isSettlementAllocationAmountSignValid('allocate', Number.POSITIVE_INFINITY)).toBe(false)
    expect(isSettlementAllocationDirectionConsistent('purchase_orders', 'receipt')).toBe(false)
    expect(isSettlementAllocationDirectionConsistent('sales_exchanges', 'receipt')).toBe(true)
  })

  it('name their order as record or as column', () => {
    // Column names, a padded table name and a sequence held as text: the readers have to cope with
    // all three.
    const row = { order_table: ' sales_orders ', order_bill_no: 'SO-1', order_sequence: '2' }
    const order = { orderTable: 'sales_orders', orderBillNo: 'SO-1' }
    expect(readSettlementAllocationIdempotencyKey(row)).toEqual({ ...order, orderSequence: 2 })
    expect(readSettlementAllocationAnchor(row)).toEqual({ ...order, orderEventId: '' })
    // None of these gives a whole number from 1 up, so there is no key at all instead of one with
    // a made-up sequence.
    for (const order_sequence of [0, 1.5, null, 'two']) {
      expect(readSettlementAllocationIdempotencyKey({ ...row, order_sequence })).toBeUndefined()
    }
    expect(readSettlementAllocationAnchor({ ...row, order_bill_no: ' ' })).toBeUndefined()
  })

  it('tell what came with an order and what each later receipt still settles', () => {
    const allocated = (sourceBillNo: string, amount: number | string, orderSequence: number) => ({
      orderBillNo: 'SO-1',
      sourceBillNo,
      amount,
      orderSequence,
      direction: 'receipt',
    })
    // Only REC-2 is left for receipts: REC-1 nets 100 - 100 = 0, PAY-1 has the other direction and
    // REC-3 is deleted. Its amount is text and has to come out as the number 30.
    const ledgerRows = [
      allocated('REC-2', '30.00', 4),
      allocated('REC-1', 100, 2),
      allocated('REC-1', -100, 3),
      { ...allocated('PAY-1', 5, 5), direction: 'payment' },
      { ...allocated('REC-3', 5, 6), isDeleted: true },
    ]
    // Newest first, so the creation must be found by its event type or sequence and not by its
    // place in the list. It gives the 20 embedded, and the latest version gives the 50 paid in
    // all.
    const headerRows = [
      { billNo: 'SO-1', eventType: 'modified', paidAmount: 50, sequence: 4, isLatest: true },
      { billNo: 'SO-1', eventType: 'created', paidAmount: 20, sequence: 1 },
    ]
    const breakdowns = buildSettlementBreakdownsFromRows({
      ledgerRows,
      headerRows,
      kind: 'receipt',
    })
    expect(breakdowns).toEqual({
      'SO-1': {
        embeddedAmount: 20,
        linkedAllocations: [{ sourceBillNo: 'REC-2', amount: 30, kind: 'receipt' }],
        cumulativePaidAmount: 50,
        linkedTotal: 30,
      },
    })
    expect(netLinkedAllocationFromLedger(ledgerRows, 'REC-2')).toBe(30)
    // A lone take-back sums to -5 and is reported as 0.
    expect(netLinkedAllocationFromLedger([allocated('REC-1', -5, 1)], 'REC-1')).toBe(0)
  })
})
