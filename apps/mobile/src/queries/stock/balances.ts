/** What is in stock: from the projection, and while that isn't ready from the ledger. */

import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
} from '../../database/projections/meta'
import { fetchSkuQuantitiesFromMovements } from '../../database/projections/stockFromMovements'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'

export function fetchInventoryProjectionReadiness(database: Database, tenantId: string) {
  return fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, tenantId)
}

/** Pieces by SKU, for every SKU asked for and in that order. */
export async function queryInventoryBySkuBusinessIds(
  database: Database,
  tenantId: string,
  shopId: string,
  skuBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, number>> {
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  const quantities = new Map(ids.map((id) => [id, 0]))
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
