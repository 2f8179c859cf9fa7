/**
 * Goods leave the stock by their SKU, while people read a product and its code, and profit is reckoned with what the line
 * says that they cost: nobody would miss a coat that was sold as a shirt, or for a cost of a thousand. So lines call their
 * goods as the catalogue does, or did before the goods were renamed, and cost about as much, save those of people who may
 * void the document anyway.
 */

import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import type { Sql } from '../../database/database'
import { groupByTable } from '../rows/store'
import type { Write } from '../rows/storedRows'

/** To be called once all is stored, as whoever sells goods may have changed them. Answers the ids of what was wrong. */
export async function correctLineGoods(
  sql: Sql,
  tenantId: string,
  lines: readonly Write[],
): Promise<readonly string[]> {
  const corrected: string[] = []
  for (const [table, own] of groupByTable(lines)) {
    const cost = COSTS[table]
    // Without limits the database, which has no statistics, would go through all products.
    const wrong = await sql.query<{ readonly id: string }>(
      `update ${table} line
       set product_business_id = coalesce(goods.product_business_id, line.product_business_id),
         product_code = coalesce(goods.code, line.product_code), sku = coalesce(goods.sku, line.sku)
         ${cost ? ', unit_cost_snapshot = goods.cost, total_cost = round((goods.cost * quantity)::numeric, 2)' : ''}
       from (
         select written.id, stocked.product_business_id, stocked.sku, product.code,
           coalesce(stocked.cost_price, product.cost_price, 0) as cost,
           coalesce(stocked.retail_price, product.retail_price, 0) as retail
         from ${table} written
           left join lateral (select * from product_skus
             where tenant_id = $1 and business_id = written.sku_business_id limit 1) stocked on true
           left join lateral (select * from products
             where tenant_id = $1
               and business_id = coalesce(stocked.product_business_id, written.product_business_id)
             limit 1) product on true
         where written.id = any(array(select json_array_elements_text($2::json)))
       ) goods
       where line.id = goods.id
         and (goods.code <> '${INVENTORY_SALE_PRODUCT_CODE}'
           and (line.product_business_id <> goods.product_business_id
             or line.product_code <> goods.code and not exists (
               select from operation_logs where tenant_id = $1 and resource_id = line.product_business_id
                 and action = 'update_product'
                 and changes = '{"code":' || to_json(line.product_code)::text || '}'))
           ${cost ? `or coalesce(total_cost, unit_cost_snapshot * quantity, 0) not between ${cost}` : ''})
       returning line.id`,
      [tenantId, JSON.stringify(own.map(({ row }) => row.id))],
    )
    corrected.push(...wrong.map(({ id }) => id))
  }
  return corrected
}

const USUAL_COST = `0.5 * goods.cost * quantity
  and coalesce(nullif(2 * goods.cost, 0), greatest(goods.retail, unit_price)) * quantity`

/**
 * Where profit depends on it. The catalogue changes until a device hears of it, but seldom to less than half or more than
 * double. It loses a cost whose purchase is voided: then goods cost no more than they sell for, gifts and clearance no
 * more than they usually do. What comes back costs what it did when it went: nothing, if that was unknown.
 */
const COSTS: Readonly<Record<string, string>> = {
  sales_order_details: USUAL_COST,
  sales_exchange_out_details: USUAL_COST,
  sales_exchange_return_details: `0 and 2 * quantity * greatest(goods.cost, (select unit_cost_snapshot
    from sales_order_details sold where sold.tenant_id = $1 and sold.id = line.original_detail_id
      and sold.sku_business_id = line.sku_business_id))`,
}
