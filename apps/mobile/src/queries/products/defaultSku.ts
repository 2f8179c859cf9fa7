/** A product without colours and sizes has one SKU, of the colour 均色 and the size 均码; others may have it too. */

import { isDefaultSkuByFields } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import type { ProductSku } from '../../database/models'
import type { ListedValues } from '../../database/queries/chunks'
import { type FieldsOf, fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { fetchSpecNames } from './names'

const SKU_FIELDS = ['businessId', 'productBusinessId', 'colorId', 'sizeId'] as const
type SkuRow = FieldsOf<ProductSku, (typeof SKU_FIELDS)[number]>

export async function findDefaultSkuForProduct(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<SkuRow | null> {
  const ofProduct = Q.where('product_business_id', productBusinessId)
  const skus = await fetchSkusWithDefault(database, tenantId, ofProduct)
  return skus.find(({ isDefault }) => isDefault)?.sku ?? null
}

/** By SKU; those that no longer exist are left out. */
export async function getDefaultSkuStatusMap(
  database: Database,
  tenantId: string,
  skuBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, boolean>> {
  const isAsked = isAnyOf('product_skus', 'business_id', skuBusinessIds)
  const skus = await fetchSkusWithDefault(database, tenantId, isAsked)
  return new Map(skus.map(({ sku, isDefault }) => [sku.businessId, isDefault]))
}

export async function isDefaultSku(
  database: Database,
  tenantId: string,
  skuBusinessId: string,
): Promise<boolean> {
  const statuses = await getDefaultSkuStatusMap(database, tenantId, [skuBusinessId])
  return statuses.get(skuBusinessId) ?? false
}

async function fetchSkusWithDefault(database: Database, tenantId: string, condition: Q.Clause) {
  const skus = await fetchFields(
    latestByTenant(database, 'product_skus', tenantId, condition),
    SKU_FIELDS,
  )
  // A deleted colour named 均色 stands for nothing any more.
  const live = Q.where('is_deleted', false)
  const namesOf = await fetchSpecNames(database, tenantId, skus, live)
  return skus.map((sku) => ({ sku, isDefault: isDefaultSkuByFields(namesOf(sku)) }))
}
