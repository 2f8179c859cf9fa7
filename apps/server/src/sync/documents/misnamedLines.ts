/**
 * Goods leave the stock by their SKU, while people read a product and its code: nobody would miss a coat that was sold as
 * a shirt. So lines call their goods as the catalogue does, or did before the goods were renamed, save those of people
 * who may void the document anyway.
 */

import { INVENTORY_SALE_PRODUCT_CODE } from '@corvane/shared/catalog'
import { isDocumentEventSourcedDetailTable } from '@corvane/shared/sync'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'
import { groupByTable } from '../rows/store'
import type { Write } from '../rows/storedRows'
import { isTrusted } from './unfoundedRows'

/** To be called once all is stored, as whoever sells goods may have renamed them. Answers the ids of what was wrong. */
export async function correctMisnamedLines(
  sql: Sql,
  tenantId: string,
  taken: readonly {
    readonly push: { readonly caller: Caller }
    readonly writes: readonly Write[]
  }[],
): Promise<ReadonlySet<string>> {
  const lines = taken.flatMap(({ push: { caller }, writes }) =>
    writes.filter(
      ({ table, row: next }) =>
        isDocumentEventSourcedDetailTable(table) && !isTrusted({ table, next }, caller.permissions),
    ),
  )
  const corrected = new Set<string>()
  for (const [table, own] of groupByTable(lines)) {
    // Without limits the database, which has no statistics, would go through all products.
    const wrong = await sql.query<{ readonly id: string }>(
      `update ${table} line
       set product_business_id = goods.product_business_id, product_code = goods.code, sku = goods.sku
       from (
         select written.id, stocked.*, product.code
         from ${table} written,
           lateral (select product_business_id, sku from product_skus
             where tenant_id = $1 and business_id = written.sku_business_id limit 1) stocked,
           lateral (select code from products
             where tenant_id = $1 and business_id = stocked.product_business_id limit 1) product
         where written.id = any(array(select json_array_elements_text($2::json)))
       ) goods
       where line.id = goods.id and goods.code <> '${INVENTORY_SALE_PRODUCT_CODE}'
         and (line.product_business_id <> goods.product_business_id
           or line.product_code <> goods.code and not exists (
             select from operation_logs where tenant_id = $1 and resource_id = line.product_business_id
               and action = 'update_product'
               and changes = '{"code":' || to_json(line.product_code)::text || '}'))
       returning line.id`,
      [tenantId, JSON.stringify(own.map(({ row }) => row.id))],
    )
    for (const { id } of wrong) corrected.add(id)
  }
  return corrected
}
