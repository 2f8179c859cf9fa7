/*
 * Wires the stock projection into the engine with one function for each task: updating the
 * balances that a change touches, computing a tenant anew, and telling whether the stored balances
 * still match the movements. The last is written here and reads without changing anything.
 */
import type { Database } from '@nozbe/watermelondb'
import type { ProjectionBuilder } from './engine/types'
import { planInventoryScopes } from './inventoryPlan'
import { rebuildInventory } from './inventoryRebuild'
import {
  INVENTORY_PROJECTION_ACTUAL_SQL,
  INVENTORY_PROJECTION_EXPECTED_SQL,
  inventoryProjectionRequiresRebuild,
  keepRowsOfLiveProducts,
  LIVE_PRODUCTS_SQL,
  mapInventoryProjectionActualRows,
  mapInventoryProjectionExpectedRows,
  mapLiveProducts,
} from './inventoryVerification'
import { fetchSqlRows } from './projectionRows'

/** Keeps the stock of each SKU and product in each shop. */
export const inventoryProjectionBuilder: ProjectionBuilder = {
  planScopes: planInventoryScopes,
  rebuildTenant: rebuildInventory,
  differsFromLedger,
}

async function differsFromLedger(database: Database, tenantId: string): Promise<boolean> {
  const [ledger, products, balances] = await Promise.all([
    fetchSqlRows(database, INVENTORY_PROJECTION_EXPECTED_SQL, [tenantId, tenantId]),
    fetchSqlRows(database, LIVE_PRODUCTS_SQL, [tenantId]),
    fetchSqlRows(database, INVENTORY_PROJECTION_ACTUAL_SQL, [tenantId]),
  ])
  // The ledger is narrowed to live products first, because products that are gone get no total.
  // Otherwise their movements would look like missing balances, and a rebuild could not settle the
  // difference.
  return inventoryProjectionRequiresRebuild(
    keepRowsOfLiveProducts(mapInventoryProjectionExpectedRows(ledger), mapLiveProducts(products)),
    mapInventoryProjectionActualRows(balances),
  )
}
