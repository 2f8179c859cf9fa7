/*
 * These cases run the allocation helpers on small hand-made orders and compare the results with
 * exact amounts, so a change in order, in rounding or in the money left over makes them fail. The
 * first two cover the two ways into the shared spreading loop, one keeping the given order and one
 * sorting by date. The rest cover the cut-down of a single request and the two guards that throw.
 */
import { describe, expect, it } from 'vitest'
import {
  allocatePaymentToOrders,
  assertEligibleForLinkedSettlementAllocation,
  assertLinkedSettlementAllocationTargetFound,
  calculateFifoAllocations,
  clampAllocationAmount,
} from './paymentSpread'

describe('spreading money', () => {
  it('fills the orders one after another and leaves none overpaid', () => {
    const orders = [
      { id: 'a', billNo: 'SO-1', unpaidAmount: 0.1 },
      { id: 'b', billNo: 'SO-2', unpaidAmount: -5 },
      { id: 'c', billNo: 'SO-3', unpaidAmount: 100 },
      { id: 'd', billNo: 'SO-4', unpaidAmount: 100 },
    ]
    // Order b is below 0 and gets no entry, and d is never reached because c uses up the rest. The
    // 0.2 must be exact: plain floating point gives 0.3 - 0.1 = 0.19999999999999998, which toEqual
    // would refuse.
    expect(allocatePaymentToOrders(orders, 0.3)).toEqual([
      { id: 'a', billNo: 'SO-1', allocatedAmount: 0.1 },
      { id: 'c', billNo: 'SO-3', allocatedAmount: 0.2 },
    ])
  })

  it('settles the oldest debt first and gives back what is left', () => {
    const document = (documentNo: string, date: string, amount: number, allocatedAmount = 0) => ({
      id: documentNo,
      documentNo,
      documentType: 'sales_order',
      date,
      amount,
      allocatedAmount,
    })
    // Listed out of date order on purpose, so the result is right only if the function sorts.
    // February has 80 - 30 = 50 open.
    const documents = [
      document('undated', '', 10),
      document('march', '2024-03-01', 30),
      document('february', '2024-02-01', 80, 30),
    ]
    const spread = (amount: number) => {
      const { allocations, remaining } = calculateFifoAllocations(documents, amount)
      return [...allocations.map((share) => [share.documentNo, share.allocateAmount]), remaining]
    }
    expect(spread(60)).toEqual([['february', 50], ['march', 10], 0])
    // 50 + 30 + 10 settles everything that is open, so 10 of the 100 comes back.
    expect(spread(100)).toEqual([['february', 50], ['march', 30], ['undated', 10], 10])
  })

  it.each([
    [
      'more than is unpaid',
      500,
      0,
      300,
      { clampedAmount: 300, wasClamped: true, newPaidAmount: 300, newStatus: 'completed' },
    ],
    [
      'part of it',
      30,
      20.1,
      100,
      { clampedAmount: 30, wasClamped: false, newPaidAmount: 50.1, newStatus: 'partial' },
    ],
    [
      'anything on a paid order',
      30,
      120,
      100,
      { shouldSkip: true, clampedAmount: 0, newPaidAmount: 120 },
    ],
  ])('takes down a request for %s', (_case, requested, paid, total, expected) => {
    // toMatchObject compares just the fields named in each row, so the row for the paid order
    // leaves newStatus and wasClamped unchecked.
    expect(clampAllocationAmount(requested, paid, total)).toMatchObject(expected)
  })

  it('refuses cancelled and missing orders by name', () => {
    expect(() =>
      assertEligibleForLinkedSettlementAllocation({ status: 'cancelled' }, 'SO-1'),
    ).toThrow('SO-1')
    expect(() => assertLinkedSettlementAllocationTargetFound(undefined, 'SO-2')).toThrow('SO-2')
  })
})
