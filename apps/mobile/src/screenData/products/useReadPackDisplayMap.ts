/*
 * Reads the packing of a list of products in one batch and gives it as a map by product id. The
 * hook reads again when the database, the tenant or the key of the ids changes.
 */
import {
  type ReadPackDisplayContext,
  stableProductBusinessIdsKey,
  toReadPackDisplayContext,
} from '@corvane/shared/catalog'
import { defer, map, type Observable, of } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchProductPackContextsBatch } from '../../queries/products/packs'
import { useObservable } from '../../queries/useObservable'

export type ReadPackDisplayMap = ReadonlyMap<string, ReadPackDisplayContext>

const NONE: ReadPackDisplayMap = new Map()

/** How the products are packed, by their ids. Empty until it is known, which takes one read for all of them. */
export function useReadPackDisplayMap(
  productBusinessIds: readonly string[],
  tenantId: string,
): ReadPackDisplayMap {
  const database = useDatabase()
  const key = stableProductBusinessIdsKey(productBusinessIds)
  const { value, loading } = useObservable<ReadPackDisplayMap>(
    (): Observable<ReadPackDisplayMap> => {
      // Without a tenant or a usable id there is nothing to read, and the shared empty map is the
      // answer.
      const ids = uniqueNonEmptyStrings(productBusinessIds)
      if (!tenantId || ids.length === 0) return of(NONE)
      // The map is built from the ids asked for, not from the rows found, so a product without a
      // row has an entry too.
      return defer(() => fetchProductPackContextsBatch(database, tenantId, ids)).pipe(
        map((rows) => new Map(ids.map((id) => [id, toReadPackDisplayContext(rows.get(id))]))),
      )
    },
    [database, tenantId, key],
    NONE,
  )
  // While a new list is being read the map is empty, so an earlier answer isn't taken for it.
  return loading ? NONE : value
}
