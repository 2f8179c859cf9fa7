/** What is in stock: from the projection, and while that isn't ready from the ledger. */

import { sqlSumUnitsFromCents } from '@corvane/shared/money'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { IS_LIVE_MOVEMENT, MOVED } from '../../database/projections/liveStockSql'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
} from '../../database/projections/meta'
import {
  fetchSqlRows,
  readRowNumber,
  readRowString,
} from '../../database/projections/projectionRows'
import { fetchSkuQuantitiesFromMovements } from '../../database/projections/stockFromMovements'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { ofShop } from '../../database/queries/liveRows'

/**
 * Both queries below ask this first: it decides whether they read the balance table or add up the
 * movements.
 */
export function fetchInventoryProjectionReadiness(database: Database, tenantId: string) {
  return fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, tenantId)
}

export interface SkuBalance {
  readonly tenantId: string
  readonly shopId: string
  readonly skuBusinessId: string
  readonly quantity: number
}

/** Pieces by SKU, for every SKU asked for and in that order. */
export async function queryInventoryBySkuBusinessIds(
  database: Database,
  tenantId: string,
  shopId: string,
  skuBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, number>> {
  // Blank and repeated ids drop out, so each SKU is asked for once.
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  // Gives an SKU without a balance its 0 and also settles the order, since setting a key that a
  // Map already has leaves it in its place.
  const quantities = new Map(ids.map((id) => [id, 0]))
  // Without a tenant or a shop nothing is read, and each SKU stays at 0.
  if (tenantId === '' || shopId === '' || ids.length === 0) return quantities
  const { useProjectionTable } = await fetchInventoryProjectionReadiness(database, tenantId)
  if (!useProjectionTable) {
    const moved = await fetchSkuQuantitiesFromMovements(database, tenantId, shopId, ids)
    return new Map(Object.entries(moved))
  }
  const balances = recordsOf(database, 'sku_inventory_balances').query(
    Q.where('tenant_id', tenantId),
    Q.where('shop_id', shopId),
    isAnyOf('sku_inventory_balances', 'sku_business_id', ids),
  )
  for (const balance of await fetchFields(balances, ['skuBusinessId', 'quantity'])) {
    quantities.set(balance.skuBusinessId, balance.quantity)
  }
  return quantities
}

/** Of one shop, or of each. What was sold before it was counted is below 0 and stays in. */
export async function queryNonZeroSkuInventoryBalances(
  database: Database,
  tenantId: string,
  shopId?: string,
): Promise<readonly SkuBalance[]> {
  // An empty list, without asking the database.
  if (tenantId === '') return []
  const { useProjectionTable } = await fetchInventoryProjectionReadiness(database, tenantId)
  if (useProjectionTable) {
    const balances = recordsOf(database, 'sku_inventory_balances').query(
      Q.where('tenant_id', tenantId),
      Q.where('quantity', Q.notEq(0)),
      ...ofShop(shopId),
    )
    return fetchFields(balances, ['tenantId', 'shopId', 'skuBusinessId', 'quantity'])
  }
  // Adds up the ledger as incoming minus outgoing. The sums are made in cents and turned into
  // units at the end: 250 in and 250 out leave 0, and HAVING drops that group. The plus signs
  // before tenant_id and is_deleted keep SQLite from choosing an index by these columns. The
  // condition on the shop and its value hang on the same test, so placeholders and values agree in
  // number.
  const rows = await fetchSqlRows(
    database,
    `SELECT m.shop_id AS shopId, m.sku_business_id AS skuBusinessId,
       ${sqlSumUnitsFromCents(`(SUM(${MOVED.inCents}) - SUM(${MOVED.outCents}))`)} AS quantity
     FROM stock_movements m
     WHERE +m.tenant_id = ? AND +m.is_deleted = 0 AND ${IS_LIVE_MOVEMENT}
       ${shopId ? 'AND m.shop_id = ?' : ''}
     GROUP BY m.shop_id, m.sku_business_id HAVING quantity != 0`,
    shopId ? [tenantId, shopId] : [tenantId],
  )
  // The statement doesn't select the tenant, so it is added here to give rows of the same shape as
  // those from the balance table.
  return rows.map((row) => ({
    tenantId,
    shopId: readRowString(row, 'shopId'),
    skuBusinessId: readRowString(row, 'skuBusinessId'),
    quantity: readRowNumber(row, 'quantity'),
  }))
}
