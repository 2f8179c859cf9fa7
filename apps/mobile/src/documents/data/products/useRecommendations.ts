/*
 * Supplies the purchase screen with suggested products, picking the source by mode. Top sellers
 * and slow movers are read from the local database as product ids and then looked up as full
 * products for the shop, while restock suggestions come complete from a service. The hook caches
 * each answer by mode, tenant, shop and supplier.
 */
import type { Database } from '@nozbe/watermelondb'
import { useQuery } from '@tanstack/react-query'
import type { ProductSelectionPreset } from '../../../cart/policies/productSelection'
import { useDatabase } from '../../../database/DatabaseProvider'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { LOCAL_DATA_QUERY_ROOT } from '../../../queries/reports/queryRoots'
import {
  readSlowMovers,
  readTopSellers,
  type SupplierOfShop,
} from '../../../queries/reports/recommendations'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { mobileContainer } from '../../../services/container'
import { useSessionShop } from '../useSessionShop'

type Mode = ProductSelectionPreset['aiRecommendation']['mode']
type Read = (database: Database, request: SupplierOfShop) => Promise<readonly SearchProduct[]>

const FRESH_MS = 300_000
const RECENT_DAYS = 30
const NONE: readonly SearchProduct[] = []

/**
 * Typed as a full record over Mode, so a new mode does not compile until it has a reader here.
 */
const READS: Readonly<Record<Mode, Read>> = {
  none: async () => NONE,
  async topseller(database, shop) {
    const startDate = new Date()
    // setDate rolls over month ends: from 10 March in a common year, day 10 - 30 = -20 becomes 8
    // February. The time of day stays as it was.
    startDate.setDate(startDate.getDate() - RECENT_DAYS)
    const sold = await readTopSellers(database, { ...shop, startDate })
    const ids = sold.map(({ productBusinessId }) => productBusinessId)
    return findProducts(database, shop, ids)
  },
  slowmove: async (database, shop) =>
    findProducts(database, shop, await readSlowMovers(database, shop)),
  restock: (_, request) =>
    mobileContainer.resolve('PURCHASE_RESTOCK_SERVICE').getRecommendations(request),
}

/** What sells, what lies too long, or what the supplier should bring again. Good for five minutes. */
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
  // Restocking is asked per supplier, so it waits until one is chosen; the other modes run
  // without.
  const isAsked =
    enabled && mode !== 'none' && tenantId !== '' && (mode !== 'restock' || Boolean(supplierId))
  const { data = NONE, isLoading } = useQuery({
    queryKey: [LOCAL_DATA_QUERY_ROOT.purchaseRecommendations, mode, tenantId, shopId, supplierId],
    queryFn: () => READS[mode](database, { tenantId, shopId, supplierId }),
    enabled: isAsked,
    staleTime: FRESH_MS,
  })
  // A disabled query still hands out what is cached under its key, so the result is held back here
  // as well.
  return { products: isAsked ? data : NONE, isLoading }
}

function findProducts(
  database: Database,
  { tenantId, shopId }: SupplierOfShop,
  productBusinessIds: readonly string[],
): Promise<readonly SearchProduct[]> {
  const catalogue = new ProductSearchService(database, tenantId)
  // A Set keeps the first place of each id, so P1, P2, P1 is asked for as P1, P2 and the ranking
  // survives.
  return catalogue.searchByBusinessIds([...new Set(productBusinessIds)], shopId)
}
