/** How many pieces a pack of a product holds, and whether it is priced by the pack. */

import { isValidPackRatio, type PackConversion } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { uniqueBy } from '../../database/projections/unique'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { liveByTenant } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'

/**
 * A null ratio means that no valid pack holds. The price flag is read from the product itself, so
 * it can be true beside a null ratio.
 */
export interface ProductPackContext {
  readonly productIsPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

/**
 * A batch of one. Null covers both a product without packs and one whose newest pack has an
 * invalid ratio.
 */
export async function fetchPackUnitConversion(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<PackConversion | null> {
  const packs = await fetchPackUnitConversionsBatch(database, tenantId, [productBusinessId])
  return packs.get(productBusinessId) ?? null
}

/** By product; products without packs are left out. */
export async function fetchPackUnitConversionsBatch(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, PackConversion>> {
  // The newest pack has to come first, since the first row of each product is the one kept; the id
  // settles a tie, so that every read picks the same row.
  const newestFirst = liveByTenant(
    database,
    'product_unit_conversions',
    tenantId,
    isAnyOf('product_unit_conversions', 'product_business_id', productBusinessIds),
    Q.sortBy('last_modified', Q.desc),
    Q.sortBy('id', Q.asc),
  )
  const rows = await fetchFields(newestFirst, ['productBusinessId', 'packRatio', 'packUnitName'])
  // Two devices may each have given the product its pack.
  const packs = uniqueBy(rows, (row) => row.productBusinessId)
    .filter(({ packRatio }) => isValidPackRatio(packRatio))
    .map(({ productBusinessId, ...pack }) => [productBusinessId, pack] as const)
  // The ratio is checked after the newest row was picked: a newest pack of 1 piece leaves the
  // product without a pack and does not bring back an older one of 12.
  return new Map(packs)
}

/** Every product asked for has an entry. */
export async function fetchProductPackContextsBatch(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, ProductPackContext>> {
  const ids = uniqueNonEmptyStrings(productBusinessIds)
  if (ids.length === 0) return new Map()
  // Only products priced by the pack are read, so that being among the rows is the flag itself.
  const priced = latestByTenant(
    database,
    'products',
    tenantId,
    isAnyOf('products', 'business_id', ids),
    Q.where('is_pack_price', true),
  )
  const [packs, products] = await Promise.all([
    fetchPackUnitConversionsBatch(database, tenantId, ids),
    fetchFields(priced, ['businessId']),
  ])
  const pricedByPack = new Set(products.map(({ businessId }) => businessId))
  return new Map(
    ids.map((id) => {
      // A product missing from the map gives an empty object here, and the defaults turn both
      // fields into null.
      const { packRatio = null, packUnitName = null } = packs.get(id) ?? {}
      return [id, { productIsPackPrice: pricedByPack.has(id), packRatio, packUnitName }]
    }),
  )
}

export async function fetchProductPackContext(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<ProductPackContext> {
  const contexts = await fetchProductPackContextsBatch(database, tenantId, [productBusinessId])
  // Reached for an empty id, which the batch drops and so gives no entry.
  return (
    contexts.get(productBusinessId) ?? {
      productIsPackPrice: false,
      packRatio: null,
      packUnitName: null,
    }
  )
}
