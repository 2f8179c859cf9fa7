/** The same work as the application's, in as few and plain statements as SQLite can do it with. */

import type { SqliteValue } from '../../platform/sqlite/connection'
import type { SqliteSession } from '../objectLayer/session'
import { LIVE_PRODUCTS_SQL } from '../projections/inventoryVerification'
import { MOVED } from '../projections/liveStockSql'
import type { SaleRows } from './exampleSales'

/** Adds what was sold to the balances instead of counting anew. */
export function sellInBareSql(session: SqliteSession, sale: SaleRows): Promise<void> {
  return session.transaction(async () => {
    for (const [table, rows] of Object.entries(sale)) {
      // The first row alone decides the columns. A key that only a later row has is left out, and
      // one that a later row lacks is stored as null. Without rows the statement names no columns,
      // but then the loop below sends nothing.
      const columns = Object.keys(rows[0] ?? {})
      const insert = `insert into ${table} (${columns}) values (${columns.map(() => '?')})`
      for (const row of rows) {
        await session.run(
          insert,
          columns.map((column) => toSqlite(row[column])),
        )
      }
    }
    // Balances move by the signed quantity: a movement of -3 takes 3 from the stock and adds 3 to
    // what went out. These are plain updates, so a SKU, product or partner without a balance row
    // gets none here; the rows have to exist before the first sale.
    for (const { shop_id, sku_business_id, quantity } of sale.stock_movements ?? []) {
      const values = [quantity, quantity, shop_id, sku_business_id].map(toSqlite)
      await session.run(SELL_SKU_SQL, values)
      await session.run(SELL_PRODUCT_SQL, values)
    }
    for (const { shop_id, partner_id, amount } of sale.partner_ar_flows ?? []) {
      await session.run(OWE_SQL, [amount, shop_id, partner_id].map(toSqlite))
    }
  })
}

/**
 * The plus before `shop_id` keeps SQLite from using an index for that condition, so the search
 * goes by the SKU instead.
 */
const SELL_SKU_SQL = `
  update sku_inventory_balances
  set quantity = quantity + ?, total_out_quantity = total_out_quantity - ?
  where +shop_id = ? and sku_business_id = ?`

const SELL_PRODUCT_SQL = `
  update product_inventory_balances
  set total_quantity = total_quantity + ?, total_out_quantity = total_out_quantity - ?
  where +shop_id = ? and product_business_id =
    (select product_business_id from product_skus where business_id = ?)`

const OWE_SQL = `
  update partner_account_balances set balance = balance + ? where +shop_id = ? and partner_id = ?`

/** All in one go, while every sale would have to wait. */
export async function rebuildStockInBareSql(
  session: SqliteSession,
  tenantId: string,
): Promise<void> {
  const shops = await session.all('select id from shops')
  await session.transaction(async () => {
    await session.execute('delete from sku_inventory_balances')
    await session.execute('delete from product_inventory_balances')
    for (const shop of shops) {
      // The first tenant is for the inserted column; the other three and the shop fill the
      // placeholders of `STOCK_OF_SHOP_SQL` in their order.
      await session.run(FILL_SKUS_SQL, [tenantId, tenantId, tenantId, tenantId, toSqlite(shop.id)])
    }
    // Adds up the SKU balances of all shops, so it has to come after the loop that fills them.
    await session.run(FILL_PRODUCTS_SQL, [tenantId])
  })
}

/** Values: tenant, tenant, tenant, shop. Only SKUs of products that still exist have a balance. */
export const STOCK_OF_SHOP_SQL = `
  select m.shop_id as shopId, s.product_business_id as productBusinessId, m.sku_business_id as skuBusinessId,
    sum(${MOVED.inCents}) as totalInCents, sum(${MOVED.outCents}) as totalOutCents
  from stock_movements m
  join (
    select business_id, max(product_business_id) as product_business_id
    from product_skus
    where tenant_id = ? and +is_latest = 1 and +is_deleted = 0
    and product_business_id in (
      select business_id from products where tenant_id = ? and is_latest = 1 and is_deleted = 0
    )
    group by business_id
  ) s on s.business_id = m.sku_business_id
  where +m.tenant_id = ? and +m.is_deleted = 0 and m.shop_id = ?
  group by m.sku_business_id
  having totalInCents != 0 or totalOutCents != 0`

/**
 * Dividing by 100.0 and not by 100 keeps the fraction: 1250 cents in and 300 out give a quantity
 * of 9.5, where whole numbers would give 9.
 */
const FILL_SKUS_SQL = `
  insert into sku_inventory_balances (id, _status, _changed, tenant_id, shop_id, sku_business_id,
    product_business_id, quantity, total_in_quantity, total_out_quantity, updated_at)
  select hex(randomblob(16)), 'created', '', ?, shopId, skuBusinessId, productBusinessId,
    (totalInCents - totalOutCents) / 100.0, totalInCents / 100.0, totalOutCents / 100.0, 0
  from (${STOCK_OF_SHOP_SQL})`

/**
 * One row for each product in each shop where it has a SKU balance. The inner join leaves out
 * products without one, so they get no row of zeros.
 */
const FILL_PRODUCTS_SQL = `
  insert into product_inventory_balances (id, _status, _changed, tenant_id, shop_id, product_business_id,
    product_code, category_id, status, product_created_at, total_quantity, total_in_quantity,
    total_out_quantity, updated_at)
  select hex(randomblob(16)), 'created', '', tenant_id, shop_id, product_business_id, code, categoryId,
    status, createdAt, sum(quantity), sum(total_in_quantity), sum(total_out_quantity), 0
  from (${LIVE_PRODUCTS_SQL}) as product
  join sku_inventory_balances on product_business_id = businessId
  group by product_business_id, shop_id`

/**
 * Whatever is neither a number nor a string becomes null, booleans too: a flag has to arrive as 0
 * or 1, or it is lost.
 */
function toSqlite(value: unknown): SqliteValue {
  return typeof value === 'number' || typeof value === 'string' ? value : null
}
