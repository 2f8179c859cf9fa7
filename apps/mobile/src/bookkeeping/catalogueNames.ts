/** What the catalogue calls goods now. */

import type { Database } from '@nozbe/watermelondb'
import { resolveStoredProductIdentity } from '../database/projections/productCodeIdentity'
import { fetchColorsByIds, fetchSizesByIds, type ListedValues } from '../database/queries/chunks'
import { fetchLiveVersions } from '../database/queries/versionedRows'

export type NamesById = ReadonlyMap<string, string>

/**
 * Either id may be missing, as with goods that have no colour or no size.
 */
interface SpecIds {
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
}

/** Of colours and sizes alike. */
export async function readSpecNames(
  database: Database,
  tenantId: string,
  specs: readonly SpecIds[],
): Promise<NamesById> {
  const colorIds = specs.map(({ colorId }) => colorId)
  const sizeIds = specs.map(({ sizeId }) => sizeId)
  // Both reads run at once, and if one fails the whole call rejects.
  const [colors, sizes] = await Promise.all([
    fetchColorsByIds(database, tenantId, colorIds),
    fetchSizesByIds(database, tenantId, sizeIds),
  ])
  // Colours and sizes share one map, so their ids must differ: for an id in both, the size's name
  // would win.
  return new Map([...colors, ...sizes].map(({ id, name }) => [id, name]))
}

export async function readProductCodes(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<NamesById> {
  const products = await fetchLiveVersions(
    database,
    'products',
    tenantId,
    'business_id',
    productBusinessIds,
  )
  // Keyed by business id. An id for which no row came back has no entry, so a lookup gives
  // undefined.
  return new Map(products.map((row) => [row.businessId, resolveStoredProductIdentity(row).code]))
}
