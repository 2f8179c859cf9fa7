/*
 * Searches products for a React component and gives back their ids and codes, with the state of
 * loading and an error. The stream depends on the service, the shop, the keyword and its source. A
 * failed search becomes an ordinary value without items, so the stream itself doesn't break off.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import { useMemo } from 'react'
import { catchError, defer, map, of } from 'rxjs'
import { createLogger } from '../../log/logger'
import { useObservable } from '../useObservable'
import { ProductSearchService } from './ProductSearchService'

const log = createLogger('useProductEntitySearch')

export interface ProductEntity {
  /** The same for every version of the product. */
  readonly id: string
  readonly code: string
}

interface ProductEntitySearch {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly keyword: string
  readonly inputSource: SearchInputSource
}

interface Found {
  readonly items: readonly ProductEntity[]
  readonly error: unknown
}

const NOTHING: Found = { items: [], error: null }

/** The products that a keyword means, for whoever only has to name one. */
export function useProductEntitySearch({
  database,
  tenantId,
  shopId,
  keyword,
  inputSource,
}: ProductEntitySearch) {
  // Kept between renders because the stream depends on it: a new service each time would change
  // the dependencies at each render.
  const catalogue = useMemo(
    () => new ProductSearchService(database, tenantId),
    [database, tenantId],
  )
  const { value, loading } = useObservable<Found>(
    () => {
      if (keyword === '') return of(NOTHING)
      // Starts the search on subscription, and turns even an error thrown at once into one that
      // catchError receives.
      return defer(() => catalogue.search({ keyword, shopId, inputSource })).pipe(
        map(({ items }) => ({
          items: items.map(({ productBusinessId, productCode }) => ({
            id: productBusinessId,
            code: productCode,
          })),
          error: null,
        })),
        catchError((error: unknown) => {
          log.error('Product search failed', error)
          return of({ items: [], error })
        }),
      )
    },
    [catalogue, shopId, keyword, inputSource],
    NOTHING,
  )
  // Goes by the present keyword, so a cleared field is empty at once, whatever the stream last
  // gave.
  if (keyword === '') return { ...NOTHING, loading: false }
  // Items are passed on during loading, but an error is held back until it ends.
  return { items: value.items, loading, error: loading ? null : value.error }
}
