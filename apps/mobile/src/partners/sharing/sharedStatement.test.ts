/*
 * Builds one sales order with more lines and longer colour names than a snapshot may hold, and
 * checks that the shortened result passes the shared schema and tells the customer how many lines
 * are missing.
 */
import { buildSalesOrderStatement } from '@corvane/shared/ledger'
import { customerStatementSnapshotSchema } from '@corvane/shared/records'
import { expect, it } from 'vitest'
import { buildSharedStatement } from './sharedStatement'

it('a large sale in colours with long names can be shared, and says what is left out', () => {
  const order = { billNo: 'SO-1', billDate: new Date(), finalAmount: 204, paidAmount: 204 }
  const period = {
    initialBalance: 0,
    openingBalance: 0,
    periodAccountIncrease: 204,
    periodAccountDecrease: 204,
    closingBalance: 0,
  }
  const items = [buildSalesOrderStatement({ created: order, current: order })]
  const meta = {
    customerName: '王姐',
    shopName: '总店',
    periodStart: '2026-12-01',
    periodEnd: '2026-12-24',
    generatedAt: '2026-12-24T00:00:00.000Z',
  }
  // Sixty characters, so that the colour name has to be cut too.
  const line = {
    productCode: 'K1',
    colorName: '红'.repeat(60),
    quantity: 1,
    unitPrice: 1,
    amount: 1,
  }
  // With 204 lines of 1 each the lines add up to the order's 204. Four are reported as left out,
  // so 200 are kept.
  const lines = new Map([['SO-1', Array.from({ length: 204 }, () => line)]])
  const snapshot = buildSharedStatement({ period, items, soldBy: new Map() }, meta, lines)
  // Comparing the error, not a success flag, makes a failing run print what the schema objects to.
  expect(customerStatementSnapshotSchema.safeParse(snapshot).error).toBeUndefined()
  expect(snapshot.documents[0]?.description).toContain('另有 4 行商品未列出')
})
