/*
 * Checks that the shares of lines add up to what their documents come to: first for random
 * exchanges with any discount, then for fixed purchase documents whose bill numbers repeat across
 * tenants.
 */
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { safeAdd, safeSubtract } from '../../money/cents'
import { allocatePurchaseReportAmounts, allocateSalesReportAmounts } from './allocation'

const key = { tenantId: 't1', billNo: 'EX-1' }
/**
 * Drawn as whole cents and then divided, so no amount has a fraction of a cent.
 */
const amount = fc.integer({ min: 0, max: 5_000_000 }).map((cents) => cents / 100)
const lines = fc
  .array(amount, { minLength: 1, maxLength: 6 })
  .map((amounts) => amounts.map((value) => ({ ...key, amount: value })))

describe('the share of a line in its document', () => {
  it('adds up to the net amount, whatever the discount', () => {
    fc.assert(
      fc.property(lines, lines, amount, (outDetails, returnDetails, discountAmount) => {
        const handedOut = safeAdd(...outDetails.map((line) => line.amount))
        const takenBack = safeAdd(...returnDetails.map((line) => line.amount))
        // Derived from the lines as a header would state it. The discount may exceed the goods, so
        // this can be below 0.
        const netAmount = safeSubtract(handedOut, safeAdd(takenBack, discountAmount))
        const shares = allocateSalesReportAmounts({
          orders: [],
          orderDetails: [],
          exchanges: [{ ...key, discountAmount, netAmount }],
          outDetails,
          returnDetails,
        })
        const allShares = [...shares.outDetails, ...shares.returnDetails]
        expect(safeAdd(...allShares.map((line) => line.netAmount))).toBe(netAmount)
        // Only goods of some worth taken back can bear the excess of a discount. Without them the
        // goods handed out bear all of it and may fall below 0, so the bounds would not hold.
        if (takenBack > 0) {
          for (const line of shares.outDetails) {
            expect(line.netAmount).toBeGreaterThanOrEqual(0)
            expect(line.netAmount).toBeLessThanOrEqual(line.source.amount)
          }
        }
      }),
    )
  })

  it('keeps documents apart: by tenant, and lines of unknown documents count nothing', () => {
    const order = { ...key, discountAmount: 0, finalAmount: 90, supplierId: 's', supplierName: '' }
    const { orderDetails, returnDetails, netAmount } = allocatePurchaseReportAmounts({
      orders: [order, { ...order, tenantId: 't2', finalAmount: 50 }],
      orderDetails: [
        { ...key, amount: 100 },
        { ...key, tenantId: 't2', amount: 100 },
        { ...key, billNo: 'PO-9', amount: 100 },
      ],
      returns: [{ ...key, totalAmount: 30, supplierId: 's', supplierName: '' }],
      returnDetails: [{ ...key, amount: 30 }],
    })
    // The order's discount of 10 follows from 100 less 90, although its header states 0. PO-9 has
    // no header.
    expect(orderDetails.map((line) => line.netAmount)).toEqual([90, 50, 0])
    expect(returnDetails.map((line) => line.netAmount)).toEqual([-30])
    // 90 + 50 - 30; the line of PO-9 adds nothing.
    expect(netAmount).toBe(110)
  })
})
