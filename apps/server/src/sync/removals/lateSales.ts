/**
 * Of 5 pieces another device sells 2, and before it sends that, the product is removed here with all 5. The books then
 * say -2, which nobody sees while the product is gone. When somebody buys 3 more it comes back, and there have to be 3,
 * not 1: what was sold before had been written off already. Sales that arrive later are taken for sales of the new pieces.
 */

import { EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE, generateBillNo } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import {
  buildDeleteInducedInventoryCheckRemark,
  isSyncTable,
  type SyncRecord,
} from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { Goods } from '../../documents/lines'
import { checkStock } from '../../documents/stockDocuments'
import { store } from '../rows/store'

/** To be called once all is stored that came with the return. `returned` is what is back, as it was until then. */
export async function countLateSalesOnce(
  sql: Sql,
  tenantId: string,
  returned: readonly SyncRecord[],
): Promise<void> {
  const shelves = await findShelves(sql, tenantId, returned)
  const short = shelves.filter(({ missing }) => missing > 0)
  const shops = groupBy(short, ({ shopId }) => shopId)
  const checks = [...shops.values()].map((own) => {
    const [{ shopId, userId }] = own
    const entry = { billNo: generateBillNo('IC'), shopId, userId, at: Date.now() }
    const counts = own.map((goods) => ({ goods, booked: 0 - goods.missing, counted: 0 }))
    const productCodes = own.map(({ productCode }) => productCode)
    const remark = buildDeleteInducedInventoryCheckRemark({ productCodes })
    return Object.entries(checkStock({ ...entry, counts })).flatMap(([table, rows]) =>
      isSyncTable(table)
        ? rows.map((row) => ({ table, row: { ...row, tenantId, remark, isDeleted: false } }))
        : [],
    )
  })
  await store(sql, tenantId, checks)
}

interface Shelf extends Goods {
  readonly shopId: string
  /** Who has written there last. */
  readonly userId: string
  /** So many more are there than the books say. */
  readonly missing: number
}

/**
 * Whoever brings pieces in may have sold some of them since; every other sale took what had been written off. A purchase
 * that was voided while the product was gone is mostly written anew, and brings only what it has more.
 */
async function findShelves(
  sql: Sql,
  tenantId: string,
  returned: readonly SyncRecord[],
): Promise<readonly Shelf[]> {
  if (returned.length === 0) return []
  return sql.query(
    `select movement.shop_id as "shopId",
       (array_agg(movement.operated_by order by movement.last_modified desc))[1] as "userId",
       round((greatest(0, sum(movement.quantity) filter (where movement.is_there))
         - sum(movement.quantity))::numeric, 4)::double precision as missing,
       sku.business_id as "skuBusinessId", sku.product_business_id as "productBusinessId", sku.sku,
       product.code as "productCode", color.name as "colorName", size.name as "sizeName",
       coalesce(sku.cost_price, product.cost_price, 0) as cost, 0 as price, false as "isPackPrice"
     from json_to_recordset($2::json) as removed ("businessId" text, "lastModified" bigint)
     join product_skus sku on sku.tenant_id = $1 and sku.business_id = removed."businessId"
     join products product on product.tenant_id = $1
       and product.business_id = sku.product_business_id
     left join colors color on color.tenant_id = $1 and color.id = sku.color_id
     left join sizes size on size.tenant_id = $1 and size.id = sku.size_id
     join lateral (
       select *, last_modified > removed."lastModified" and (
         created_at >= min(created_at)
           filter (where quantity > 0 and last_modified >= sku.last_modified)
           over (partition by shop_id, operated_by)
         or quantity < 0 and reference_type = any(array(select json_array_elements_text($3::json)))
       ) as is_there
       from stock_movements
       where tenant_id = $1 and sku_business_id = sku.business_id and is_deleted is not true
     ) movement on true
     group by movement.shop_id, sku.id, product.id, color.id, size.id`,
    [tenantId, JSON.stringify(returned, ['businessId', 'lastModified']), JSON.stringify(VOIDS)],
  )
}

const VOIDS = [...(EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE.stock_movements ?? [])]
