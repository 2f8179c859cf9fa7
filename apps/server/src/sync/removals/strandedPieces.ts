/**
 * A sale empties the shelf, its product is removed, and then the sale is voided or refused: its pieces would be in no
 * list. So the product comes back.
 */

import { groupBy } from '@corvane/shared/records'
import type { SyncConflict } from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import type { Verdict } from '../verdicts'
import { isRemovedSku, type ProductRemovals } from './productRemovals'

/** To be asked once all is stored. */
export async function findStrandedPieces(
  sql: Sql,
  tenantId: string,
  verdicts: readonly Verdict[],
): Promise<ProductRemovals['returning']> {
  const removed = verdicts
    .flatMap(({ writes = [] }) => writes)
    .flatMap((write) => (isRemovedSku(write) ? write.row.businessId : []))
  const held = new Set(
    verdicts
      .flatMap((verdict) => verdict.held ?? [])
      .flatMap(({ table, next }) => (table === 'stock_movements' ? next.skuBusinessId : [])),
  )
  // What only waits is sent again. With a refusal, what waits for it may be withdrawn and never heard of.
  const isRefused = verdicts.some(({ conflicts = [] }) => conflicts.some(isRefusal))
  const skuIds = isRefused ? [...removed, ...held] : removed.filter((id) => !held.has(id))
  if (skuIds.length === 0) return new Map()
  const left = await sql.query<{ readonly productId: string; readonly skuId: string }>(
    `select distinct sku.product_business_id as "productId", sku.business_id as "skuId"
     from json_array_elements_text($2::json) as emptied (id)
     join product_skus sku on sku.tenant_id = $1 and sku.business_id = emptied.id
     join stock_movements movement on movement.tenant_id = $1
       and movement.sku_business_id = sku.business_id and movement.is_deleted is not true
     where sku.is_deleted
     group by 1, 2, movement.shop_id
     having round(sum(movement.quantity)::numeric, 4) > 0`,
    [tenantId, JSON.stringify([...new Set(skuIds)])],
  )
  const products = groupBy(left, ({ productId }) => productId)
  return new Map([...products].map(([id, skus]) => [id, skus.map(({ skuId }) => skuId)]))
}

/** The others join two things or get another number, and come once more. */
function isRefusal({ type }: SyncConflict): boolean {
  return type === 'rejected_mutation' || type === 'causality_conflict' || type === 'orphan_conflict'
}
