/*
 * Subscribes to the SKUs of several products in one shop and returns the newest map, which is
 * empty until the first answer.
 */
import { useDatabase } from '../../database/DatabaseProvider'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { useObservable } from '../../queries/useObservable'
import { observeProductSkus$, type ProductSkuMap } from './skuBatch'

const NOTHING_YET: ProductSkuMap = new Map()

/** A product that is missing in the answer is still being read. */
export function useProductSkuBatchObserver(
  productBusinessIds: readonly string[],
  shopId: string,
  tenantId: string,
): ProductSkuMap {
  const database = useDatabase()
  // Sorted and without duplicates, so that b, a, b and a, b both join to "a,b" and a new array
  // with the same products doesn't start the query again.
  const ids = [...uniqueNonEmptyStrings(productBusinessIds)].sort()
  const { value } = useObservable(
    () => observeProductSkus$(database, { tenantId, shopId }, ids),
    [database, tenantId, shopId, ids.join()],
    NOTHING_YET,
  )
  return value
}
