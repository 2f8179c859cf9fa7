/*
 * Checks which rows become items of a statement, in what order, and with which links. The cases
 * call the customer and supplier builders on small inputs and mostly compare bill numbers or
 * descriptions, so a row that wrongly appears fails a case just as a missing one does. The last
 * case covers the index that turns settlement breakdowns into the lookup by receipt which the
 * builders take as input.
 */
import { describe, expect, it } from 'vitest'
import { buildReceiptBillNo } from '../financeBillNos'
import {
  buildCustomerPartnerStatementItems,
  buildPartnerStatementItems,
  indexSettlementAllocationsBySource,
} from './assembly'

/**
 * Months count from zero, so `day(1)` is 1 March 2024; a higher number is a later event and stands
 * higher on the statement.
 */
const day = (date: number) => new Date(Date.UTC(2024, 2, date))
const order = (billNo: string, date: number, status = 'confirmed') => ({
  billNo,
  billDate: day(date),
  eventType: 'created',
  isLatest: true,
  status,
  finalAmount: 100,
  paidAmount: 40,
})
const receipt = (billNo: string, referenceNo: string, date: number) => ({
  id: billNo,
  billNo,
  referenceNo,
  receiptDate: day(date),
  amount: 40,
})

describe('the statement of a customer', () => {
  it('shows money taken with a document only on the document', () => {
    // The first two bear the numbers built from SO-1 for taking money and for giving it back.
    // RCT-SO-9 is formed alike, but SO-9 is not among the orders, so no other item would show its
    // money. RCT-REC-1 refers to SO-1 without bearing its number, and RCT-REC-2 is deleted.
    const items = buildCustomerPartnerStatementItems({
      salesOrders: [order('SO-1', 1)],
      receipts: [
        receipt('RCT-SO-1', 'SO-1', 1),
        receipt('RCT-CAN-SO-1', 'SO-1', 2),
        receipt('RCT-SO-9', 'SO-9', 3),
        receipt('RCT-REC-1', 'SO-1', 4),
        { ...receipt('RCT-REC-2', 'SO-1', 5), isDeleted: true },
      ],
    })
    expect(items.map((item) => item.eventNo)).toEqual(['RCT-REC-1', 'RCT-SO-9', 'SO-1'])
  })

  it('leaves out voided orders, and says so where a receipt had settled one', () => {
    // The cancelled order has to be passed in: it gives no item itself, but its status is what
    // marks the receipt's link as void.
    const input = {
      salesOrders: [order('SO-1', 1, 'cancelled')],
      receipts: [receipt('RCT-REC-1', 'SO-1', 2)],
    }
    const items = buildCustomerPartnerStatementItems(input)
    expect(items.map((item) => item.description)).toEqual(['关联单据已作废'])
  })

  it('has adjustments, but neither documents’ own flows nor opening balances, among its flows', () => {
    const flow = { amount: 10, occurredAt: day(1) }
    // The opening flow has the type of an ordinary adjustment and is told apart by its number
    // OPEN.
    const items = buildCustomerPartnerStatementItems({
      arFlows: [
        { ...flow, id: 'order', referenceType: 'sales', referenceNo: 'SO-1' },
        { ...flow, id: 'opening', referenceType: 'adjustment', referenceNo: 'OPEN' },
        { ...flow, id: 'correction', referenceType: 'opening_balance_correction' },
        { ...flow, id: 'adjusted', referenceType: 'balance_adjust' },
      ],
    })
    expect(items.map((item) => item.id)).toEqual(['ar:adjusted'])
  })

  it('is cut after filtering, and not at all without a limit', () => {
    const salesOrders = [order('SO-1', 1), order('SO-2', 3), order('SO-3', 2)]
    const numbers = (view: { limit?: number; searchText?: string }) =>
      buildCustomerPartnerStatementItems({ salesOrders, ...view }).map((item) => item.eventNo)
    expect(numbers({})).toEqual(['SO-2', 'SO-3', 'SO-1'])
    // Cutting first would keep SO-2, the newest, and the search would then find nothing.
    expect(numbers({ limit: 1, searchText: ' so-3 ' })).toEqual(['SO-3'])
    // Zero is a real limit; only leaving it undefined gives the whole list.
    expect(numbers({ limit: 0 })).toEqual([])
  })
})

it('the statement of a supplier knows purchases only', () => {
  // The sales order is there to be ignored. PMT-PO-1 belongs to PO-1 and is shown by it, while
  // PMT-PAY-1 is a payment of its own, whose allocation is looked up under PAY-1.
  const input = {
    salesOrders: [order('SO-1', 1)],
    purchaseOrders: [order('PO-1', 1)],
    purchaseReturns: [{ ...order('PR-1', 2), totalAmount: 30 }],
    payments: ['PMT-PO-1', 'PMT-PAY-1'].map((billNo) => ({
      id: billNo,
      billNo,
      referenceNo: 'PO-1',
      paymentDate: day(3),
      amount: 40,
    })),
    settlementAllocationsBySource: { 'PAY-1': { 'PO-1': 25 } },
  }
  const items = buildPartnerStatementItems({ ...input, partnerType: 'supplier' })
  expect(items.map((item) => item.eventNo)).toEqual(['PMT-PAY-1', 'PR-1', 'PO-1'])
  // The link shows the 25 allocated to PO-1, not the 40 of the whole payment.
  expect(items[0]?.linkedDocuments).toEqual([{ billNo: 'PO-1', label: '进货单', amount: 25 }])
})

it('allocations can be looked up by the receipt that made them, whichever of its numbers they name', () => {
  const allocation = (sourceBillNo: string, amount: number) => ({
    sourceBillNo,
    amount,
    kind: 'receipt' as const,
  })
  // REC-1 is named once plainly and once by its receipt number; both must end under one key, or
  // the receipt would lose the 30 that went to SO-2.
  const bySource = indexSettlementAllocationsBySource({
    'SO-1': { linkedAllocations: [allocation('REC-1', 10), allocation('REC-2', 20)] },
    'SO-2': { linkedAllocations: [allocation(buildReceiptBillNo('REC-1'), 30)] },
  })
  expect(bySource).toEqual({ 'REC-1': { 'SO-1': 10, 'SO-2': 30 }, 'REC-2': { 'SO-1': 20 } })
})
