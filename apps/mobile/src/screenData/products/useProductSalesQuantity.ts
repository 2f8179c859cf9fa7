/*
 * Reads the sold quantity of one product in the session's shop through the query cache. Until
 * there is a result, or while an id is blank and the query is disabled, screens get the shared
 * zero value.
 */
import { useQuery } from '@tanstack/react-query'
import { useDatabase } from '../../database/DatabaseProvider'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useInvalidateQueriesOnFocus } from '../../ui/services/useRefreshOnFocus'
import { EMPTY_PRODUCT_SALES_QUANTITY, fetchProductSalesQuantity } from './salesQuantity'

const PRODUCT_SALES_QUANTITY_QUERY_KEY = LOCAL_DATA_QUERY_ROOT.productSalesQuantity

/** Read anew whenever the user comes back to the screen. */
export function useProductSalesQuantity(productBusinessId: string) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { data = EMPTY_PRODUCT_SALES_QUANTITY, isLoading } = useQuery({
    queryKey: [PRODUCT_SALES_QUANTITY_QUERY_KEY, tenantId, shopId, productBusinessId],
    // No read context is handed over, so the fetch opens one of its own.
    queryFn: () => fetchProductSalesQuantity(database, { tenantId, shopId, productBusinessId }),
    enabled: Boolean(tenantId && shopId && productBusinessId),
  })
  // The key is a prefix and therefore covers the entries of all products and shops.
  useInvalidateQueriesOnFocus([[PRODUCT_SALES_QUANTITY_QUERY_KEY]])
  return { data, isLoading }
}
