/*
 * Watches the latest row of one product and turns it into a plain snapshot. Each new snapshot
 * passes through retainEqualSnapshot together with the one before, and a repeated reference is
 * then dropped, which spares the screen a render. The value is compared with the wanted id once
 * more before it is returned.
 */
import { Q } from '@nozbe/watermelondb'
import { distinctUntilChanged, map, of, scan } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeRows } from '../../database/objectLayer/liveQueries'
import { latestByTenant } from '../../database/queries/versionedRows'
import { useObservable } from '../../queries/useObservable'
import { retainEqualSnapshot } from '../details/recordSnapshot'
import { type ProductSnapshot, productSnapshot } from './productSnapshot'

/** One product as it is now; undefined also when it has been deleted. */
export function useProduct(productBusinessId: string, tenantId: string) {
  const database = useDatabase()
  const { value, loading, error } = useObservable<ProductSnapshot | undefined>(
    () => {
      // Blank ids answer undefined without a query, so the hook can be called before the product
      // is known.
      if (!productBusinessId || !tenantId) return of(undefined)
      const isWanted = Q.where('business_id', productBusinessId)
      const heads = latestByTenant(database, 'products', tenantId, isWanted)
      return observeRows([heads], productSnapshot.observeColumns).pipe(
        map(([head]) => head && productSnapshot.fromRecord(head)),
        scan(retainEqualSnapshot),
        distinctUntilChanged(),
      )
    },
    [database, productBusinessId, tenantId],
    undefined,
  )
  // The one shown before is another product.
  return { product: value?.businessId === productBusinessId ? value : undefined, loading, error }
}
