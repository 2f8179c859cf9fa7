/** The pictures of the products on a page, read once for all its lines. */

import { type Database, Q } from '@nozbe/watermelondb'
import { map, type Observable } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { observeFieldChunks$ } from '../../../database/queries/liveChunks'
import { type ImageFields, parseFirstImageFields } from '../../../queries/products/images'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../../services/session/useSessionShop'

/** By the product's business id; a product without a picture isn't there. */
export type ProductImageMap = ReadonlyMap<string, ImageFields>

interface ProductLine {
  readonly productBusinessId: string | null
}

/**
 * One map for the whole module, so that renders before the first result get the same object and
 * not a new one each time.
 */
const NO_IMAGES: ProductImageMap = new Map()

export function useProductImageMapForLines(lines: readonly ProductLine[]): ProductImageMap {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // Lines without an id are dropped, and the rest made distinct and sorted, so that the joined key
  // below depends on which products there are and not on their order. Lines b, a, b and null give
  // "a,b", and reordering them doesn't start a new query.
  const ids = [...new Set(lines.flatMap(({ productBusinessId }) => productBusinessId || []))].sort()
  const { value } = useObservable(
    () => observeProductImages(database, tenantId, ids),
    [database, tenantId, ids.join()],
    NO_IMAGES,
  )
  return value
}

/**
 * Restricted to the tenant's latest rows that aren't deleted. The images column is named for
 * observation, as the map depends on its content.
 */
function observeProductImages(
  database: Database,
  tenantId: string,
  productBusinessIds: readonly string[],
): Observable<ProductImageMap> {
  return observeFieldChunks$({
    database,
    table: 'products',
    fieldName: 'business_id',
    ids: productBusinessIds,
    baseClauses: [
      Q.where('tenant_id', tenantId),
      Q.where('is_latest', true),
      Q.where('is_deleted', false),
    ],
    observeColumns: ['images'],
  }).pipe(
    map((products) => {
      const images = products.map(
        ({ businessId, images }) => [businessId, parseFirstImageFields(images)] as const,
      )
      // Products without a media reference are left out, so a lookup for them gives undefined.
      return new Map(images.filter(([, { imageMediaRef }]) => imageMediaRef))
    }),
  )
}
