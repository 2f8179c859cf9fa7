/*
 * Fills one database with a shop of a hundred products and checks the result from three sides:
 * rows fit the sync schema, counts are as expected, and amounts agree between documents and
 * ledgers. The tests share that database and only read it, so it is filled once, before the first
 * of them.
 */
import { snakeToCamel } from '@corvane/shared/records'
import { getSyncRecordSchema } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { fetchSqlRows } from '../projections/projectionRows'
import { openTestDatabase } from '../testDatabase'
import { fillBigShop } from './fillBigShop'

let database: Database
beforeAll(async () => {
  database = await openTestDatabase()
  await fillBigShop(database, 100)
})

test.each([
  ...['shops', 'customers', 'suppliers', 'products', 'product_skus', 'colors', 'sizes'],
  ...['sales_orders', 'sales_order_details', 'sales_exchanges', 'sales_exchange_return_details'],
  ...['sales_exchange_out_details', 'purchase_orders', 'purchase_order_details'],
  ...['purchase_returns', 'purchase_return_details', 'inventory_transfers'],
  ...['inventory_transfer_details', 'inventory_checks', 'inventory_check_details'],
  ...['stock_movements', 'partner_ar_flows', 'receipts', 'payments'],
])('%s has rows that the server would take', async (table) => {
  const schema = getSyncRecordSchema(table)
  const records = await database.get(table).query().fetch()
  // An empty table would pass the loop below without a single check.
  expect(records.length).toBeGreaterThan(0)
  for (const { _raw } of records) {
    // The raw record has column names in snake case, while the schema is given camel case keys.
    const fields = Object.entries(_raw).map(([column, value]) => [snakeToCamel(column), value])
    expect(schema.safeParse(Object.fromEntries(fields)).error).toBeUndefined()
  }
})

// A product has 5 SKUs and 25 movements, so 100 products make 500 and 2,500. A new kind of
// movement, or a changed share of bills, shows up here.
test('a hundred products have 500 SKUs and 2,500 movements', async () => {
  await expect(database.get('product_skus').query().fetchCount()).resolves.toBe(500)
  await expect(database.get('stock_movements').query().fetchCount()).resolves.toBe(2500)
})

// Each query selects the rows that break its rule. In the second, an order without receipts has a
// null sum, and null != 0 does not count as a breach. In the third, both sides are 0 or 1: a
// payable must be negative and any other supplier flow must not be.
test.each([
  [
    'an order is as much as its lines, less the discount',
    `SELECT bill_no FROM sales_orders o WHERE final_amount != ROUND(total_amount - discount_amount, 2)
     OR total_amount != (SELECT ROUND(SUM(final_amount), 2) FROM sales_order_details d WHERE d.bill_no = o.bill_no)`,
  ],
  [
    'a cancelled order leaves neither stock nor debt nor money',
    `SELECT bill_no FROM sales_orders o WHERE status = 'cancelled' AND (
       (SELECT SUM(quantity) FROM stock_movements WHERE reference_no = o.bill_no) != 0
       OR (SELECT SUM(amount) FROM partner_ar_flows WHERE reference_no = o.bill_no) != 0
       OR (SELECT SUM(amount) FROM receipts WHERE reference_no = o.bill_no) != 0)`,
  ],
  [
    'a supplier is owed what was bought, and paid',
    `SELECT id FROM partner_ar_flows WHERE partner_type = 'supplier'
     AND (flow_type = 'payable') != (amount < 0)`,
  ],
  [
    'a document has one version in force',
    'SELECT bill_no FROM sales_orders GROUP BY bill_no HAVING SUM(is_latest) != 1',
  ],
])('%s', async (_, exceptions) => {
  await expect(fetchSqlRows(database, exceptions, [])).resolves.toEqual([])
})
