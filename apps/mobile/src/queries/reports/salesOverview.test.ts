/*
 * Checks the sales overview from stored documents up to its figures, and that faulty documents
 * stop it. Each test starts from the same few sales, among them a cancelled order and an outdated
 * one that must not count. The tests then read them by scope, add documents at odds with their
 * lines, or add an exchange with an unusual discount. The last one hands a row to the reader
 * directly, without a database.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, test } from 'vitest'
import { openTestDatabase, storeRows, type TestRows } from '../../database/testDatabase'
import { ReportDataError } from '../errors'
import { readSalesOverview } from './salesOverview'
import { readSalesOverviewCentsRow } from './salesOverviewSql'
import { getScopedProductSalesRanking } from './salesRanking'

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
const order = (bill_no: string, amount: number, row: object = {}) => ({
  ...live,
  bill_no,
  bill_date: 10,
  customer_id: 'li',
  total_amount: amount,
  final_amount: amount,
  ...row,
})
/**
 * The identity is made of number, quantity and amount, so two calls with the same values give the
 * same line twice, which one case below relies on.
 */
const line = (bill_no: string, quantity: number, amount: number, row: object = {}) => ({
  ...live,
  bill_no,
  line_business_id: `${bill_no} ${quantity} ${amount}`,
  quantity,
  amount,
  total_cost: amount / 2,
  ...row,
})
const exchange = {
  ...live,
  bill_no: 'EX-1',
  bill_date: 20,
  out_total_amount: 30,
  return_total_amount: 50,
  net_amount: -20,
}

const SALES: TestRows = {
  sales_orders: [
    order('SO-1', 100, { discount_amount: 10, final_amount: 90 }),
    order('SO-2', 0, { shop_id: 't', bill_date: 11 }),
    order('SO-3', 500, { status: 'cancelled' }),
    order('SO-4', 500, { is_latest: false }),
  ],
  sales_order_details: [
    line('SO-1', 2, 60),
    // Of an old document: its cost is that of the pieces.
    line('SO-1', 1, 40, { total_cost: null, unit_cost_snapshot: 12.5 }),
  ],
  sales_exchanges: [exchange],
  sales_exchange_out_details: [line('EX-1', 1, 30)],
  sales_exchange_return_details: [line('EX-1', 2, 50, { total_cost: null })],
}

let shop: Database
// A new database for each test, because one faulty document would make later reports over the same
// scope fail.
beforeEach(async () => {
  shop = await openTestDatabase()
  await storeRows(shop, SALES)
})

test('the overview has what sales and exchanges of a time brought and cost', async () => {
  const read = async (part: object = {}) => {
    const { orderCount, salesAmount, totalQuantity, profit } = await readSalesOverview(shop, {
      tenantId: 'a',
      ...part,
    })
    return [orderCount, salesAmount, totalQuantity, profit]
  }
  // Sales are 90 - 20 = 70 and pieces 3 + 1 - 2 = 2. The costs are 30, 12.5 from the snapshot and
  // 15; the returned line has neither a cost nor a snapshot and adds nothing.
  expect(await read()).toEqual([2, 70, 2, 70 - (30 + 12.5 + 15)])
  expect(await read({ endDate: new Date(10) })).toEqual([1, 90, 3, 47.5])
  expect(await read({ startDate: new Date(20) })).toEqual([0, -20, -1, -35])
  // An order of 0 without lines agrees with itself and is counted.
  expect(await read({ shopId: 't' })).toEqual([1, 0, 0, 0])
  // The exchange has no customer, so asking for one leaves it out.
  expect(await read({ customerId: 'li', shopId: 's' })).toEqual([1, 90, 3, 47.5])
})

// SO-2 comes to 0, so lines of amount 0 still match it and the identity of the lines is the one
// thing wrong in the last two cases.
test.each<[string, TestRows, string]>([
  ['has other lines than its amount', { sales_orders: [order('SO-9', 10)] }, 'SO-9'],
  ['is there twice', { sales_orders: [order('SO-2', 0)] }, 'SO-2'],
  ['has one line twice', { sales_order_details: [line('SO-2', 1, 0), line('SO-2', 1, 0)] }, 'SO-2'],
  [
    'has a line without an identity',
    { sales_order_details: [line('SO-2', 1, 0, { line_business_id: '' })] },
    'SO-2',
  ],
])('a document that %s is named instead of a wrong report', async (_, rows, billNo) => {
  await storeRows(shop, rows)
  const report = readSalesOverview(shop, { tenantId: 'a' })
  await expect(report).rejects.toThrow(ReportDataError)
  await expect(report).rejects.toMatchObject({
    message: 'Report header/details mismatch',
    billNos: [billNo],
  })
})

// The discount of 45 is greater than the goods of 30, which gives 30 - 45 = -15, and less the cost
// of 15 a profit of -30. The ranking has to come to the same sums, with the whole discount on the
// coat and none on the gift.
test('an exchange whose goods could not bear its discount counts as what it came to', async () => {
  const money = { out_total_amount: 30, return_total_amount: 0, discount_amount: 45 }
  await storeRows(shop, {
    sales_exchanges: [{ ...exchange, bill_no: 'EX-2', bill_date: 30, ...money, net_amount: -15 }],
    sales_exchange_out_details: [line('EX-2', 1, 30, { sku_business_id: 'coat' })],
    sales_exchange_return_details: [line('EX-2', 1, 0, { sku_business_id: 'gift' })],
  })
  const scope = { tenantId: 'a', startDate: new Date(30) }
  const { salesAmount, profit } = await readSalesOverview(shop, scope)
  expect([salesAmount, profit]).toEqual([-15, -30])
  const goods = await getScopedProductSalesRanking(shop, scope, 'quantity')
  expect(goods.map((row) => [row.skuBusinessId, row.salesAmount, row.profit])).toEqual([
    ['coat', -15, -30],
    ['gift', 0, 0],
  ])
})

test('a figure that is missing is no 0', () => {
  expect(() => readSalesOverviewCentsRow({ invalidDocuments: 0, orderCount: null })).toThrow(
    'Missing SQL report value: orderCount',
  )
})
