/*
 * Checks the single items that documents, receipts, payments and flows turn into, without
 * assembling a statement. Most cases hand a builder one small row and compare label, direction and
 * status together, since the same sign means opposite things for customers and suppliers. The last
 * cases cover what the items rest on: the date of a flow, and which header row counts as the first
 * version and which as the current one.
 */
import { describe, expect, it } from 'vitest'
import { buildArAdjustmentStatement } from './adjustmentEvents'
import {
  buildPurchaseOrderStatement,
  buildPurchaseReturnStatement,
  buildSalesExchangeStatement,
  buildSalesOrderStatement,
} from './documentEvents'
import { buildPaymentStatement, buildReceiptStatement, buildWalletStatement } from './moneyEvents'
import { buildSnapshots, resolveFlowEventDate } from './storedRows'

const billDate = new Date('2024-03-05T02:00:00Z')
/**
 * One amount is text and the other a number, so both stored forms have to be readable.
 */
const order = {
  billNo: 'SO-1',
  billDate,
  finalAmount: '1000.00',
  paidAmount: 300,
  totalQuantity: 7,
}

describe('a document on the statement', () => {
  it('shows the debt and money of its first day, and how far it is settled today', () => {
    // Only the paid amount differs between the versions: 300 must appear as the money and 1000 -
    // 900 = 100 as what is still to collect.
    const item = buildSalesOrderStatement({
      created: order,
      current: { ...order, paidAmount: 900 },
    })
    expect(item).toMatchObject({
      id: 'sales_order:SO-1',
      title: '销售单 SO-1',
      description: '待收 ¥100',
      settlementStatus: 'partial',
      settlementStatusLabel: '部分结',
      accountImpact: { label: '账增加', amount: 1000, direction: 'increase', tone: 'danger' },
      moneyImpact: { label: '钱收入', amount: 300, direction: 'increase', tone: 'success' },
      goodsImpact: { label: '出库', quantity: 7, direction: 'out' },
      dominantAmount: 1000,
      searchText: 'so-1 销售',
    })
  })

  // Paying 20 too much is settled as well but reads differently from an exact payment. In the last
  // row the embedded amount of 0 must win over the 300 in the header, so no money impact is left.
  it.each([
    [1000, undefined, '已结清', 'settled'],
    [1020, undefined, '已冲减账款', 'settled'],
    [0, { embeddedAmount: 0 }, '待收 ¥1000', 'unsettled'],
  ])('with %d paid reads %s %s', (paidAmount, settlement, description, settlementStatus) => {
    const item = buildSalesOrderStatement(
      { created: order, current: { ...order, paidAmount } },
      settlement,
    )
    expect(item).toMatchObject({ description, settlementStatus })
    expect(item.moneyImpact?.amount).toBe(settlement ? undefined : 300)
  })

  it('from a supplier counts what the shop owes', () => {
    const paid = { ...order, paidAmount: 1000 }
    expect(buildPurchaseOrderStatement({ created: order, current: paid })).toMatchObject({
      description: '已结清',
      accountImpact: { direction: 'increase', amount: 1000 },
      moneyImpact: { label: '钱支出', direction: 'decrease', amount: 300 },
    })
    // The return is stored below zero and still has to show as 80.
    const returned = { ...order, totalAmount: -80 }
    expect(buildPurchaseReturnStatement({ created: returned, current: returned })).toMatchObject({
      description: '冲减应付 ¥80',
      accountImpact: { direction: 'decrease', amount: 80 },
    })
  })

  // Even goods leave nothing to settle, a surplus of returned goods offsets debt, and a surplus of
  // goods handed out is still to be collected.
  it.each([
    [50, 50, 0, '退货并换出', 'not_involved', 'both'],
    [50, 0, -50, '已冲减账款', 'settled', 'in'],
    [0, 50, 50, '待收 ¥50', 'unsettled', 'out'],
  ])(
    'of goods for %d back and %d out is settled by the difference',
    (back, out, net, description, settlementStatus, direction) => {
      // None of the three flags is set, so the direction of the goods has to come from the two
      // totals.
      const exchange = {
        billNo: 'EX-1',
        billDate,
        returnTotalAmount: back,
        outTotalAmount: out,
        netAmount: net,
        paidAmount: 0,
      }
      const item = buildSalesExchangeStatement({ created: exchange, current: exchange })
      expect(item).toMatchObject({ description, settlementStatus, goodsImpact: { direction } })
      expect(item.accountImpact?.amount).toBe(net === 0 ? undefined : 50)
      expect(item.moneyImpact).toBeUndefined()
    },
  )
})

describe('a receipt or payment on the statement', () => {
  const receipt = { id: 'r1', billNo: 'RCT-REC-1', receiptDate: billDate, amount: 80 }

  it('names the documents in force that it settles', () => {
    const linked = { ...receipt, referenceNo: 'SO-1,EX-2' }
    // SO-1 is in both the reference and the allocations and must be listed once; EX-2 comes from
    // the reference alone, so it has no amount, and SO-3 from the allocations alone. That makes
    // three documents.
    const both = buildReceiptStatement(linked, { allocationByBillNo: { 'SO-1': 30, 'SO-3': 50 } })
    expect(both.description).toBe('关联 3 笔单据')
    expect(both.linkedDocuments).toEqual([
      { billNo: 'SO-1', label: '销售单', amount: 30 },
      { billNo: 'EX-2', label: '退换货单' },
      { billNo: 'SO-3', label: '销售单', amount: 50 },
    ])
    // Without allocations only the two referenced documents remain. Cancelling one leaves a count
    // of 1; cancelling both must say that the links are void, which differs from a receipt that
    // never had any.
    const describe = (...cancelled: string[]) =>
      buildReceiptStatement(linked, { cancelledLinkedBillNos: new Set(cancelled) }).description
    expect(describe('SO-1')).toBe('关联 1 笔单据')
    expect(describe('SO-1', 'EX-2')).toBe('关联单据已作废')
    expect(buildReceiptStatement({ ...receipt, remark: '' }).description).toBe('独立收款')
  })

  it('below zero gives the money back and restores the debt', () => {
    // The sign turns both sides round: -50 shows as 50 flowing out and 50 added to what the
    // customer owes.
    expect(buildReceiptStatement({ ...receipt, amount: -50 })).toMatchObject({
      badgeLabel: '退款',
      accountImpact: { amount: 50, direction: 'increase', tone: 'danger' },
      moneyImpact: { label: '钱支出', amount: 50, direction: 'decrease', tone: 'danger' },
    })
    // For a supplier the same sign means money coming back in, while the shop's debt grows again.
    const payment = { id: 'p1', billNo: 'PMT-PAY-1', paymentDate: billDate, amount: -50 }
    expect(buildPaymentStatement(payment)).toMatchObject({
      badgeLabel: '收回付款',
      accountImpact: { direction: 'increase' },
      moneyImpact: { label: '钱收入', direction: 'increase' },
    })
  })
})

describe('a flow on the statement', () => {
  const flow = { id: 'f1', occurredAt: billDate }

  // The sign is seen from the partner's stored value: a deposit of 200 brings money in from a
  // customer but takes it out to a supplier, and a cancellation of -200 reverses that.
  it.each([
    ['customer', 200, 'deposit', '预收', '钱收入', 'prepayment'],
    ['supplier', 200, 'deposit', '预付', '钱支出', 'prepayment'],
    ['supplier', -200, 'deposit_cancellation', '预付作废', '钱收入', 'prepayment'],
    ['customer', -200, 'balance_adjust', '调整', '钱支出', 'balance_adjustment'],
  ] as const)(
    'of stored value: %s %d %s',
    (partnerType, amount, referenceType, badgeLabel, label, eventType) => {
      const item = buildWalletStatement({ ...flow, amount, referenceType }, partnerType)
      expect(item).toMatchObject({ badgeLabel, eventType, moneyImpact: { label, amount: 200 } })
      // Stored value is kept apart from the account, so these flows must not change the debt.
      expect(item.accountImpact).toBeUndefined()
    },
  )

  // Below zero the shop owes the partner. An opening -80 is therefore a prepayment by a customer
  // but a debt to a supplier; the ordinary adjustment A-1 is settled at once, whereas opening
  // amounts stay open.
  it.each([
    ['customer', -80, 'A-1', '余额调整 A-1', '余额调整', '账减少', 'settled'],
    ['customer', -80, 'OPEN', '期初预收', '预收 ¥80', '预收', 'unsettled'],
    ['supplier', -80, 'OPEN', '期初欠款', '待付 ¥80', '账增加', 'unsettled'],
  ] as const)(
    'that adjusts an account: %s %d %s',
    (partnerType, amount, referenceNo, title, description, label, settlementStatus) => {
      const adjustment = { ...flow, amount, referenceNo, referenceType: 'adjustment' }
      expect(buildArAdjustmentStatement(adjustment, partnerType)).toMatchObject({
        title,
        description,
        settlementStatus,
        accountImpact: { label, amount: 80 },
      })
    },
  )

  it('without a readable time is dated at the beginning of time', () => {
    // A time of 0 counts as missing, so the creation time takes over.
    expect(resolveFlowEventDate({ occurredAt: 0, createdAt: billDate })).toEqual(billDate)
    // Neither value can be read here; the fixed early date keeps the flow sortable, at the end of
    // a list with the newest first.
    expect(resolveFlowEventDate({ occurredAt: null, createdAt: 'soon' })).toEqual(new Date(0))
  })
})

it('headers without marks are told apart by their sequence', () => {
  // The later row comes first on purpose, so that taking rows in the order given would fail.
  const [second, first] = [2, 1].map((sequence) => ({ billNo: 'SO-1', billDate, sequence }))
  expect(buildSnapshots([second, first].filter((row) => row !== undefined))).toEqual([
    { created: first, current: second },
  ])
})
