/**
 * Of 5 pieces another device sells 2, and before it sends that, the product is removed here with all 5. The books then
 * say -2, which nobody sees while the product is gone. When somebody buys 3 more it comes back, and there have to be 3,
 * not 1: what was sold had been written off already. Sales that arrive only then are taken for sales of the new pieces.
 */

import { CANCELLATION_REFERENCE_SOURCE_MAP, generateBillNo } from '@corvane/shared/ledger'
import { roundQuantity } from '@corvane/shared/money'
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
  if (returned.length === 0) return
  const shelves = await findShelves(sql, tenantId, returned)
  const short = shelves.filter((shelf) => countMissing(shelf) > 0)
  const shops = groupBy(short, ({ shopId }) => shopId)
  const checks = [...shops.values()].map((own) => {
    const [{ shopId, userId }] = own
    const entry = { billNo: generateBillNo('IC'), shopId, userId, at: Date.now() }
    const counts = own.map((goods) => ({ goods, booked: 0 - countMissing(goods), counted: 0 }))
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
  /** As the books have it. */
  readonly pieces: number
  /** Since the removal, less what was sold of that. Below 0 when a purchase from before was voided. */
  readonly cameIn: number
}

function countMissing({ pieces, cameIn }: Shelf): number {
  return roundQuantity(Math.max(0, cameIn) - pieces)
}

/**
 * Only after somebody has brought pieces in can he have sold some of them: all other sales took what had been written
 * off. A purchase that is voided while the product is gone is mostly written anew, and adds only what it then has more.
 */
async function findShelves(
  sql: Sql,
  tenantId: string,
  returned: readonly SyncRecord[],
): Promise<readonly Shelf[]> {
  return sql.query(
    `select movement.shop_id as "shopId", sum(movement.quantity) as pieces,
       (array_agg(movement.operated_by order by movement.last_modified desc))[1] as "userId",
       coalesce(sum(movement.quantity) filter (where movement.last_modified > removed."lastModified"
         and (movement.created_at >= movement.first_arrival or movement.is_void)), 0) as "cameIn",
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
       select *,
         quantity < 0 and reference_type in (select json_array_elements_text($3::json)) as is_void,
         min(created_at) filter (where quantity > 0 and last_modified >= sku.last_modified)
           over (partition by shop_id, operated_by) as first_arrival
       from stock_movements
       where tenant_id = $1 and sku_business_id = sku.business_id and is_deleted is not true
     ) movement on true
     group by movement.shop_id, sku.id, product.id, color.id, size.id`,
    [
      tenantId,
      JSON.stringify(returned, ['businessId', 'lastModified']),
      JSON.stringify(Object.keys(CANCELLATION_REFERENCE_SOURCE_MAP)),
    ],
  )
}
