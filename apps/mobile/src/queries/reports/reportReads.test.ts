/*
 * Checks the report reads against one small shop whose figures can be worked out by hand. Sales,
 * an exchange and goods are stored once, before the first test, and the finance test adds its own
 * receipts, payments and expenses. Sales are dated in whole days since the epoch, and day 100 is
 * passed as the present where a read needs one, so results don't depend on the clock. Lines belong
 * to their header by bill_no alone.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { storeRows } from '../../database/testDatabase'
import { openTestCatalogue } from '../products/testCatalogue'
import { createCustomerSalesReportService } from './customerGoods'
import { readAccountMovements, readFinanceOverview } from './finance'
import { createPurchaseRestockService, readSlowMovers, readTopSellers } from './recommendations'
import { readStaffDocuments } from './staffDocuments'

const DAY = 24 * 60 * 60 * 1000
const NOW = 100 * DAY
const SHOP = { tenantId: 'a', shopId: 's' }

const live = { tenant_id: 'a', shop_id: 's', is_latest: true }
/**
 * The row is spread last, so a test document can replace a default, as SO-2 does to have no
 * customer.
 */
const sale = (bill_no: string, day: number, row: object = {}) => ({
  ...live,
  bill_no,
  bill_date: day * DAY,
  customer_id: 'li',
  customer_name: '李四',
  created_by: 'anna',
  ...row,
})
/**
 * Each piece costs 10, so the cost of a document is ten times its pieces.
 */
const line = (bill_no: string, product: string, quantity: number, amount: number) => ({
  ...live,
  bill_no,
  product_business_id: product,
  sku_business_id: `${product}/one`,
  quantity,
  amount,
  total_cost: quantity * 10,
})
/**
 * Has no date, because the column is named differently in receipts and payments; each row brings
 * its own.
 */
const money = (bill_no: string, amount: number, reference_type: string, row: object = {}) => ({
  tenant_id: 'a',
  shop_id: 's',
  bill_no,
  amount,
  reference_type,
  payment_method: 'cash',
  ...row,
})

let shop: Database
beforeAll(async () => {
  // One supplier has four products, among them one that is inactive, to show that being supplied
  // is not enough to be recommended.
  const supplied = { tenant_id: 'a', is_latest: true, supplier_id: 'mill' }
  shop = await openTestCatalogue({
    product_suppliers: ['coat', 'hat', 'scarf', 'off sale'].map((id) => ({
      ...supplied,
      business_id: id,
      product_business_id: id,
    })),
  })
  // SO-3 lies on day 10, far outside the last month, and its 50 scarves would change every ranking
  // if they were counted. The net of EX-1 is 80 - 100 - 5.4 = -25.4.
  await storeRows(shop, {
    products: [
      { tenant_id: 'a', is_latest: true, business_id: 'special', code: '库存' },
      { tenant_id: 'a', is_latest: true, business_id: 'off sale', code: 'K5', status: 'inactive' },
    ],
    sales_orders: [
      sale('SO-1', 90, { final_amount: 180, total_amount: 200, discount_amount: 20 }),
      sale('SO-2', 95, { customer_id: null, customer_name: null, created_by: 'ben' }),
      sale('SO-3', 10, { final_amount: 50, total_amount: 50 }),
    ],
    sales_order_details: [
      line('SO-1', 'coat', 1, 100),
      line('SO-1', 'hat', 4, 100),
      line('SO-2', 'special', 99, 0),
      line('SO-2', 'off sale', 3, 0),
      line('SO-3', 'scarf', 50, 50),
    ],
    sales_exchanges: [
      sale('EX-1', 92, {
        out_total_amount: 80,
        return_total_amount: 100,
        discount_amount: 5.4,
        net_amount: -25.4,
      }),
    ],
    sales_exchange_out_details: [line('EX-1', 'scarf', 2, 80)],
    sales_exchange_return_details: [line('EX-1', 'coat', 1, 100)],
  })
})

// SO-1, SO-3 and the exchange make 180 + 50 - 25.4 = 204.6. The exchange of day 92 is no order, so
// the last order stays at day 90.
test("a customer's summary has what stayed with them", async () => {
  const { getCustomerGoodsSummary } = createCustomerSalesReportService(shop)
  const li = { customerId: 'li', shopId: 's' }
  expect(await getCustomerGoodsSummary('a', li)).toMatchObject({
    orderCount: 2,
    netAmount: 204.6,
    returnAmount: 100,
    lastOrderDate: new Date(90 * DAY),
  })
  // From day 91 on there is just the exchange: the net amount goes below zero, and without an
  // order the date is null.
  const recently = await getCustomerGoodsSummary('a', { ...li, startDate: new Date(91 * DAY) })
  expect(recently).toMatchObject({ orderCount: 0, netAmount: -25.4, lastOrderDate: null })
})

// The exchange counts with the goods that went out less the discount, 80 - 5.4 = 74.6, and with
// their cost of 2 × 10. The 100 that came back doesn't lower it.
test('staff are credited with what they handed out, the newest document first', async () => {
  const documents = await readStaffDocuments(shop, { ...SHOP, createdBy: 'anna' })
  expect(documents.map(({ billNo }) => billNo)).toEqual(['EX-1', 'SO-1', 'SO-3'])
  expect(documents[0]).toMatchObject({
    documentType: 'sales_exchange',
    salesAmount: 74.6,
    costAmount: 20,
    profit: 54.6,
    exchangePieces: { returnQuantity: 1, outQuantity: 2 },
  })
  // The cost is that of five pieces, one coat and four hats. The amount is the final one, after
  // the discount of 20.
  expect(documents[1]).toMatchObject({ customerType: 'member', salesAmount: 180, costAmount: 50 })
  const [guest] = await readStaffDocuments(shop, { ...SHOP, createdBy: 'ben' })
  expect(guest).toMatchObject({ customerType: 'guest', customerName: '散户' })
})

test('best sellers, slow movers and what to buy again', async () => {
  const month = { ...SHOP, startDate: new Date(70 * DAY) }
  const best = await readTopSellers(shop, month)
  // The pieces are 4, 3 and 2. The coat nets to 0 and drops out, and so does the product with 99
  // pieces, for its code. An inactive product stays, since this list doesn't look at the status.
  expect(best.map(({ productBusinessId }) => productBusinessId)).toEqual([
    'hat',
    'off sale',
    'scarf',
  ])
  // The excluded product ranks first, so reading just one row would leave the list empty.
  expect(await readTopSellers(shop, month, 1)).toHaveLength(1)
  expect(await readSlowMovers(shop, SHOP, NOW)).toEqual(['coat'])
  expect(await readSlowMovers(shop, { ...SHOP, supplierId: 'other' }, NOW)).toEqual([])
  // Seen from day 20, a product would have to be created before day -10 to be slow.
  expect(await readSlowMovers(shop, SHOP, 20 * DAY)).toEqual([])

  const { getRecommendations } = createPurchaseRestockService(shop, () => NOW)
  const wanted = await getRecommendations({ ...SHOP, supplierId: 'mill' })
  // Of the four supplied products, the coat nets to no sales while it is in stock and another is
  // inactive, which leaves the hat and the scarf.
  expect(wanted.map(({ productCode }) => productCode)).toEqual(['K3', 'K2'])
  expect(await getRecommendations({ ...SHOP, supplierId: 'other' })).toEqual([])
})

// The sign decides the side. Income is 100.1 + 50 + 7 and the 10 that a supplier paid back;
// expense is 60 + 30 and the 20 given back to a customer. A receipt and its cancellation must show
// on neither side, or both totals would be 900 too high.
test('income and expense add up to their sources, without what was undone', async () => {
  await storeRows(shop, {
    receipts: [
      money('RCT-1', 100.1, 'sales', { receipt_date: 1 }),
      money('RCT-2', 50, 'deposit', { receipt_date: 2, payment_method: 'wechat' }),
      money('RCT-3', -20, 'sales_exchange_out', { receipt_date: 3 }),
      money('RCT-4', 7, 'gift', { receipt_date: 4 }),
      money('RCT-5', 900, 'manual_receipt', { receipt_date: 5 }),
      money('RCT-CAN-5', -900, 'manual_receipt_cancellation', { receipt_date: 6 }),
    ],
    payments: [
      money('PMT-1', 60, 'purchase', { payment_date: 2 }),
      money('PMT-2', -10, 'purchase', { payment_date: 9 }),
    ],
    expenses: [
      {
        tenant_id: 'a',
        shop_id: 's',
        bill_no: 'EXP-1',
        amount: 30,
        expense_type: 'rent',
        payment_method: 'cash',
        expense_date: 3,
      },
    ],
  })
  const amounts = (sources: readonly { readonly source: string; readonly amount: number }[]) =>
    Object.fromEntries(sources.map(({ source, amount }) => [source, amount]))
  const overview = await readFinanceOverview(shop, SHOP)
  expect([overview.totalIncome, overview.totalExpense]).toEqual([167.1, 110])
  expect(amounts(overview.incomeBySource)).toEqual({
    sales: 100.1,
    deposit: 50,
    purchase_return: 10,
    other: 7,
  })
  expect(amounts(overview.expenseBySource)).toEqual({ purchase: 60, expense: 30, sales_return: 20 })
  // Money a supplier paid back counts under its method, too: 100.1 + 7 + 10 = 117.1 in cash.
  expect(overview.incomeByPaymentMethod.map(({ method, amount }) => [method, amount])).toEqual([
    ['cash', 117.1],
    ['wechat', 50],
  ])
  // The end date is included: RCT-1 is dated at exactly that millisecond.
  const early = await readFinanceOverview(shop, { ...SHOP, endDate: new Date(1) })
  expect([early.totalIncome, early.totalExpense]).toEqual([100.1, 0])

  // Newest first, with money that left below zero, so a payment of -10 shows as 10. The cancelled
  // pair of dates 5 and 6 is missing here as well. RCT-3 and EXP-1 share a date, and the receipt
  // comes first.
  const movements = await readAccountMovements(shop, SHOP, 4)
  expect(movements.map(({ documentKind, amount }) => [documentKind, amount])).toEqual([
    ['payment', 10],
    ['receipt', 7],
    ['receipt', -20],
    ['expense', -30],
  ])
  expect(movements[3]).toMatchObject({ typeName: '租金', paymentMethodName: '现金' })
})
