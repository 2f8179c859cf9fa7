/**
 * A removed product has no stock: what there was of it is written off. What another device had sold before it heard of
 * that was among these pieces, and would be missing once the product is back. So they return into the books, as if the
 * sale had been there first. A server that was put back to a backup may do that once more before a device sends it what
 * it had done: then there are pieces too many.
 */

import { generateBillNo } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import { buildDeleteInducedInventoryCheckRemark, isSyncTable } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { Goods } from '../../documents/lines'
import { checkStock } from '../../documents/stockDocuments'
import { store } from '../rows/store'
import type { Write } from '../rows/storedRows'
import type { ProductRemovals } from './productRemovals'

/** To be called once all is stored, also for what this has just brought back. False when no pieces were missing. */
export async function fillOversoldShelves(
  sql: Sql,
  tenantId: string,
  writes: readonly Write[],
  returning: ProductRemovals['returning'],
): Promise<boolean> {
  const shelves = await findOversold(sql, tenantId, writes, [...returning.values()].flat())
  const shops = groupBy(shelves, ({ shopId }) => shopId)
  const checks = [...shops.values()].map((own) => {
    const [{ shopId, userId }] = own
    const entry = { billNo: generateBillNo('IC'), shopId, userId, at: Date.now() }
    const counts = own.map((goods) => ({ goods, booked: goods.pieces, counted: 0 }))
    const productCodes = own.map(({ productCode }) => productCode)
    const remark = buildDeleteInducedInventoryCheckRemark({ productCodes })
    return Object.entries(checkStock({ ...entry, counts })).flatMap(([table, rows]) =>
      isSyncTable(table)
        ? rows.map((row) => ({ table, row: { ...row, tenantId, remark, isDeleted: false } }))
        : [],
    )
  })
  await store(sql, tenantId, checks)
  return checks.length > 0
}

interface Shelf extends Goods {
  readonly shopId: string
  readonly pieces: number
  /** Who has sold there last. */
  readonly userId: string
}

async function findOversold(
  sql: Sql,
  tenantId: string,
  writes: readonly Write[],
  returning: readonly string[],
): Promise<readonly Shelf[]> {
  const skuIds = new Set(
    writes.flatMap(({ table, row }) => {
      if (table === 'stock_movements') return row.skuBusinessId
      return table === 'product_skus' && row.isDeleted === true ? row.businessId : []
    }),
  )
  if (skuIds.size === 0) return []
  const filled = writes.flatMap(({ table, row }) =>
    table === 'inventory_check_details' && row.actualQuantity === 0 && Number(row.bookQuantity) < 0
      ? row.skuBusinessId
      : [],
  )
  return sql.query(
    `select movement.shop_id as "shopId", sum(movement.quantity) as pieces,
       (array_agg(movement.operated_by order by movement.last_modified desc))[1] as "userId",
       sku.business_id as "skuBusinessId", sku.product_business_id as "productBusinessId", sku.sku,
       product.code as "productCode", color.name as "colorName", size.name as "sizeName",
       coalesce(sku.cost_price, product.cost_price, 0) as cost, 0 as price, false as "isPackPrice"
     from json_array_elements_text($2::json) as moved (id)
     join product_skus sku on sku.tenant_id = $1 and sku.business_id = moved.id
     join products product on product.tenant_id = $1
       and product.business_id = sku.product_business_id
     left join colors color on color.tenant_id = $1 and color.id = sku.color_id
     left join sizes size on size.tenant_id = $1 and size.id = sku.size_id
     join stock_movements movement on movement.tenant_id = $1
       and movement.sku_business_id = sku.business_id and movement.is_deleted is not true
     where sku.is_deleted
       or sku.business_id = any(array(select json_array_elements_text($3::json)))
     group by 1, 4, 5, 6, 7, 8, 9, 10
     having round(sum(movement.quantity)::numeric, 4) < 0
       or (round(sum(movement.quantity)::numeric, 4) > 0 and bool_and(sku.is_deleted)
         and sku.business_id = any(array(select json_array_elements_text($4::json)))
         and not sku.business_id = any(array(select json_array_elements_text($3::json))))`,
    [tenantId, JSON.stringify([...skuIds]), JSON.stringify(returning), JSON.stringify(filled)],
  )
}
