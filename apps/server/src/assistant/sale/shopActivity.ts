/*
 * Adds to each of several matches when it last moved in the caller's shop. One query fetches the
 * latest movement of each type per product, the rows are grouped by product, and shared helpers
 * turn them into a recency figure and a hint. The list keeps its order here; recallSalesMatches
 * sorts it afterwards.
 */
import {
  buildProductShopActivityHint,
  findShopActivityTimes,
  getProductShopActivityRecencyMs,
  type MovementTime,
  productShopActivityLookbackCutoffMs,
  type SalesProductMatch,
} from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'

interface LastMovement extends MovementTime {
  readonly businessId: string
}

/** Of several goods with like names, those that the shop trades in now stand first and say so. */
export async function addShopActivity(
  sql: Sql,
  { tenantId, shopId }: Caller,
  matches: readonly SalesProductMatch[],
): Promise<readonly SalesProductMatch[]> {
  // A single match has nothing to be ranked against, so it goes back without the query and without
  // activity fields.
  if (matches.length < 2) return matches
  // One reading of the clock serves both the cutoff and the hints.
  const nowMs = Date.now()
  const rows = await sql.query<LastMovement>(
    `select k.product_business_id as "businessId", m.type, max(m.occurred_at) as "occurredAt"
     from product_skus k join stock_movements m on m.sku_business_id = k.business_id
       and m.tenant_id = $1 and m.shop_id = $2 and m.occurred_at >= $4 and not m.is_deleted
     where k.tenant_id = $1 and k.is_latest and not k.is_deleted
       and k.product_business_id in (select jsonb_array_elements_text($3::jsonb))
     group by k.product_business_id, m.type`,
    [
      tenantId,
      shopId,
      JSON.stringify(matches.map(({ businessId }) => businessId)),
      productShopActivityLookbackCutoffMs(nowMs),
    ],
  )
  const products = groupBy(rows, ({ businessId }) => businessId)
  return matches.map((match) => {
    const times = findShopActivityTimes(products.get(match.businessId) ?? [])
    return {
      ...match,
      activityRecencyMs: getProductShopActivityRecencyMs(times.lastSaleAtMs, times.lastInboundAtMs),
      activityHint: buildProductShopActivityHint({ nowMs, ...times }),
    }
  })
}
