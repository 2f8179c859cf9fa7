/** What makes one of several fitting products the likelier one: its stock, its last sale and arrival, its supplier. */

import {
  findShopActivityTimes,
  type MovementTime,
  type ProductSearchRankSignals,
  productShopActivityLookbackCutoffMs,
  type ShopActivityTimes,
} from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import type { ProductRow, ProductSearchContext } from '../products/productRow'
import { getSupplierProductBusinessIds } from './scope'

/**
 * Without a preferred supplier no supplier links are fetched at all. The time is passed in, so the
 * lookback depends on the caller's clock and not on one read here.
 */
export interface SignalsRequest {
  readonly shopId: string | undefined
  readonly preferredSupplierId: string | undefined
  readonly nowMs: number
}

/** By product business id. */
export type ProductSignals = ReadonlyMap<string, ProductSearchRankSignals>

/**
 * Asks for stock, activity and supplier links at once, since none needs the answer of another, and
 * joins them by business id. If one of the three fails, the whole call fails.
 */
export async function fetchProductSignals(
  context: ProductSearchContext,
  products: readonly ProductRow[],
  { shopId = '', preferredSupplierId, nowMs }: SignalsRequest,
): Promise<ProductSignals> {
  const ids = products.map(({ businessId }) => businessId)
  const [stock, activities, supplied] = await Promise.all([
    fetchStock(context, shopId, ids),
    fetchActivities(context, shopId, ids, nowMs),
    preferredSupplierId ? getSupplierProductBusinessIds(context, preferredSupplierId) : undefined,
  ])
  // Each product passed in gets an entry, even if nothing was found for it. Spreading undefined
  // adds no keys, so a product without recent movements merely lacks its activity times. The
  // supplier link is undefined, not false, when no supplier is preferred.
  return new Map(
    products.map(({ businessId, createdAt }) => [
      businessId,
      {
        createdAt,
        inventory: stock.get(businessId),
        ...activities.get(businessId),
        linkedToPreferredSupplier: supplied?.has(businessId),
      },
    ]),
  )
}

/** While the balances are built anew some are missing, which only costs a product its better place. */
async function fetchStock(
  { database, tenantId }: ProductSearchContext,
  shopId: string,
  ids: readonly string[],
): Promise<ReadonlyMap<string, number>> {
  const balances = recordsOf(database, 'product_inventory_balances').query(
    Q.where('tenant_id', tenantId),
    Q.where('shop_id', shopId),
    isAnyOf('product_inventory_balances', 'product_business_id', ids),
  )
  const rows = await fetchFields(balances, ['productBusinessId', 'totalQuantity'])
  // Relies on one balance for a product in a shop: a second row would replace the first and not
  // add to it.
  return new Map(rows.map((row) => [row.productBusinessId, row.totalQuantity]))
}

/**
 * A row of LAST_MOVEMENTS_SQL, whose column aliases have to match these names.
 */
interface LastMovement extends MovementTime {
  readonly productBusinessId: string
}

/**
 * The statement takes up to twenty of the newest movements of each SKU and keeps the latest time
 * for each product and type. A product with two SKUs is thus judged by forty movements at most.
 * Deleted and older ones are dropped after the twenty are chosen, so fewer may remain.
 */
async function fetchActivities(
  { database, tenantId }: ProductSearchContext,
  shopId: string,
  ids: readonly string[],
  nowMs: number,
): Promise<ReadonlyMap<string, ShopActivityTimes>> {
  const since = productShopActivityLookbackCutoffMs(nowMs)
  // In the order of the placeholders. The ids travel as one JSON array, so one placeholder serves
  // for however many products there are.
  const values = [tenantId, shopId, JSON.stringify(ids), since]
  const rows = await fetchSqlRows<LastMovement>(database, LAST_MOVEMENTS_SQL, values)
  // A product has one row for each type of movement, and its times can only be told from all of
  // them together.
  const products = groupBy(rows, ({ productBusinessId }) => productBusinessId)
  return new Map([...products].map(([id, movements]) => [id, findShopActivityTimes(movements)]))
}

/** Values: tenant, shop, products, time. Looks at the newest movements only: some SKUs have a hundred thousand. */
const LAST_MOVEMENTS_SQL = `
  SELECT s.product_business_id AS productBusinessId, m.type, MAX(m.occurred_at) AS occurredAt
  FROM product_skus s
  JOIN stock_movements m ON m.rowid IN (
    SELECT newest.rowid FROM stock_movements newest
    WHERE newest.tenant_id = ? AND newest.sku_business_id = s.business_id AND newest.shop_id = ?
    ORDER BY newest.rowid DESC LIMIT 20
  )
  WHERE s.product_business_id IN (SELECT value FROM json_each(?)) AND m.occurred_at >= ?
    AND +s.is_latest = 1 AND +s.is_deleted = 0 AND +m.is_deleted = 0
  GROUP BY s.product_business_id, m.type`
