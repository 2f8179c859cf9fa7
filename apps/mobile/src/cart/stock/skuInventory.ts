/** The stock of some SKUs in a shop, as it changes. */

import type { Database } from '@nozbe/watermelondb'
import { type Observable, of, switchMap } from 'rxjs'
import { observeTables } from '../../database/objectLayer/liveQueries'
import {
  INVENTORY_PROJECTION_META,
  observeProjectionMetaReadiness$,
} from '../../database/projections/meta'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { queryInventoryBySkuBusinessIds } from '../../queries/stock/balances'

export function observeProjectionReadiness$(
  database: Database,
  tenantId: string,
): Observable<boolean> {
  return observeProjectionMetaReadiness$(database, INVENTORY_PROJECTION_META, tenantId)
}

/** Pieces by SKU business id, for every SKU that is asked for. SQLite adds them up: a best seller has moved too often. */
export function observeSkuInventoryMap$(
  database: Database,
  tenantId: string,
  shopId: string,
  skuBusinessIds: ListedValues,
): Observable<ReadonlyMap<string, number>> {
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  if (!tenantId || !shopId || ids.length === 0) return of(new Map())
  return observeProjectionReadiness$(database, tenantId).pipe(
    switchMap((isReady) =>
      observeTables(database, [isReady ? 'sku_inventory_balances' : 'stock_movements'], 0),
    ),
    switchMap(() => queryInventoryBySkuBusinessIds(database, tenantId, shopId, ids)),
  )
}
