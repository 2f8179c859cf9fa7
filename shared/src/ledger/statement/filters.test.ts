/*
 * Exercises applyPartnerStatementFilters and summarizePartnerStatementItems on items made by the
 * real statement builders, so a change in a builder can fail these cases too. One order, one
 * deposit and receipts of chosen amounts are shared by all cases and never altered. The filter
 * cases compare whole items in their order, while the summary cases check period totals and the
 * breakdown per event type.
 */
import { describe, expect, it } from 'vitest'
import { buildSalesOrderStatement } from './documentEvents'
import { applyPartnerStatementFilters, summarizePartnerStatementItems } from './filters'
import { buildReceiptStatement, buildWalletStatement } from './moneyEvents'

const noon = new Date('2024-03-05T04:00:00Z')
const header = { billNo: 'SO-1', billDate: noon, finalAmount: 500, paidAmount: 200 }
const order = buildSalesOrderStatement({ created: header, current: header })
/**
 * The id and bill number come from the amount, so two calls with the same amount give equal items;
 * the expected lists below rely on that.
 */
const receipt = (amount: number) =>
  buildReceiptStatement({
    id: `r${amount}`,
    billNo: `RCT-REC-${amount}`,
    receiptDate: noon,
    amount,
  })
const deposit = buildWalletStatement({ id: 'w', amount: 100, occurredAt: noon }, 'customer')

describe('a statement can be narrowed', () => {
  // The order's dominant amount is 500, the larger of 500 booked and 200 paid, which puts it
  // outside the range of 100 to 300.
  const items = [order, receipt(300), deposit]
  it.each([
    [
      'to open items, those without settlement among them',
      { outstandingOnly: true },
      [order, deposit],
    ],
    ['to goods', { viewMode: 'goods' }, [order]],
    ['by amounts, both included', { minAmount: 100, maxAmount: 300 }, [receipt(300), deposit]],
    ['by times, both included', { startDate: noon, endDate: noon }, items],
    ['to later events', { startDate: new Date(noon.getTime() + 1) }, []],
    ['by no type at all', { eventTypes: [] }, items],
    ['by type and status', { eventTypes: ['receipt'], settlementStatuses: ['partial'] }, []],
  ] as const)('%s', (_, filters, left) => {
    expect(applyPartnerStatementFilters(items, filters)).toEqual(left)
  })
})

describe('the summary of a period', () => {
  it('counts money paid with an order, and nets receipts against refunds', () => {
    // The account goes down by 200 paid with the order, 300 - 50 = 250 of receipts and 100 of
    // deposit, 550 in all. Money in is 300 + 200 + 100 = 600; the refund of 50 stays apart as
    // money out.
    const summary = summarizePartnerStatementItems([receipt(300), receipt(-50), order, deposit])
    expect(summary).toMatchObject({
      periodAccountIncrease: 500,
      periodAccountDecrease: 550,
      periodMoneyIn: 600,
      periodMoneyOut: 50,
    })
    // Receipts and prepayments weigh the same, so they keep the order in which they first appeared
    // in the list.
    expect(summary.eventTypeBreakdown.map(({ label, count }) => [label, count])).toEqual([
      ['销售', 1],
      ['收款', 2],
      ['预收', 1],
    ])
  })

  it('puts the account up when more was refunded than received', () => {
    const [breakdown] = summarizePartnerStatementItems([
      receipt(20),
      receipt(-50),
    ]).eventTypeBreakdown
    expect(breakdown).toMatchObject({ accountIncrease: 30, accountDecrease: 0, moneyIn: 20 })
  })
})
