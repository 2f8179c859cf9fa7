import { INBOUND_TYPES, STOCK_MOVEMENT_TYPES } from '@corvane/shared/ledger'
import {
  buildProductShopActivityHint,
  getProductShopActivityRecencyMs,
  productShopActivityLookbackCutoffMs,
  type SalesProductMatch,
} from '@corvane/shared/recognition'
import type { Caller } from '../../accounts/caller'
import type { Sql } from '../../database/database'

interface LastMovements {
  readonly businessId: string
  readonly lastSaleAtMs: number | null
  readonly lastInboundAtMs: number | null
}

/** Of several goods with like names, those that the shop trades in now stand first and say so. */
export async function addShopActivity(
  sql: Sql,
  { tenantId, shopId }: Caller,
  matches: readonly SalesProductMatch[],
): Promise<readonly SalesProductMatch[]> {
  if (matches.length < 2) return matches
  const nowMs = Date.now()
  const rows = await sql.query<LastMovements>(
    `select k.product_business_id as "businessId",
       max(m.occurred_at) filter (where m.type = $5) as "lastSaleAtMs",
       max(m.occurred_at) filter (where m.type in (select jsonb_array_elements_text($6::jsonb))) as "lastInboundAtMs"
     from product_skus k join stock_movements m on m.sku_business_id = k.business_id
       and m.tenant_id = $1 and m.shop_id = $2 and m.occurred_at >= $4 and not m.is_deleted
     where k.tenant_id = $1 and k.is_latest and not k.is_deleted
       and k.product_business_id in (select jsonb_array_elements_text($3::jsonb))
     group by k.product_business_id`,
    [
      tenantId,
      shopId,
      JSON.stringify(matches.map(({ businessId }) => businessId)),
      productShopActivityLookbackCutoffMs(nowMs),
      STOCK_MOVEMENT_TYPES.SALE,
      JSON.stringify(INBOUND_TYPES),
    ],
  )
  const lastMovements = new Map(rows.map((row) => [row.businessId, row]))
  return matches.map((match) => {
    const last = lastMovements.get(match.businessId)
    if (!last) return match
    const { lastSaleAtMs, lastInboundAtMs } = last
    return {
      ...match,
      activityRecencyMs: getProductShopActivityRecencyMs(lastSaleAtMs, lastInboundAtMs),
      activityHint: buildProductShopActivityHint({ nowMs, lastSaleAtMs, lastInboundAtMs }),
    }
  })
}
