/*
 * Takes six items through the builders, the summary and the snapshot, then checks the result
 * against the server's schema. Parsing must give back an equal object, so a field that the schema
 * strips or changes fails the test as well. The checks after that cover debt per section, the
 * events left out, and the customer's wording, dates and whole pieces.
 */
import { expect, it } from 'vitest'
import { customerStatementSnapshotSchema } from '../../records/customer/statement'
import { buildSalesExchangeStatement, buildSalesOrderStatement } from './documentEvents'
import { summarizePartnerStatementItems } from './filters'
import { buildReceiptStatement, buildWalletStatement } from './moneyEvents'
import { buildCustomerStatementSnapshotFromSummary } from './snapshot'

/**
 * In UTC this is still March 5, but the business calendar has it on March 6, which the check of
 * eventDate relies on.
 */
const billDate = new Date('2024-03-05T18:00:00Z')
const order = { billNo: 'SO-1', billDate, finalAmount: 500, paidAmount: 200, totalQuantity: 12.7 }
/**
 * Goods for 80 came back and goods for 50 went out, a net of -30 that was paid out at once; hence
 * the debt change of 0 expected for its section.
 */
const exchange = {
  billNo: 'EX-1',
  billDate,
  netAmount: -30,
  paidAmount: -30,
  returnTotalAmount: 80,
  outTotalAmount: 50,
}
const receipt = { id: 'r', billNo: 'RCT-REC-1', receiptDate: billDate, amount: 300 }
const wallet = { id: 'w', referenceNo: '', occurredAt: billDate, amount: 100 }

it('the customer reads the statement in the customer’s words', () => {
  const older = { ...order, billNo: 'SO-0', paidAmount: 0 }
  const periodItems = [
    buildSalesOrderStatement({ created: order, current: order }),
    buildSalesOrderStatement({ created: older, current: older }, undefined, 20),
    buildSalesExchangeStatement({ created: exchange, current: exchange }),
    buildReceiptStatement(receipt),
    buildWalletStatement({ ...wallet, flowType: 'adjust' }, 'customer'),
    buildWalletStatement({ ...wallet, flowType: 'deposit' }, 'customer'),
  ]
  const meta = {
    customerName: '王姐',
    shopName: '总店',
    periodStart: '2024-03-01',
    periodEnd: '2024-03-31',
    generatedAt: '2024-04-01T00:00:00.000Z',
  }
  const snapshot = buildCustomerStatementSnapshotFromSummary({
    meta,
    summary: {
      openingBalance: 50,
      closingBalance: 320,
      ...summarizePartnerStatementItems(periodItems),
      periodItems,
    },
  })

  // The server refuses what doesn't fit its contract.
  expect(customerStatementSnapshotSchema.parse(snapshot)).toEqual(snapshot)
  // Sales add 500 - 200 = 300 for the first order and 500 for the unpaid one. The adjustment has
  // no account impact, so its 100 of money in gives -100.
  const sections = snapshot.sections.map(({ label, arDelta }) => [label, arDelta])
  expect(sections).toEqual([
    ['发货记录', 800],
    ['付款记录', -300],
    ['退换货记录', 0],
    ['调整', -100],
  ])
  expect(snapshot.sections[2]).toMatchObject({ returnAmount: 80, outAmount: 50 })
  // Six items went in; the deposit is a prepayment, which customers aren't shown.
  expect(snapshot.documents).toHaveLength(5)
  // Of the 500 for it, 480 were paid for no sale in particular.
  expect(snapshot.documents[1]?.description).toBe('未结 ¥20')
  expect(snapshot.documents[0]).toMatchObject({
    eventDate: '2024-03-06',
    description: '未结 ¥300',
    accountImpact: { label: '账款增加', amount: 500, direction: 'increase' },
    moneyImpact: { label: '付款', amount: 200, direction: 'in' },
    goodsImpact: { label: '发货', quantity: 12, direction: 'out' },
  })
})
