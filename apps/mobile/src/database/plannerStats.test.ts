/*
 * Pins down which indexes SQLite picks for typical queries of the application. All cases share one
 * database, opened before the first of them, and each compares the indexes used for its text with
 * an expected list. A change to an index, to the planner's statistics or to the shape of a query
 * can show up here.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeAll, expect, test } from 'vitest'
import { buildEffectiveBusinessSql } from '../queries/documents/effectiveSql'
import { indexesUsedBy, openPulledDatabase } from './testPlans'

let shop: Database
beforeAll(async () => {
  shop = await openPulledDatabase()
})

/**
 * `plannerStats.ts` counts a single value for each of these columns, so an index entered by them
 * alone narrows nothing down.
 */
const LIVE = "tenant_id is 'a' and is_latest is 1 and is_deleted is 0"
/**
 * The alias has to be the `h` of the receipts query below, into which this condition is pasted.
 */
const RECEIPTS_IN_FORCE = buildEffectiveBusinessSql({
  table: 'receipts',
  alias: 'h',
  tenantId: 'a',
})

// A case is its name, its SQL and its indexes. By the planner's numbers 100,000 SKUs share 20,000
// products, so the first index leads to about 5 rows.
test.each([
  [
    'the SKUs of products',
    `select * from product_skus where ${LIVE} and product_business_id in ('a', 'b')`,
    ['product_skus_product_business_id'],
  ],
  [
    'a code or barcode',
    `select * from products where ${LIVE} and (code in ('K1', 'k1') or barcode is 'K1')`,
    ['products_code', 'idx_products_latest_barcode'],
  ],
  [
    'the newest products',
    `select * from products where ${LIVE} order by created_at desc limit 50`,
    ['idx_products_created_event_browse'],
  ],
  [
    'the stock of SKUs',
    `select * from sku_inventory_balances
     where tenant_id is 'a' and shop_id is 's' and sku_business_id in ('a', 'b')`,
    ['sku_inventory_balances_sku_business_id'],
  ],
  [
    'the movements of SKUs',
    `select * from stock_movements where tenant_id is 'a' and shop_id is 's' and is_deleted is 0
     and sku_business_id in ('a', 'b')`,
    ['idx_stock_movements_tenant_sku_shop'],
  ],
  [
    'the newest receipts in force',
    `select h.id from receipts h where h.tenant_id = 'a' and h.is_deleted = 0 and h.shop_id = 's'
     and ${RECEIPTS_IN_FORCE} order by h.receipt_date desc, h.created_at desc limit 50`,
    [
      'idx_receipts_tenant_deleted_receipt_date',
      'receipts_bill_no',
      'sales_orders_bill_no',
      'sales_exchanges_bill_no',
    ],
  ],
  [
    'the newest sales of a product',
    `select h.id from sales_orders h where ${LIVE} and h.bill_no in (
       select d.bill_no from sales_order_details d where +d.tenant_id = 'a' and d.sku_business_id in ('a', 'b')
     ) order by h.bill_date desc limit 50`,
    ['idx_sales_orders_tenant_bill_no_latest', 'sales_order_details_sku_business_id'],
  ],
])('%s are found by the indexes that tell them apart', async (_, sql, indexes) => {
  // The whole list has to match, in its order: one more index fails the case just as a missing one
  // does.
  expect(await indexesUsedBy(shop, sql)).toEqual(indexes)
})
