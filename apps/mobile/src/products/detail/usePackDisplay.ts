/*
 * Keeps the pack ratio and unit name of a product up to date while its page is open, by reading
 * them again whenever the conversions table changes.
 */
import {
  EMPTY_READ_PACK,
  type PackConversion,
  type ReadPackDisplayContext,
} from '@corvane/shared/catalog'
import { useMemo } from 'react'
import { of, switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import { fetchPackUnitConversion } from '../../queries/products/packs'
import { useObservable } from '../../queries/useObservable'

/** How a product is packed now: who edits it comes back to the same open page. */
export function useReadPackDisplay(
  productBusinessId: string,
  tenantId: string,
  isPackPrice: boolean,
): ReadPackDisplayContext {
  const database = useDatabase()
  const { value, loading } = useObservable<PackConversion | null>(
    () => {
      // Without both ids there is nothing to look up, so no query is made.
      if (!productBusinessId || !tenantId) return of(null)
      // switchMap drops a read still under way when the table changes again, so an older answer
      // can't overwrite a newer one.
      return observeTables(database, ['product_unit_conversions'], 0).pipe(
        switchMap(() => fetchPackUnitConversion(database, tenantId, productBusinessId)),
      )
    },
    [database, productBusinessId, tenantId],
    null,
  )
  const conversion = loading ? null : value
  return useMemo(() => {
    // With pack pricing on but no conversion, the flag is kept and ratio and name are null.
    if (!conversion && !isPackPrice) return EMPTY_READ_PACK
    const { packRatio = null, packUnitName = null } = conversion ?? {}
    return { isPackPrice, packRatio, packUnitName }
  }, [conversion, isPackPrice])
}
