/*
 * Turns changes of the products table into counts by status for the tenant and shop of the
 * session. While the counts are not shown, or there is no tenant, the stream gives a single
 * undefined and no table is observed. Otherwise each signal starts a count, and `switchMap` drops
 * the result of an older one that is still running.
 */
import { of, switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import { countProductsByStatus } from '../../queries/products/statusCounts'
import type { ProductStatusCounts } from '../../queries/stock/facetCube'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'
import { toSearchFilters } from './filters'

const QUIET_MS = 300

/** How many products are on sale and off it, while somebody looks. */
export function useStatusCounts(
  isShown: boolean,
  hideZeroStock: boolean,
): ProductStatusCounts | undefined {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { value } = useObservable<ProductStatusCounts | undefined>(
    () => {
      if (!isShown || !tenantId) return of(undefined)
      return observeTables(database, ['products'], QUIET_MS).pipe(
        switchMap(() => {
          // No status goes in, since the counts themselves are split by status.
          const filters = toSearchFilters({ hideZeroStock, productStatus: undefined })
          return countProductsByStatus({ database, tenantId }, filters, shopId)
        }),
      )
    },
    [database, tenantId, shopId, isShown, hideZeroStock],
    undefined,
  )
  return value
}
