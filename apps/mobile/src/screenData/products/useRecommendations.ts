/*
 * Finds the products for the recommendation shelf in two steps. A cached query first decides which
 * product ids belong to the chosen mode; a live search then loads those products and runs again
 * when one of the listed tables changes. The ids may therefore be minutes old while the rows
 * follow the database. Where a mode isn't asked for, both steps come to shared empty lists.
 */
import type { Database } from '@nozbe/watermelondb'
import { useQuery } from '@tanstack/react-query'
import { of, switchMap } from 'rxjs'
import type { ProductSelectionPreset } from '../../cart/policies/productSelection'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import {
  readSlowMovers,
  readTopSellers,
  type SupplierOfShop,
} from '../../queries/reports/recommendations'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import { useObservable } from '../../queries/useObservable'
import { mobileContainer } from '../../services/container'
import { useSessionShop } from '../../services/session/useSessionShop'

type Mode = ProductSelectionPreset['aiRecommendation']['mode']
type ReadIds = (database: Database, request: SupplierOfShop) => Promise<readonly string[]>

const FRESH_MS = 300_000
const QUIET_MS = 300
const RECENT_DAYS = 30
const NO_IDS: readonly string[] = []
const NONE: readonly SearchProduct[] = []
/** What the rows of the shelf show. */
const TABLES = [
  'products',
  'product_skus',
  'stock_movements',
  'product_inventory_balances',
] as const

/**
 * One reader per mode, each coming down to a list of product ids, so the hook needs no branches of
 * its own.
 */
const READS: Readonly<Record<Mode, ReadIds>> = {
  none: async () => NO_IDS,
  async topseller(database, shop) {
    const startDate = new Date()
    // `setDate` rolls over the month: on 10 March of a common year, 10 - 30 = -20 gives 8
    // February, at the same time of day.
    startDate.setDate(startDate.getDate() - RECENT_DAYS)
    const sold = await readTopSellers(database, { ...shop, startDate })
    return sold.map(productOf)
  },
  slowmove: readSlowMovers,
  async restock(_, request) {
    // Resolved when the read runs, not when the module loads.
    const restock = mobileContainer.resolve('PURCHASE_RESTOCK_SERVICE')
    return (await restock.getRecommendations(request)).map(productOf)
  },
}

/**
 * What sells, what lies too long, or what the supplier should bring again. Which products these are is good for five
 * minutes; their prices and stock are those of now.
 */
export function useRecommendedProducts({
  mode,
  supplierId,
  enabled,
}: {
  readonly mode: Mode
  readonly supplierId: string | undefined
  readonly enabled: boolean
}) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // A restock without a supplier isn't asked at all; the other modes do without one.
  const isAsked =
    enabled && mode !== 'none' && tenantId !== '' && (mode !== 'restock' || Boolean(supplierId))
  const { data = NO_IDS, isLoading } = useQuery({
    queryKey: [LOCAL_DATA_QUERY_ROOT.purchaseRecommendations, mode, tenantId, shopId, supplierId],
    queryFn: () => READS[mode](database, { tenantId, shopId, supplierId }),
    enabled: isAsked,
    staleTime: FRESH_MS,
  })
  // A disabled query can still return cached data, so `isAsked` is checked again here. The set
  // drops repeated ids and keeps the first place: a, b, a becomes a, b.
  const ids = isAsked ? [...new Set(data)] : NO_IDS
  const { value, loading } = useObservable(
    () => {
      if (ids.length === 0) return of(NONE)
      const catalogue = new ProductSearchService(database, tenantId)
      // `switchMap` drops a search still under way when the tables change again, so an older
      // answer can't overwrite a newer one.
      return observeTables(database, TABLES, QUIET_MS).pipe(
        switchMap(() => catalogue.searchByBusinessIds(ids, shopId)),
      )
    },
    [database, tenantId, shopId, ids.join()],
    NONE,
  )
  // Loading covers both steps. Until the search has answered for the present ids the list is
  // empty.
  return { products: loading ? NONE : value, isLoading: isLoading || loading }
}

function productOf({ productBusinessId }: { readonly productBusinessId: string }): string {
  return productBusinessId
}
